// Whole flows, with each request to the board and each allocation failing once in turn.

#include "tests/allocation_sweep.h"
#include "tests/plugin/digital/tasks/digital_fixture.h"

namespace {

struct tFlow {
    const char* name;
    tSampleTimingType timing;
    tMechanism mechanism;
    bool isOutput;
};

class DigitalSweep : public DigitalFixture, public testing::WithParamInterface<tFlow> {
  protected:
    DigitalSweep() {
        plug(kNarrow);
        apply(0, 5);
        runClock(1e4);
        board->terminals.drive(u"port0/line7", nSimulation::square(1e3, 0.0));
    }

    // Allocates nothing outside the task.
    void run(tStatus2& own) {
        const auto [name, timing, mechanism, isOutput] = GetParam();
        tMeasurementTask task;
        task.addChannel(u"Dev1/port0/line0:2", u"lines", own);
        if (isOutput) task.set(kChannelType, u"lines", tChannelType::digitalOutput, own);
        task.set(isOutput ? kDOTransferMechanism : kDITransferMechanism, u"lines", mechanism, own);
        task.set(kTimingType, timing, own);
        task.set(kSampleClockSource, u"TXF0", own);
        if (!isOutput) task.set(kChangeDetectionRisingLines, std::cref(watched), own);
        if (isOutput) expected = 7 - expected; // the lines keep the levels of the last run
        if (isOutput) task.write({&expected, 1}, 0, own);
        task.start(own);
        if (isOutput) pass(0.1);
        value = 0;
        task.read(1, 100, {&value, 1}, nullptr, own);
        if (!isOutput) task.get(kChangeDetectionOverflow, own);
        task.uncommit(own);
    }

    const tTexts watched{u"Dev1/port0/line7"};
    double value = 0, expected = 5;
};

TEST_P(DigitalSweep, EachRequestFailsOnce) {
    sweepRequests(20, [&](tStatus2& own) {
        run(own);
        if (own.isNotFatal()) { EXPECT_EQ(value, expected); }
    });
}

class DigitalAllocationSweep : public DigitalSweep {};

TEST_P(DigitalAllocationSweep, EachAllocationFailsOnce) {
    const auto check = [&](bool hasSucceeded) {
        EXPECT_EQ(board->getHeldCount(), 0u);
        if (hasSucceeded) { EXPECT_EQ(value, expected); }
    };
    EXPECT_GT(sweepAllocations([&](tStatus2& own) { board->log.clear(), run(own); }, check), 100u);
}

using enum tSampleTimingType;
constexpr tFlow kOnDemandOutput{"OnDemandOutput", onDemand, tMechanism::immediate, true},
    kOutputByDMA{"OutputByDMA", sampleClock, tMechanism::dma, true},
    kBufferedChanges{"BufferedChanges", changeDetection, tMechanism::dma, false},
    kSingleChanges{"SingleChanges", changeDetection, tMechanism::immediate, false};
const auto getName = [](const auto& flow) { return flow.param.name; };

INSTANTIATE_TEST_SUITE_P(, DigitalSweep,
                         testing::Values(kOnDemandOutput, kBufferedChanges,
                                         tFlow{"OnDemandInput", onDemand, tMechanism::immediate, false},
                                         tFlow{"InputByInterrupts", sampleClock, tMechanism::interrupts, false},
                                         tFlow{"ImmediateInput", sampleClock, tMechanism::immediate, false},
                                         kOutputByDMA, kSingleChanges),
                         getName);
INSTANTIATE_TEST_SUITE_P(, DigitalAllocationSweep,
                         testing::Values(kOnDemandOutput, kOutputByDMA, kBufferedChanges, kSingleChanges), getName);

}
