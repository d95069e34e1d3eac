// Random-interleaved sampling: with exact numbers on a scripted kernel, and end to end on the simulated digitizer.

#include "plugin/digitizer/runtime/ris.h"
#include "tests/allocations.h"
#include "tests/plugin/digitizer/runtime/threaded_scope.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>

namespace {

using tMethod = tRisSettings::tRisMethod;
using tValues = std::vector<double>;

// Each acquisition gives the next records of a list, the same for all channels; after the last one none comes.
struct tScriptedKernel final : iKernel {
    struct tRecord {
        double offset; // in steps of the fine record
        std::vector<i8> samples;
    };

    void initiate(const tGroupedUSettings& settings, tStatus2&) override {
        // The window [first, next) of the script belongs to this acquisition. Each initiate moves
        // it on, so records left over from one acquisition are not given again.
        first = std::exchange(next, next + settings.acquisition.recordsToAcquire);
    }
    void getRecordsDone(const tGroupedUSettings&, u32& done, tStatus2&) override {
        // Clamping to the window keeps the difference from going below zero. With 4 records and 3
        // per acquisition, the first gives 3, the second 4 - 3 = 1, and the third, whose window
        // starts at 6, gives 0 and sets isExhausted.
        done = static_cast<u32>(std::clamp(records.size(), first, next) - first);
        isExhausted = first >= records.size();
    }
    void getRecordTimeOffset(u32 record, const tGroupedUSettings& settings, double& seconds, tStatus2&) override {
        seconds = records.at(first + record).offset / settings.timing.sampleRate;
    }
    // In two blocks, the first of one sample.
    void fetch(tFetchRequest& request, const tGroupedUSettings& settings, u32, iConverter& converter,
               tStatus2& status) override {
        // Indices in the request count from the start of the acquisition, those in the script and
        // in fetched from its beginning. at() throws if a test asks for a record that the script
        // does not have.
        tRecord& record = records.at(first + request.lastRecord);
        fetched.push_back(first + request.lastRecord);
        // The 4 are the two samples before the trigger, each two fine steps long.
        request.entries[0].waveformInfo->relativeInitialX = (record.offset - 4) / settings.timing.sampleRate;
        if (record.samples.empty()) return; // as after an abort
        // The count of 1 limits this block, although the span holds the whole record. The
        // converter has to remember its place so that the second block goes on at sample 1.
        converter.convert(request, settings, 1, bytesOf(record.samples), status);
        converter.convert(request, settings, static_cast<u32>(record.samples.size() - 1),
                          bytesOf(record.samples).subspan(1), status);
    }
    void stop(tStatus2&) override { ++stops; }

    std::vector<tRecord> records;
    std::size_t first = 0, next = 0;
    std::vector<std::size_t> fetched;
    // Atomic because the pass may run on another thread while a test waits for this flag.
    std::atomic<bool> isExhausted = false;
    int stops = 0;
};

// Records of 3 samples in 2 bins, at steps of 1 ns.
struct ScriptedRis : testing::Test {
    ScriptedRis() {
        u.channels.assign(2, {.scaleGain = 0.5, .scaleOffset = 1});
        // Channel 1 exists but stays disabled, which the test of refused requests relies on.
        u.channels[0].channelEnabled = 1;
        // 2 + 1 samples per record, times 2 bins, make a fine record of 6 samples.
        u.acquisition.preTriggerSamples = 2;
        u.acquisition.postTriggerSamples = 1;
        u.timing.sampleRate = 1e9;
        u.fetch.samplePeriod = 1e-9;
        u.ris.binCount = 2;
        u.ris.accumulatorType = tDataType(tDataType::kI32);
        u.ris.fullScaleCode = 127;
        u.ris.fetch.rawResolutionBits = 8;
        u.ris.fetch.fetchSampleCountA = 3;
        ris.setKernel(&kernel);
    }

    void start(std::vector<tScriptedKernel::tRecord> records) {
        kernel.records = std::move(records);
        // Rewinds the script before initiate(), which in some thread modes may begin to take
        // records at once.
        kernel.next = 0;
        kernel.fetched.clear();
        kernel.isExhausted = false;
        ris.initiate(u, status);
    }
    template <class T = double> std::vector<T> fetch(double timeout = 1, u32 channel = 0) {
        // Asks for 10 samples, more than the 6 of the fine record, so that the actual count has to
        // come from the code under test. The assignment also sets the buffer's length.
        tFetched<T> fetched(1, u.fetch.fetchSampleCountA = 10);
        // For i8, i16 and double the type's code equals its size in bytes.
        u.fetch.readDataType = tDataType(sizeof(T));
        ris.fetch({{&channel, 1}, fetched.targets, fetched.infos}, timeout, u, status);
        fetched.cutToActualSamples();
        info = fetched.infos[0];
        return fetched.samples[0];
    }
    i32 takeCode() { return std::exchange(status, {}).getCode(); }

    tVirtualClock clock;
    tScriptedKernel kernel;
    tGroupedUSettings u;
    // Declared after the kernel and the settings, so it is destroyed before the kernel it points
    // to.
    tRis ris;
    tWaveformInfo info;
    tStatus2 status;
};

TEST_F(ScriptedRis, RecordsAreInterleavedByTheirBinsAndFullBinsTakeNoMore) {
    // The second finds its bin full, the third has a negative offset, the fourth is too long for the accumulator.
    start({{7.5, {1, 3, 5}}, {1.5, {9, 9, 9}}, {-0.5, {9, 9, 9}}, {0.5, {0, 2, 4, 9, 9}}, {0.5, {9, 9, 9}}});
    EXPECT_EQ(fetch<i8>(0).size(), 0u) << "a poll does not run the pass";
    // The second fetch repeats the finished record without a new pass, as the single stop below
    // confirms.
    for (int again = 0; again < 2; ++again) EXPECT_EQ(fetch<i8>(), (std::vector<i8>{0, 1, 2, 3, 4, 5}));
    // Records 1 and 2 are turned down by their offsets alone, without a fetch. Record 3 fills the
    // last bin, so record 4 is not needed.
    EXPECT_EQ(kernel.fetched, (std::vector<std::size_t>{0, 3}));
    EXPECT_EQ(kernel.stops, 1);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ScriptedRis, HitsAreAveragedAndSoIsTheTimeOfTheFirstSample) {
    u.ris.hitsPerBin = 2;
    u.acquisition.recordsToAcquire = 3;
    // The whole part of the offset selects the bin: 0.2 and 0.4 go to bin 0, 1.4 and 1.6 to bin 1.
    // The last record comes from a second acquisition.
    start({{0.2, {1, 10, -100}}, {1.4, {2, 20, 100}}, {1.6, {4, 21, 100}}, {0.4, {2, 10, -102}}});
    // The first samples of bin 0 average (1 + 2) / 2 = 1.5 and scale to 1.5 * 0.5 + 1 = 1.75;
    // those of bin 1 average 3, which gives 2.5.
    EXPECT_EQ(fetch(), (tValues{1.75, 2.5, 6, 11.25, -49.5, 51}));
    // The fractions left after taking off the bin, 0.2, 0.4, 0.6 and 0.4, average 0.4.
    EXPECT_NEAR(info.relativeInitialX, (0.4 - 4) * 1e-9, 1e-18);
    u.fetch.fetchOffset = signedSampleCount::of(1);
    u.ris.startAddend = 2;
    // Offset 1 and addend 2 start the fetch at fine sample 3. Its average of 20.5 keeps the half,
    // as 128 of 256.
    EXPECT_EQ(fetch<i16>(), (std::vector<i16>{20 * 256 + 128, -101 * 256, 100 * 256}));
    EXPECT_NEAR(info.relativeInitialX, (3 + 0.4 - 4) * 1e-9, 1e-18);
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(ScriptedRis, EachMethodAcceptsItsRecords) {
    const struct {
        tMethod method;
        u32 accumulator;
        std::vector<std::size_t> fetched;
    } cases[]{{{}, 4, {0, 2}},
              {tMethod::keepAveraging, 4, {0, 1, 2}},
              {tMethod::keepAveraging, 1, {0, 2}},
              {tMethod::fixedTimeStep, 4, {1, 3}}};
    for (const auto& [method, accumulator, fetched] : cases) {
        u.ris.method = method;
        u.ris.accumulatorType = tDataType(accumulator);
        // Records 0 and 1 fall into bin 0, records 2 and 3 into bin 1. The default skips record 1
        // as its bin is full; keepAveraging takes it too while bin 1 is empty, unless the
        // accumulator has only 8 bits. The fixed time step takes 0.85 and 1.95 and passes over 0.7
        // and 1.1.
        start({{0.7, {0, 0, 0}}, {0.85, {0, 0, 0}}, {1.1, {0, 0, 0}}, {1.95, {0, 0, 0}}});
        fetch();
        EXPECT_EQ(kernel.fetched, fetched);
        EXPECT_EQ(takeCode(), 0);
    }
}

TEST_F(ScriptedRis, ATimeoutIsAnErrorUnlessAPartialRecordIsWanted) {
    for (const u32 threadMode : {0, 1, 2}) {
        u.ris.threadMode = threadMode;
        for (const tMethod method : {tMethod{}, tMethod::incomplete}) {
            u.ris.method = method;
            // The only record goes to bin 1, so bin 0 stays empty and shows as zeros in the
            // partial result.
            start({{1.5, {1, 3, 5}}});
            while (threadMode != 0 && !kernel.isExhausted) std::this_thread::yield();
            const bool isPartial = method == tMethod::incomplete;
            EXPECT_EQ(fetch<i8>(0.01), (isPartial ? std::vector<i8>{0, 1, 0, 3, 0, 5} : std::vector<i8>()));
            // The partial record comes with a positive code, a warning; otherwise the code is an
            // error and no samples are given.
            EXPECT_EQ(takeCode(), isPartial ? 200029 : -200221);
            ris.stop(status);
        }
    }
    // Three thread modes times two methods: every run has stopped the kernel exactly once.
    EXPECT_EQ(kernel.stops, 6);
}

TEST_F(ScriptedRis, ARecordWhoseFetchWasAbortedIsNoHit) {
    start({{0.5, {1, 3, 5}}, {1.5, {}}});
    EXPECT_EQ(fetch().size(), 0u);
    EXPECT_EQ(takeCode(), -88709);
}

TEST_F(ScriptedRis, WhatIsNotInTheRecordIsRefused) {
    start({{0.5, {0, 0, 0}}, {1.5, {0, 0, 0}}});
    for (const auto& [offset, channel, code] :
         {std::array{-1, 0, -200277}, {4, 0, -200278}, {3, 0, 0}, {0, 1, -213402}, {0, 2, -213402}}) {
        // Of the 6 fine samples, 3 is the last offset accepted here. The offsets before the record
        // and too far into it have codes of their own, while a disabled channel and one that does
        // not exist share one.
        u.fetch.fetchOffset = signedSampleCount::of(offset);
        fetch(1, static_cast<u32>(channel));
        EXPECT_EQ(takeCode(), code);
    }
    ris.fetchRecords({}, 1, u, 0, {}, status);
    EXPECT_EQ(takeCode(), -200452);
}

TEST_F(ScriptedRis, TooManyBinsAreRefusedBeforeTheirTableIsAllocated) {
    u.acquisition.postTriggerSamples = 1 << 16;
    u.ris.binCount = 1 << 20;
    // Cleared right before the start, so that only its allocations count. The limit below would
    // catch a table of even one byte per bin.
    largestAllocation = 0;
    start({});
    EXPECT_EQ(takeCode(), -223400);
    EXPECT_LT(largestAllocation, u.ris.binCount);
}

TEST_F(ScriptedRis, FramesOfSeveralChannelsAreRefused) {
    u.ris.fetch.interleavedChannelCount = 2;
    start({});
    EXPECT_EQ(takeCode(), -223400);
}

TEST_F(ScriptedRis, ARecordWaitsForItsSignalUntilTheAutomaticTriggerIsDue) {
    u.timing.autoTriggerMode = 2;
    // 50 ms, between the two timeouts of 60 and 40 ms. Both end in the same error, but only the
    // longer wait reaches the automatic trigger.
    u.timing.autoTriggerTimeoutMicroseconds = 50'000;
    for (const double timeout : {0.06, 0.04}) {
        start({});
        fetch(timeout);
        EXPECT_EQ(takeCode(), -200221);
        EXPECT_EQ(ris.wasAutoTriggered(), timeout > 0.05);
    }
}

TEST_F(ScriptedRis, APassThatHasNotBegunIsDropped) {
    start({});
    start({});
    ris.stop(status);
    EXPECT_EQ(takeCode(), 0);
    fetch();
    EXPECT_EQ(takeCode(), 200029) << "no bin has a record";
    start({});
    // The sum is zero only if both parts are: no time has passed in the whole test, and the last
    // start has not initiated the kernel.
    EXPECT_EQ(clock.getCounter() + kernel.next, 0u);
}

TEST(Ris, GivesASineAtAFinerStepInEveryThreadMode) {
    tVirtualClock clock;
    tThreadedScope scope;
    // The same scope goes on from run to run, so modes are both repeated and changed in either
    // direction.
    for (const u32 threadMode : {0, 0, 1, 1, 2, 2, 1, 0}) {
        scope.selectRis(threadMode);
        scope.start();
        EXPECT_TRUE(scope.fetchesTheFineSine()) << threadMode;
        EXPECT_EQ(scope.takeCode(), 0);
        EXPECT_FALSE(scope.digitizer.isAcquiring());
    }
}

TEST(Ris, TheAutomaticTriggerNeitherShortensItsWaitNorForcesARecord) {
    tVirtualClock clock;
    tThreadedScope scope;
    scope.selectRis(0);
    scope.u.timing.autoTriggerMode = 2;
    scope.u.timing.autoTriggerTimeoutMicroseconds = 1000;
    scope.u.ris.hitsPerBin = 20; // which takes longer than that
    // 2 ms is twice the automatic trigger's timeout: time spent before the fetch must not bring a
    // forced trigger either.
    for (const u64 nanosecondsBeforeFetch : {0, 2'000'000}) {
        scope.start();
        clock.sleep(nanosecondsBeforeFetch);
        EXPECT_TRUE(scope.fetchesTheFineSine());
    }
    EXPECT_EQ(scope.countRequests(nDigitizerRequest::kSoftwareTrigger), 0u);
    EXPECT_EQ(scope.takeCode(), 0);
}

// Each sleep takes too long by another part of a microsecond, which spreads the forced triggers over the bins.
class tUnevenClock final : public tVirtualClock {
  public:
    tUnevenClock() : tVirtualClock(1) {}
    // The excess runs through 383, 766, 149, 532 ... ns; as 383 and 1000 share no factor, it takes
    // 1000 sleeps to repeat. It is atomic because several threads may sleep.
    void sleep(u64 nanoseconds) override { tVirtualClock::sleep(nanoseconds + (excess += 383) % 1000); }

  private:
    std::atomic<u64> excess = 0;
};

TEST(Ris, TheAutomaticTriggerStandsInForASignalThatDoesNotTrigger) {
    tUnevenClock clock;
    for (const u32 threadMode : {0, 1}) {
        tThreadedScope scope;
        scope.selectRis(threadMode);
        scope.u.timing.autoTriggerMode = 2;
        scope.u.timing.autoTriggerTimeoutMicroseconds = 3000;
        const auto wasAutoTriggered = [&] {
            u32 flag = 0;
            scope.getPrimitive().getAutoTriggerTimedOut(flag, scope.status);
            return flag != 0;
        };
        // A constant level never crosses the trigger, so the record can be filled by forced
        // triggers alone.
        scope.drive(0, nSimulation::constant(-32 * kVoltsPerCode));
        scope.start();
        const tValues level = scope.fetch<double>({0}, 200).samples[0];
        EXPECT_EQ(level.size(), 200u);
        for (const double volts : level) ASSERT_NEAR(volts, -32 * kVoltsPerCode, 1e-9);
        EXPECT_TRUE(wasAutoTriggered());

        // With a signal that triggers by itself, the new start must also clear the flag left by
        // the run before.
        scope.drive(0, sine(1, tThreadedScope::kHertz));
        scope.start();
        EXPECT_TRUE(scope.fetchesTheFineSine());
        EXPECT_FALSE(wasAutoTriggered());
        EXPECT_EQ(scope.takeCode(), 0);
    }
}

}
