// What the strategies send to a primitive of a running task, and what they make of its replies.

#include "framework/runtime/passive_supervisor.h"
#include "framework/runtime/settings.h"
#include "framework/runtime/task.h"
#include "plugin/digitizer/graph/on_the_fly_strategies.h"
#include "simulation/computer.h"
#include "tests/plugin/digitizer/graph/test_builder.h"

#include <gtest/gtest.h>

namespace {

using tBlock = tFixedSizeControlParameterBlock;

// Kept outside the fixture, because the task creates the recorder itself from its class name and
// no test can hand it anything. The log grows with each request until observe clears it.
std::string requests; // "270: 00 00 ..."
// Copied into the output block of whatever request comes next. The fixture's constructor empties
// it, so bytes set by one test do not reach the following one.
std::vector<u8> reply;
bool failsOnce = false;

struct tNoFields {
    template <class List> void external(List&) {}
};
class tRecorderSettings final : public tSettings<tRecorderSettings, tNoFields> {};
REGISTER_CLASS_AS("tRecorderSettings", tRecorderSettings);

class tRecorder final : public tPassiveSupervisor<nZVORB100::tRegistered<tRecorder, iPrimitiveSupervisor>> {
  public:
    void initialize(const iPrimitiveSettings&, nZVORB100::tObject&, tStatus2&) override {}
    void setSettings(const iPrimitiveSettings&, tStatus2&) override {}
    // The request is noted and the reply written before the failure is raised. A failing request
    // therefore still leaves bytes in the output block, which is how the tests show that a
    // strategy ignores them.
    void control(u32 request, tBlock* in, tBlock* out, tStatus2& status) override {
        requests += std::to_string(request) + ':';
        // A request without an input block adds nothing after its colon, as in "279:".
        for (const u8 byte : in ? in->getBytes() : std::span<const u8>())
            requests += {' ', "0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
        if (out) out->writeBytes(reply, status);
        // The exchange disarms the switch while reading it, so one arming fails exactly one
        // request.
        if (std::exchange(failsOnce, false)) raise(status, -7);
    }
};
REGISTER_CLASS_AS("tRecorder", tRecorder);

class Strategies : public testing::Test {
  protected:
    Strategies() {
        reply.clear();
        const auto device = computer.plug({.productID = 0x73E7, .withoutHardware = true}).getGUID();
        attributes.initialize(describeUSB4471(), task, device, 2, *terminals, kUSB4471Variant, status);
        tRecorderSettings settings;
        // The same number goes into the settings of the reserved recorder and, in bind, into the
        // target of the strategies. That is what leads their requests to the recorder.
        primitive = task.allocateRuntimePrimitiveID(status);
        settings.setRuntimePrimitiveID(primitive, status);
        task.reservePrimitive(settings, "tRecorder", {tEnvironmentID::kProcess}, status);
        task.apply(*runtime, status);
        // The channel strategies depend on this lock. Once SendNothingWithoutADevice takes it
        // away, a new frequency is accepted but not sent.
        task.lock(true);

        const tAttributeBlock& channel = attributes.channel(1);
        channel.get(kNcoFrequency).setCommittalStrategy(&frequencyCommit);
        channel.get(kNcoPhaseI).setCommittalStrategy(&phaseCommit);
        channel.get(kNcoPhaseQ).setCommittalStrategy(&phaseCommit);
        channel.get(kOnboardGain).setCommittalStrategy(&gainCommit);
        // Set by hand, since the builder's work does not write them. With gainEnable at 0 a new
        // gain is refused with -214244.
        gainEnable.preset(1);
        readerOffset.preset(0.0);
        const tReads frequency(builder, channel[kNcoFrequency]), phaseI(builder, channel[kNcoPhaseI]),
            phaseQ(builder, channel[kNcoPhaseQ]), gain(builder, channel[kOnboardGain]);
        const tWrites<u32> low(builder, lowWord, status), high(builder, highWord, status);
        const tWrites<i32> i(builder, wordI, status), q(builder, wordQ, status), g(builder, gainWord, status);
        // Stands in for the real calculation between attributes and device words. The accessors
        // are captured by value because the function outlives this constructor. A frequency of
        // 0x5566'11223344 is split into the low word 0x11223344 and the high word 0x5566, and a
        // gain of 0.5 becomes 0.5 * 65536 = 0x8000.
        builder.work = [=](tStatus2& s) {
            // Must come before the conversions: casting -1.0 to an unsigned integer is undefined
            // in C++. Returning here also leaves the words unwritten.
            if (frequency.getValue(s) < 0.0) return raise(s, kValueNotAllowed);
            low.setValue(u32(u64(frequency.getValue(s))), s);
            high.setValue(u32(u64(frequency.getValue(s)) >> 32), s);
            i.setValue(i32(phaseI.getValue(s)), s);
            q.setValue(i32(phaseQ.getValue(s)), s);
            g.setValue(i32(gain.getValue(s) * 65536), s);
        };
        // Runs the builder once, so that the words match the default attributes before a test
        // changes one. The status went through the whole set-up, so the check below covers it.
        root.update(status);
        EXPECT_EQ(status.getCode(), 0);
    }
    // Runs before any member is destroyed, so the task leaves while the runtime, the attributes
    // and the strategies still exist.
    ~Strategies() { task.leaveRuntime(); }

    // Not called by the constructor, so a test can also look at unbound strategies, which fail
    // with -224200. It may be called again to replace the target. The 1 is the channel number that
    // leads the channel requests.
    void bind(bool disabled = false) {
        const tStrategyTarget target{primitive, &task, disabled};
        attributes.triggerDacCommit.bind(target);
        attributes.phaseDacRetrieval.bind(target);
        attributes.triggerToJClkCommit.bind(target);
        attributes.triggerToJClkRetrieval.bind(target);
        const tAttributeBlock& channel = attributes.channel(1);
        frequencyCommit.bind(target, 1, {channel[kNcoFrequency], lowWord, highWord, readerOffset});
        phaseCommit.bind(target, 1, {channel[kNcoPhaseI], channel[kNcoPhaseQ], wordI, wordQ, readerOffset});
        gainCommit.bind(target, 1, {channel[kOnboardGain], gainEnable, gainWord, readerOffset});
    }

    // What was sent, and then the code if there is one.
    template <class Action> std::string observe(Action action) {
        // A status of its own for each action, so that an expected failure does not stay in the
        // fixture's status and disturb later steps.
        tStatus2 own;
        requests.clear();
        action(own);
        return own.isFatal() ? requests + '!' + std::to_string(own.getCode()) : requests;
    }
    // The type comes from the identifier alone, since type_identity_t keeps the value out of
    // deduction. A plain 1 is thus converted to the attribute's type. What setValue returns goes
    // into result: 0 where the tests see a value sent, 1 for the frequency that an unlocked task
    // keeps to itself.
    template <class T> std::string store(tAttributeID<T> id, std::type_identity_t<T> value) {
        // An identifier missing from the device's own map is taken to belong to channel 1.
        const tAttributeBlock* block = attributes.getMap().find(id) ? &attributes : nullptr;
        auto& attribute = (block ? *block : attributes.channel(1)).get(id);
        return observe([&](tStatus2& own) { result = attribute.setValue(tAttributeState::byUser, value, own); });
    }
    template <class T> std::string read(tAttributeID<T> id) {
        return observe([&](tStatus2& own) { result = attributes[id].getValue(own); });
    }
    // One use for each of the seven strategies that bind sets up, so the joined text shows seven
    // outcomes. C++ does not fix the order in which these calls run, only the order of their
    // texts, so no call here may rely on another.
    std::string useAll() {
        return store(kHighThresholdDacCode, 1) + store(kTriggerToJClkTimeB, 1) + store(kNcoFrequency, 1.0) +
               store(kNcoPhaseI, 1.0) + store(kOnboardGain, 2.0) + read(kTriggerToJClkTimeA) + read(kVcxoPhaseDacCode);
    }

    // Has to be declared before the runtime, whose initializer already writes to it.
    tStatus2 status;
    nSimulation::tComputer computer;
    const std::unique_ptr<tRuntime> runtime = tRuntime::create("", status);
    const std::unique_ptr<iTerminalUtilities> terminals =
        nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities("");
    tTask task;
    tAttributes attributes;
    u32 primitive = 0;
    u64 result = 0;

    tDependency root;
    // Initialized from the terminals, the attributes and the root, so it has to stay below them.
    tTestBuilder builder{{{}, *terminals, attributes.capabilities, root}};
    tDepInode<u32> lowWord, highWord, gainEnable;
    tDepInode<i32> wordI, wordQ, gainWord;
    tDepInode<double> readerOffset;
    tDdcNcoFrequencyCommit frequencyCommit;
    tDdcNcoPhaseCommit phaseCommit;
    tChGainCommit gainCommit;
};

// Nothing is bound here. The first two attributes take their values without a request, while the
// last two are refused with -200557, also without one.
TEST_F(Strategies, OnlyAttributesWithOneChangeWhileTheTaskRuns) {
    EXPECT_EQ(store(kFetchSampleCount, 7), "");
    EXPECT_EQ(attributes[kFetchSampleCount].getValue(status), 7);
    EXPECT_EQ(store(kChannelFetchRequest, 1), "");
    EXPECT_EQ(store(kSampleClockRate, 5.0), "!-200557");
    EXPECT_EQ(store(kInterleaveChannels, 0), "!-200557");
}

TEST_F(Strategies, SendTheirWords) {
    bind();
    // The first word selects the threshold, 0 for high and 1 for low. The second is the code, low
    // byte first: 200 is C8.
    EXPECT_EQ(store(kHighThresholdDacCode, 200), "270: 00 00 00 00 C8 00 00 00");
    EXPECT_EQ(result, 0u);
    EXPECT_EQ(store(kLowThresholdDacCode, 3), "270: 01 00 00 00 03 00 00 00");
    // Restoring a default takes the same path as setting a value, so the device receives the 0.
    EXPECT_EQ(observe([&](tStatus2& own) { attributes[kLowThresholdDacCode].restoreDefault(own); }),
              "270: 01 00 00 00 00 00 00 00");

    // The word and time A send nothing when set; setting time B sends the three together. Time A
    // of 1 << 32 goes out as 2 << 32 because of the multiplier 2, which puts 02 in its upper half,
    // while time B stays 9.
    attributes.setDefault(kClockMultiplier, 2, status);
    EXPECT_EQ(store(kTriggerToJClkWord, 1) + store(kTriggerToJClkTimeA, u64{1} << 32), "");
    EXPECT_EQ(store(kTriggerToJClkTimeB, 9), "272: 01 00 00 00 00 00 00 00 02 00 00 00 09 00 00 00 00 00 00 00");

    // After the channel comes the high word and then the low word, each with its low byte first.
    EXPECT_EQ(store(kNcoFrequency, double(0x5566'11223344)), "283: 01 00 00 00 66 55 00 00 44 33 22 11");
    EXPECT_EQ(result, 0u);
    EXPECT_EQ(store(kNcoPhaseI, -2.0), "282: 01 00 00 00 01 00 00 00 FE FF FF FF");
    EXPECT_EQ(store(kNcoPhaseQ, 5.0), "282: 01 00 00 00 00 00 00 00 05 00 00 00");
    EXPECT_EQ(store(kOnboardGain, 0.5), "284: 01 00 00 00 00 80 00 00");
    // The refusal comes before anything is sent, so the observed text is the code alone.
    gainEnable.preset(0);
    EXPECT_EQ(store(kOnboardGain, 0.25), "!-214244");
}

TEST_F(Strategies, TakeValuesFromReplies) {
    bind();
    reply = {0x34, 0x12, 0, 0};
    EXPECT_EQ(read(kVcxoPhaseDacCode), "279:");
    EXPECT_EQ(result, 0x1234u);
    // The reply changes what is read, not what was asked for, which stays at 2048.
    EXPECT_EQ(attributes[kVcxoPhaseDacCode].getDesiredValue(status), 2048u);

    store(kTriggerToJClkWord, 6);
    // Five words: the reply 3, time A as 4 + (1 << 32), and time B as 5.
    reply = {3, 0, 0, 0, /**/ 4, 0, 0, 0, 1, 0, 0, 0, /**/ 5, 0, 0, 0, 0, 0, 0, 0};
    // The request goes out but its reply is dropped, so the old value 1 is returned. Reading time
    // A afterwards takes over the three values at once, which is why the 3 appears at the end.
    EXPECT_EQ(read(kTriggerToJClkReply), "273: 06 00 00 00");
    EXPECT_EQ(result, 1u) << "this one alone changes nothing";
    EXPECT_EQ(read(kTriggerToJClkTimeA), "273: 06 00 00 00");
    EXPECT_EQ(result, 0x1'00000004u);
    EXPECT_EQ(attributes[kTriggerToJClkTimeB].getValue(status), 5u);
    EXPECT_EQ(attributes[kTriggerToJClkReply].getValue(status), 3u);
}

TEST_F(Strategies, AFailedRequestChangesNoValue) {
    bind();
    // The argument, and with it the request, is evaluated before this body runs. Each call
    // therefore arms the failure for the next one, and the first has to be armed by hand.
    const auto fails = [](const std::string& observed) {
        failsOnce = true;
        return observed.ends_with("!-7");
    };
    failsOnce = true;
    EXPECT_TRUE(fails(store(kHighThresholdDacCode, 200)));
    EXPECT_TRUE(fails(store(kTriggerToJClkTimeB, 9)));
    EXPECT_TRUE(fails(store(kNcoFrequency, 5.0)));
    // Would read as 0xFFFFFFFF if the strategy used the block of a failed request.
    reply.assign(4, 0xFF);
    EXPECT_TRUE(fails(read(kVcxoPhaseDacCode)));
    EXPECT_EQ(result, 2048u);
    EXPECT_TRUE(fails(read(kTriggerToJClkTimeA)));
    EXPECT_EQ(result, 0u);
    // The last call of fails armed one failure too many, which must not hit what follows.
    failsOnce = false;
    EXPECT_EQ(attributes[kHighThresholdDacCode].getValue(status) + attributes[kTriggerToJClkTimeB].getValue(status),
              0u);

    root.update(status);
    EXPECT_EQ(lowWord.getValue(status), 10000000u) << "the words of the refused frequency are gone";
    // Here the builder refuses, not the device: its work raises the error before a request is
    // made, and the attribute keeps 1e7.
    EXPECT_EQ(store(kNcoFrequency, -1.0), "!-200077");
    EXPECT_EQ(attributes.channel(1)[kNcoFrequency].getValue(status), 1e7);
}

TEST_F(Strategies, SendNothingWithoutADevice) {
    EXPECT_EQ(useAll(), "!-224200!-224200!-224200!-224200!-224200!-224200!-224200") << "not bound";
    // A disabled target is no error, unlike a missing one: values are accepted and nothing is
    // sent.
    bind(true);
    EXPECT_EQ(useAll(), "");
    EXPECT_EQ(attributes[kVcxoPhaseDacCode].getValue(status), 2048u);

    bind();
    task.lock(false);
    EXPECT_EQ(store(kNcoFrequency, 2.0), "");
    EXPECT_EQ(result, 1u);
    EXPECT_NE(store(kHighThresholdDacCode, 2), "") << "a committed task is enough for this one";

    // The strategies are still bound to an enabled target, but with the task out of the runtime
    // they act as if disabled. The 1 for time B is still stored.
    task.leaveRuntime();
    EXPECT_EQ(useAll(), "");
    EXPECT_EQ(attributes[kVcxoPhaseDacCode].getValue(status), 2048u);
    EXPECT_EQ(attributes[kTriggerToJClkTimeB].getValue(status), 1u);
}

// Calls the strategies directly with an attribute that none of them handles. Each returns 1 and
// sends nothing, but the code depends on the strategy.
TEST_F(Strategies, RefuseAttributesThatAreNotTheirs) {
    bind();
    const auto commit = [&](nZVMEL200::iAttributeCommittalStrategy& strategy) {
        return observe([&](tStatus2& own) { EXPECT_EQ(strategy.commit(attributes.get(kRecordCount), own), 1u); });
    };
    EXPECT_EQ(commit(attributes.triggerDacCommit), "!-224200");
    EXPECT_EQ(commit(attributes.triggerToJClkCommit), "!-89000");
    EXPECT_EQ(commit(phaseCommit), "!-89000");
}

}
