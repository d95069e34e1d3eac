// Fetches from the simulated digitizer, by every way that samples can take.

#include "framework/platform/memory_block.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/digitizer/runtime/scope_runtime.h"
#include "tests/virtual_clock.h"

#include <thread>

namespace {

using namespace nDigitizerRequest;
using nSimulation::constant;
using tCodes = std::vector<i8>;

// Starts a simulated digitizer, fetches from it through the runtime and compares the samples with
// the signals that drive it. Channel 0 carries a sine, whose codes expectWave recomputes from the
// times in the waveform info, so samples and reported times check each other; channel 1 carries a
// constant 0.55 V, which is the code 64. A test changes scope.k for the device and u for the
// fetch, which must agree, and then calls start(). The log of the board counts the requests, and
// the virtual clock makes waiting exact. The clock is declared before the scope, so it is built
// first and destroyed last, and u refers into the scope.
struct Fetch : testing::Test {
    Fetch() {
        scope.drive(0, kWave);
        scope.drive(1, constant(0.55));
    }

    // The codes of the wave at the times that the info tells.
    static tCodes expectWave(const tWaveformInfo& info, std::size_t count) {
        // The codes are rounded to the nearest step, so a reported time that is off by a sample
        // shows wherever the sine is steep enough.
        tCodes codes;
        for (std::size_t i = 0; i < count; ++i)
            codes.push_back(static_cast<i8>(
                std::round(kWave(info.absoluteInitialX + static_cast<double>(i) * info.xIncrement) / kVoltsPerCode)));
        return codes;
    }
    // Ten records on rising edges, so that each begins somewhere in its ring.
    void wantTenRecords() {
        scope.setAnalogTrigger(nAnalogTriggerMode::kHighThreshold, nTriggerSlope::kRising, 0, 20);
        // The device and the fetch each have their own record count, and both must be ten.
        scope.k.acquisition.recordsToAcquire = u.fetch.recordCount = 10;
        u.fetch.relativeToCode = nRelativeTo::kFirstPretriggerSample;
    }

    inline static const nSimulation::tSignal kWave = sine(0.9, 1234.567);
    tVirtualClock clock;
    tScopeRuntime scope;
    tGroupedUSettings& u = scope.u;
};

TEST_F(Fetch, TheStreamsOfTheScopeGiveCodesAndVoltsWithoutAGap) {
    scope.start();
    tCodes wave = scope.read(0, 300);
    EXPECT_EQ(scope.read(1, 450), tCodes(450, 64));
    for (const u32 request : {tControlOperation::kStop, tControlOperation::kStart}) // a stream ignores them
        scope.runtime->control(scope.kFirstStream + 1, request, nullptr, nullptr, scope.status);
    std::ranges::copy(scope.read(0, 700), std::back_inserter(wave));
    // A record has 1000 samples per channel. Transfers for channel 0 bring those of channel 1
    // along, which are kept for its stream: 1000 - 450 = 550.
    EXPECT_EQ(scope.getStream(1).getBufferedCount(scope.status), 550u);
    // Asking for more than the rest of the record gives the rest, without an error.
    EXPECT_EQ(scope.read(1, 2000).size(), 550u);
    EXPECT_EQ(scope.getStream(1).getPosition(), 1000u);
    // A single sample fetched from the start is enough to learn the time at which the record
    // begins.
    u.fetch.relativeToCode = nRelativeTo::kStart;
    EXPECT_EQ(wave, expectWave(scope.fetch({0}, 1).infos[0], 1000));

    u.fetch.readDataType = tDataType(tDataType::kF64);
    u.channels[1].scaleOffset = 0.3;
    scope.k.channels[1].offsetDacCode = 1116;
    scope.start();
    // The offset is taken off before the conversion and added again after it: (0.55 - 0.3) V is
    // 29.1 steps, read as the code 29, and 0.3 V is added to its voltage.
    EXPECT_EQ(scope.read<double>(1, 9), std::vector(9, 29 * kVoltsPerCode + 0.3));
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(Fetch, AStreamReadsNoMoreThanItsCountAndItsBuffer) {
    u.fetch.relativeToCode = nRelativeTo::kStart;
    u.fetch.fetchSampleCountA = u.fetch.fetchSampleCountB = 700;
    scope.start();
    tCodes buffer(2000);
    // A count of 20,000,000 gives the 700 of the settings, and 0xFFFFFFFF the whole record of
    // 1000. A smaller buffer limits either, here to 30 and 40 samples of one byte.
    for (const auto& [count, size, expected] : {std::array<u32, 3>{20'000'000, 2000, 700},
                                                {20'000'000, 30, 30},
                                                {0xFFFFFFFF, 2000, 1000},
                                                {500, 40, 40},
                                                {0, 0, 0}})
        EXPECT_EQ(scope.getStream(0).read(count, 1000, bytesOf(buffer).first(size), nullptr, scope.status), expected);
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(Fetch, TheSameSamplesComeByEveryKindOfTransfer) {
    // A direct transfer needs the deinterleaved layout as well as the tuning word.
    const auto direct = [&] { scope.deinterleave(), u.fetch.fetchTuningWordA = 1; };
    const auto slow = [&] { scope.digitizer.transfers.samplesPerWait = 70, u.fetch.genericTransferValue = 100; };
    // clang-format off
    const struct {
        const char* name;
        std::function<void()> arrange;
        std::size_t fetches, waits; // requests for two reads of two channels
    } cases[]{
        {"interleaved",          [] {}, 2, 0},
        {"deinterleaved",        [&] { scope.deinterleave(); }, 4, 0},
        {"chunks",               [&] { u.fetch.maxSamplesPerFetch = 250; }, 4, 0},
        {"a rest after chunks",  [&] { u.fetch.maxSamplesPerFetch = 249; }, 6, 0},
        {"slow",                 slow, 2, 16},
        {"slow, waited for",     [&] { slow(), u.fetch.waitModeCode = nFetchWaitMode::kWholeTransfer; }, 2, 0},
        {"direct",               [&] { direct(), slow(); }, 4, 0},
        {"direct chunks",        [&] { direct(), slow(), u.fetch.maxSamplesPerFetch = 200; }, 12, 0},
        {"direct but unaligned", [&] { direct(), slow(), u.fetch.fetchTuningWordB = 8; }, 4, 16},
        {"direct, refused",      [&] { direct(), scope.digitizer.transfers.refusesDirect = true; }, 8, 0},
        {"direct, not locked",   [&] { direct(), slow(), tMemBlockReferenceBase::getLocks().failNextOpen(-1); }, 4, 8},
    };
    // clang-format on
    const tGroupedFetchRecord usual = u.fetch;
    for (const auto& [name, arrange, fetches, waits] : cases) {
        SCOPED_TRACE(name);
        // Settings and simulated transfers go back to their defaults before a case arranges its
        // own, so that no case inherits from the one before.
        u.fetch = usual;
        scope.digitizer.transfers = {};
        arrange();
        scope.start();
        // Drops the requests of the start, so that only those of the two reads are counted.
        scope.board.log.clear();
        for (int half = 0; half < 2; ++half) {
            // The channels are asked for in the reverse order, and the results must follow the
            // request and not the order in the frame.
            const auto fetched = scope.fetch({1, 0}, 500);
            EXPECT_EQ(fetched.samples[0], tCodes(500, 64));
            EXPECT_EQ(fetched.samples[1], expectWave(fetched.infos[1], 500));
            // With 100 samples before the trigger at 1 us each, the first read begins at -100 us
            // and the second goes on at 400 us.
            EXPECT_NEAR(fetched.infos[1].relativeInitialX, (500 * half - 100) * 1e-6, 1e-12);
        }
        EXPECT_EQ(scope.takeCode(), 0);
        EXPECT_EQ(scope.countRequests(kFetchData), fetches);
        EXPECT_EQ(scope.countRequests(kWaitForData), waits);
        EXPECT_EQ(tMemBlockReferenceBase::getLocks().getCount(), 0);
    }
}

TEST_F(Fetch, SixteenBitsAndMoreChannels) {
    u.fetch.readDataType = tDataType(tDataType::kI16);
    scope.start();
    // Codes of one byte are justified to the left in two bytes, hence the factor of 256.
    EXPECT_EQ(scope.read<i16>(1, 3), std::vector<i16>(3, 64 * 256));

    scope.digitizer.options = {.channelCount = 4, .sampleBytes = 2};
    // The runtime is dropped after the change of options, so that the next one is built for four
    // channels of two bytes.
    scope.runtime.reset();
    scope.setChannelCount(4);
    // Channel 0 must be off in both sets of settings, as the frame then holds only the channels 1,
    // 2 and 3.
    scope.k.channels[0].channelActive = u.channels[0].channelEnabled = 0;
    scope.drive(3, constant(-0.001));
    u.fetch.interleavedChannelCount = 3;
    u.fetch.rawDataType = u.fetch.readDataType;
    scope.start();
    // With 32768 codes for 1.1 V, -0.001 V is -29.8 and becomes -30, and 0.55 V is 16384. Nothing
    // drives channel 2, so it reads 0.
    EXPECT_EQ(scope.fetch<i16>({3, 1, 2}, 2).samples,
              (std::vector<std::vector<i16>>{{-30, -30}, {16384, 16384}, {0, 0}}));
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(Fetch, WholeRecordsShareTransfersAcrossTheEndsOfTheirRings) {
    wantTenRecords();
    for (const auto& [isInterleaved, relativeTo, budget, transfers] :
         {std::array<u32, 4>{1, 3, 1 << 22, 2}, {0, 3, 1 << 22, 2}, {0, 1, 4096, 8}}) {
        // Nothing switches the layout back, so the interleaved case has to come first in the list.
        if (!isInterleaved) scope.deinterleave();
        u.fetch.relativeToCode = relativeTo;
        u.fetch.maxSamplesPerFetch = budget;
        scope.start();
        scope.board.log.clear();
        const auto fetched = scope.fetch({0, 1}, 1000);
        ASSERT_EQ(scope.takeCode(), 0);
        EXPECT_EQ(scope.countRequests(kFetchData), transfers);
        for (std::size_t record = 0; record < 10; ++record) {
            // The results are ordered by record and then by channel: with two channels, record r
            // has the indices 2r and 2r + 1.
            const tWaveformInfo& info = fetched.infos[2 * record];
            EXPECT_EQ(fetched.samples[2 * record], expectWave(info, 1000)) << record;
            EXPECT_EQ(fetched.samples[2 * record + 1], tCodes(1000, 64)) << record;
            // The edge falls somewhere between two samples, so the first of the 100 samples before
            // it lies 99 to 100 us earlier.
            EXPECT_NEAR(info.relativeInitialX, -99.5e-6, 0.51e-6);
            // A record lasts 1000 * 1 us, so the next one cannot begin less than 1 ms later.
            if (record > 0) { EXPECT_GE(info.absoluteInitialX, fetched.infos[2 * record - 2].absoluteInitialX + 1e-3); }
        }
    }
    u.fetch.relativeToCode = nRelativeTo::kTrigger;
    // 900 of the 1000 samples follow the trigger. From an offset of 850 there are 50 left, and
    // from 950 none, which is not an error.
    for (const auto& [offset, samples] : {std::pair{850, 50u}, {950, 0u}}) {
        u.fetch.fetchOffset = signedSampleCount::of(offset);
        for (const auto& info : scope.fetch({0}, 1000).infos) EXPECT_EQ(info.actualSamples, samples);
    }
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(Fetch, AStalledTransferOfSeveralRecordsDeliversNone) {
    wantTenRecords();
    scope.deinterleave();
    scope.start();
    for (const bool isStalled : {true, false}) {
        scope.digitizer.transfers.isStalled = isStalled;
        // One transfer carries several records here, so when it stalls even the first of them is
        // not delivered. The next fetch then gets them all.
        for (const tCodes& record : scope.fetch({1}, 1000).samples) EXPECT_EQ(record, tCodes(isStalled ? 0 : 1000, 64));
        EXPECT_EQ(scope.takeCode(), isStalled ? -228858 : 0);
    }
}

TEST_F(Fetch, TheDeviceWritesRecordsItselfWhenEachHasARequest) {
    wantTenRecords();
    scope.start();
    const auto fetchRecords = [&](std::vector<u32> channels) {
        tFetched<i8> fetched(20, 1000);
        std::vector<u32> results(10);
        u.fetch.fetchSampleCountB = 1000;
        // fetchRecords is called on the primitive itself, so the changed settings have to be
        // handed over before each call.
        scope.getPrimitive().setSettings(u);
        scope.getPrimitive().fetchRecords(channels, 1, 0, fetched.targets, fetched.infos, results, scope.status);
        return std::pair(std::move(fetched), results);
    };
    fetchRecords({1, 0});
    EXPECT_EQ(scope.takeCode(), -223442) << "records in a common transfer";
    // A limit of one record's length gives each record a request of its own, which this way of
    // fetching needs.
    u.fetch.maxSamplesPerFetch = 1000;
    const auto [fetched, results] = fetchRecords({1, 0});
    ASSERT_EQ(scope.takeCode(), 0);
    for (std::size_t record = 0; record < 10; ++record) {
        const tWaveformInfo& info = fetched.infos[2 * record + 1];
        EXPECT_EQ(fetched.samples[2 * record], tCodes(1000, 64));
        // A record may come with fewer than 1000 samples, so its info decides how many are
        // compared.
        EXPECT_EQ(fetched.samples[2 * record + 1], expectWave(info, info.actualSamples));
        // The result counts from 1 in steps of 10 ns and tells how far the start is shifted: 1
        // means exactly -100 us, and 51 means -99.5 us.
        EXPECT_NEAR(info.relativeInitialX, -100e-6 + (results[record] - 1) * 1e-8, 1e-12);
    }
    fetchRecords({0});
    EXPECT_EQ(scope.takeCode(), -223442) << "not all channels of the frame";
    u.fetch.firstRecord = 1, u.fetch.recordCount = 3, u.fetch.maxSamplesPerFetch = 4096;
    fetchRecords({0, 1});
    EXPECT_EQ(scope.takeCode(), -223442) << "two requests for three records";
}

TEST_F(Fetch, RawPairsLieInTheWaveformThatCountsThem) {
    scope.digitizer.options.sampleBytes = 2;
    scope.deinterleave();
    u.fetch.rawDataType = tDataType(tDataType::kComplexI8);
    // Two raw bytes form a pair, and a pair fills one i16 of the target. Both pairs therefore land
    // in the first waveform, and the second one stays empty.
    u.fetch.fetchComponentCountB = u.fetch.fetchSampleCountB = 2;
    scope.start();
    tFetched<i16> fetched(2, 2);
    u32 channel = 1, result = 0;
    scope.getPrimitive().fetchRecords({&channel, 1}, 1, 0, fetched.targets, fetched.infos, {&result, 1}, scope.status);
    fetched.cutToActualSamples();
    EXPECT_EQ(fetched.samples, (std::vector<std::vector<i16>>{{16384, 16384}, {}}));
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(Fetch, APollReturnsWhatIsComplete) {
    scope.deinterleave();
    scope.k.acquisition.recordsToAcquire = 10;
    scope.start();
    EXPECT_EQ(scope.read(1, 1000, 0).size(), 0u) << "before the trigger";
    clock.sleep(250'500);
    // After 250.5 us the samples from 0 to 250 us exist, which are 251. With a timeout of 0 the
    // read returns these and does not wait for the rest.
    EXPECT_EQ(scope.read(1, 1000, 0).size(), 251u);
    clock.sleep(4'200'000);
    u.fetch.recordCount = 10;
    u.fetch.relativeToCode = nRelativeTo::kFirstPretriggerSample;
    const auto fetched = scope.fetch({0, 1}, 1000, 0);
    // After 4.45 ms four records of 1 ms are complete, which are 8 waveforms of two channels. The
    // fifth is under way, but nothing of it is delivered.
    for (std::size_t i = 0; i < 20; ++i) EXPECT_EQ(fetched.samples[i].size(), i < 8 ? 1000u : 0u) << i;
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(Fetch, AfterATimeoutOrAStalledTransferTheSameSamplesCome) {
    // 100,000 periods of 10 ns make 1 ms for each sample, so a chunk of 100 samples takes 0.1 s.
    scope.setDivisor(100'000);
    u.fetch.maxSamplesPerFetch = 100;
    scope.start();
    EXPECT_EQ(scope.fetch({0, 1}, 50).samples[0].size(), 50u);
    EXPECT_EQ(scope.fetch({0, 1}, 400, 0.0755).samples[0].size(), 0u) << "the second chunk takes 0.1 s";
    EXPECT_EQ(scope.takeCode(), -200284);
    // One second is enough for all 1000 samples, so what fails next is the transfer and not the
    // acquisition.
    clock.sleep(1'000'000'000);
    scope.digitizer.transfers.isStalled = true;
    const u64 before = clock.getCounter();
    EXPECT_EQ(scope.fetch({0, 1}, 400).samples[0].size(), 0u);
    EXPECT_EQ(scope.takeCode(), -228858);
    // A stalled transfer is given up after 10 s on the virtual clock, which counts nanoseconds.
    EXPECT_NEAR(static_cast<double>(clock.getCounter() - before), 10e9, 2e6);
    scope.digitizer.transfers.isStalled = false;
    const auto fetched = scope.fetch({0, 1}, 400);
    // Only the first 50 samples were delivered, so the next fetch goes on 100 - 50 = 50 samples
    // before the trigger, at 1 ms each. The two failed fetches have not moved the position.
    EXPECT_NEAR(fetched.infos[0].relativeInitialX, -0.050, 1e-9);
    EXPECT_EQ(fetched.samples[0], expectWave(fetched.infos[0], 400));

    // This timeout is 2^32 - 1 milliseconds, and it is refused as a value.
    scope.fetch({0}, 1, 4294967.295);
    EXPECT_EQ(scope.takeCode(), -200077);
}

TEST_F(Fetch, AnAbortEndsAnEndlessFetchUntilItIsTakenBack) {
    // No software trigger is sent at first, so without the abort the endless read would not
    // return.
    scope.k.trigger.triggerTypeCode = nTriggerType::kSoftware;
    scope.start();
    // The abort waits until a fetch request is in the log, so that it meets a fetch under way. The
    // thread has a status of its own, because the main thread is using the one of the scope.
    std::thread other([&] {
        while (scope.countRequests(kFetchData) == 0) std::this_thread::yield();
        tStatus2 status;
        scope.runtime->abort(status);
    });
    EXPECT_EQ(scope.read(1, 1000, kWaitForever).size(), 0u);
    other.join();
    scope.control(nMegaRequest::kSendReferenceTrigger);
    // The trigger has come by now, but the abort still holds until unwind() takes it back. Neither
    // of the two empty reads leaves an error in the status.
    EXPECT_EQ(scope.read(1, 1000).size(), 0u);
    scope.runtime->unwind(scope.status);
    EXPECT_EQ(scope.read(1, 1000), tCodes(1000, 64));
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(Fetch, AnExternalTimebaseHasItsExactRate) {
    constexpr double kHertz = 1'000'500.25;
    scope.k.clocking.clockScheme = tClockingSettings::tClockScheme::externalTimebase;
    scope.k.clocking.externalTimebaseRateMicrohertz = static_cast<u64>(kHertz * 1e6);
    scope.setDivisor(1);
    u.timing.sampleRate = kHertz;
    u.timing.boardClockPeriod = u.fetch.samplePeriod = 1 / kHertz;
    // In 10 s a rate that is wrong by only 0.25 Hz is off by 2.5 samples, which the comparison
    // with the sine would show.
    clock.sleep(10'000'000'000); // in which a wrong rate would add up
    scope.start();
    const auto fetched = scope.fetch({0}, 1000);
    EXPECT_EQ(fetched.samples[0], expectWave(fetched.infos[0], 1000));
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(Fetch, NoFetchWaitsForARecordThatWillNotCome) {
    scope.k.trigger.triggerTypeCode = nTriggerType::kSoftware;
    for (const u32 request : {kCommit, kStop}) {
        // The second pass starts again after the commit of the first has ended its acquisition.
        scope.start();
        const u64 begin = clock.getCounter();
        std::thread other([&] {
            while (clock.getCounter() == begin) std::this_thread::yield(); // only a fetch that waits moves the clock
            tStatus2 status;
            scope.runtime->control(scope.kBoard, request, nullptr, nullptr, status);
        });
        EXPECT_EQ(scope.read(1, 1000, kWaitForever).size(), 0u);
        other.join();
        EXPECT_EQ(scope.takeCode(), -88709) << request;
    }
    // The last pass ended with a stop and nothing has started since, so the read fails at once
    // with another code.
    EXPECT_EQ(scope.read(1, 1000).size(), 0u);
    EXPECT_EQ(scope.takeCode(), -200278) << "after the stop";
}

// On the computer's own clock. There is a sample each microsecond, and each one takes twenty.
TEST(SlowDigitizer, EndsAndEachKindOfFetchSaysSo) {
    // There is no virtual clock in this test, so the spinning below takes real time.
    tScopeRuntime scope;
    scope.setRecord(0, 1'000'000);
    scope.u.fetch.maxSamplesPerFetch = 1'000'000;
    // The signal is evaluated for each sample and spins for 20 us, twenty times the sample period,
    // so the simulation falls further and further behind.
    scope.drive(0, [](double) { return getClock().spin(20'000), 0.0; });
    scope.start();
    EXPECT_EQ(scope.fetch({0, 1}, 1'000'000).samples[0].size(), 0u);
    EXPECT_EQ(scope.takeCode(), -200010);
    tFetched<i8> fetched(2, 1'000'000);
    u32 result = 0;
    scope.getPrimitive().fetchRecords(std::array{0u, 1u}, 1, 0, fetched.targets, fetched.infos, {&result, 1},
                                      scope.status);
    EXPECT_EQ(scope.takeCode(), -200010);
}

TEST_F(Fetch, WhatDoesNotFitIsRefusedBeforeAnythingIsFetched) {
    scope.start();
    u.fetch.fetchSampleCountB = 10;
    const auto codeOf = [&](std::vector<u32> channels, std::size_t targets, std::size_t infos, std::size_t length) {
        tFetched<i8> fetched(2, length);
        // u changes between the calls, and the primitive sees the changes only through
        // setSettings().
        scope.getPrimitive().setSettings(u);
        scope.getPrimitive().fetch(channels, 1, std::span(fetched.targets).first(targets),
                                   std::span(fetched.infos).first(infos), scope.status);
        return scope.takeCode();
    };
    EXPECT_EQ(codeOf({0, 2}, 2, 2, 10), -223400);
    EXPECT_EQ(codeOf({0, 1}, 1, 2, 10), -223400);
    EXPECT_EQ(codeOf({0, 1}, 2, 0, 10), -223400);
    // The settings ask for 10 samples, one more than the targets can hold.
    EXPECT_EQ(codeOf({0, 1}, 2, 2, 9), -223400);
    u.fetch.fetchStrategy = 0;
    EXPECT_EQ(codeOf({1}, 2, 2, 10), -223400) << "interleaved channels with the deinterleaved strategy";
    u.fetch.fetchStrategy = 1;
    u.fetch.interleavedChannelCount = 1;
    EXPECT_EQ(codeOf({1}, 2, 2, 10), -223400) << "beyond the frame";
    u.channels[0].channelEnabled = 0;
    EXPECT_EQ(codeOf({0}, 2, 2, 10), -223400) << "not enabled";
    // All refusals so far must have come from checking the arguments, without a request to the
    // device.
    EXPECT_EQ(scope.countRequests(kFetchData), 0u);
    // With channel 0 off, a frame of one channel holds just channel 1, so the same settings now
    // fit.
    EXPECT_EQ(codeOf({1}, 2, 2, 10), 0);
}

// From a new runtime to its end, with a slow, a direct and a common transfer. Gives whether all samples were right.
bool runEverything(tScopeRuntime& scope) {
    scope.deinterleave();
    // Two samples before the trigger and eight after it make records of 10.
    scope.setRecord(2, 8);
    scope.k.acquisition.recordsToAcquire = 3;
    scope.digitizer.transfers.samplesPerWait = 6;
    scope.u.fetch.recordCount = 1;
    scope.u.fetch.fetchTuningWordA = 0;
    scope.start();
    bool isRight = scope.status.isNotFatal() && scope.read(1, 8) == tCodes(8, 64);
    scope.u.fetch.recordCount = 3;
    scope.u.fetch.fetchTuningWordA = 1;
    // The read above took 8 samples of the first record, so 2 are left of it, followed by two full
    // records of 10.
    isRight = isRight && scope.fetch({1}, 10).samples == std::vector{tCodes(2, 64), tCodes(10, 64), tCodes(10, 64)};
    scope.stop();
    scope.runtime->unreserve(scope.status);
    EXPECT_EQ(scope.runtime->getDeviceAccesses().getCount(), 0);
    EXPECT_EQ(tMemBlockReferenceBase::getLocks().getCount(), 0);
    EXPECT_EQ(scope.board.getHeldCount(), 0u);
    EXPECT_FALSE(scope.digitizer.isAcquiring());
    scope.runtime.reset();
    return isRight;
}

TEST_F(Fetch, EveryRequestMayFail) {
    // The run without a failure fills the log with the requests that are then made to fail one
    // after the other.
    ASSERT_TRUE(runEverything(scope));
    const auto requests = scope.board.log.getRequests();
    for (std::size_t i = 0; i < requests.size(); ++i) {
        SCOPED_TRACE(requests[i].toString());
        scope.board.log.failRequest(i, -12345);
        runEverything(scope);
        // An error while stopping or detaching is not reported, so the status stays clear for
        // these two.
        const bool isDropped = requests[i].number == kStop || requests[i].number == nZVMRL100::tPhase::kDetach;
        EXPECT_EQ(scope.takeCode(), isDropped ? 0 : -12345);
        // After a failure, a complete run must succeed again on the same board.
        EXPECT_TRUE(runEverything(scope));
    }
}

TEST_F(Fetch, AFailedFetchLosesNoSamples) {
    scope.deinterleave();
    u.fetch.fetchTuningWordA = 1;
    // 100 samples are fetched as 60 + 40, so the second failure below hits after the first chunk
    // has already arrived.
    u.fetch.maxSamplesPerFetch = 60;
    scope.start();
    const std::function<void()> failures[]{
        [&] { scope.board.log.failRequest(0, -12345); },
        [&] { scope.board.log.failRequest(1, -12345); },
        [&] { scope.runtime->getDeviceAccesses().failNextOpen(-12345); },
        [&] { tMemBlockReferenceBase::getLocks().failNextClose(-12345); },
    };
    double next = -100e-6;
    for (const auto& fail : failures) {
        fail();
        EXPECT_EQ(scope.fetch({0}, 100).samples[0].size(), 0u);
        EXPECT_EQ(scope.takeCode(), -12345);
        // The fetch after a failure begins where the last successful one ended: -100, 0, 100 and
        // 200 us for the four failures.
        EXPECT_NEAR(scope.fetch({0}, 100).infos[0].relativeInitialX, next, 1e-12);
        next += 100e-6;
    }
    // Here the error comes from closing the access. It must be reported, and still nothing may
    // stay open.
    scope.runtime->getDeviceAccesses().failNextClose(-12345);
    scope.fetch({0}, 100);
    EXPECT_EQ(scope.takeCode(), -12345);
    EXPECT_EQ(scope.runtime->getDeviceAccesses().getCount() + tMemBlockReferenceBase::getLocks().getCount(), 0);
}

TEST_F(Fetch, EveryAllocationMayFail) {
    scope.setRecord(2, 8);
    scope.commit();
    tCodes codes(10);
    u32 count = 0;
    // The first function is the work that runs short of memory, and the second checks the state
    // after it.
    sweepAllocations(
        [&](tStatus2& status) {
            for (const u32 request : {tControlOperation::kCommit, tControlOperation::kStart})
                scope.runtime->control(scope.kMega, request, nullptr, nullptr, status);
            count = scope.getStream(1).read(10, 1000, bytesOf(codes), nullptr, status);
        },
        [&](bool hasSucceeded) {
            // The read gives all 10 samples or none: a failed allocation must not leave a part of
            // them counted.
            EXPECT_EQ(tCodes(codes.begin(), codes.begin() + count), tCodes(hasSucceeded ? 10 : 0, 64));
            EXPECT_EQ(scope.runtime->getDeviceAccesses().getCount(), 0);
            scope.board.log.clear();
        });
}

}
