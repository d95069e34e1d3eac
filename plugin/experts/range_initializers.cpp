// The classes by which the channels of accessories and sensors get their defaults and ranges. They are made by name:
// kSensorRangesClass of a channel, or a table of the accessory's channels, says which one.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/broker/registered_rows.h"
#include "framework/status/guard.h"
#include "plugin/boards/attributes/set_defaults.h"

namespace nZVQLX100 {
namespace {

using enum tBuiltInSensor;

// The capability is worked out from the junction's name, so that the two attributes cannot
// contradict each other: kJunctionAtAI0 names ai0 and thus gets withJunction.
constexpr tCJCCapability capabilityOf(std::u16string_view junction) {
    return junction.empty() ? tCJCCapability::withoutJunction : tCJCCapability::withJunction;
}

// clang-format off
struct tAccessoryChannel {
    // A step is an attribute, its default and the range of values it may take. The steps are
    // stored in the object itself, and kInitializers only points to them, so these objects must be
    // constants of static lifetime.
    tStep steps[4];

    // Thermocouples need a cold junction: another channel, which measures the temperature there with a sensor of its
    // own. Without such a sensor the user may name a class.
    constexpr explicit tAccessoryChannel(std::u16string_view junction, tBuiltInSensor sensor = none,
                                         std::u16string_view sensorClass = u"") : steps{
        {kColdJunctionChannel, junction, oneOf(junction)},
        {kBuiltInSensor,       sensor,   oneOf(sensor)},
        {kSensorRangesClass, sensorClass,
               sensorClass.empty() ? tRange<std::u16string_view>() : oneOf(sensorClass)},
        {kColdJunctionCapability, capabilityOf(junction), oneOf(capabilityOf(junction))},
    } {}
};

// A constant describes either a channel that measures the temperature at a junction or one that
// relies on such a channel. kTKB_100Junction allows only temperatureChip as sensor and only its
// own sensor class, which is a row of kInitializers too. kJunctionAtAI0 allows only ai0 as
// junction and none as sensor, but leaves the sensor class open. A class name given here must
// equal the className of its row, or the sensor's defaults cannot be found by that name.
constexpr tAccessoryChannel
    kTKB_100Junction  (u"", temperatureChip, u"nZVQLX100::tTKB_100CJCSensorARI"),
    kTKB_68Junction   (u"", temperatureChip, u"nZVQLX100::tTKB_68CJCSensorARI"),
    kBNC_1870Junction (u"", temperatureChip, u"nZVQLX100::tBNC_1870CJCSensorARI"),
    kTKC_68Junction   (u"", thermistor,      u"nZVQLX100::tTKC_68CJCSensorARI"),
    kTB_4483Junction  (u"", thermistor,      u"nZVQLX100::tTB_4483CJCSensorARI"),
    kAutoZeroChannel  (u""),
    kJunctionAtAI0    (u"ai0"),
    kJunctionAtAI7    (u"ai7"),
    kFirstJunction    (u"_cjtemp0"),
    kSecondJunction   (u"_cjtemp1"),
    kThirdJunction    (u"_cjtemp2");

// The steps of a temperature sensor that is a chip. The two options are fixed, as oneOf admits
// nothing but the default. Minimum and maximum start at 0 and 100 but may be set to other numbers.
struct tTemperatureChip {
    tStep steps[4];

    constexpr tTemperatureChip(double first, double second) : steps{
        {kOption6383, first,  oneOf(first)},
        {kOption6384, second, oneOf(second)},
        {kMinimum,    0.0,    kAnyNumber},
        {kMaximum,    100.0,  kAnyNumber},
    } {}
};

// The first number goes to kOption6383 and the second to kOption6384, so kBoardChip sets them to
// -100 and -50. Both are doubles, so exchanged arguments would still compile.
constexpr tTemperatureChip
    kAccessoryChip (100.0, 0.0),
    kBoardChip     (-100.0, -50.0);

// A, B and C are the coefficients of the Steinhart-Hart equation, 1/T = A + B ln R + C (ln R)^3,
// with T in kelvins. For R = 5000 ohms the terms are 0.0012874, 0.0020079 and 0.0000587; their
// sum, 0.0033540, gives T = 298.15 K, which is 25 degrees Celsius. The coefficients and the
// excitation are fixed, while kOption4193 may be any value from 1e-07 up, which keeps it above
// zero.
constexpr tStep kTKC_68Thermistor[]{
    {kThermistorA,                   0.0012873851,                         oneOf(0.0012873851)},
    {kThermistorB,                   0.00023575235,                        oneOf(0.00023575235)},
    {kThermistorC,                   9.497806e-08,                         oneOf(9.497806e-08)},
    {kOption4193,                    4870.0,                               atLeast(1e-07)},
    {kExcitationQuantity,            tExcitationVoltageOrCurrent::voltage, oneOf(tExcitationVoltageOrCurrent::voltage)},
    {kExcitationSource,              tExcitationSource::external,          oneOf(tExcitationSource::external)},
    {kExcitationValue,               5.0,                                  oneOf(5.0)},
    {kMinimum,                       0.0,                                  kAnyNumber},
    {kMaximum,                       100.0,                                kAnyNumber},
};

// The coefficients are those of kTKC_68Thermistor, so a correction to one table probably concerns
// the other. Here between has equal bounds, which leaves a single value. Unlike there, kOption4193
// is fixed, and the excitation is 2.5 instead of 5, with kExcitationScalingValue set to the same
// number.
constexpr tStep kTB_4483Thermistor[]{
    {kThermistorA,                   0.0012873851,                         between(0.0012873851, 0.0012873851)},
    {kThermistorB,                   0.00023575235,                        between(0.00023575235, 0.00023575235)},
    {kThermistorC,                   9.497806e-08,                         between(9.497806e-08, 9.497806e-08)},
    {kOption4193,                    10000.0,                              oneOf(10000.0)},
    {kExcitationQuantity,            tExcitationVoltageOrCurrent::voltage, oneOf(tExcitationVoltageOrCurrent::voltage)},
    {kResistanceConfiguration,       tResistanceConfiguration{3},          oneOf(tResistanceConfiguration{3})},
    {kExcitationSource,              tExcitationSource::external,          oneOf(tExcitationSource::external)},
    {kExcitationValue,               2.5,                                  oneOf(2.5)},
    {kExcitationScalingValue,        2.5,                                  oneOf(2.5)},
    {kMinimum,                       0.0,                                  kAnyNumber},
    {kMaximum,                       100.0,                                kAnyNumber},
    {kOption10675,                   1.0,                                  oneOf(1.0)},
};

// The resistance is only a default that may be replaced by another number, but the source has to
// stay internal.
constexpr tStep kShunt[]{
    {kCurrentShuntResistance, 50.0,                       kAnyNumber},
    {kOption6130,             tSourceSelection::internal, oneOf(tSourceSelection::internal)},
};

// This differs from kShunt in the default resistance, 0.1 instead of 50, and in that it also fixes
// the excitation to an internal current.
constexpr tStep kMultimeter[]{
    {kCurrentShuntResistance, 0.1,                                  kAnyNumber},
    {kOption6130,             tSourceSelection::internal,           oneOf(tSourceSelection::internal)},
    {kExcitationSource,       tExcitationSource::internal,          oneOf(tExcitationSource::internal)},
    {kExcitationQuantity,     tExcitationVoltageOrCurrent::current, oneOf(tExcitationVoltageOrCurrent::current)},
};

// The position of a row is the template argument of its class. Several rows may share the same
// steps: kJunctionAtAI0 serves three accessories, and kAccessoryChip serves three sensors, so a
// change to such a constant reaches them all.
constexpr struct {
    // This is narrow text, while the sensor classes above are UTF-16 literals. A renamed sensor
    // class has to be changed in both forms.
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
    // The object holds no data of its own, because the row is part of its type:
    // tRangeInitializer<0> applies the steps of kTKB_100Junction.
    void initialize(nZVMEL200::iAttributeProvider& attributes, tStatus2& status) override {
        guarded(status, [&] { setDefaults(kInitializers[row].steps, attributes, status); });
    }
};

// The template is local to this file, so other code can reach its classes only by their registered
// names. This object ties each row's class to its name.
const tRowRegistrations<tRangeInitializer, kInitializers> registrations;

}
}
