// From the data map to the storage, for each strategy and each data type.
#include "framework/calibration/procedure_values.h"
#include "plugin/boards/instrument_items.h"
#include "plugin/calibration/procedure/storage_strategies.h"
#include "tests/plugin/calibration/procedure/bench.h"

#include <cmath>

namespace {

using nInstrumentItem::kDutyCycle, nInstrumentItem::kSquareAmplitude, nInstrumentItem::kSquareOffset,
    nInstrumentItem::kSquareOffsetGain;
using nZVCALPR4QLR100::tBaseScalingStorageStrategy;
using tList = std::vector<double>;

constexpr const char16_t *kLinear = u"nZVCALPR100::tLinearMeasuredVsCodesStorageStrategy",
                         *kDivide = u"nZVCALPR100::tDivideMeasuredByActualStorageStrategy",
                         *kList = u"nZVCALPR4QLR100::tPassThroughFormattingStorageStrategy",
                         *kPair = u"nZVCALPR100::tPassThroughStorageStrategy",
                         *kOhms = u"nZVQLR100::tHarlo2DMMResistanceStorageStrategy",
                         *kSquare = u"nZVQLR100::tHarlo2FGenSquareWaveStorageStrategy";
constexpr double kGain = kGainCoefficient, kOffset = kOffsetCoefficient;

// Fixture for one constant at a time: constant() describes it, file() puts its measurements into
// the data map under the key built from that description, and store() runs the strategy that the
// description names and hands back the outcome.
class Strategies : public Bench {
  protected:
    tCalibrationContext constant(const char16_t* formatter, double kind, double item = 1,
                                 tStorageDataType type = tStorageDataType::float32) {
        auto context = contextOf({{kPhysicalChannel, u"ch0"},
                                  {kRangeHigh, 1.0},
                                  {kRangeLow, 0.0},
                                  {kCalibrationItem, item},
                                  {kFormattingStrategyClassName, formatter},
                                  {kCoefficientKind, kind},
                                  {kStorageDataType, double(type)}});
        // The polynomial 0 + 1·x leaves a value as it is, so the tests see what the strategy
        // itself computed.
        context.setValue(kStoragePolynomial, {0.0, 1.0}, status);
        return context;
    }
    void file(const tCalibrationContext& context, const tList& measured, const tList& reference) {
        // The length of a list picks the form of the value: empty becomes a null pointer, one
        // number a float scalar, more a list of doubles. A row such as {2} therefore tests a
        // scalar, not a list of length one.
        const auto toValue = [](const tList& list) {
            return list.empty() ? nullptr : list.size() == 1 ? makeValue(static_cast<float>(list[0])) : makeValue(list);
        };
        // Filing again under the same key replaces the earlier entry, which lets rows with equal
        // contexts follow one another.
        data.setEntry(data.buildKey(context, status), {toValue(measured), toValue(reference)}, status);
    }
    // The code, or else the constant.
    double store(const tCalibrationContext& context) {
        tBaseScalingStorageStrategy scaling;
        scaling.initialize(proxyOf(*board), status);
        // Without this, a constant staged by an earlier case would be counted for one that is
        // refused.
        storage.staged.clear();
        scaling.store(context, data, storage, status);
        storage.values = storage.staged;
        // A refusal must leave nothing staged, and a success exactly one constant. The check comes
        // before takeCode(), which resets the status that isFatal() looks at.
        EXPECT_EQ(storage.values.size(), status.isFatal() ? 0u : 1u);
        return storage.values.empty() ? takeCode() : storage.getNumber(storage.values.begin()->first);
    }

    tCalibrationDataMap data;
};

TEST_F(Strategies, ComputeOrRefuse) {
    // clang-format off
    const struct {
        const char16_t* formatter;
        double kind, item;
        // For the linear strategy the line is reference = gain · measured + offset: 5, 7, 9 over
        // 1, 2, 3 gives 2 and 3. Putting 7.1 or 8 in the middle leaves the slope at (9 - 5) / (3 -
        // 1) = 2, so what separates the accepted row from the refused one is the distance from the
        // line. The dividing strategy gives (2 + 4) / (1 + 3) = 1.5, which is not the mean of the
        // two quotients, and refuses references that add up to 0.
        tList measured, reference;
        // In this table a negative result is a status code and the others are constants. The list
        // strategy takes element 0 for the offset and element 1 for the gain, from the reference
        // when nothing was measured. A leading NaN counts as no data, although the gain would have
        // been the 8 behind it.
        double result;
    } cases[]{
        {kLinear, kGain,   1, {1, 2, 3}, {5, 7, 9}, 2},
        {kLinear, kOffset, 1, {1, 2, 3}, {5, 7, 9}, 3},
        {kLinear, 14686,   1, {1, 2, 3}, {5, 7, 9}, -50003},
        {kLinear, kGain,   1, {},        {},        -225349},
        {kLinear, kGain,   1, {1, 2},    {},        -50150},
        {kLinear, kGain,   1, {1, 2, 3}, {5, 7},    -50150},
        {kLinear, kGain,   1, {2, 2},    {5, 7},    -50150},
        {kLinear, kGain,   1, {1, 2},    {5, 5},    -200157},
        {kLinear, kGain,   1, {1, 2, 3}, {5, 7.1, 9}, 2}, // stated with few digits
        {kLinear, kGain,   1, {1, 2, 3}, {5, 8, 9}, -200157}, // not on a line
        {kLinear, kGain,   1, {1},       {5},       -50150},
        {kDivide, kGain,   1, {2, 4},    {1, 3},    1.5},
        {kDivide, kGain,   1, {2, 4},    {1, -1},   -50150},
        {kList,   kGain,   1, {2, 4},    {6, 8},    4},
        {kList,   kOffset, 1, {},        {6, 8},    6},
        {kList,   kGain,   1, {2},       {},        -50150},
        {kList,   kGain,   1, {},        {NAN, 8},  -225349},
        {kPair,   kGain,   1, {2},       {3},       3},
        {kPair,   kOffset, 1, {2},       {},        -50150},
        {kPair,   kGain,   1, {},        {},        -225349},
        {kOhms,   kGain,   1, {1, 2},    {10, 30},  20}, // nothing is related to it
        {kSquare, kOffset, kSquareOffset, {509}, {0},       509},
        {kSquare, kGain,   kSquareOffset, {509}, {0},       -50150},
        {kSquare, kOffset, kSquareOffset, {509}, {},        -225349},
        {kSquare, kGain,   kDutyCycle,    {1, 2}, {3, 4},   -50003},
        {u"nZVCALPR4QLR100::tBaseScalingStorageStrategy", kGain, 1, {1, 2}, {3, 4}, -50150},
        {u"nZVCALPR4QLR100::tDataCollector",              kGain, 1, {1, 2}, {3, 4}, -89000}};
    // clang-format on
    for (const auto& [formatter, kind, item, measured, reference, result] : cases) {
        const auto context = constant(formatter, kind, item);
        file(context, measured, reference);
        // The row number comes from the address of the bound member: the distance in pointers
        // times their size, divided by the size of a row. This needs the binding by reference and
        // formatter as the first member.
        EXPECT_EQ(store(context), result)
            << "case " << (&formatter - &cases[0].formatter) * sizeof formatter / sizeof cases[0];
    }
}

// Integers are cut toward zero and then wrapped to their width: 300.7 becomes 300 and 300 - 256 =
// 44, and 40000 - 65536 = -25536. Wrapping has limits, since 2^31 is refused for signed16 and 2^63
// for unsigned8. NaN has no integer, and 1e39 exceeds the range of float.
TEST_F(Strategies, ConvertToEachDataType) {
    using enum tStorageDataType;
    const struct {
        tStorageDataType type;
        double value, result;
        // Stays null in the rows that expect a status code, where no stored object exists to ask
        // for its class.
        const char* className = nullptr;
    } cases[]{{unsigned8, 300.7, 44, "unsigned char"},
              {unsigned16, -1.5, 65535, "unsigned short"},
              {signed16, -2.9, -2, "short"},
              {signed16, 40000, -25536, "short"},
              {unsigned32, 0x1p32 + 5, 5, "unsigned long"},
              {otherUnsigned32, -1, 0xFFFFFFFF, "unsigned long"},
              {signed32, -0x1p31 - 0.5, -0x1p31, "long"},
              {float32, 0.1, 0.1f, "float"},
              {tStorageDataType{14704}, 1, -50003},
              {signed16, 0x1p31, -200077},
              {unsigned8, 0x1p63, -200077},
              {signed32, NAN, -200077},
              {float32, 1e39, -200077}};
    for (const auto& [type, value, result, className] : cases) {
        const auto context = constant(kList, kGain, 1, type);
        // The value goes in second place, where the list strategy looks for a gain.
        file(context, {0, value}, {});
        EXPECT_EQ(store(context), result) << i32(type) << ' ' << value;
        if (!className) continue;
        // The number alone would not show the type, as 44 fits a short just as well.
        EXPECT_EQ(storage.find("ch0:14684")->getClass(status.plain()).getName(),
                  std::string("nZVAVL100::tValue<") + className + '>');
    }

    auto context = constant(kList, kGain);
    file(context, {0, 3}, {});
    // Coefficients run from the constant term upward: 1 + 2·3 - 1·9 = -2.
    context.setValue(kStoragePolynomial, {1.0, 2.0, -1.0}, status);
    EXPECT_EQ(store(context), -2);
    // A missing polynomial is refused, not taken as the identity.
    context.remove(kStoragePolynomial);
    EXPECT_EQ(store(context), -50150);
}

// The amplitude's line through (1, 200) and (2, 300) meets 0 V at code 100. The other two
// constants tell which voltage the middle code 512 puts out, and that is taken off the measured
// levels before the line is drawn.
TEST_F(Strategies, TheSquareWavesLevelsLoseTheOffsetOfTheMiddleCode) {
    static constexpr nBoards::tRelatedContext related[]{
        {nRelatedContext::kGain, {}, {{kCalibrationItem, kSquareOffsetGain}}},
        {nRelatedContext::kOffset, {}, {{kCalibrationItem, kSquareOffset}}}};
    procedure.related = related;
    const auto amplitude = constant(kSquare, kOffset, kSquareAmplitude);
    file(amplitude, {1, 2}, {200, 300});
    // The slope is (112 - 912) / (4 + 4) = -100 codes per volt.
    file(constant(kSquare, kGain, kSquareOffsetGain), {4, -4}, {112, 912});
    EXPECT_EQ(store(amplitude), -50150); // the offset was not measured
    file(constant(kSquare, kOffset, kSquareOffset), {512}, {0});
    EXPECT_EQ(store(amplitude), 100);
    // (512 - 562) / -100 = 0.5 V, so the levels become 0.5 and 1.5, and the line meets 0 V at 200
    // - 50 = 150.
    file(constant(kSquare, kOffset, kSquareOffset), {562}, {0}); // 0.5 V at the middle code
    EXPECT_EQ(store(amplitude), 150);
}

}
