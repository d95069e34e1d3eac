// The rules by which a channel chooses, each as a table of cases.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"
#include "plugin/analog_input/channel/excitation_choice.h"
#include "plugin/analog_input/channel/filter.h"
#include "plugin/analog_input/channel/signal.h"
#include "plugin/analog_input/channel/terminal_numbers.h"
#include "plugin/analog_input/channel/wiring.h"
#include "plugin/analog_input/single_ended_codes.h"
#include "plugin/boards/input_ranges.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

using namespace nBoards;

// The terminal becomes the channel's index, from which both the terminal numbers and the offers
// bound to a first terminal are worked out below. inputAt(1), for instance, gives the terminals
// {1, 257} when it is measured against ground.
constexpr tInputChannel inputAt(u32 terminal) {
    return {
        {.kind = tChannelKind::analogInput, .name = u"ai", .measurements = tMeasurements::sensors, .index = terminal}};
}

TEST(Choices, TheRangeIsTheOneThatTheSignalFillsMost) {
    const tSIRange unipolar{{0}, {10}};
    // Bit i of the candidates admits ranges[i]: 0x7F admits all seven, 0x6F leaves out the
    // unipolar range at index 4, and 0x03 leaves the first two. k5V stands here twice and the last
    // range is in amperes, so that ties and units are tried as well.
    const tSIRange ranges[]{k10V, k5V, k1V, k5V, unipolar, k200mV, bothWays(1, -3, kAmperes)};
    // 0.3 to 4 V fits both k5V and the unipolar range, which span 10 V each, and the first in the
    // list wins. Without index 4, the signal from 0 to 10 V falls back on k10V. A signal that is
    // reversed, has no width, reaches beyond the ranges or has a unit of no range gets none, which
    // the table writes as -1.
    const struct {
        tInterval signal;
        i32 unit;
        tRangeSet candidates;
        int range;
    } cases[]{{{0.3, 4}, kVolts, 0x7F, 1},
              {{0, 10}, kVolts, 0x7F, 4},
              {{0, 10}, kVolts, 0x6F, 0},
              {{-0.2, 0.2}, kVolts, 0x7F, 5},
              {{-0.2, 0.2}, kVolts, 0x03, 1},
              {{-0.2, 0.200000001}, kVolts, 0x7F, 5}, // rounding of what a user computes
              {{-0.001, 0.001}, kAmperes, 0x7F, 6},
              {{-11, 1}, kVolts, 0x7F, -1},
              {{1, -1}, kVolts, 0x7F, -1},
              {{0, 0}, kVolts, 0x7F, -1},
              {{0, 1}, kOhms, 0x7F, -1}};
    // Results are compared by address, so the k5V at index 3 would not pass for the one at index
    // 1.
    for (const auto& [signal, unit, candidates, range] : cases)
        EXPECT_EQ(chooseRange(ranges, candidates, signal, unit), range < 0 ? nullptr : &ranges[range])
            << signal.low << " to " << signal.high;
}

TEST(Choices, TheRangesOfAllBoardsStandWidestFirst) {
    for (const tDeviceDescriptor& board : getDeviceDescriptors())
        if (board.analogInput) {
            // With std::greater, is_sorted objects only to a range that is wider than the one
            // before it, so neighbours of equal span pass.
            EXPECT_TRUE(std::ranges::is_sorted(board.analogInput->ranges, std::greater(),
                                               [](const tSIRange& range) { return tInterval::of(range).getSpan(); }));
        }
}

TEST(Choices, TerminalsFollowFromTheWiring) {
    using enum tTerminalConfiguration;
    // ai3 has terminal 3. Its partner is 257 against ground and 264 against sense. In the
    // differential wirings the partner lies further on among the inputs: 3 + 8 = 11 on the first
    // board, but 3 + 4 = 7 on the one with eight inputs, half of them. _calref_vs_aignd brings its
    // own pair, and _ghost keeps 271 for both in spite of its ground-referenced wiring.
    const struct {
        u32 productID;
        const char16_t* channel;
        tTerminalConfiguration wiring;
        tTerminalNumbers terminals;
    } cases[]{{0x70AF, u"ai3", groundReferenced, {3, 257}},
              {0x70AF, u"ai3", differential, {3, 11}},
              {0x70AF, u"ai3", otherDifferential, {3, 11}},
              {0x70AF, u"ai3", senseReferenced, {3, 264}},
              {0x7279, u"ai3", differential, {3, 7}}, // eight single-ended inputs
              {0x70AF, u"_calref_vs_aignd", differential, {263, 257}},
              {0x70AF, u"_ghost", groundReferenced, {271, 271}}};
    for (const auto& [productID, channel, wiring, terminals] : cases) {
        // A new status for each case keeps the error of one from showing up in the next.
        tStatus2 status;
        const auto* board = findDeviceDescriptor(productID, status);
        EXPECT_EQ(
            computeTerminalNumbers(*board->analogInput, *findNamedEntry(board->channels, channel), wiring, u"", status),
            terminals);
        EXPECT_EQ(status.getCode(), 0);
    }
}

TEST(Choices, AnInnerSourceTakesThePlaceOfTheTerminals) {
    // A source with nTerminal::none in both places leaves the channel its own terminals. The
    // second source puts its pair in their stead.
    constexpr tInputSource sources[]{{u"_external_channel", nTerminal::none, nTerminal::none},
                                     {u"_aignd_vs_aignd", 257, 257}};
    tAnalogInput input;
    input.conditioning.sources = sources;
    const tInputChannel channel = inputAt(1);
    // Checks the code inside, so that a call can be made for its error alone, as the last one
    // below is.
    const auto compute = [&](const char16_t* source, i32 code) {
        tStatus2 status;
        const auto numbers =
            computeTerminalNumbers(input, channel, tTerminalConfiguration::groundReferenced, source, status);
        EXPECT_EQ(status.getCode(), code);
        return numbers;
    };
    // The name matches in spite of its capitals, and the terminals are those that the wiring
    // gives: 1 against ground.
    EXPECT_EQ(compute(u"_EXTERNAL_channel", 0), (tTerminalNumbers{1, 257}));
    EXPECT_EQ(compute(u"_aignd_vs_aignd", 0), (tTerminalNumbers{257, 257}));
    compute(u"elsewhere", kUndefined);
}

TEST(Choices, TheFilterLetsTheWantedFrequenciesThrough) {
    // The result counts from 1, so that 0 can mean no filter. The corner frequencies stand in
    // rising order, and the lowest that still passes the wanted frequency is taken.
    constexpr double one[]{40000.0}, three[]{1000.0, 5000.0, 40000.0};
    EXPECT_EQ(chooseFilter(one, true, 30000), 1u);
    // 50000 lies above the only corner. Filtering would cut into the wanted signal, so the filter
    // stays off although it was asked for.
    EXPECT_EQ(chooseFilter(one, true, 50000), 0u);
    EXPECT_EQ(chooseFilter(one, false, 30000), 0u);
    // A corner equal to the wanted frequency is high enough: 5000 takes the second filter, and
    // 5001 needs the third.
    EXPECT_EQ(chooseFilter(three, true, 5000), 2u);
    EXPECT_EQ(chooseFilter(three, true, 5001), 3u);
    EXPECT_EQ(chooseFilter({}, true, 0), 0u);
}

TEST(Choices, SignalsAreOfFiveKinds) {
    // The name outweighs the measurement type, which is voltage here, and its capitals do not
    // matter. A longer name that merely ends in the same letters, as on the next line, does not
    // count.
    EXPECT_EQ(classifySignal(u"_CJTemp0", tUsageTypeAI::voltage), tSignalKind::coldJunction);
    EXPECT_EQ(classifySignal(u"dev_cjtemp0", tUsageTypeAI::voltage), tSignalKind::other);
    // For an ordinary name the measurement type decides.
    EXPECT_EQ(classifySignal(u"ai0", tUsageTypeAI::resistance10301), tSignalKind::resistance);
    EXPECT_EQ(classifySignal(u"ai0", tUsageTypeAI::bridge15902), tSignalKind::bridge);
    EXPECT_EQ(classifySignal(u"ai0", tUsageTypeAI::current), tSignalKind::current);

    tAnalogInput input;
    EXPECT_EQ(getRangeUnit(input, tSignalKind::bridge, tBridgeConfiguration{10182}), kVolts) << "no front end for it";
    // From here on the front end has limits for bridges and for resistances, and the limits
    // expected below are taken from these two lines unchanged.
    input.conditioning.bridge = {-0.1, 0.1, true};
    input.conditioning.resistance = {0, 1000, {}, {}};
    EXPECT_EQ(getRangeUnit(input, tSignalKind::bridge, tBridgeConfiguration{10182}), -2);
    // A quarter bridge is a single changing resistor, so its range is sought in ohms and not in
    // the unit of the other bridge. The limits of the bridge do not hold for it either: below, its
    // upper one is practically infinite.
    EXPECT_EQ(getRangeUnit(input, tSignalKind::bridge, tBridgeConfiguration::quarter), kOhms);
    EXPECT_EQ(getRangeUnit(input, tSignalKind::resistance, tBridgeConfiguration::none), kOhms);
    EXPECT_EQ(getInputLimits(input, tSignalKind::bridge, tBridgeConfiguration{10182}), (tInterval{-0.1, 0.1}));
    EXPECT_GT(getInputLimits(input, tSignalKind::bridge, tBridgeConfiguration::quarter).high, 1e300);
    EXPECT_EQ(getInputLimits(input, tSignalKind::resistance, tBridgeConfiguration::none), (tInterval{0, 1000}));
    // A signal without conditioning gets -10 to 10, whatever the limits of the bridge and the
    // resistance are.
    EXPECT_EQ(getInputLimits(input, tSignalKind::other, tBridgeConfiguration::none), (tInterval{-10, 10}));
}

// The value is the mantissa times ten to the exponent: supplied(5, -3, kAmperes) is 0.005 A.
constexpr tSIValueOfKind supplied(i32 mantissa, i16 exponent, u16 unit) {
    return {nExcitation::internal, {mantissa, exponent, unit}};
}

TEST(Choices, TheExcitationIsTheLargestThatIsNotAboveTheRequestedValue) {
    constexpr auto internal = tExcitationSource::internal, external = tExcitationSource::external,
                   none = tExcitationSource::none;
    constexpr auto voltage = tExcitationVoltageOrCurrent::voltage, current = tExcitationVoltageOrCurrent::current;
    // The first two offers hold for every channel. The next two hold only where the first terminal
    // is 3, and the last, no excitation at all, only for measurement 8.
    const tExcitationOffer offers[]{{supplied(1, -3, kAmperes)},
                                    {supplied(5, -3, kAmperes)},
                                    {supplied(5, -3, kAmperes), tExcitationOffer::tFor::firstTerminal, 3},
                                    {supplied(10, 0, kVolts), tExcitationOffer::tFor::firstTerminal, 3},
                                    {kNoExcitation, tExcitationOffer::tFor::measurement, 8}};
    const tExcitation frontEnd{.offers = offers};
    // A request for 3 mA gets 1 mA, the largest offer that is not above it. Yet 6 mA is refused,
    // because it lies above all the offers, and 0.5 mA because it lies below them. Zero is allowed
    // only for measurement 8, whose offer of no excitation also adds 0.0 to the allowed values. A
    // request for source none needs that same offer, and an unknown quantity gives kUndefined
    // instead of kValueNotAllowed.
    const struct {
        u32 terminal, measurement;
        tExcitationRequest requested;
        i32 code;
        tSIValueOfKind excitation;
        std::vector<double> allowed = {};
    } cases[]{{0, 1, {internal, current, 0.003, false}, 0, offers[0].excitation},
              {0, 1, {internal, current, 0.005, false}, 0, offers[1].excitation},
              {0, 1, {internal, current, 0.0005, false}, kValueNotAllowed, {}, {0.001, 0.005}},
              {0, 1, {internal, current, 0.006, false}, kValueNotAllowed, {}, {0.001, 0.005}},
              {0, 1, {internal, current, 0.0, false}, kValueNotAllowed, {}, {0.001, 0.005}},
              {0, 8, {internal, current, 0.0, false}, 0, kNoExcitation},
              {0, 8, {internal, current, -1.0, false}, kValueNotAllowed, {}, {0.0, 0.001, 0.005}},
              {3, 1, {internal, voltage, 10.0, false}, 0, offers[3].excitation},
              {0, 1, {internal, voltage, 10.0, false}, kValueNotAllowed, {}},
              {0, 1, {none, current, 0.0, true}, kValueNotAllowed, {}},
              {0, 8, {none, current, 0.0, true}, 0, kNoExcitation},
              {0, 1, {external, current, 0.0, true}, kValueNotAllowed, {}},
              {0, 1, {internal, tExcitationVoltageOrCurrent(7), 0.001, false}, kUndefined, {}}};
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        // Names the row in the message of a failure, since the checks below are the same for all
        // rows.
        SCOPED_TRACE(i);
        const auto& [terminal, measurement, requested, code, excitation, allowed] = cases[i];
        const tInputChannel channel = inputAt(terminal);
        // The comparison gets a status of its own, because the description in the first one is
        // still to be read.
        tStatus2 status, comparing;
        const auto choice = chooseExcitation(frontEnd, channel, measurement, requested, status);
        // A wrong code ends the whole test here, before a description is looked up that a
        // successful status need not have.
        ASSERT_EQ(status.getCode(), code);
        // A row that fails has no excitation to compare, only an empty placeholder.
        EXPECT_TRUE(code != 0 || scaledValuesEqual(choice.excitation, excitation, comparing));
        // An empty list means that the row says nothing about the allowed values, not that none
        // may be reported.
        if (!allowed.empty()) {
            EXPECT_EQ(castTo<nZVMDBG100::tIntrinsicTypeReportable<double>>(
                          status.getDescription()->find(tReportKey::allowedValues))
                          ->getValues(),
                      allowed);
        }
    }
}

TEST(Choices, TheOnlyExcitationNeedsNoRequestedValue) {
    const tExcitationOffer offered[]{{supplied(2500, -3, kVolts)}};
    tStatus2 status;
    // The request names just the source. With a single offer there is nothing to choose, and the
    // value is filled in from it: 2500 times ten to the -3 is 2.5.
    const auto choice = chooseExcitation({.offers = offered}, inputAt(0), 0, {tExcitationSource::internal}, status);
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_DOUBLE_EQ(choice.value, 2.5);
}

TEST(Choices, WiringIsGivenAsPins) {
    // Each pin joins a terminal to a connector and a pin number. Terminals 402 and 406 carry the
    // excitation that goes with terminal 2, and their pins belong to no named connector.
    constexpr tPin pins[]{{2, u"Connector 0", 4}, {10, u"Connector 0", 12}, {402, u"", 31}, {406, u"", 32}};
    const tConnector input{.typeName = "", .variant = 0, .pinout = pins, .helpTopic = ""},
        bridge{.typeName = "ZV-4480", .variant = 0, .pinout = pins, .helpTopic = ""};
    using tTexts = std::map<u32, std::u16string>;
    const auto describe = [](const tConnector& connector, const tWiringQuestion& question) {
        tTexts texts = describeWiring(connector, question);
        // Texts that do not apply come back empty. Dropping them lets each case list just what the
        // user is told, and makes a text too many fail as well.
        std::erase_if(texts, [](const auto& text) { return text.second.empty(); });
        return texts;
    };
    EXPECT_EQ(describe(input, {.terminals = {2, 10}}), (tTexts{{kWiringConnector, u"Connector 0"},
                                                               {kWiringPositiveInput, u"4"},
                                                               {kWiringNegativeInput, u"12"},
                                                               {kWiringPositiveVoltage, u"31"},
                                                               {kWiringNegativeVoltage, u"32"}}));
    // Ground has no entry among the pins, so the negative input is described by name together with
    // the number of the channel's terminal. The excitation pins stay 31 and 32 but go under the
    // keys for current.
    EXPECT_EQ(describe(input, {.terminals = {2, 257}, .excitation = tExcitationVoltageOrCurrent::current}),
              (tTexts{{kWiringConnector, u"Connector 0"},
                      {kWiringPositiveInput, u"4"},
                      {kWiringNegativeInput, u"AIGND/2"},
                      {kWiringPositiveCurrent, u"31"},
                      {kWiringNegativeCurrent, u"32"}}));
    // Terminal 99 has no pin. The positive input and the excitation drop out, while the connector
    // is still found through terminal 10.
    EXPECT_EQ(describe(input, {.terminals = {99, 10}}),
              (tTexts{{kWiringConnector, u"Connector 0"}, {kWiringNegativeInput, u"12"}}));
    // This connector has a type name, and its texts take the channel as a prefix, CH2 for terminal
    // 2. An external source adds the two places where it is to be connected.
    EXPECT_EQ(describe(bridge, {.terminals = {2, 10}, .excitationSource = tExcitationSource::external}),
              (tTexts{{kWiringConnector, u"Connector 0"},
                      {kWiringPositiveInput, u"CH2/4"},
                      {kWiringNegativeInput, u"CH2/12"},
                      {kWiringPositiveVoltage, u"CH2/31"},
                      {kWiringNegativeVoltage, u"CH2/32"},
                      {kWiringPositiveExcitation, u"EX+"},
                      {kWiringNegativeExcitation, u"EX-"}}));
    // A quarter bridge has no negative input, so terminal 10 is not mentioned. The places go by
    // their labels instead of pin numbers, and the accessory gets a name with an ending of its
    // own.
    EXPECT_EQ(describe(bridge, {.terminals = {2, 10}, .bridge = tBridgeConfiguration::quarter}),
              (tTexts{{kWiringConnector, u"Connector 0"},
                      {kWiringPositiveInput, u"CH2/IN+"},
                      {kWiringPositiveVoltage, u"CH2/EX+"},
                      {kWiringQuarterBridge, u"CH2/QTR"},
                      {kWiringAccessoryName, u"ZV-4480_qtr"}}));
}

// 13 bits in the upper half of 16: code 32768 is the lowest value, 65532 the highest.
TEST(Choices, SingleEndedCodesOfTheUpperHalfCoverTheWholeRange) {
    // 13 bits make 8192 steps, spread over 32768 codes and so 4 codes apart. The slope has to be
    // twice the given one, 20 / 32768, for the upper half alone to cover 0 to 20.
    const auto pieces = spreadOverUpperHalf({0.0, 20.0 / 65536}, 13);
    ASSERT_EQ(pieces.size(), 2u);
    // Codes below the second piece all give 0, because the first piece is constant.
    EXPECT_EQ(pieces[0].coefficients, (std::vector{0.0, 0.0}));
    EXPECT_EQ(pieces[1].from, 32768);
    EXPECT_NEAR(pieces[1].coefficients[0] + 32768 * pieces[1].coefficients[1], 0.0, 1e-12);
    // The highest code is one step short of the end: 32764 * 20 / 32768 is about 19.9976, and the
    // tolerance of 20 / 8192 is just that step.
    EXPECT_NEAR(pieces[1].coefficients[0] + 65532 * pieces[1].coefficients[1], 20.0, 20.0 / 8192);
}

}
}
