// The classes by which the channels of accessories and sensors get their defaults and ranges. They are made by name:
// the attribute 6436 of a channel, or a table of the accessory's channels, says which one.

#include "framework/broker/registered_rows.h"
#include "framework/status/guard.h"
#include "plugin/boards/attributes/set_defaults.h"

namespace nZVQLX100 {
namespace {

constexpr i32 kNoSensor = 10442, kThermistor = 10444, kTemperatureChip = 10445;

constexpr i32 sayWhetherNeeded(std::u16string_view junction) { return junction.empty() ? 11456 : 11458; }

// clang-format off
struct tAccessoryChannel {
    tStep steps[4];

    // Thermocouples need a cold junction: another channel, which measures the temperature there with a sensor of its
    // own. Without such a sensor the user may name a class.
    constexpr explicit tAccessoryChannel(std::u16string_view junction, i32 sensor = kNoSensor,
                                         std::u16string_view sensorClass = u"") : steps{
        {6432, "cold junction: channel that measures it",    junction,    oneOf(junction)},
        {6385, "sensor built into the accessory",            sensor,      oneOf(sensor)},
        {6436, "class that gives the ranges of the sensor",  sensorClass,
               sensorClass.empty() ? tRange<std::u16string_view>() : oneOf(sensorClass)},
        {7506, "whether the channel needs a cold junction",  sayWhetherNeeded(junction), oneOf(sayWhetherNeeded(junction))},
    } {}
};

constexpr tAccessoryChannel
    kTKB_100Junction  (u"", kTemperatureChip, u"nZVQLX100::tTKB_100CJCSensorARI"),
    kTKB_68Junction   (u"", kTemperatureChip, u"nZVQLX100::tTKB_68CJCSensorARI"),
    kBNC_1870Junction (u"", kTemperatureChip, u"nZVQLX100::tBNC_1870CJCSensorARI"),
    kTKC_68Junction   (u"", kThermistor,      u"nZVQLX100::tTKC_68CJCSensorARI"),
    kTB_4483Junction  (u"", kThermistor,      u"nZVQLX100::tTB_4483CJCSensorARI"),
    kAutoZeroChannel  (u""),
    kJunctionAtAI0    (u"ai0"),
    kJunctionAtAI7    (u"ai7"),
    kFirstJunction    (u"_cjtemp0"),
    kSecondJunction   (u"_cjtemp1"),
    kThirdJunction    (u"_cjtemp2");

struct tTemperatureChip {
    tStep steps[4];

    constexpr tTemperatureChip(double degreesPerVolt, double degreesAtZero) : steps{
        {6383, "temperature chip: degrees per volt",   degreesPerVolt, oneOf(degreesPerVolt)},
        {6384, "temperature chip: degrees at 0 V",     degreesAtZero,  oneOf(degreesAtZero)},
        {6110, "lowest value expected",                0.0,            kAnyNumber},
        {6109, "highest value expected",               100.0,          kAnyNumber},
    } {}
};

constexpr tTemperatureChip
    kAccessoryChip (100.0, 0.0),
    kBoardChip     (-100.0, -50.0);

constexpr tStep kTKC_68Thermistor[]{
    {6345, "thermistor: Steinhart-Hart A",             0.0012873851,  oneOf(0.0012873851)},
    {6347, "thermistor: Steinhart-Hart B",             0.00023575235, oneOf(0.00023575235)},
    {6346, "thermistor: Steinhart-Hart C",             9.497806e-08,  oneOf(9.497806e-08)},
    {4193, "thermistor: reference resistor, in ohms",  4870.0,        atLeast(1e-07)},
    {6134, "excitation: voltage or current",           10322,         oneOf(10322)},
    {6132, "excitation: source",                       10167,         oneOf(10167)},
    {6133, "excitation: value",                        5.0,           oneOf(5.0)},
    {6110, "lowest value expected",                    0.0,           kAnyNumber},
    {6109, "highest value expected",                   100.0,         kAnyNumber},
};

constexpr tStep kTB_4483Thermistor[]{
    {6345, "thermistor: Steinhart-Hart A",             0.0012873851,  between(0.0012873851, 0.0012873851)},
    {6347, "thermistor: Steinhart-Hart B",             0.00023575235, between(0.00023575235, 0.00023575235)},
    {6346, "thermistor: Steinhart-Hart C",             9.497806e-08,  between(9.497806e-08, 9.497806e-08)},
    {4193, "thermistor: reference resistor, in ohms",  10000.0,       oneOf(10000.0)},
    {6134, "excitation: voltage or current",           10322,         oneOf(10322)},
    {6273, "resistance: number of wires",              3,             oneOf(3)},
    {6132, "excitation: source",                       10167,         oneOf(10167)},
    {6133, "excitation: value",                        2.5,           oneOf(2.5)},
    {6275, "excitation: value that scaling reckons with", 2.5,        oneOf(2.5)},
    {6110, "lowest value expected",                    0.0,           kAnyNumber},
    {6109, "highest value expected",                   100.0,         kAnyNumber},
    {10675, "gain of the accessory",                   1.0,           oneOf(1.0)},
};

constexpr tStep kShunt[]{
    {6131, "current shunt: resistance, in ohms",       50.0,          kAnyNumber},
    {6130, "current shunt: where it is",               10200,         oneOf(10200)},
};

constexpr tStep kMultimeter[]{
    {6131, "current shunt: resistance, in ohms",       0.1,           kAnyNumber},
    {6130, "current shunt: where it is",               10200,         oneOf(10200)},
    {6132, "excitation: source",                       10200,         oneOf(10200)},
    {6134, "excitation: voltage or current",           10134,         oneOf(10134)},
};

constexpr struct {
    const char* className;
    std::span<const tStep> steps;
} kInitializers[]{
    {"nZVQLX100::tTKB_100CJCChanARI",                kTKB_100Junction.steps},
    {"nZVQLX100::tTKB_100AIChanARI",                 kJunctionAtAI0.steps},
    {"nZVQLX100::tTKB_68CJCChanARI",                 kTKB_68Junction.steps},
    {"nZVQLX100::tTKB_68AIChanARI",                  kJunctionAtAI0.steps},
    {"nZVQLX100::tTKC_68CJCChanARI",                 kTKC_68Junction.steps},
    {"nZVQLX100::tTKC_68AIChanARI",                  kJunctionAtAI7.steps},
    {"nZVQLX100::tBNC_1870CJCChanARI",               kBNC_1870Junction.steps},
    {"nZVQLX100::tBNC_1870AIChanARI",                kJunctionAtAI0.steps},
    {"nZVQLX100::tTB_4483AutoZeroChanARI",           kAutoZeroChannel.steps},
    {"nZVQLX100::tTB_4483CJCChanARI",                kTB_4483Junction.steps},
    {"nZVQLX100::tTB_4483AIChanCJC0ARI",             kFirstJunction.steps},
    {"nZVQLX100::tTB_4483AIChanCJC1ARI",             kSecondJunction.steps},
    {"nZVQLX100::tTB_4483AIChanCJC2ARI",             kThirdJunction.steps},
    {"nZVQLX100::tTKB_100CJCSensorARI",              kAccessoryChip.steps},
    {"nZVQLX100::tTKB_68CJCSensorARI",               kAccessoryChip.steps},
    {"nZVQLX100::tBNC_1870CJCSensorARI",             kAccessoryChip.steps},
    {"nZVQLX100::tTKC_68CJCSensorARI",               kTKC_68Thermistor},
    {"nZVQLX100::tTB_4483CJCSensorARI",              kTB_4483Thermistor},
    {"nZVQLX100::nCurrentSensor::tSensorChannelARI", kShunt},
    {"nZVQLX100::nICTempSensor::tSensorChannelARI",  kBoardChip.steps},
    {"nZVQLX100::nDMMSensor::tSensorChannelARI",     kMultimeter},
};
// clang-format on

// One class for each row.
template <std::size_t row> class tRangeInitializer final
    : public nZVORB100::tRegistered<tRangeInitializer<row>, nZVMEL200::iAttributeRangeInitializer> {
  public:
    void initialize(nZVMEL200::iAttributeProvider& attributes, tStatus2& status) override {
        guarded(status, [&] { setDefaults(kInitializers[row].steps, attributes, status); });
    }
};

const tRowRegistrations<tRangeInitializer, kInitializers> registrations;

}
}
