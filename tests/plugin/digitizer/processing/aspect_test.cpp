// Building the aspect: devices that it cannot serve, and failures half-way.

#include "plugin/digitizer/processing/osp_device_aspect.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/digitizer/builders/test_digitizer.h"
#include "tests/plugin/digitizer/processing/osp_device.h"

namespace {

// Three channels are refused for their number. Two pass that check, and the build then fails for
// lack of the device.
TEST(OspAspect, RefusesMoreThanTwoChannelsAndAMissingDevice) {
    for (const auto& [channelCount, code] : {std::pair{3u, -224200}, {2u, -50003}}) {
        const tTestBoard board;
        const tDriverFolder folder;
        tStatus2 status;
        tTask task;
        tGroupedKFields k;
        tGroupedUFields u;
        tDigitizerDescription description = describeUSB4471();
        description.capabilities.channelCount = channelCount;
        tOspDeviceAspect aspect;
        tDigitizerConfiguration configuration({task, board.guid, *board.terminals, *board.eeprom, k, u}, description,
                                              status);
        ASSERT_EQ(status.getCode(), 0);
        EXPECT_EQ(aspect.getOspPrimitiveId(), 0xFFFFFFFF);

        aspect.build(task, {{}, board.guid, {tEnvironmentID::kKernel}, true, false, 0}, configuration, status);
        EXPECT_EQ(status.getCode(), code);
        // A fresh status, as the other one already holds the failure. The mode has to be 1 even
        // after a build that did not finish.
        tStatus2 reading;
        EXPECT_EQ(configuration.attributes.onboardProcessingMode.getValue(reading), 1u);
    }
}

// The task lives inside the swept action, so it is destroyed before the board is checked. Whatever
// a failure half-way had opened must be given back by then.
TEST(OspAspect, EveryAllocationOfOpeningTheDeviceFailsOnce) {
    const tDriverFolder folder;
    nSimulation::tComputer computer;
    tStatus2 status;
    auto& board = plugOspDevice(computer, status);
    sweepAllocations(
        [&](tStatus2& outcome) {
            tMeasurementTask task;
            task.addChannel(u"Dev1/scopeCh0", u"0", outcome);
        },
        [&](bool) {
            EXPECT_EQ(board.getHeldCount(), 0u);
            // Emptied between runs, so that the log does not pile up over the sweep.
            board.log.clear();
        });
}

}
