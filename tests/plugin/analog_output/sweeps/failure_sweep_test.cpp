// Every request that an output task makes of its board fails once, and so does every allocation. Each time the error
// has to come back, nothing may stay reserved, and the next try has to put out its values.

#include "tests/allocation_sweep.h"
#include "tests/plugin/analog_output/output_task.h"

namespace nZVQLX100 {
namespace {

struct tFlow {
    const char* name;
    u32 product;
    std::optional<tMechanism> mechanism = {}; // of a buffer

    friend void PrintTo(const tFlow& flow, std::ostream* target) { *target << flow.name; }
};

class OutputSweep : public OutputBoard, public testing::WithParamInterface<tFlow> {
  protected:
    OutputSweep() {
        plug(GetParam().product);
        physical[0] = deviceName + u"/ao0";
        physical[1] = deviceName + u"/ao1";
    }

    // From a new task to other volts than before, and everything given back.
    void run(tStatus2& own) {
        const auto mechanism = GetParam().mechanism;
        volts = volts == 2.5 ? 1.25 : 2.5;
        tMeasurementTask task;
        for (const std::u16string& channel : physical) {
            task.addChannel(channel, channel, own);
            task.set(kOutputMaximum, channel, 10.0, own);
            task.set(kOutputReferenceMayBeGround, channel, 1u, own);
            task.set(kOutputReferenceIsGround, channel, 0u, own);
            if (mechanism) task.set(kAOTransferMechanism, channel, *mechanism, own);
        }
        if (mechanism) setClock(task, 2, 2, own);
        const double values[]{0.0, 0.0, volts, 2 * volts};
        task.write(values, 0, own);
        task.start(own);
        if (mechanism) { // the waveform goes on to a new runtime
            task.set(kSampleClockRate, 2000.0, own);
            task.stop(own);
            task.start(own);
        }
        task.waitUntilDone(100, own);
        task.stop(own);
        task.uncommit(own);
    }
    void check(bool hasSucceeded) {
        EXPECT_EQ(board->getHeldCount(), 0u);
        if (hasSucceeded) { EXPECT_EQ(std::pair(getOutput(0), getOutput(1)), std::pair(volts, 2 * volts)); }
    }

    std::u16string physical[2];
    double volts = 0.0;
};

TEST_P(OutputSweep, OfRequests) {
    constexpr i32 failure = -4711;
    board->log.clear();
    run(status);
    const auto requests = board->log.getRequests();
    ASSERT_GT(requests.size(), 15u);
    for (std::size_t i = 0; i < requests.size(); ++i) {
        SCOPED_TRACE(std::to_string(i) + ", " + requests[i].toString());
        board->log.failRequest(i, failure);
        tStatus2 failed;
        run(failed);
        // The last phase runs in the destructor of the runtime, which has no status.
        EXPECT_EQ(failed.getCode(), requests[i].number == nZVMRL100::tPhase::kDetach ? 0 : failure);
        check(false);
        run(status);
        ASSERT_EQ(textOf(status), "");
        check(true);
    }
}

TEST_P(OutputSweep, OfAllocations) {
    EXPECT_GT(sweepAllocations([&](tStatus2& own) { board->log.clear(), run(own); }, [&](bool ok) { check(ok); }),
              100u);
}

INSTANTIATE_TEST_SUITE_P(, OutputSweep,
                         testing::Values(tFlow{"OnDemand", kPlugIn}, tFlow{"OnDemandOverUSB", kUSB},
                                         tFlow{"ByDMA", kPlugIn, tMechanism::dma},
                                         tFlow{"ByInterrupts", kPlugIn, tMechanism::interrupts},
                                         tFlow{"OverUSB", kSmallUSB, tMechanism::usb}),
                         [](const auto& flow) { return flow.param.name; });

}
}
