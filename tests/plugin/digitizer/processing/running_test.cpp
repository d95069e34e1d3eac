// Samples through the simulated board, and changes while it runs.

#include "framework/runtime/primitive_supervisor.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/digitizer/processing/osp_fixture.h"

namespace {

using nSimulation::tRequest;
using tNumberList = std::vector<u32>;

class Running : public OspFixture {
  protected:
    void startDownConversion() {
        driveTone(0, 0.8, 13.5e6);
        enableDownConversion(task, status);
        clock.sleep(10'000); // fills the filter
        task.start(status);
        ASSERT_EQ(status.getCode(), 0) << toUtf8(describe(status));
    }
    // Of 1 V to either side, for both inputs.
    void setLimitsAround(double volts) {
        for (const char16_t* const name : {u"0", u"1"}) {
            task.set(kMinimum, name, volts - 1, status);
            task.set(kMaximum, name, volts + 1, status);
        }
    }
    tOspKFields getWords() { return board->digitizer->getProcessingSettings().value(); }
    // Samples that are taken from now on, once the filter has settled.
    std::vector<tPair> fetchSettled() {
        u32 taken = 0;
        if (iMegaPrimitive* primitive = findPrimitive(task, status)) primitive->getAvailableSampleCount(taken, status);
        fetch<tPair>(0, taken + 20);
        return fetch<tPair>(0, 140);
    }
};

TEST_F(Running, AToneComesDownAsIQSamplesAndPlainSamplesComeBack) {
    startDownConversion();
    expectRotation(fetch<tPair>(0, 1024), 0.4, 1.0 / 7);
    EXPECT_TRUE(fetch<tPair>(0, 1).empty()) << "the record counts delivered samples";
    std::array<double, 2> values;
    task.read(1, 10, values, nullptr, status);
    EXPECT_EQ(takeCode(), -50003) << "a scan has no place for a pair";

    task.stop(status);
    task.set(kResamplingEnable, 0u, status);
    driveTone(0, 0.8, 11.5e6);
    task.start(status);
    expectRotation(fetch<tPair>(0, 200), 0.4, -0.12);

    task.stop(status);
    task.set(kDdcEnable, u"0", 0u, status);
    driveTone(0, 0.8, 25e6);
    task.start(status);
    const auto plain = fetch<double>(0, 8);
    ASSERT_EQ(plain.size(), 8u);
    EXPECT_NEAR(std::hypot(plain[0], plain[1]), 0.8, 0.01);
    EXPECT_NEAR(plain[2], -plain[0], 0.01);
}

TEST_F(Running, TwoInputsGiveIAndQWithoutTheMixer) {
    task.set(kDdcEnable, u"0", 1u, status);
    task.set(kFrequencyTranslation, u"0", 0u, status);
    task.set(kDdcQSource, u"0", u"1", status);
    task.set(kIQRate, 1e7, status);
    for (const double middle : {0.0, 1.2}) {
        setLimitsAround(middle);
        driveTone(0, 0.6, 1e6, 0, middle);
        driveTone(1, 0.6, 1e6, -0.25, middle);
        task.start(status);
        auto samples = fetchSettled();
        for (tPair& sample : samples) sample -= tPair(middle, middle);
        expectRotation(samples, 0.6, 0.1);
        task.stop(status);
    }
}

TEST_F(Running, TheMixerTakesAwayTheMiddleOfTheLimits) {
    setLimitsAround(1.2);
    task.set(kSamplesPerChannel, u64{4000}, status);
    enableDownConversion(task, status);
    driveTone(0, 0.8, 13.5e6, 0, 1.2);
    task.start(status);
    expectRotation(fetchSettled(), 0.4, 1.0 / 7);
    task.set(kOnboardGain, u"0", 0.5, status);
    expectRotation(fetchSettled(), 0.2, 1.0 / 7);
    // There the middle would be a tone, which the board does not see.
    task.set(kNcoFrequency, u"0", 3e6, status);
    EXPECT_EQ(takeCode(), -214234);
    task.set(kNcoFrequency, u"0", 0.0, status);
    EXPECT_EQ(takeCode(), -214234);
    expectRotation(fetchSettled(), 0.2, 1.0 / 7);

    task.stop(status);
    task.set(kDataProcessingMode, tDataProcessingMode::real, status);
    task.set(kNcoFrequency, u"0", 0.0, status);
    drive(0, nSimulation::constant(1.5));
    for (const auto& [phase, volts] : {std::pair(0.0, 0.75), {60.0, 0.375}}) {
        task.set(kNcoPhaseI, u"0", phase, status);
        task.start(status);
        fetch<double>(0, 100);
        EXPECT_NEAR(fetch<double>(0, 1).at(0), volts, 0.016);
        task.set(kNcoPhaseI, u"0", 30.0, status);
        EXPECT_EQ(takeCode(), -200557);
        task.stop(status);
    }
}

TEST_F(Running, GainAndOffsetActWithoutADownConverter) {
    task.set(kOnboardOffset, u"0", 0.1, status);
    for (const double volts : {0.0, 1.2})
        for (const u32 calibratesOnBoard : {0, 1}) {
            setLimitsAround(volts);
            drive(0, nSimulation::constant(volts + 0.8));
            task.set(kOnboardGain, u"0", 0.5, status);
            task.set(kChannelProcessingEnable, u"0", calibratesOnBoard, status);
            task.start(status);
            std::array<double, 2> values{};
            task.read(1, 10, values, nullptr, status);
            EXPECT_NEAR(values[0], 0.5 * (volts + 0.8) + 0.1, 0.01);

            task.set(kOnboardGain, u"0", 0.5, status);
            EXPECT_EQ(takeCode(), 0);
            task.set(kOnboardGain, u"0", 0.25, status);
            EXPECT_EQ(takeCode(), volts == 0.0 ? 0 : -200557) << "the reader adds half the middle of the limits";
            task.stop(status);
        }
}

TEST_F(Running, TheTriggerSeesGainAndOffset) {
    setLimitsAround(1.2);
    driveTone(0, 0.8, 1e4, 0, 1.2);
    task.set(kOnboardGain, u"0", 0.5, status);
    task.set(kReferenceTriggerType, tTriggerType::analogEdge, status);
    task.set(kReferenceTriggerAnalogLevel, 0.7, status);
    for (const u32 calibratesOnBoard : {0, 1}) {
        task.set(kChannelProcessingEnable, u"0", calibratesOnBoard, status);
        task.start(status);
        std::array<double, 4> values{};
        task.read(2, 1000, values, nullptr, status);
        EXPECT_NEAR(values[0], 0.7, 0.032) << "two codes of the 4 V range, halved";
        task.stop(status);
    }
}

TEST_F(Running, FrequencyPhasesAndGainChangeAtOnce) {
    task.set(kSamplesPerChannel, u64{4000}, status);
    task.set(kChannelEnabled, u"1", 0u, status);
    startDownConversion();
    expectRotation(fetchSettled(), 0.4, 1.0 / 7);
    board->log.clear();
    folder.accesses.clear();
    task.set(kNcoFrequency, u"0", 13e6, status);
    EXPECT_EQ(listRequests(), tNumberList{283});
    EXPECT_EQ(getWords().ddcs[0].frequencyHigh, 0x2147u);
    EXPECT_EQ(getWords().ddcs[0].frequencyLow, 0xAE147AE1u);
    EXPECT_TRUE(folder.accesses.empty());
    expectRotation(fetchSettled(), 0.4, 1.0 / 14);

    board->log.clear();
    task.set(kOnboardGain, u"0", 0.5, status);
    task.set(kNcoPhaseI, u"0", 90.0, status);
    task.set(kNcoPhaseQ, u"0", 0.0, status);
    task.set(kOnboardGain, u"1", -1.0, status);
    EXPECT_EQ(listRequests(), (tNumberList{284, 282, 282, 284}));
    EXPECT_EQ(getWords().channels[1].entry.gain, -65536);
    expectRotation(fetchSettled(), 0.2, -1.0 / 14);
    task.set(kIQRate, 1e6, status);
    EXPECT_EQ(takeCode(), -200557);

    task.stop(status);
    task.start(status);
    expectRotation(fetchSettled(), 0.2, -1.0 / 14);
}

// A gain makes the builders of the clock run again, which the next frequency then waits for.
TEST_F(Running, ChangesFollowEachOtherOnAnExternalTimebase) {
    task.set(kTimebaseSource, u"TXF2", status);
    startDownConversion();
    folder.accesses.clear();
    task.set(kOnboardGain, u"0", 0.5, status);
    task.set(kNcoFrequency, u"0", 21e6, status);
    EXPECT_EQ(getWords().ddcs[0].frequencyHigh, 16384u) << "a quarter of 84 MHz";
    task.set(kNcoPhaseQ, u"0", 400.0, status);
    EXPECT_EQ(takeCode(), -200077);
    task.set(kNcoPhaseI, u"0", 45.0, status);
    EXPECT_EQ(getWords().ddcs[0].iPhase, 8192);
    EXPECT_TRUE(folder.accesses.empty());

    task.stop(status);
    EXPECT_EQ(commit().ddcs[0].qPhase, 16384);
    EXPECT_EQ(task.get(kIQRate, status), 7e6);
}

TEST_F(Running, ARefusedChangeLeavesAttributeAndWordsAsTheyWere) {
    startDownConversion();
    board->log.failRequest(0, -4711);
    task.set(kNcoFrequency, u"0", 13e6, status);
    EXPECT_EQ(takeCode(), -4711);
    task.set(kOnboardGain, u"0", 1.6, status);
    EXPECT_EQ(takeCode(), -200077);
    EXPECT_EQ(task.get(kNcoFrequency, u"0", status), 12.5e6);
    EXPECT_EQ(task.get(kOnboardGain, u"0", status), 1.0);

    task.stop(status);
    task.set(kPretriggerSamples, 2u, status);
    task.start(status);
    expectRotation(fetchSettled(), 0.4, 1.0 / 7);
}

TEST_F(Running, TheGainOfAChannelThatIsNotProcessedStays) {
    task.start(status);
    task.set(kOnboardGain, u"0", 0.5, status);
    EXPECT_EQ(takeCode(), -214244);
}

TEST_F(Running, TheDefaultGainDoesNotMuteTheRunningBoard) {
    task.set(kOnboardGain, u"0", 0.5, status);
    task.start(status);
    castToAttribute<tAttribute<double>>(task.getAttribute(kOnboardGain, u"0", status), status)->restoreDefault(status);
    EXPECT_EQ(getWords().channels[0].entry.gain, 65536);
    task.set(kOnboardGain, u"0", 0.0, status);
    EXPECT_EQ(getWords().channels[0].entry.gain, 0);
}

TEST_F(Running, NothingIsSentBeforeTheStartOrWithoutHardware) {
    enableDownConversion(task, status);
    commit();
    board->log.clear();
    task.set(kNcoFrequency, u"0", 13e6, status);
    EXPECT_EQ(listRequests(), tNumberList{tControlOperation::kUncommit});
    EXPECT_EQ(commit().ddcs[0].frequencyHigh, 0x2147u);

    board = &plugOspDevice(computer, status, u"osp/ddc.ind", true);
    tMeasurementTask simulated;
    addOspChannels(simulated, status, u"Dev2");
    enableDownConversion(simulated, status);
    simulated.start(status);
    simulated.set(kNcoFrequency, u"0", 13e6, status);
    EXPECT_EQ(simulated.get(kNcoFrequency, u"0", status), 13e6);
    EXPECT_EQ(listRequests(), tNumberList{});
    EXPECT_EQ(listRequests(tRequest::tReceiver::processingPhase), tNumberList{});
}

TEST_F(Running, ThePrimitiveComesBeforeTheBoardAndGetsTheKernelsRequests) {
    using enum tRequest::tReceiver;
    const auto placeOf = [&](tRequest request) {
        EXPECT_EQ(std::ranges::count(board->log.getRequests(), request), 1) << request.toString();
        return std::ranges::find(board->log.getRequests(), request) - board->log.getRequests().begin();
    };
    task.verify(status);
    task.set(kReferenceTriggerType, tTriggerType::software, status);
    startDownConversion();
    EXPECT_LT(placeOf({processingPhase, nZVMRL100::tPhase::kReserve}),
              placeOf({digitizerPhase, nZVMRL100::tPhase::kReserve}));
    EXPECT_LT(placeOf({digitizer, 1}), placeOf({processing, 1}));
    EXPECT_LT(placeOf({processing, 2}), placeOf({digitizer, 2}));

    board->log.clear();
    task.sendSoftwareTrigger(task.get(kReferenceSoftwareTrigger, status), status);
    EXPECT_EQ(listRequests(), tNumberList{268});
    EXPECT_EQ(fetch<tPair>(0, 10).size(), 10u);
    EXPECT_EQ(listRequests().back(), 257u);
}

TEST_F(Running, EveryRequestAndFileAccessFailsOnce) {
    const auto run = [&] {
        closeSharedCoefficientFiles();
        tStatus2 outcome;
        {
            tMeasurementTask other;
            addOspChannels(other, outcome);
            enableDownConversion(other, outcome);
            other.set(kSamplesPerChannel, u64{4}, outcome);
            other.start(outcome);
            other.set(kNcoFrequency, u"0", 13e6, outcome);
            other.set(kNcoPhaseI, u"0", 45.0, outcome);
            other.set(kOnboardGain, u"0", 0.5, outcome);
            fetch<tPair>(other, 0, 4, outcome);
            board->log.failRequest(0, 0);
        }
        EXPECT_EQ(board->getHeldCount(), 0u);
        EXPECT_FALSE(board->digitizer->getProcessingSettings());
        return outcome.getCode();
    };
    board->log.clear();
    folder.accesses.clear();
    ASSERT_EQ(run(), 0);
    const std::vector<tRequest> requests = board->log.getRequests();
    const std::size_t accesses = folder.accesses.size();
    ASSERT_EQ(accesses, 7u);

    const auto last = std::ranges::find(requests, tRequest{tRequest::tReceiver::digitizer, nDigitizerRequest::kStop});
    for (auto request = requests.begin(); request != last; ++request) {
        board->log.failRequest(request - requests.begin(), -4711);
        EXPECT_EQ(run(), -4711) << request->toString();
    }
    for (std::size_t i = 0; i < accesses; ++i) {
        folder.failingAccess = folder.accesses.size() + i;
        EXPECT_EQ(run(), -4711) << "access " << i;
    }
    EXPECT_EQ(run(), 0);
}

TEST_F(Running, AVerificationGoesOnAfterEachFailedFileAccess) {
    driveTone(0, 0.8, 13.5e6);
    enableDownConversion(task, status);
    // The table has to be read from its size on again.
    for (const std::size_t successes : {0, 1, 2, 1, 2, 1}) {
        folder.failingAccess = folder.accesses.size() + successes;
        task.verify(status);
        EXPECT_EQ(takeCode(), -4711) << folder.accesses.back();
    }
    task.start(status);
    expectRotation(fetchSettled(), 0.4, 1.0 / 7);
}

TEST_F(Running, EveryAllocationOfARunFailsOnce) {
    enableDownConversion(task, status);
    task.set(kSamplesPerChannel, u64{2}, status);
    folder.accesses.reserve(100);
    sweepAllocations(
        [&](tStatus2& outcome) {
            task.set(kIQRate, 7e6, outcome);
            task.start(outcome);
            task.set(kNcoFrequency, u"0", 13e6, outcome);
            task.uncommit(outcome);
        },
        [&](bool) {
            EXPECT_EQ(board->getHeldCount(), 0u);
            board->log.clear();
            folder.accesses.clear();
        });
}

}
