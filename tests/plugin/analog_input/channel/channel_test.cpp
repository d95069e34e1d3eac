// A channel on boards of all classes: its defaults, its entry in the scan list, and volts from the codes of its board.

#include "framework/attributes/catalogue/reserved.h"
#include "framework/broker/byte_stream.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/status/describe.h"
#include "framework/values/utf.h"
#include "plugin/analog_input/attribute_lists.h"
#include "tests/plugin/analog_input/channel/input_task.h"

#include <random>

namespace nZVQLX100 {
namespace {

constexpr u32 kBasic = 0x7171, kGood = 0x70AF, kBetter = 0x70B4, kBest = 0x70B6, kCurrentIn = 0x7281, kUSB = 0x72DC;

using tMechanism = tDataTransferActiveTransferMode;
using tText = tCaseInsensitiveBasicString;

class Channel : public InputTask {};

TEST_F(Channel, TurnsWhatBoardsOfAllClassesSeeBackIntoVolts) {
    for (const u32 productID : {kBasic, kGood, kBetter, kBest, kCurrentIn, kUSB}) {
        SCOPED_TRACE(productID);
        channels.clear();
        plug(productID);
        for (const char16_t* name : {u"ai0", u"ai1", u"ai2"}) addChannel(name);
        set(*channels[0], kMaximum, 0.15);
        set(*channels[0], kMinimum, -0.15);
        set(*channels[2], kMaximum, 0.9);
        set(*channels[2], kMinimum, -0.2);
        const auto entries = compile();
        const double volts[]{0.123, -4.5, 0.75};
        for (std::size_t i = 0; i < 3; ++i) {
            simulated->getAnalog().drive(static_cast<u32>(entries[i].firstTerminal), nSimulation::constant(volts[i]));
            const i32 code =
                simulated->getAnalog().convert(static_cast<u32>(entries[i].firstTerminal),
                                               static_cast<u32>(entries[i].secondTerminal), entries[i].range, {});
            const double step = tInterval::of(entries[i].range).getSpan() / 65536;
            EXPECT_NEAR(scale(*channels[i], code), volts[i], step) << i;
        }
    }
}

TEST_F(Channel, StartsWithWhatTheBoardAndTheInputHave) {
    plug(kGood);
    auto& channel = addChannel(u"ai0");
    const auto entry = compile().at(0);
    EXPECT_EQ(tInterval::of(entry.range), (tInterval{-10, 10}));
    EXPECT_EQ(entry.firstTerminal, 0);
    EXPECT_EQ(entry.secondTerminal, 8) << "differential";
    EXPECT_EQ(entry.scanWord, 1u);
    EXPECT_EQ(entry.terminalCode, 8) << "voltage";
    EXPECT_EQ(std::tuple(entry.couplingCode, entry.filterIndex, entry.autoZeroCode), std::tuple(0, 0u, 0u));
    EXPECT_EQ(std::tuple(entry.firstBridgeWord, entry.secondBridgeWord, entry.thirdBridgeWord), std::tuple(4, 0u, 0u));
    EXPECT_EQ(get<double>(channel, kRangeHigh).getRange()->index(), 2u) << "one of a list";
    EXPECT_EQ(shared.transferMechanism.value, i32(tMechanism::immediate));
    EXPECT_FALSE(shared.transferMechanism.isSet);

    auto& single = addChannel(u"ai9");
    EXPECT_EQ(get<i32>(single, kTerminalConfiguration).getDefaultValue(), i32(tTerminalConfiguration::groundReferenced))
        << "an input that forms no pair";
    EXPECT_EQ(compile().at(1).secondTerminal, 257);
}

TEST_F(Channel, TakesTheNarrowestRangeThatHoldsTheLimits) {
    const struct {
        u32 productID;
        double minimum, maximum, range;
    } cases[]{{kGood, 0.3, 4, 5},     {kGood, -10, 10, 10},      {kGood, -1, 1, 1},
              {kGood, 0, 0.15, 0.2},  {kBasic, -5, 5, 5},        {kBasic, -0.3, 0.1, 1},
              {kBetter, 0.3, 1.7, 2}, {kBetter, -0.1, 0.1, 0.1}, {kBest, -0.4, 0.4, 0.5}};
    for (const auto& [productID, minimum, maximum, range] : cases) {
        SCOPED_TRACE(maximum);
        channels.clear();
        plug(productID);
        auto& channel = addChannel(u"ai0");
        set(channel, kMinimum, minimum);
        set(channel, kMaximum, maximum);
        EXPECT_EQ(tInterval::of(compile().at(0).range), (tInterval{-range, range}));
        EXPECT_EQ(get<double>(channel, kMinimum).getActualValue(), -range);
        EXPECT_EQ(get<double>(channel, kMaximum).getActualValue(), range);
        EXPECT_EQ(get<double>(channel, kRangeHigh).getActualValue(), range);
    }
}

TEST_F(Channel, SaysWhatWouldHaveBeenAllowed) {
    plug(kGood);
    auto& channel = addChannel(u"ai3");
    const auto compileWith = [&](double minimum, double maximum) {
        set(channel, kMinimum, minimum);
        set(channel, kMaximum, maximum);
        tStatus2 status;
        compile(status);
        EXPECT_EQ(shown<std::u16string>(status, tReportKey::channelName), std::vector<std::u16string>{u"ai3"});
        return status;
    };
    const tStatus2 tooLow = compileWith(-12, 10);
    EXPECT_EQ(tooLow.getCode(), kValueNotAllowed);
    EXPECT_EQ(shownAttribute(tooLow), kMinimum);
    EXPECT_EQ(shown<double>(tooLow, tReportKey::refusedValue), std::vector{-12.0});
    EXPECT_EQ(shown<double>(tooLow, tReportKey::lowerBound), std::vector{-10.0});
    EXPECT_EQ(shown<double>(tooLow, tReportKey::upperBound), std::vector{10.0});

    EXPECT_EQ(compileWith(1, 1).getCode(), -200082);

    tStatus2 noSuchRange;
    get<double>(channel, kRangeHigh).setValue(tAttributeState::byUser, 12, noSuchRange);
    EXPECT_EQ(noSuchRange.getCode(), kValueNotAllowed);
    EXPECT_EQ(shown<double>(noSuchRange, tReportKey::allowedValues), (std::vector{0.2, 1.0, 5.0, 10.0}));

    channels.clear();
    plug(kCurrentIn); // whose limits take any number
    set(addChannel(u"ai0"), kRangeHigh, 12.0);
    tStatus2 beyond;
    compile(beyond);
    EXPECT_EQ(beyond.getCode(), kValueNotAllowed);
    EXPECT_EQ(shownAttribute(beyond), kRangeHigh);
    EXPECT_EQ(shown<double>(beyond, tReportKey::allowedValues), (std::vector{10.0, 5.0, 1.0, 0.2}));

    tStatus2 noSuchChannel;
    addChannel(u"ai99", noSuchChannel);
    EXPECT_EQ(noSuchChannel.getCode(), -200170);
}

TEST_F(Channel, WarnsAndReadsWithNominalConstantsWhenTheEEPROMIsBlank) {
    for (const u32 productID : {kBasic, kGood, kBetter, kBest}) {
        SCOPED_TRACE(productID);
        channels.clear();
        tStatus2 status;
        plug({.productID = productID, .blankEEPROM = true}, status);
        EXPECT_EQ(status.getCode(), 200016);
        auto& channel = addChannel(u"ai0");
        tStatus2 compiling;
        const auto entry = compile(compiling).at(0);
        EXPECT_EQ(compiling.getCode(), 200041);
        const double quarter = tInterval::of(entry.range).high / 2;
        EXPECT_NEAR(scale(channel, 1 << (board.analogInput->bits - 2)), quarter, 0.02 * quarter);
    }
}

TEST_F(Channel, OfADeviceWithoutHardwareIsNominal) {
    tStatus2 status;
    plug({.productID = kGood, .withoutHardware = true}, status);
    auto& channel = addChannel(u"ai0", status);
    compile(status);
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_DOUBLE_EQ(scale(channel, 32767), 10.0);
}

TEST_F(Channel, RebuildsItsScalingOnlyWhenSomethingHasChanged) {
    plug(kBest);
    auto& channel = addChannel(u"ai0");
    compile();
    EXPECT_TRUE(isNew(channel));
    compile();
    EXPECT_FALSE(isNew(channel)) << "nothing has changed";

    const auto changes = [&](auto change) {
        change();
        compile();
        const bool changed = isNew(channel);
        compile();
        EXPECT_FALSE(isNew(channel));
        return changed;
    };
    EXPECT_TRUE(changes([&] { set(channel, kCodeOffset, 2.0); }));
    EXPECT_TRUE(changes([&] { set(channel, kFilterEnable, 1u); }));
    EXPECT_TRUE(changes([&] { set(channel, kMaximum, 1.0), set(channel, kMinimum, -1.0); }));
    EXPECT_TRUE(changes([&] { set(channel, kAutoZeroMode, tAutoZeroMode::none); })) << "auto-zero";
    EXPECT_FALSE(changes([&] { set(channel, kTerminalConfiguration, tTerminalConfiguration::groundReferenced); }))
        << "has no part in scaling";
    tStatus2 status;
    u32 offset = 4;
    channel.buildInputScaling(kPrimitive, offset, status);
    EXPECT_TRUE(isNew(channel)) << "its samples lie somewhere else";
}

TEST_F(Channel, PutsTheUsersOffsetInPlaceOfTheCalibratedOne) {
    plug(kGood);
    auto& channel = addChannel(u"ai0");
    set(channel, kCodeOffset, 100.0);
    compile();
    EXPECT_DOUBLE_EQ(scale(channel, 0), 100 * 20.0 / 65536);
}

TEST_F(Channel, ShowsCoefficientsInTheUnitOfTheUser) {
    plug(kCurrentIn);
    auto& channel = addChannel(u"ai0");
    compile();
    const auto coefficients = get<std::vector<double>>(channel, kScalingCoefficients).getActualValue();
    ASSERT_EQ(coefficients.size(), 4u);
    EXPECT_FLOAT_EQ(static_cast<float>(coefficients[1]), static_cast<float>(20.0 / 65536 / 50)) << "amperes";
    EXPECT_NEAR(scale(channel, 16384), 5.0, 1e-6) << "volts: a sensor expert makes amperes of them";
}

TEST_F(Channel, ScalesSingleValuesAndKeepsThemInTheRange) {
    plug(kGood);
    auto& channel = addChannel(u"ai0");
    const auto scaleOne = [&](double value, tScaling direction, u32 coerce, tStatus2& status) {
        return channel.scale(value, 0, direction, coerce, nullptr, status);
    };
    constexpr auto toVolts = tScaling::fromHereToLastChild, toCodes = tScaling::fromHereToFirstParent;
    tStatus2 status;
    EXPECT_DOUBLE_EQ(scaleOne(16384, toVolts, 0, status), 5.0);
    EXPECT_DOUBLE_EQ(scaleOne(5.0, toCodes, 0, status), 16384);
    EXPECT_DOUBLE_EQ(scaleOne(1e6, toVolts, 1, status), 10.0);
    EXPECT_DOUBLE_EQ(scaleOne(-12, toCodes, 1, status), -32768);
    EXPECT_EQ(status.getCode(), 0);
    scaleOne(-12, toCodes, 0, status);
    EXPECT_EQ(status.getCode(), kValueNotAllowed);

    set(channel, kMaximum, -10.0);
    tStatus2 unresolved;
    EXPECT_EQ(scaleOne(3, toVolts, 1, unresolved), 3) << "there is no range to scale with";
    EXPECT_EQ(unresolved.getCode(), -200082);
}

TEST_F(Channel, ChangesItsRangeWhileTheTaskRunsOrNotAtAll) {
    plug(kGood);
    auto& channel = addChannel(u"ai0");
    compile();
    isNew(channel);
    task.lock(true);
    auto &low = get<double>(channel, kRangeLow), &high = get<double>(channel, kRangeHigh);
    const auto change = [&](tAttribute<double>& limit, double value) {
        tStatus2 status;
        limit.setValue(tAttributeState::byUser, value, status);
        return status.getCode();
    };
    EXPECT_EQ(change(low, -1), 0);
    EXPECT_TRUE(running.ranges.empty()) << "the other limit still asks for 10 V";
    EXPECT_EQ(change(high, 1), 0);
    EXPECT_EQ(running.ranges, std::vector<tInterval>({{-1, 1}}));
    EXPECT_EQ(std::pair(low.getActualValue(), high.getActualValue()), std::pair(-1.0, 1.0));
    EXPECT_TRUE(isNew(channel));
    EXPECT_NEAR(scale(channel, 16384), 0.5, 1e-6);

    running.refusal = kSamplesLost;
    EXPECT_EQ(change(high, 5), -200010);
    EXPECT_EQ(high.getRequestedValue(), 1);
    EXPECT_EQ(std::pair(low.getActualValue(), high.getActualValue()), std::pair(-1.0, 1.0));
    EXPECT_FALSE(isNew(channel));
    EXPECT_NEAR(scale(channel, 16384), 0.5, 1e-6);

    running.refusal = 0;
    task.sealed = true;
    EXPECT_EQ(change(high, 5), kLocked);
    EXPECT_EQ(running.ranges.size(), 2u);

    tStatus2 locked;
    get<double>(channel, kMaximum).setValue(tAttributeState::byUser, 5, locked);
    EXPECT_EQ(locked.getCode(), kLocked) << "what is not carried on stays";
}

// A channel that has seen a lot is compared with a new one that gets the same requested settings at once.
TEST_F(Channel, DependsOnWhatTheUserWantsAndNotOnWhatHeWantedBefore) {
    std::minstd_rand random;
    const auto change = [&]<class T>(u32 id, const std::vector<T>& values) {
        auto& attribute = get<T>(*channels[0], id);
        const std::size_t choice = random() % (values.size() + 1);
        tStatus2 status;
        if (choice == values.size())
            attribute.restoreDefault(status);
        else
            attribute.setValue(tAttributeState::byUser, values[choice], status);
        EXPECT_EQ(status.getCode(), 0) << "what does not go together may do so after the next change";
    };
    const auto copyRequested = [](const nZVMEL200::iAttribute& from, nZVMEL200::iAttribute& to, tStatus2& status) {
        nZVORB100::tByteWriter writer;
        from.exportUserDesiredValue(writer, status);
        nZVORB100::tByteReader reader(writer.getBytes());
        to.importUserDesiredValue(reader, status);
    };
    const auto show = [](nZVMEL200::iAttribute& attribute) {
        tStatus2 shown;
        tReport report;
        castTo<nZVMEL200::tAttributeBase>(&attribute)->describe(report);
        raise(shown, kInternal, report);
        return toUtf8(describe(shown));
    };

    plug(kBest);
    addChannel(u"ai0");
    int compared = 0;
    for (int round = 0; round < 500; ++round) {
        SCOPED_TRACE(round);
        switch (random() % 7) {
        case 0: change(kMinimum, std::vector{-10.0, -4.0, -0.3, 2.0}); break;
        case 1: change(kMaximum, std::vector{10.0, 4.0, 0.3}); break;
        case 2: change(kRangeLow, std::vector{-10.0, -1.0}); break;
        case 3: change(kRangeHigh, std::vector{10.0, 1.0}); break;
        case 4: change(kFilterEnable, std::vector{0u, 1u}); break;
        case 5: change(kCodeOffset, std::vector{100.0}); break;
        case 6: change(kPhysicalChannel, std::vector<tText>{u"ai1", u"ai2"}); break;
        }
        auto &old = *channels[0], &fresh = addChannel(u"AI0");
        tStatus2 status;
        const auto forBoth = [&](auto act) {
            for (const u32 id : kAIChannelAttributes.getIDs())
                if (auto* attribute = old.queryChannelAttributePtr(id, status))
                    act(*attribute, *fresh.queryChannelAttributePtr(id, status));
        };
        forBoth([&](auto& from, auto& to) { copyRequested(from, to, status); });
        ASSERT_EQ(status.getCode(), 0);
        const auto entries = compile(status);
        if (status.isNotFatal()) {
            ++compared;
            forBoth([&](auto& first, auto& second) { EXPECT_EQ(show(first), show(second)); });
            EXPECT_EQ(tInterval::of(entries[0].range), tInterval::of(entries[1].range));
            EXPECT_EQ(entries[0].firstTerminal, entries[1].firstTerminal);
            EXPECT_EQ(scale(old, 1000), scale(fresh, 1000));
        }
        channels.pop_back();
    }
    EXPECT_GT(compared, 300);
}

TEST_F(Channel, MovesToAnotherInputOfItsDevice) {
    endpoint = u"Dev1";
    plug(kGood);
    auto& channel = addChannel(u"ai0");
    compile();
    task.lock(true);
    auto& terminal = get<tText>(channel, kPhysicalChannel);
    EXPECT_EQ(terminal.getActualValue(), u"Dev1/ai0");
    const auto move = [&](const char16_t* target) {
        tStatus2 status;
        terminal.setValue(tAttributeState::byUser, target, status);
        return status.getCode();
    };
    EXPECT_EQ(move(u"dev1/AI0"), 0);
    EXPECT_TRUE(running.terminals.empty());
    EXPECT_EQ(move(u"Dev1/ai2"), 0);
    EXPECT_EQ(running.terminals, std::vector<tTerminalNumbers>({{2, 10}}));
    EXPECT_EQ(move(u"Dev2/ai1"), -200170);
    EXPECT_EQ(move(u"Dev1/ai77"), -200170);
    running.refusal = kSamplesLost;
    EXPECT_EQ(move(u"Dev1/ai3"), -200010);
    EXPECT_EQ(terminal.getActualValue(), u"Dev1/ai2");
    EXPECT_EQ(compile().at(0).firstTerminal, 2);
}

TEST_F(Channel, OfAUSBBoardStaysWhereItIs) {
    endpoint = u"Dev1";
    plug(kUSB);
    auto& channel = addChannel(u"ai0");
    set(channel, kPhysicalChannel, tText(u"Dev1/ai0"));
    tStatus2 status;
    compile(status);
    EXPECT_EQ(status.getCode(), -200452) << "even when it would not move";
}

TEST_F(Channel, SharesWithOthersWhatTheBoardHasOnce) {
    plug(kGood);
    auto& first = addChannel(u"ai0");
    set(first, kAITransferMechanism, tMechanism::dma); // by DMA
    auto& second = addChannel(u"ai1");
    EXPECT_EQ(get<i32>(second, kAITransferMechanism).getActualValue(), i32(tMechanism::dma))
        << "taken from the first channel";
    compile();
    EXPECT_EQ(shared.transferMechanism.value, i32(tMechanism::dma));
    EXPECT_TRUE(shared.transferMechanism.isSet);

    set(second, kAITransferMechanism, tMechanism::interrupts);
    tStatus2 status;
    compile(status);
    EXPECT_EQ(status.getCode(), -200106);
    EXPECT_EQ(shownAttribute(status), 6177u);
    EXPECT_EQ(shown<std::u16string>(status, tReportKey::channelName), std::vector<std::u16string>{u"ai1"});

    set(second, kIsInScan, 0u); // takes no part in what channels share
    compile();
}

TEST_F(Channel, AnswersItsOwnAttributesAndLeavesTheRestToItsParent) {
    plug(kGood);
    auto& accessory = addChannel(u"ai1");
    tStatus2 status;
    tAIChannelExpert channel;
    channel.initialize(*device, u"ai0", {.channels = {u"ai0"}}, &accessory, nullptr, status);
    EXPECT_NE(channel.queryChannelAttributePtr(kMinimum, status), accessory.queryChannelAttributePtr(kMinimum, status));
    for (const u32 id : std::initializer_list<u32>{kADCTimingMode, kFilterCutoff, kExcitationSource,
                                                   kBridgeConfiguration, kResistanceConfiguration, kAIUsbRequestCount,
                                                   kAITransferThreshold, kInputShunt, kOption11976, 1})
        EXPECT_EQ(channel.queryChannelAttributePtr(id, status), nullptr) << id;
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_EQ(get<tText>(channel, kWiringPositiveInput).getActualValue(), u"2") << "the pin of ai0";
    EXPECT_EQ(get<tText>(channel, kWiringNegativeInput).getActualValue(), u"10") << "the pin of ai8";
    set(channel, kTerminalConfiguration, tTerminalConfiguration::groundReferenced);
    EXPECT_EQ(get<tText>(channel, kWiringNegativeInput).getActualValue(), u"AIGND/0");
    set(channel, kPhysicalChannel, tText(u"ai2"));
    EXPECT_EQ(get<tText>(channel, kWiringPositiveInput).getActualValue(), u"4") << "the pin of ai2, before a compile";
}

}
}
