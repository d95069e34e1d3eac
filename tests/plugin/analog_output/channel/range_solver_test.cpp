// The choice of reference, offset and polarity, through each of its branches and errors.

#include "plugin/analog_output/channel/range_solver.h"
#include "tests/plugin/analog_output/output_task.h"

namespace nZVQLX100 {
namespace {

// Altered copies of products: kBest with unipolar ranges, kBest without an external reference, kBest with an audio
// range, and kPlugIn with an external reference.
constexpr u32 kUnipolar = 1, kInternalOnly = 2, kAudio = 3, kBetter = 4;

// Takes either a product ID or one of the tags 1 to 4. A tag selects a base product, whose
// description is copied and altered here before chooseOutputRange sees it, so the entry that
// findDeviceDescriptor gives stays as it is and cases can't affect one another. Errors come back
// through status.
tOutputRange solve(u32 kind, const tOutputRangeRequest& request, tOutputGeneration generation, tStatus2& status) {
    // Tags below kBetter start from kBest and kBetter starts from kPlugIn, while a larger number
    // is looked up as it is. A real product ID of 4 or less would therefore be taken for a tag.
    tDeviceDescriptor board = *findDeviceDescriptor(kind == kBetter ? kPlugIn : kind < kBetter ? kBest : kind, status);
    nBoards::tAnalogOutput output = *board.analogOutput;
    if (kind == kUnipolar) output.isUnipolar = true;
    if (kind == kInternalOnly) output.externalReference = 0.0;
    if (kind == kAudio) output.audioRange = {{-3.0, 3.0}};
    // Static, so the two values stay valid even if references merely points at them.
    static constexpr double references[]{5.0, 10.0};
    if (kind == kBetter) output.references = references;
    // The board now points at a local copy, which is valid until solve returns. The call below has
    // to be finished with it by then.
    board.analogOutput = &output;
    return chooseOutputRange(board, request, generation, status);
}

// Limits of -1.5 to 1.5 on kBest don't fit -1 to 1 (reference code 6), so -2 to 2 (code 5) is
// expected. Where the request fixes the range, limits that overlap it partly are cut instead of
// refused: reference 2 with offset 5 gives 5 - 2 to 5 + 2, so 2 to 9 becomes 3 to 7. With unipolar
// ranges, 0 to 4 gets 0 to 5, but a minimum of -1 forces the bipolar -5 to 5.
TEST(OutputRange, IsTheNarrowestThatHoldsTheLimits) {
    const struct {
        u32 board;
        tOutputRangeRequest request;
        const char* chosen; // polarity, reference and offset codes, DAC interval, limits
    } cases[]{
        // clang-format off
        {kBest,     {{-1.5, 1.5}},                                  "bipolar 5 7, -2 to 2, -1.5 to 1.5"},
        {kBest,     {{-0.5, 3}},                                    "bipolar 1 7, -5 to 5, -0.5 to 3"},
        {kBest,     {{-1.00000005, 1}},                             "bipolar 6 7, -1 to 1, -1 to 1"},
        {kBest,     {{0, 0}},                                       "bipolar 6 7, -1 to 1, 0 to 0"},
        {kBest,     {.limits = {0, 10}, .offset = 5},               "bipolar 1 1, 0 to 10, 0 to 10"},
        {kBest,     {.limits = {-6, 6}, .reference = 5},            "bipolar 1 7, -5 to 5, -5 to 5"},
        {kBest,     {.limits = {2, 9}, .reference = 2, .offset = 5}, "bipolar 5 1, 3 to 7, 3 to 7"},
        {kBest,     {.limits = {0, 1}, .high = 3},                  "bipolar 1 7, -5 to 5, 0 to 1"},
        {kBest,     {.limits = {0, 1}, .low = -1.5},                "bipolar 5 7, -2 to 2, 0 to 1"},
        {kBetter,   {.limits = {-6, 0}, .low = -5, .high = 5},      "bipolar 1 7, -5 to 5, -5 to 0"},
        {kBest,     {.limits = {-11, 3}, .reference = 10.5, .hasExternalReference = true},
                                                                    "bipolar 0 7, -10.5 to 10.5, -10.5 to 3"},
        {kCurrents, {{0, 0.02}},                                    "unipolar 0 7, 0 to 0.02, 0 to 0.02"},
        {kCurrents, {.limits = {0, 0.01}, .high = 0.01},            "unipolar 0 7, 0 to 0.02, 0 to 0.01"},
        {kCurrents, {.limits = {0, 0.01}, .low = 0, .high = 0.01},  "unipolar 0 7, 0 to 0.02, 0 to 0.01"},
        {kCurrents, {.limits = {0, 0.01}, .reference = 10},         "unipolar 0 7, 0 to 0.02, 0 to 0.01"},
        {kCurrents, {.limits = {0, 0.01}, .reference = 10, .offset = 0}, "unipolar 0 7, 0 to 0.02, 0 to 0.01"},
        {kUnipolar, {{0, 4}},                                       "unipolar 1 7, 0 to 5, 0 to 4"},
        {kUnipolar, {{-1, 4}},                                      "bipolar 1 7, -5 to 5, -1 to 4"},
        {kUnipolar, {.limits = {-1, 4}, .low = 0},                  "unipolar 0 7, 0 to 10, 0 to 4"},
        {kUnipolar, {.limits = {0, 1}, .low = 0, .high = 2},        "unipolar 5 7, 0 to 2, 0 to 1"},
        {kUnipolar, {.limits = {-1, 1}, .low = 0, .reference = 2},  "unipolar 5 7, 0 to 2, 0 to 1"},
        {kUnipolar, {.limits = {-1, 1}, .high = 2},                 "bipolar 5 7, -2 to 2, -1 to 1"},
        {kUnipolar, {.limits = {5, 6.5}, .offset = 5},              "unipolar 5 1, 5 to 7, 5 to 6.5"},
        {kUnipolar, {.limits = {4, 6.5}, .offset = 5},              "bipolar 5 1, 3 to 7, 4 to 6.5"},
        {kUnipolar, {.limits = {5, 6}, .reference = 2, .offset = 5}, "unipolar 5 1, 5 to 7, 5 to 6"},
        {kAudio,    {.limits = {-1, 1}, .isAudio = true},           "bipolar 6 7, -3 to 3, -1 to 1"},
        // clang-format on
    };
    for (const auto& [board, request, chosen] : cases) {
        // A new status for each case keeps the error of one row from reaching the next.
        tStatus2 status;
        const tOutputRange range = solve(board, request, tOutputGeneration::second, status);
        EXPECT_EQ(textOf(status), "") << chosen;
        std::ostringstream shown;
        // The stream prints six significant digits, so a limit of -1.00000005 and one of -1 look
        // the same here. What that row does pin down is the choice of the interval from -1 to 1.
        shown << (range.isBipolar ? "bipolar " : "unipolar ") << range.referenceCode << ' ' << range.offsetCode << ", "
              << range.dac.low << " to " << range.dac.high << ", " << range.limits.low << " to " << range.limits.high;
        EXPECT_EQ(shown.str(), chosen);
    }
}

// Limits that miss the fixed range altogether are an error, unlike those that overlap it:
// reference 5 gives -5 to 5, which has nothing in common with 6 to 8, hence -200867. The code also
// depends on what the board offers. The same request gives -200868 on kBetter, and offset 5 with
// limits of -6 to 0 gives -200869 on kBest but -200870 without an external reference.
TEST(OutputRange, RefusalsNameWhatConflicts) {
    using tIDs = std::vector<u32>;
    constexpr u32 min = kOutputMinimum, max = kOutputMaximum, low = kOutputRangeLow, high = kOutputRangeHigh,
                  reference = kOutputReferenceValue, offset = kOutputOffsetValue;
    const struct {
        u32 board;
        tOutputRangeRequest request;
        i32 code;
        // The second list defaults to the first, which works because members are initialized in
        // the order of their declaration. Just the rows that give a third list expect the
        // generations to differ: for a high of 11 on kBest, the first names the high end and the
        // second the reference.
        tIDs named, namedBySecond = named;
    } cases[]{
        // clang-format off
        {kBest,         {{0, 10.1}},                                     -200077, {max}},
        {kCurrents,     {{-0.001, 0}},                                   -200077, {min}},
        {kAudio,        {.limits = {0, 4}, .isAudio = true},             -200077, {max}},
        {kBest,         {.reference = 7},                                -200077, {reference}},
        {kBest,         {.reference = 12, .hasExternalReference = true}, -200077, {reference}},
        {kBest,         {.reference = 0, .hasExternalReference = true},  -200077, {reference}},
        {kBest,         {.offset = 3},                                   -200077, {offset}},
        {kBest,         {.offset = 3, .hasExternalOffset = true},        -200077, {offset}},
        {kBest,         {.high = 6, .reference = 5},                     -200077, {high, reference}},
        {kBest,         {.low = -6, .reference = 5},                     -200077, {low, reference}},
        {kBest,         {.high = 11},                                    -200077, {high}, {reference}},
        {kBest,         {.low = -11},                                    -200077, {low}, {reference}},
        {kBest,         {.low = -11, .high = 5},                         -200077, {low}, {reference}},
        {kBest,         {.low = -11, .high = 11},                        -200077, {high}, {reference}},
        {kCurrents,     {.high = 0.03},                                  -200077, {high}},
        {kCurrents,     {.high = 0.03, .reference = 10},                 -200077, {high}},
        {kCurrents,     {.low = 0.004, .high = 0.02},                    -200077, {low}},
        {kCurrents,     {.limits = {0, 0.02}, .low = 0.004},             -200077, {low}},
        {kCurrents,     {.limits = {0, 0.02}, .low = -0.004},            -200077, {low}},
        {kCurrents,     {.low = 0.004, .reference = 10},                 -200077, {low}},
        {kBest,         {.low = 10, .high = 1},                          -200082, {low, high}},
        {kBest,         {{2, 1}},                                        -200082, {max, min, offset}},
        {kBest,         {.limits = {8, 9}, .reference = 2, .offset = 5}, -200866, {min, max, reference, offset}},
        {kBest,         {.limits = {6, 8}, .reference = 5},              -200867, {min, max, reference}},
        {kBest,         {.limits = {-8, -6}, .reference = 5},            -200867, {min, max, reference}},
        {kBetter,       {.limits = {6, 8}, .reference = 5},              -200868, {min, max, reference}},
        {kBest,         {.limits = {-6, 0}, .offset = 5},                -200869, {min, max, offset}},
        {kInternalOnly, {.limits = {-6, 0}, .offset = 5},                -200870, {min, max, offset}},
        {kBest,         {.limits = {8, 9}, .high = 2, .offset = 5},      -200871, {min, max, low, high, offset}},
        {kBest,         {.limits = {6, 8}, .high = 5},                   -200872, {min, max, high}},
        {kBest,         {.limits = {-8, -6}, .low = -5},                 -200872, {min, max, low}},
        {kBetter,       {.limits = {6, 8}, .low = -5, .high = 5},        -200873, {min, max, high, low}},
        // clang-format on
    };
    // The code has to be the same for both generations; the attributes named may differ. The
    // element is bound by reference, which the subtraction below needs to find its index.
    for (const auto& refused : cases)
        for (const auto generation : {tOutputGeneration::first, tOutputGeneration::second}) {
            // Rows have no names, so a failure is reported with the index of its row in the table.
            SCOPED_TRACE(&refused - cases);
            tStatus2 status;
            solve(refused.board, refused.request, generation, status);
            EXPECT_EQ(status.getCode(), refused.code);
            // Vectors are compared element by element, so the order of the names counts too: a
            // high of 1 below a low of 10 has to name low before high.
            EXPECT_EQ(getAttributesNamedIn(status),
                      generation == tOutputGeneration::first ? refused.named : refused.namedBySecond);
        }
}

}
}
