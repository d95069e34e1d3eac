// The detectors against their definition, and the search on the simulated digitizer.

#include "framework/platform/memory_block.h"
#include "plugin/digitizer/runtime/hardware_kernel.h"
#include "plugin/digitizer/runtime/software_trigger_acquisition.h"
#include "tests/allocations.h"
#include "tests/plugin/digitizer/runtime/threaded_scope.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace {

using tKind = tUserModeSettings::tSoftwareTriggerKind;
using tCodes = std::vector<i8>;

// Both detectors, one sample at a time.
template <class T> struct tPlainDetector {
    // Samples are judged in groups of 16 bytes: 16 of i8, 8 of i16 or 4 of i32.
    static constexpr std::size_t kGroup = 16 / sizeof(T);

    // An edge needs a sample above the level after an earlier group that ended below it. With i8
    // and level 32, a 0 at index 15 lets a 64 at index 20 count; a low stretch that ends inside a
    // group goes unnoticed. Groups are counted anew from the start of each call, while state lasts
    // from call to call.
    std::optional<std::size_t> findEdge(std::span<const T> samples) {
        const auto level = static_cast<T>(u.triggerLevels[0]);
        for (std::size_t group = 0; group < samples.size(); group += kGroup) {
            const std::size_t end = std::min(group + kGroup, samples.size());
            for (std::size_t i = group; i < end; ++i)
                if (state < level && samples[i] > level) return i;
            // Only the last sample of a group is remembered, and the minimum never rises again, so
            // one low group end arms the search for good.
            state = std::min(state, samples[end - 1]);
        }
        return {};
    }
    // Both limits are exclusive, and the mask must lie within one chunk, since nothing is carried
    // over to the next. A length that is no multiple of the group, such as 17 for i8, never
    // matches.
    std::optional<std::size_t> findMask(std::span<const T> samples) {
        const std::size_t length = u.triggerLevels.size();
        for (std::size_t i = 0; length % kGroup == 0 && i + length <= samples.size(); ++i) {
            std::size_t k = 0;
            while (k < length && samples[i + k] > static_cast<T>(u.triggerLowerLimits[k]) &&
                   samples[i + k] < static_cast<T>(u.triggerLevels[k]))
                ++k;
            if (k == length) return i;
        }
        return {};
    }
    // Pretrigger samples are skipped without being looked at, so they don't arm the edge either.
    // With 100 of them, a chunk of 60 only moves position to 60; if the next chunk has its event
    // 30 samples after the skipped 40, position ends at 60 + 40 + 30 = 130.
    bool process(std::span<const T> samples) {
        for (; position < u.acquisition.preTriggerSamples && !samples.empty(); ++position) samples = samples.subspan(1);
        const auto found = u.timing.softwareTriggerKind == tKind::edge ? findEdge(samples) : findMask(samples);
        position += found.value_or(samples.size());
        return found.has_value();
    }

    const tGroupedUSettings& u;
    // No level is above the largest value, so the first group can never hold an edge.
    T state = std::numeric_limits<T>::max();
    u64 position = 0;
};

template <class T> void compareDetectors(tKind kind) {
    // A fixed seed for each sample size makes a failing search repeatable.
    std::mt19937 random(sizeof(T));
    const auto draw = [&](int low, int high) { return std::uniform_int_distribution(low, high)(random); };
    constexpr i32 unit = 1 << (8 * sizeof(T) - 4); // values from -8 to 7 fill the type
    int found = 0;
    for (int search = 0; search < 200; ++search) {
        tGroupedUSettings u;
        u.timing.softwareTriggerKind = kind;
        u.timing.softwareTriggerDataType = tDataType(sizeof(T));
        u.acquisition.preTriggerSamples = static_cast<u32>(draw(0, 900));
        // Every tenth event is one sample too long for whole groups, which a mask search must
        // never find.
        std::vector<T> event(16 / sizeof(T) * static_cast<std::size_t>(draw(1, 2)) + (search % 10 == 0));
        for (T& sample : event) {
            // An event stays within 2 units of zero and its limits within 3 more, so at most 5
            // units are used and nothing overflows. Each sample lies strictly between its limits,
            // so an undamaged event fits its own mask.
            sample = static_cast<T>(draw(-2, 2) * unit);
            u.triggerLevels.push_back(static_cast<u32>(sample + draw(1, 3) * unit));
            u.triggerLowerLimits.push_back(static_cast<u32>(sample - draw(1, 3) * unit));
        }
        tStatus2 status;
        const auto trigger = createSoftTrigger(u, status);
        tPlainDetector<T> plain{u};
        for (int chunk = 0; chunk < 6; ++chunk) {
            // Long stretches at one value, a few outliers, and the event, which may be damaged or cut off.
            std::vector<T> samples(static_cast<std::size_t>(draw(0, 700)), static_cast<T>(draw(-4, 5) * unit));
            const auto anywhere = [&] { return random() % samples.size(); };
            if (!samples.empty()) {
                const std::size_t at = anywhere();
                // An event placed near the end of the chunk is cut off there.
                std::copy_n(event.begin(), std::min(event.size(), samples.size() - at), &samples[at]);
                for (int n = draw(0, 20); n > 0; --n) samples[anywhere()] = static_cast<T>(draw(-8, 7) * unit);
            }
            const bool isFound = plain.process(samples);
            ASSERT_EQ(trigger->process(samples.data(), static_cast<u32>(samples.size())), isFound) << search;
            // The position must agree without a find too, as it then counts all samples taken so
            // far.
            ASSERT_EQ(trigger->getTriggerPosition(), plain.position) << search;
            found += isFound;
            if (isFound) break;
        }
    }
    // Guards against a comparison in which both sides merely agree on finding nothing.
    EXPECT_GT(found, 100);
}

TEST(Detectors, AgreeWithTheirDefinitionOnRandomSamples) {
    for (const tKind kind : {tKind::edge, tKind::mask}) {
        compareDetectors<i8>(kind);
        compareDetectors<i16>(kind);
        compareDetectors<i32>(kind);
    }
}

struct SoftwareTrigger : testing::Test {
    SoftwareTrigger() { scope.selectSoftwareTrigger(); }

    // The clock is declared before the scope, so it is in place when the scope is made and goes
    // only after it.
    tVirtualClock clock;
    tThreadedScope scope;
    tGroupedUSettings& u = scope.u;
};

TEST_F(SoftwareTrigger, AStepIsFoundAndTheFetchCountsFromIt) {
    scope.start();
    EXPECT_TRUE(scope.fetchesTheStep());
    u.fetch.relativeToCode = nRelativeTo::kTrigger;
    u.fetch.fetchOffset = signedSampleCount::of(-2);
    const auto fetched = scope.fetch({1, 0}, 4, -1);
    // The waveforms come in the order of the request, channel 1 first. An offset of -2 puts two
    // samples before the step, which at 1 µs each gives the start of -2e-6 s.
    EXPECT_EQ(fetched.samples, (std::vector<tCodes>{{0, 0, -64, -64}, {0, 0, 64, 64}}));
    for (const tWaveformInfo& info : fetched.infos) EXPECT_DOUBLE_EQ(info.relativeInitialX, -2e-6);
    // One trigger request serves the whole pass, however many fetches follow.
    EXPECT_EQ(scope.countRequests(nDigitizerRequest::kSoftwareTrigger), 1u);
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(SoftwareTrigger, TheSearchLeavesTheReadPositionsAloneAndTimesAreThoseOfTheSamples) {
    // The first fetch ends two samples before the step, so the second must straddle it. Had the
    // search moved the read position, the first would not begin at sample 0.
    constexpr u32 kBefore = tThreadedScope::kStepAt - 2;
    scope.start();
    u.fetch.relativeToCode = nRelativeTo::kReadPosition;
    const auto first = scope.fetch({0, 1}, kBefore, -1), second = scope.fetch({0, 1}, 4, -1);
    EXPECT_EQ(first.samples, std::vector(2, tCodes(kBefore, 0)));
    EXPECT_EQ(second.samples, (std::vector<tCodes>{{0, 0, 64, 64}, {0, 0, -64, -64}}));
    for (const u32 channel : {0, 1}) {
        EXPECT_NEAR(first.infos[channel].relativeInitialX, -1e-6 * tThreadedScope::kStepAt, 1e-12);
        EXPECT_NEAR(second.infos[channel].relativeInitialX, -2e-6, 1e-12);
    }
    u.fetch.relativeToCode = nRelativeTo::kNewestSample;
    const tWaveformInfo newest = scope.fetch({0}, 1, -1).infos[0];
    // The newest sample depends on timing, so its place is derived from the second fetch, whose
    // first sample lies 2 µs before the trigger.
    EXPECT_NEAR(newest.relativeInitialX, newest.absoluteInitialX - second.infos[0].absoluteInitialX - 2e-6, 1e-12);
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(SoftwareTrigger, TheAutomaticTriggerDoesNotShortenTheWaitForTheEvent) {
    u.timing.autoTriggerMode = 2;
    u.timing.autoTriggerTimeoutMicroseconds = 4000; // a millisecond before the step
    // The search is held up at its first sample and at the step, so that the fetch is waiting in between.
    scope.driveBySample([holds = std::make_shared<std::set<i64>>(std::set<i64>{0, tThreadedScope::kStepAt})](i64 i) {
        // Erasing succeeds once for each sample, so each hold happens a single time, and copies of
        // the signal share the set. The sleep is in real time, not on the virtual clock.
        if (holds->erase(i)) std::this_thread::sleep_for(std::chrono::milliseconds(30));
        return i >= tThreadedScope::kStepAt;
    });
    scope.start();
    EXPECT_TRUE(scope.fetchesTheStep());
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(SoftwareTrigger, AnEventIsForgottenWhenAnotherTypeHasAcquired) {
    scope.start();
    ASSERT_TRUE(scope.fetchesTheStep());
    scope.selectPlain();
    scope.start();
    scope.selectSoftwareTrigger();
    // There is no start after the change of type, so the fetch must time out instead of giving the
    // step of the first pass.
    scope.fetchesTheStep();
    EXPECT_EQ(scope.takeCode(), -200221);
}

// The mask wants 6 samples near zero, 20 between 60 and 70, and 6 near zero again. The pulses are
// 21, 19 and 20 samples wide, so only the third fits.
TEST_F(SoftwareTrigger, AMaskFindsOnlyThePulseOfItsWidth) {
    u.timing.softwareTriggerKind = tKind::mask;
    u.triggerLevels.assign(32, 10);
    u.triggerLowerLimits.assign(32, static_cast<u32>(-10));
    std::fill_n(&u.triggerLevels[6], 20, 70);
    std::fill_n(&u.triggerLowerLimits[6], 20, 60);
    scope.driveBySample(
        [](i64 i) { return (i >= 1500 && i < 1521) || (i >= 2500 && i < 2519) || (i >= 3500 && i < 3520); });
    scope.start();
    u.fetch.relativeToCode = nRelativeTo::kStart;
    // The trigger is the first sample of the mask, not of the pulse: 3500 - 6 = 3494, so the
    // record starts 3494 µs before it.
    EXPECT_DOUBLE_EQ(scope.fetch({0}, 1, -1).infos[0].relativeInitialX, -3494e-6);
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(SoftwareTrigger, WithoutAnEventTheFetchTimesOutAndStopEndsEverything) {
    scope.drive(0, nSimulation::constant(0));
    scope.start();
    scope.fetch({0}, 10, 0.01);
    EXPECT_EQ(scope.takeCode(), -200221);
    // A fetch that times out leaves the acquisition running; only the stop ends it.
    EXPECT_TRUE(scope.digitizer.isAcquiring());
    scope.stop();
    EXPECT_FALSE(scope.digitizer.isAcquiring());
    // A timeout of -1 must not wait forever once the pass has been stopped.
    scope.fetch({0}, 10, -1);
    EXPECT_EQ(scope.takeCode(), -200221);

    scope.start();
    scope.runtime->abort(scope.status);
    scope.fetch({0}, 10, -1);
    // After an abort the fetch reports a different code than after a stop.
    EXPECT_EQ(scope.takeCode(), -88709);
    EXPECT_EQ(scope.countRequests(nDigitizerRequest::kSoftwareTrigger), 0u);
}

TEST_F(SoftwareTrigger, SettingsWithoutASearchAreRefused) {
    const tGroupedUSettings usual = u;
    const std::pair<std::function<void()>, i32> cases[]{
        {[&] { u.timing.softwareTriggerKind = tKind{3}; }, -223400},
        {[&] { u.timing.softwareTriggerKind = tKind{0x5'0000'0001}; }, 0},
        {[&] { u.timing.softwareTriggerDataType = tDataType(tDataType::kF64); }, -223400},
        {[&] { u.triggerLevels.clear(); }, -223400},
        {[&] { u.timing.softwareTriggerKind = tKind::mask; }, -223400},
        {[&] { u.channels[0].channelEnabled = 0; }, -223400},
    };
    for (const auto& [arrange, code] : cases) {
        // Each case starts from the usual settings, so that its single change alone explains the
        // code.
        u = usual;
        arrange();
        scope.start();
        EXPECT_EQ(scope.takeCode(), code);
    }
}

// Delivers chunks of zeros, and a step with the last one. From the second one on, an allocation fails.
struct tQuietDevice final : iDevicePrimitive {
    void setSettings(std::span<const u8>, tStatus2&) override {}
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override {
        // Other requests succeed without doing anything.
        if (request != nDigitizerRequest::kFetchData) return;
        const tFetchStateBlock state = readPacked<tFetchDataRequest>(*in, status).state;
        const std::span<u8> target = tMemBlockReferenceBase::find(state.memoryHandle);
        std::ranges::fill(target, ++chunks == 50 ? 100 : 0);
        // The first chunk may still allocate, for buffers that are then kept; from here on the
        // search must manage with what it has.
        if (chunks == 2) failure.emplace(0);
        // The result is read before the failure is disarmed, and both happen before the reply, so
        // what follows the last chunk may allocate again.
        if (chunks == 50) hasAllocated = failure->hasHappened(), failure.reset();
        writePacked(*out,
                    tFetchDataReply{state, reinterpret_cast<std::uintptr_t>(target.data()), {true, state.samples}},
                    status);
    }

    int chunks = 0;
    std::optional<tFailingAllocation> failure;
    // Starts as true, so the test fails if the last chunk is never reached.
    bool hasAllocated = true;
};

// Runs the search without a runtime, straight on a kernel whose device is the fake one. The zeros
// arm the edge and the 50th chunk, filled with 100, ends the search.
TEST_F(SoftwareTrigger, TheSearchAllocatesNothingForAChunk) {
    tQuietDevice device;
    tHardware kernel;
    tNormalAcq inner;
    tSoftTrig search(inner);
    kernel.setDevicePrimitives(&device, nullptr, scope.status);
    search.setKernel(&kernel);
    search.initiate(u, scope.status);
    for (i32 isDone = 0; !isDone; std::this_thread::yield()) search.isDone(isDone, scope.status);
    EXPECT_EQ(scope.takeCode(), 0);
    EXPECT_FALSE(device.hasAllocated);
}

}
