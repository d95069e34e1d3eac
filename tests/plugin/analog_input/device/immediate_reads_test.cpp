// The settings of single reads for the side that drives the board.

#include "framework/attributes/catalogue/common_values.h"
#include "plugin/analog_input/device/immediate_reads.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

TEST(ImmediateReads, AreDescribedToTheBoardsSide) {
    const tNextSampleWait wait{true, 20, 1, tWaitMode::yield};
    const tInputTaskSettings channels;
    tTransferPlan plan;
    tScanTiming timing;
    const tTransfer transfer{plan, timing, channels, 2, 4};

    const auto onDemand = describeImmediateReads(transfer, wait);
    EXPECT_EQ(onDemand.softwareTimed, 1u);
    EXPECT_EQ(onDemand.readWaitMode, 1u);
    EXPECT_EQ(onDemand.bytesPerScan, 4u);
    EXPECT_EQ(onDemand.waitForNextSampleClock, 0u);
    EXPECT_EQ(std::tuple(onDemand.wfnscFlag, onDemand.wfnscCount), std::tuple(0u, 100u)) << "as if it were not set";
    EXPECT_EQ(onDemand.linkedResource, kNoPulse);
    EXPECT_FALSE(takesPulse(transfer));

    timing.type = tSampleTimingType::sampleClock;
    timing.isSinglePoint = true;
    timing.pulseSelector = 7;
    timing.pulseCode = kConvertPulse;
    plan.mechanism = tMechanism::dma;
    plan.waitMode = tWaitMode::block;
    const auto pointByPoint = describeImmediateReads(transfer, wait);
    EXPECT_EQ(pointByPoint.softwareTimed, 0u);
    EXPECT_EQ(pointByPoint.readWaitMode, 2u);
    EXPECT_EQ(pointByPoint.waitForNextSampleClock, 1u);
    EXPECT_EQ(std::tuple(pointByPoint.wfnscFlag, pointByPoint.wfnscCount, pointByPoint.wfnscOption),
              std::tuple(1u, 20u, 1u));
    EXPECT_EQ(std::tuple(pointByPoint.linkedResource, pointByPoint.linkedResourceKind), std::tuple(7u, 2u));
    EXPECT_TRUE(takesPulse(transfer));
    EXPECT_EQ(describeWait(wait).wfnscWaitMode, 2u) << "coded in another way";
}

}
}
