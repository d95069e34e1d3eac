#include "plugin/boards/attributes/sensor_lists.h"

#include <algorithm>

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"

namespace nZVQLX100 {
namespace {

using nBoards::tInputChannel;
using nBoards::tMeasurements;
using nBoards::tWirings;
using nZVMEL200::tOneOf;
using enum nBoards::tMeasurements;

// clang-format off
constexpr tOneOf<tUsageTypeAI> usagesOf(tMeasurements measurements) {
    using tUsage = tUsageTypeAI;
    switch (measurements) {
    case currents:             return oneOf(tUsage::current);
    case sensors:              return oneOf(tUsage::current, tUsage::resistance, tUsage::bridge10300,
                                            tUsage::builtInTemperatureSensor, tUsage::resistance10301,
                                            tUsage::resistance10302, tUsage::thermocoupleVoltage, tUsage::voltage,
                                            tUsage::bridge10323);
    case multimeter:           return oneOf(tUsage::current, tUsage::acCurrent, tUsage::resistance,
                                            tUsage::resistance10301, tUsage::resistance10302,
                                            tUsage::thermocoupleVoltage, tUsage::voltage, tUsage::acVoltage);
    case voltageOrTemperature: return oneOf(tUsage::voltage, tUsage::builtInTemperatureSensor);
    default:                   return oneOf(tUsage::voltage);
    }
}

constexpr tOneOf<tTerminalConfiguration> configurationsOf(tWirings wirings) {
    using enum tTerminalConfiguration;
    switch (wirings) {
    case tWirings::differential: return oneOf(differential);
    case tWirings::singleEnded:  return oneOf(groundReferenced, senseReferenced);
    case tWirings::any:          return oneOf(differential, groundReferenced, senseReferenced);
    default:                     return oneOf(groundReferenced);
    }
}

constexpr tOneOf<tCoupling> couplingsOf(bool isInstrument) {
    return isInstrument ? oneOf(tCoupling::ac, tCoupling::dc) : oneOf(tCoupling::dc);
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
        {kMeasurementType,        measured == currents ? tUsageTypeAI::current : tUsageTypeAI::voltage, usagesOf(measured)},
        {kTerminalConfiguration,  configurationsOf(wiring).list.front(), configurationsOf(wiring)},
        {kBuiltInSensor,          sensor ? tBuiltInSensor::temperatureChip : tBuiltInSensor::none,
            oneOf(sensor ? tBuiltInSensor::temperatureChip : tBuiltInSensor::none)},
        {kSensorRangesClass,      rangeClass,                oneOf(rangeClass)},
        {kCoupling,               tCoupling::dc,             couplingsOf(instrument)},
        {kColdJunctionCapability, tCJCCapability::withoutJunction, oneOf(tCJCCapability::withoutJunction)},
        {kColdJunctionChannel,    u"",                       oneOf(u"")},
        {kInputShunt,             1.0,                       shuntsOf(measured)},
    } {}

    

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
