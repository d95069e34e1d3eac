// The steps, constants and related contexts of the lab boards, composed from one table each for the multimeter's
// ranges, the shunts and the generator.
#include "plugin/boards/tables/lab_procedure.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/calibration_procedure.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/calibration/procedure_values.h"
#include "plugin/boards/calibration_procedure.h"
#include "plugin/boards/instrument_items.h"

#include <optional>

namespace nBoards {
namespace {

using namespace nInstrumentItem;
using enum tUsageTypeAI;
using tPart = tContextTemplate;
using tName = std::u16string_view;

// clang-format off
constexpr tPart item(u32 number)      { return {{kCalibrationItem, number}}; }
constexpr tPart channel(tName name)   { return {{kPhysicalChannel, name}}; }
constexpr tPart supplier(tName name)  { return {{kDataSupplierClassName, name}}; }
constexpr tPart facade(tName name)    { return {{kTaskFacadeClassName, name}}; }
constexpr tPart strategy(tName name)  { return {{kStorageStrategyClassName, name}}; }
constexpr tPart formatter(tName name) { return {{kFormattingStrategyClassName, name}}; }
constexpr tPart limits(double low, double high)      { return {{kMinimum, low}, {kMaximum, high}}; }
constexpr tPart range(double low, double high)       { return {{kRangeLow, low}, {kRangeHigh, high}}; }
constexpr tPart outputRange(double low, double high) { return {{kOutputRangeLow, low}, {kOutputRangeHigh, high}}; }
constexpr tPart clocked(double rate, u32 samples) {
    return {{kTimingType, tSampleTimingType::sampleClock}, {kSampleClockRate, rate}, {kSamplesPerChannel, samples}};
}

constexpr tName kAveragingClass[]{u"nZVCALPR100::tAveragingDataProcessor"},
                kDutyCycleClass[]{u"nZVCALPR100::tDutyCycleDataProcessor"};
constexpr double kIdentity[]{0.0, 1.0}, kNegation[]{0.0, -1.0};

constexpr tPart
    kAveraged{{kDataProcessorClassNames, kAveragingClass}},
    kHighShare{{kDataProcessorClassNames, kDutyCycleClass}},
    kScaled{{kCalibrationDataForm, tCalibrationDataForm::scaled}},
    kUnscaled{{kCalibrationDataForm, tCalibrationDataForm::unscaled}},
    kVoltsIn{{kMeasurementType, voltage}},
    kVoltsOut{{kOutputType, tUsageTypeAO::voltage}},

    // the source of the measurement
    kInputTask     = facade(u"nZVCALPR100::tAITaskFacade"),
    kFromInput     = supplier(u"nZVCALPR100::tAIDataSupplier") + kInputTask,
    kFromReference = supplier(u"nZVCALPR100::tAIReferenceDataSupplier") + kInputTask,
    kFromOutput    = supplier(u"nZVCALPR100::tAODataSupplier") + facade(u"nZVCALPR100::tAOTaskFacade"),
    kFromUser      = supplier(u"nZVCALPR100::tCalInputDataSupplier"),
    kFromGenerator = supplier(u"nZVQLR100::tHarlo2FGenDataSupplier") + facade(u"nZVCALPR4QLR100::tAOTaskFacade"),
    kFromEEPROM    = supplier(u"nZVQLR100::tHarlo2ScopeDataSupplier") + kInputTask,

    // how the constant is computed
    kScaling       = strategy(u"nZVCALPR100::tBaseScalingStorageStrategy"),
    kOwnScaling    = strategy(u"nZVCALPR4QLR100::tBaseScalingStorageStrategy"),
    kAsPair        = strategy(u"nZVCALPR100::tPassThroughStorageStrategy"),
    kAsList        = strategy(u"nZVCALPR100::tPassThroughFormattingStorageStrategy"),
    kByLine        = kScaling + formatter(u"nZVCALPR100::tLinearMeasuredVsCodesStorageStrategy"),
    kByQuotient    = kScaling + formatter(u"nZVCALPR100::tDivideMeasuredByActualStorageStrategy"),
    kAsScaledList  = kOwnScaling + formatter(u"nZVCALPR4QLR100::tPassThroughFormattingStorageStrategy"),
    kAsSquareWave  = kOwnScaling + formatter(u"nZVQLR100::tHarlo2FGenSquareWaveStorageStrategy"),
    kAsResistance  = kOwnScaling + formatter(u"nZVQLR100::tHarlo2DMMResistanceStorageStrategy"),

    // what the steps and the constants of an item share
    kOfInputResistance = item(kInputResistance) + range(-10, 10),
    kOfAmplifier       = item(kScopeAmplifier) + range(-10, 10) + kAsList,
    kOfSupply          = item(kSupplyVoltage) + outputRange(0, 0) + kByLine,
    kOfBase            = item(kBaseVoltage) + channel(u"_base") + range(0, 0) + kByQuotient,

    kInputResistanceStep = kOfInputResistance + kVoltsIn + limits(-10, 10) + kScaled + kFromReference + kAsScaledList,
    kAmplifierStep       = kOfAmplifier + kVoltsIn + limits(-10, 10) + kScaled + kAveraged + clocked(500'000, 500'000),
    // The gain of the oscilloscope's amplifiers is not measured.
    kAmplifierGainStep   = kAmplifierStep + kInputTask + kFromUser + tPart{{kCalibrationReference, 1.000319}};

constexpr tName kAmplifierChannels[]{u"_ai16", u"_ai17"}, kSupplyNames[]{u"vpsNeg", u"vpsPos"};
constexpr i32 kSupplyCodes[]{102, 307, 512, 717, 922};

// The multimeter's ranges, in the order in which they are stored.
constexpr struct tRangeRow {
    tInstrumentItem item;
    tUsageTypeAI type;
    double minimum, rangeLow, high, excitation;
    double suggested[5];

    constexpr tPart describe() const {
        return nBoards::item(item) + range(rangeLow, high) + tPart{{kMeasurementType, type}};
    }
} kRanges[]{
    {kRange100Millivolts,     voltage,    -0.1, -0.1, 0.1, 0,    {-0.09, -0.045, 0, 0.045, 0.09}},
    {kRange1Volt,             voltage,    -1,   -1,   1,   0,    {-0.9, -0.45, 0, 0.45, 0.9}},
    {kRange10Volts,           voltage,    -10,  -10,  10,  0,    {-9, -4.5, 0, 4.5, 9}},
    {kRange60Volts,           voltage,    -60,  -60,  60,  0,    {-54, -27, 0, 27, 54}},
    {kRange2Amperes,          current,    -2,   -2,   2,   0,    {-1.8, -0.9, 0, 0.9, 1.8}},
    {kRange100Ohms,           resistance, 0,    0,    100, 1e-3, {10, 30, 50, 70, 90}},
    {kRange1Kilohm,           resistance, 0,    0,    1e3, 1e-3, {100, 300, 500, 700, 900}},
    {kRange10Kilohms,         resistance, 0,    0,    1e4, 1e-4, {1e3, 3e3, 5e3, 7e3, 9e3}},
    {kRange100Kilohms,        resistance, 0,    0,    1e5, 1e-5, {1e4, 3e4, 5e4, 7e4, 9e4}},
    {kRange1Megohm,           resistance, 0,    0,    1e6, 5e-6, {1e5, 3e5, 5e5, 7e5, 9e5}},
    {kRange100Megohms,        resistance, 0,    0,    1e8, 5e-7, {1e7, 3e7, 5e7, 7e7, 9e7}},
    {kRange2AmperesAC,        acCurrent,  0,    -2,   2,   0,    {0.2, 0.6, 1.0, 1.4, 1.8}},
    {kRange500MilliamperesAC, acCurrent,  0,    -0.5, 0.5, 0,    {0.05, 0.15, 0.25, 0.35, 0.45}},
    {kRange20VoltsAC,         acVoltage,  0,    -20,  20,  0,    {2, 6, 10, 14, 18}},
    {kRange2VoltsAC,          acVoltage,  0,    -2,   2,   0,    {0.2, 0.6, 1.0, 1.4, 1.8}},
    {kRange200MillivoltsAC,   acVoltage,  0,    -0.2, 0.2, 0,    {0.02, 0.06, 0.1, 0.14, 0.18}}};
constexpr tInstrumentItem kRangeBeforeInputResistance = kRange100Megohms;

constexpr struct tShuntRow {
    tInstrumentItem item;
    double ohms, suggested[1];

    constexpr tPart describe() const { return nBoards::item(item) + channel(u"_dutNeg") + range(0, 0) + kByQuotient; }
} kShunts[]{
    {kShunt10Kilohms, 10000, {0.04}},
    {kShunt100Ohms,   100,   {0.0004}},
    {kShunt1Ohm,      1,     {4e-5}}};

// Which constants an item has.
enum tStores { offsetOnly = 1, gainOnly = 2, both = 3 };
constexpr std::optional<u32> swept = {}, unused = {};
constexpr auto sine = tFunctionType::sine, square = tFunctionType::square;
constexpr u32 ofOffset = nRelatedContext::kOffset, ofGain = nRelatedContext::kGain;

// The generator's steps. An item with several of them has its constants in the row of the first.
constexpr struct tGeneratorRow {
    tInstrumentItem item;
    std::optional<u32> amplitude, dutyCycle, offset; // codes
    u32 subject;
    tFunctionType function;
    double hertz;
    tPart processor, computation;
    int stores;

    constexpr tPart describe() const { return nBoards::item(item) + outputRange(0, 0) + computation; }
} kGeneratorSteps[]{
    {kOffset,           0,     unused, swept, ofOffset, sine,   1000, {},         kAsPair,       offsetOnly},
    {kOffsetGain,       0,     unused, 102,   ofOffset, sine,   1000, kAveraged,  kByLine,       gainOnly},
    {kOffsetGain,       0,     unused, 922,   ofOffset, sine,   1000, kAveraged,  kByLine,       0},
    {kAmplitude,        swept, unused, 512,   ofGain,   sine,   1000, {},         kAsPair,       both},
    {kSquareOffset,     0,     512,    swept, ofOffset, square, 1000, {},         kAsSquareWave, offsetOnly},
    {kSquareOffsetGain, 0,     512,    102,   0,        square, 1000, kAveraged,  kAsSquareWave, gainOnly},
    {kSquareOffsetGain, 0,     512,    922,   0,        square, 1000, kAveraged,  kAsSquareWave, 0},
    {kDutyCycle,        172,   102,    512,   ofGain,   square, 10,   kHighShare, kByLine,       both},
    {kDutyCycle,        172,   512,    512,   ofGain,   square, 10,   kHighShare, kByLine,       0},
    {kDutyCycle,        172,   922,    512,   ofGain,   square, 10,   kHighShare, kByLine,       0},
    {kSquareAmplitude,  swept, 512,    512,   ofGain,   square, 1000, {},         kAsPair,       both}};
// clang-format on

constexpr tPart makeStep(const tGeneratorRow& row) {
    tPart step = row.describe() + kFromGenerator + kScaled + row.processor +
                 tPart{{kOutputType, tUsageTypeAO::functionGenerator},
                       {kGeneratorFunction, row.function},
                       {kGeneratorFrequency, row.hertz}};
    if (row.amplitude) step.add({kGeneratorAmplitudeCode, *row.amplitude});
    if (row.dutyCycle) step.add({kGeneratorDutyCycleCode, *row.dutyCycle});
    if (row.offset) step.add({kGeneratorOffsetCode, *row.offset});
    if (row.subject != 0) step.add({kSuggestedValues, static_cast<i32>(row.subject)});
    return step;
}

constexpr auto makeSteps(bool hasAmplifiers) {
    tConstantList<tProcedureStep, 73> steps;
    const auto add = [&](u32 setUp, std::initializer_list<tPart> parts) {
        for (const tPart& part : parts) steps.add({setUp, part});
    };
    for (const tRangeRow& row : kRanges) {
        tPart shared = row.describe() + limits(row.minimum, row.high);
        if (row.excitation != 0)
            shared =
                shared + tPart{{kExcitationSource, tExcitationSource::internal}, {kExcitationValue, row.excitation}};
        add(row.item, {shared + kFromInput + kUnscaled + kAveraged + kByLine, shared + kFromUser});
    }
    add(kInputResistance, {kInputResistanceStep, kOfInputResistance + kFromUser});

    const tPart meanVolts = kVoltsIn + kScaled + kAveraged, oneSecond = kFromInput + clocked(100'000, 100'000);
    for (const tShuntRow& row : kShunts)
        add(row.item, {row.describe() + meanVolts + oneSecond + tPart{{kInputShunt, row.ohms}},
                       row.describe() + meanVolts + kFromUser});
    add(kBaseVoltage, {channel(u"_ao0Impedance") + kFromOutput + kVoltsOut + outputRange(-5, 5) +
                           tPart{{kOutputMinimum, -5.0}, {kOutputMaximum, 5.0}, {kCalibrationOutput, 1.0}},
                       kOfBase + meanVolts + limits(0, 1) + oneSecond, kOfBase + meanVolts + limits(0, 1) + kFromUser});

    add(kOutputSetUp, {kOfSupply + kVoltsOut + kFromOutput});
    add(kReadingSetUp, {kOfSupply + kVoltsOut + kFromUser});

    for (const tGeneratorRow& row : kGeneratorSteps) add(kGenerator, {makeStep(row)});
    for (const tGeneratorRow& row : kGeneratorSteps) add(kSelfCalibrationSetUp, {makeStep(row) + channel(u"fgen")});
    if (!hasAmplifiers) return steps;

    add(kScopeAmplifier, {kAmplifierStep + kFromReference, kAmplifierGainStep});
    for (const tName name : kAmplifierChannels)
        add(kSelfCalibrationSetUp,
            {kAmplifierStep + channel(name) + kFromEEPROM + tPart{{kCoefficientKind, kOffsetCoefficient}},
             kAmplifierGainStep + channel(name)});
    return steps;
}

constexpr auto makeConstants(bool hasAmplifiers) {
    tConstantList<tPart, 55> constants;
    const auto add = [&](const tPart& described, int stores, std::span<const double> polynomial = kIdentity) {
        const tPart form =
            described + tPart{{kStorageDataType, tStorageDataType::float32}, {kStoragePolynomial, polynomial}};
        if (stores & offsetOnly) constants.add(form + tPart{{kCoefficientKind, kOffsetCoefficient}});
        if (stores & gainOnly) constants.add(form + tPart{{kCoefficientKind, kGainCoefficient}});
    };
    for (const tGeneratorRow& row : kGeneratorSteps) add(row.describe() + channel(u"fgen"), row.stores);
    for (const tShuntRow& row : kShunts) add(row.describe(), gainOnly, kNegation);
    add(kOfBase, gainOnly);
    for (const tName name : kAmplifierChannels) {
        if (!hasAmplifiers) break;
        add(kOfAmplifier + channel(name), offsetOnly, kNegation);
        add(kOfAmplifier + channel(name), gainOnly);
    }
    for (const tName name : kSupplyNames) add(kOfSupply + channel(name), both);
    for (const tRangeRow& row : kRanges) {
        add(row.describe() + channel(u"dmm") + (row.type == resistance ? kAsResistance : kByLine), both);
        if (row.item == kRangeBeforeInputResistance)
            add(kOfInputResistance + channel(u"dmm") + kVoltsIn + kAsScaledList, gainOnly);
    }
    return constants;
}

constexpr auto makeRelated() {
    using nRelatedContext::kMeasurement;
    tConstantList<tRelatedContext, 31> related;
    for (const tRangeRow& row : kRanges)
        related.add({kMeasurement, item(row.item) + channel(u"dmm"), {{kSuggestedValues, row.suggested}}});
    related.add({nRelatedContext::kInputResistance, channel(u"dmm") + kAsResistance, kInputResistanceStep});

    const tPart squareAmplitude =
        item(kSquareAmplitude) + outputRange(0, 0) + kAsPair + tPart{{kGeneratorDutyCycleCode, 512u}};
    related.add(
        {ofGain, squareAmplitude, item(kSquareOffsetGain) + kAsSquareWave + tPart{{kGeneratorAmplitudeCode, 0u}}});
    related.add({ofOffset, squareAmplitude, item(kSquareOffset) + kAsSquareWave});

    // The duty cycle is measured over one period.
    const tPart input = channel(u"_ai20") + kVoltsIn + limits(-10, 10) + facade(u"nZVCALPR4QLR100::tAITaskFacade");
    for (const tGeneratorRow& row : kGeneratorSteps)
        if (row.stores != 0)
            related.add({kMeasurement, item(row.item),
                         input + (row.item == kDutyCycle ? clocked(1e6, 101'296) : clocked(1e5, 10'000))});

    for (const tShuntRow& row : kShunts)
        related.add({kMeasurement, item(row.item), {{kSuggestedValues, row.suggested}}});
    for (const tName name : kSupplyNames)
        related.add({kMeasurement, channel(name), {{kSuggestedValues, kSupplyCodes}}});
    return related;
}

constexpr auto kSteps = makeSteps(true), kStepsWithDigitizer = makeSteps(false);
constexpr auto kConstants = makeConstants(true), kConstantsWithDigitizer = makeConstants(false);
constexpr auto kRelated = makeRelated();

// Dates, temperatures and texts are written by the manager of the multifunction part.
constexpr tHeaderFlags kHeader{.longestInformationText = 5};
constexpr std::string_view kCollectorClass = "nZVQLR100::tHarlo2DataCollector";

}

constinit const tCalibrationProcedure kLabProcedure{kCollectorClass, kSteps, &kHeader, kConstants, kRelated};
constinit const tCalibrationProcedure kLabProcedureWithDigitizer{kCollectorClass, kStepsWithDigitizer, &kHeader,
                                                                 kConstantsWithDigitizer, kRelated};

}
