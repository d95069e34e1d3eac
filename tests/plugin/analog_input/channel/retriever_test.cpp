// Constants of a board's calibration, as they come out of the store of its host.

#include "tests/plugin/analog_input/channel/input_task.h"

#include "plugin/boards/input_ranges.h"

#include <bit>

namespace nZVQLX100 {
namespace {

using namespace nBoards;

// Checks how calibration constants, stored as raw bytes, become scaling coefficients and which
// warnings or errors come with them. A test plugs a simulated board, patches words of its stored
// block, loads them and asks for the coefficients of a range. A query answers from what was
// loaded, not from the store, so loading has to follow a patch. The last test needs no board and
// takes channel names apart.
constexpr u32 kGood = 0x70AF, kBest = 0x70B6;
constexpr float kStep = 20.0f / 65536;

class CalibrationData : public InputTask {
  protected:
    // Puts a word into the store, by its place in the block, and loads it anew.
    void store(u32 place, u32 word) {
        tStatus2 status;
        const auto guid = simulated->getGUID();
        auto block = computer.configuration.getProperty(guid, kCalibrationCapability, kCalibrationConstants, status);
        // The low byte comes first: 0.125f is 0x3E000000, so at place 33 the bytes 132 to 135
        // become 00, 00, 00 and 3E.
        for (u32 i = 0; i < 4; ++i) block.at(4 * place + i) = static_cast<u8>(word >> 8 * i);
        computer.configuration.setProperty(guid, kCalibrationCapability, kCalibrationConstants, block, status);
        constants->loadCalibration(status);
        EXPECT_GE(status.getCode(), 0);
    }
    // Keeps the bit pattern, where a conversion would turn 0.125 into 0. A plain int would be
    // ambiguous between the two overloads, hence the suffix in store(0, 2u).
    void store(u32 place, float number) { store(place, std::bit_cast<u32>(number)); }

    std::vector<double> get(const tInputCalibrationQuery& query, i32 expected = 0) {
        tStatus2 status;
        const auto coefficients = constants->getCoefficients(query, status);
        EXPECT_EQ(status.getCode(), expected);
        return coefficients;
    }
};

// Places count words of 32 bits. A polynomial takes five, its degree and then the coefficients
// from the constant to the cubic one, so the second starts at place 5 and the fourth at 15.
constexpr u32 kPolynomialWords = 5, kOffsetOf10V = 33, kGainOf10V = 32;

TEST_F(CalibrationData, JoinsThePolynomialOfTheBoardWithTheLineOfTheRange) {
    plug(kBest);
    const float second[]{0.5f, 1.25f, 0.0f, 1e-9f};
    for (u32 i = 0; i < 4; ++i) store(kPolynomialWords + 1 + i, second[i]);
    store(kOffsetOf10V, 0.125f);
    const double gain = 20.0 / (1 << 18);
    EXPECT_EQ(get({.range = k10V, .channel = u"ai0"}), (std::vector{0.125, gain, 0.0, 0.0}));
    // The line of the range is applied to the result of the polynomial, so the gain multiplies the
    // four coefficients and the offset is added to the constant one alone.
    EXPECT_EQ(get({.range = k10V, .channel = u"ai0", .polynomial = 2}),
              (std::vector{gain * 0.5 + 0.125, gain * 1.25, 0.0, gain * double(1e-9f)}));
    EXPECT_EQ(get({.range = k10V, .channel = u"ai0", .offset = 7.0})[0], 7.0) << "the user's, which is not checked";
}

TEST_F(CalibrationData, KeepsItsOffsetWhenTheUserSetsTheDefaultOfTheCodeOffset) {
    plug(kGood);
    store(kOffsetOf10V, 0.0625f);
    tAIChannelExpert& channel = addChannel(u"ai0");
    // 100 codes are about 0.0305 V. Setting 0 afterwards has to bring back the stored 0.0625 V.
    for (const double codes : {100.0, 0.0}) {
        set(channel, kCodeOffset, codes);
        compile();
        EXPECT_DOUBLE_EQ(scale(channel, 0), codes == 0.0 ? 0.0625 : codes * 20.0 / 65536);
    }
}

TEST_F(CalibrationData, ReplacesWhatNoBoardCanHave) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // Finite but implausible values give 200041, the others 200042. A bad gain is replaced by
    // 0.0003082, about one percent above the ideal 20 / 65536.
    const struct {
        u32 place;
        float stored;
        std::vector<double> coefficients;
    } cases[]{{kOffsetOf10V, 1.0f, {0.0, kStep, 0.0, 0.0}},
              {kOffsetOf10V, nan, {0.0, kStep, 0.0, 0.0}},
              {3, nan, {0.0, kStep, 0.0, 0.0}}, // the quadratic coefficient
              {4, std::numeric_limits<float>::infinity(), {0.0, kStep, 0.0, 0.0}},
              {kGainOf10V, 1.0f, {0.0, 0.0003082, 0.0, 0.0}},
              {kGainOf10V, nan, {0.0, 0.0003082, 0.0, 0.0}}};
    for (const auto& [place, stored, coefficients] : cases) {
        plug(kGood);
        store(4, 1e-12f); // the cubic coefficient goes with the others
        store(place, stored);
        EXPECT_EQ(get({.range = k10V, .channel = u"ai0"}, std::isfinite(stored) ? 200041 : 200042), coefficients)
            << place;
    }
}

TEST_F(CalibrationData, TakesPolynomialsOfAnotherDegreeAsTheyAreNeeded) {
    plug(kGood);
    tStatus2 status;
    store(0, 2u);
    constants->loadCalibration(status);
    EXPECT_EQ(status.getCode(), 200016);
    EXPECT_EQ(get({.range = k10V, .channel = u"ai0"}).size(), 4u);

    store(0, 3u);
    store(3 * kPolynomialWords, 2u);
    // A new status, as the warning in the old one would hide that loading accepts this degree.
    tStatus2 notNeeded;
    constants->loadCalibration(notNeeded);
    EXPECT_EQ(notNeeded.getCode(), 0);
    EXPECT_EQ(get({.range = k10V, .channel = u"ai0", .polynomial = 4}).size(), 1u);
}

TEST_F(CalibrationData, RefusesWhatItCannotAnswer) {
    plug(kGood);
    get({.range = k2V, .channel = u"ai0"}, kUndefined); // not a range of the board
    get({.range = k10V, .channel = u"ai0", .polynomial = 5}, -200157);

    tStatus2 twice, notLoaded, notInitialized, gone, tooShort;
    const IwqsObjectEZPtr store(computer.configuration, simulated->getGUID());
    constants->initialize(store, board, twice);
    EXPECT_EQ(twice.getCode(), kInternal);

    // The order is initialize, loadCalibration, getCoefficients; leaving out either of the first
    // two ends in kNullPointer.
    tDCalAICalibrationDataRetriever fresh;
    fresh.loadCalibration(notInitialized);
    EXPECT_EQ(notInitialized.getCode(), kNullPointer);
    tStatus2 status;
    fresh.initialize(store, board, status);
    fresh.getCoefficients({.range = k10V, .channel = u"ai0"}, notLoaded);
    EXPECT_EQ(notLoaded.getCode(), kNullPointer);

    // 100 bytes are 25 words, which end before the gain of the 10 V range at place 32.
    computer.configuration.setProperty(simulated->getGUID(), kCalibrationCapability, kCalibrationConstants,
                                       std::vector<u8>(100), status);
    fresh.loadCalibration(tooShort);
    EXPECT_EQ(tooShort.getCode(), -200157);
    tDCalAICalibrationDataRetriever().initialize({}, board, gone);
    EXPECT_EQ(gone.getCode(), kNullPointer);
}

TEST_F(CalibrationData, OfEachChannelWhenTheBoardKeepsSeveral) {
    plug(kGood);
    // A copy, so that the description the board pointed to stays as it is. It has to outlive the
    // queries below.
    tAnalogInput input = *board.analogInput;
    input.conditioning.calibrationGroups = 2;
    board.analogInput = &input;
    tStatus2 status;
    constants->loadCalibration(status);
    get({.range = k10V, .channel = u"ai0"});
    get({.range = k10V, .channel = u"ai2"}, kOutOfRange);
}

TEST(ChannelNumber, StandsAtTheEndOfTheName) {
    // The second number counts the digits if there are leading zeros and is 0 otherwise: "ai007"
    // gives 7 and 3, "ai7" gives 7 and 0.
    const struct {
        const char16_t* name;
        std::optional<tChannelNumber> number;
        i32 code;
    } cases[]{{u"ai7", {{7, 0}}, 0},   {u"ai007", {{7, 3}}, 0},  {u"ai0", {{0, 0}}, 0},
              {u"ai00", {{0, 2}}, 0},  {u"ai1234567890", {}, 0}, {u"ai", {}, 0},
              {u"12", {}, kUndefined}, {u"", {}, kUndefined},    {u"ai0123456789", {{123456789, 10}}, 0}};
    for (const auto& [name, number, code] : cases) {
        tStatus2 status;
        EXPECT_EQ(parseChannelNumber(name, status), number);
        EXPECT_EQ(status.getCode(), code);
    }
}

}
}
