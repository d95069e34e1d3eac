// The attributes that boards start from: at least one of every change that sets boards apart.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/digital.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"
#include "plugin/boards/attributes/initializers.h"
#include "plugin/module/attribute_maker.h"
#include "plugin/module/attribute_text.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

using enum tExpertKind;

// An expected default and range, both as text, so that one table serves attributes of different
// types. A default need not lie in its own range: 0x70AF starts kMaximumSampleRate at 6666670
// although the range ends at 6666666.67, and 0x70B0 starts kChangeDetectionOverflow at 0 while the
// range holds 1 alone.
struct tCase {
    u32 productID;
    tExpertKind kind;
    u32 attribute;
    std::string value, range;
};
// clang-format off
const tCase kCases[]{
    {0x70B8, aiTiming,    kConvertClockRate,          "1000000",   "above 0, up to 10000000"},
    {0x70B8, aiTiming,    kConvertClockDivisor,       "20",        "2 to 4294967295"},
    {0x70B8, aiTiming,    kStartTriggerType,          "10230",     "10099, 10103, 10150, 10230"},
    {0x71E0, aiTiming,    kConvertClockRate,          "769231",    "above 0, up to 10000000"},
    {0x71E0, aiTiming,    kConvertClockDivisor,       "26",        "2 to 4294967295"},
    {0x70B6, aiTiming,    kConvertClockRate,          "500000",    "above 0, up to 10000000"},
    {0x7339, aiTiming,    kConvertClockRate,          "400000",    "above 0, up to 10000000"},
    {0x7171, aiTiming,    kSampleClockRate,           "1000",      "0.00465661287416159 to 6666666.67"},
    {0x70AF, aiTiming,    kMaximumSampleRate,         "6666670",   "above 0, up to 6666666.67"},
    {0x70AF, aiTiming,    kStartTriggerDigitalSource, "\"TXF0\"",  ""},
    {0x70AF, aoTiming,    kStartTriggerDigitalSource, "\"TXF6\"",  ""},
    {0x7171, aoTiming,    kTimingType,                "10390",     "10390"},
    {0x72DC, aoTiming,    kAcquisitionType,           "10123",     "10178, 10123"},
    {0x70B6, aiDevice,    kInputFIFOSize,             "2047",      "0 to 2047"},
    {0x7171, aoDevice,    kOutputFIFOSize,            "0",         "nothing"},
    {0x70B6, aiChannel,   kFilterEnable,              "0",         ""},
    {0x70B6, aiChannel,   kFilterCutoff,              "40000",     "40000"},
    {0x70B8, aiChannel,   kRangeLow,                  "-10",       "-10, -5, -2, -1, -0.5, -0.2, -0.1"},
    {0x7171, aiChannel,   kRangeLow,                  "-5",        "-5, -1, -0.2"},
    {0x7281, aiChannel,   kRangeHigh,                 "10",        "any number"},
    {0x72DC, aiChannel,   kAIUsbRequestCount,         "4",         "1 to 16"},
    {0x70AF, aiChannel,   kBridgeResistance,          "350",       "1e-07 or more"},
    {0x720B, aoChannel,   kOutputRangeHigh,           "0.02",      "0 to 0.02"},
    {0x70BD, aoChannel,   kOutputOffsetTerminal,      "\"ATXF0\"", ""},
    {0x70B8, aoChannel,   kOutputOffsetTerminal,      "\"\"",      "\"\""},
    {0x73A6, aoChannel,   kOutputReferenceTerminal,   "\"\"",      "\"\""},
    {0x7252, aoChannel,   kOutputReferenceTerminal,   "\"ATXF0\"", ""},
    {0x70B0, cdioTiming,  kChangeDetectionOverflow,   "0",         "1"},
    {0x70B0, cdioDevice,  kOutputFIFOSize,            "2047",      "2047"},
    {0x72DC, cdioChannel, kDITransferMechanism,       "10264",     "12590, 10264"},
};
// clang-format on

// The attribute as the board's initializer leaves it.
const tAttributeMaker::tMade& initialized(tAttributeMaker& attributes, const tAttributeInitializer& initialize,
                                          u32 id) {
    tStatus2 status;
    // The maker must have been built from the steps of this same initializer, which now fills in
    // the defaults and ranges.
    initialize(attributes, status);
    EXPECT_EQ(status.getCode(), 0);
    const auto& all = attributes.getAttributes();
    // The id has to be among the steps, since the result of the search is used without a check.
    // The reference points into the maker and is good for as long as the maker lives.
    return std::ranges::find(all, id, [](const auto& asked) { return asked.step->id; })->attribute;
}

// The default and the range.
std::pair<std::string, std::string> textsOf(const tDeviceDescriptor& board, tExpertKind kind, u32 id) {
    tStatus2 status;
    const auto initialize = getInitializer(kind, board, status);
    // Local to this call, which is why the texts are returned by value and no attribute leaves the
    // function.
    tAttributeMaker attributes(initialize.steps);
    // The made attribute is a variant of pointers to differently typed attributes; visiting it
    // lets one lambda turn any of them into text.
    return std::visit(
        [](const auto& made) {
            return std::pair(tReadableText()(made->getDefaultValue()), rangeOf(*made, tReadableText()));
        },
        initialized(attributes, initialize, id));
}

TEST(BoardAttributes, EveryBoardStartsFromItsOwnDefaultsAndRanges) {
    for (const auto& [productID, kind, attribute, value, range] : kCases) {
        // std::hex stays in force on the stream, so std::dec has to come before the attribute's
        // number, which is written in decimal in the catalogue's manner.
        SCOPED_TRACE(testing::Message() << std::hex << productID << std::dec << ", attribute " << attribute);
        tStatus2 status;
        // Comparing pairs shows default and range together when either is wrong. The product has
        // to be in the table of boards, as the pointer is followed unchecked.
        EXPECT_EQ(textsOf(*findDeviceDescriptor(productID, status), kind, attribute), std::pair(value, range));
    }
}

// The profiles of boards have them, too.
TEST(BoardAttributes, RatesAndRangesAreThoseOfTheProfile) {
    const tReadableText text;
    for (const tDeviceDescriptor& board : nBoards::getDeviceDescriptors()) {
        SCOPED_TRACE(testing::Message() << board.getDisplayName() << ", 0x" << std::hex << board.productID);
        if (const nBoards::tAnalogInput* input = board.analogInput) {
            // Compared as text, with the same converter that textsOf() uses, so both sides are
            // formatted alike.
            EXPECT_EQ(textsOf(board, aiTiming, kConvertClockDivisor).first, text(input->nextChannelTicks));
            // The default rate is rounded, so it can't equal the quotient exactly. With 26 ticks
            // of a 20 MHz timebase the quotient is 769230.77 and the default 769231, which is 0.23
            // apart and within the 0.5 allowed.
            EXPECT_NEAR(std::stod(textsOf(board, aiTiming, kConvertClockRate).first),
                        board.timebase->frequency / input->nextChannelTicks, 0.5);
            EXPECT_EQ(textsOf(board, aiChannel, kAbsoluteMinimum).first, text(input->lowest));
            EXPECT_EQ(textsOf(board, aiChannel, kAbsoluteMaximum).first, text(input->highest));
            // Lows are appended and highs put in front, so a profile that starts with its widest
            // range gives two ascending lists. For 0x70B8 the lows run from -10 to -0.1 in the
            // order of the profile, while the highs come out in reverse order of it.
            tNumbers lows, highs;
            for (const auto& range : input->ranges) {
                lows.push_back(siValueToDouble(range.minimum));
                highs.insert(highs.begin(), siValueToDouble(range.maximum));
            }
            // A shunt other than 0 means that the board measures currents; its range limits then
            // accept any number instead of a list, as 0x7281 does in the table above.
            const bool isVoltage = input->shunt == 0.0;
            EXPECT_EQ(textsOf(board, aiChannel, kRangeLow).second, isVoltage ? text(lows) : "any number");
            EXPECT_EQ(textsOf(board, aiChannel, kRangeHigh).second, isVoltage ? text(highs) : "any number");
        }
        if (const nBoards::tAnalogOutput* output = board.analogOutput) {
            // With an external reference the limits are symmetric around 0 and replace those of
            // the profile. The 0 to 0.02 of 0x720B is not symmetric, so it comes from lowest and
            // highest.
            const bool hasTerminal = output->externalReference != 0.0;
            const double low = hasTerminal ? -output->externalReference : output->lowest,
                         high = hasTerminal ? output->externalReference : output->highest;
            // Both ends share one range: the low end may be set anywhere up to the highest value,
            // and the high end anywhere down to the lowest.
            for (const u32 end : {kOutputRangeLow.number, kOutputRangeHigh.number})
                EXPECT_EQ(textsOf(board, aoChannel, end).second, text(nZVMEL200::tBetween<double>{low, high}));
        }
    }
}

TEST(BoardAttributes, TheRangeOfTheBoardJudgesWhatIsStored) {
    tStatus2 status;
    const auto initialize = getAITimingInitializer(*findDeviceDescriptor(0x70B8, status), status);
    tAttributeMaker attributes(initialize.steps);
    // std::get throws if the attribute is not stored as a double, so a change of its type shows up
    // here.
    auto& convertRate =
        *std::get<std::unique_ptr<tAttribute<double>>>(initialized(attributes, initialize, kConvertClockRate));
    convertRate.setValue(tAttributeState::byUser, 5e5, status);
    EXPECT_EQ(status.getCode(), 0);
    // 2e7 is above the board's limit of 1e7. The refusal must leave the 5e5 stored before in
    // place, not clamp it to the limit.
    convertRate.setValue(tAttributeState::byUser, 2e7, status);
    EXPECT_EQ(status.getCode(), kValueNotAllowed);
    EXPECT_EQ(convertRate.getActualValue(), 5e5);
}

TEST(BoardAttributes, BoardsWithoutAnExpertHaveNothingForIt) {
    for (const tDeviceDescriptor& board : nBoards::getDeviceDescriptors()) {
        // Each subsystem has a device, a timing and a channel expert.
        const bool subsystems[]{board.analogInput != nullptr, board.analogOutput != nullptr,
                                board.clockedDigital.has_value()};
        // Relies on the expert kinds being numbered in threes, in the order of subsystems: kind 4
        // gives 4 / 3 = 1, the analog output. A new kind needs a matching entry in the array, or
        // the index runs past its end.
        for (std::size_t kind = 0; kind < kExpertKinds; ++kind) {
            // Fresh for each kind, because a missing subsystem leaves kUnknownProduct in it.
            tStatus2 status;
            // The steps are read even after a failure, so a refused request must still return an
            // initializer, one with no steps.
            const bool isThere = !getInitializer(static_cast<tExpertKind>(kind), board, status).steps.empty();
            EXPECT_EQ(isThere, subsystems[kind / 3]) << board.getDisplayName() << ", kind " << kind;
            EXPECT_EQ(status.getCode(), isThere ? 0 : kUnknownProduct);
        }
    }
}

}
}
