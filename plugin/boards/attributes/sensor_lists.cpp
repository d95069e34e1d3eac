#include "plugin/boards/attributes/sensor_lists.h"

#include <algorithm>

namespace nZVQLX100 {
namespace {

using nBoards::tInputChannel;
using nBoards::tMeasurements;
using nBoards::tWirings;
using enum nBoards::tMeasurements;

// clang-format off
constexpr tRange<i32> usagesOf(tMeasurements measurements) {
    switch (measurements) {
    case currents:             return oneOf(10134);
    case sensors:              return oneOf(10134, 10278, 10300, 10311, 10301, 10302, 10303, 10322, 10323);
    case multimeter:           return oneOf(10134, 10351, 10278, 10301, 10302, 10303, 10322, 10350);
    case voltageOrTemperature: return oneOf(10322, 10311);
    default:                   return oneOf(10322);
    }
}

constexpr tRange<i32> configurationsOf(tWirings wirings) {
    switch (wirings) {
    case tWirings::differential: return oneOf(10106);
    case tWirings::singleEnded:  return oneOf(10083, 10078);
    case tWirings::any:          return oneOf(10106, 10083, 10078);
    default:                     return oneOf(10083);
    }
}

constexpr tRange<i32> couplingsOf(bool isInstrument) {
    return isInstrument ? oneOf(10045, 10050) : oneOf(10050);
}

// The channels that measure voltage alone do it across one of three resistors.
constexpr tRange<double> shuntsOf(tMeasurements measurements) {
    if (measurements == voltage) return oneOf(1.0, 100.0, 10000.0);
    return kAnyNumber;
}

struct tSensorList {
    tWirings wirings;
    tMeasurements measurements;
    bool isInstrument;
    u32 sensorKind;
    std::u16string_view rangeInitializerClass;
    tStep steps[8];

    constexpr tSensorList(tWirings wiring, tMeasurements measured, bool instrument = false, u32 sensor = 0,
                          std::u16string_view rangeClass = u"")
        : wirings(wiring), measurements(measured), isInstrument(instrument), sensorKind(sensor),
          rangeInitializerClass(rangeClass), steps{
        {1685, "what is measured",                           measured == currents ? 10134 : 10322, usagesOf(measured)},
        {4247, "terminal configuration",                     supportsPairs() ? 10106 : 10083, configurationsOf(wiring)},
        {6385, "built-in sensor",                            sensor ? 10445 : 10442, oneOf(sensor ? 10445 : 10442)},
        {6436, "class that gives the ranges of the sensor",  rangeClass, oneOf(rangeClass)},
        {100,  "coupling",                                   10050, couplingsOf(instrument)},
        {7506, "whether the channel needs a cold junction",  11456, oneOf(11456)},
        {6432, "cold junction: channel that measures it",    u"", oneOf(u"")},
        {6168, "shunt, in ohms",                             1.0, shuntsOf(measured)},
    } {}

    constexpr bool supportsPairs() const { return wirings == tWirings::differential || wirings == tWirings::any; }

    bool fits(const tInputChannel& channel) const {
        return channel.wirings == wirings && channel.measurements == measurements &&
               channel.isInstrument == isInstrument && channel.sensorKind == sensorKind &&
               std::ranges::equal(channel.rangeInitializerClass, rangeInitializerClass);
    }
};

constexpr tSensorList kLists[]{
    {tWirings::any,          sensors},
    {tWirings::singleEnded,  sensors},
    {tWirings::differential, currents,             false, 0, u"nZVQLX100::nCurrentSensor::tSensorChannelARI"},
    {tWirings::differential, voltageOrTemperature},
    {tWirings::singleEnded,  voltageOrTemperature},
    {tWirings::any,          voltageOrTemperature},
    {tWirings::grounded,     voltageOrTemperature},
    {tWirings::grounded,     voltageOrTemperature, false, 3, u"nZVQLX100::nICTempSensor::tSensorChannelARI"},
    {tWirings::differential, sensors,              true}, // oscilloscope on the converter of the analog inputs
    {tWirings::grounded,     scopeVoltage,         true}, // oscilloscope with a digitizer of its own
    {tWirings::differential, multimeter,           true},
    {tWirings::any,          voltage}, // terminals of the analyser
    {tWirings::grounded,     voltage},
};
// clang-format on

}

tInitializer<tStep> getSensorChannelInitializer(const tInputChannel& channel, tStatus2& status) {
    if (status.isFatal()) return {};
    for (const tSensorList& list : kLists)
        if (list.fits(channel)) return {list.steps};
    raise(status, kUnknownProduct);
    return {};
}

}
