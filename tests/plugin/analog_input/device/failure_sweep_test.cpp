// Every request that a task makes of its board fails once, one after the other. Each time the error has to come back,
// nothing may stay reserved, and the next try has to give volts.

#include "tests/plugin/analog_input/device/acquisition.h"

namespace nZVQLX100 {
namespace {

constexpr i32 kFailure = -4711;

struct tFlow {
    const char* name;
    u32 product;
    tSampleTimingType timing;
    tAcquisitionType acquisition;
    std::optional<tMechanism> mechanism = {};
    bool hasAnalogTrigger = false;

    friend void PrintTo(const tFlow& flow, std::ostream* target) { *target << flow.name; }
};

class AcquisitionSweep : public Acquisition, public testing::WithParamInterface<tFlow> {
  protected:
    // From a new task to volts, and everything given back.
    i32 run() {
        const tFlow& flow = GetParam();
        tStatus2 status;
        auto task = makeTask({u"ai0", u"ai1"}, status);
        task->set(kTimingType, flow.timing, status);
        task->set(kAcquisitionType, flow.acquisition, status);
        if (flow.mechanism) task->set(kAITransferMechanism, u"ai0", *flow.mechanism, status);
        if (flow.mechanism) task->set(kAITransferMechanism, u"ai1", *flow.mechanism, status);
        if (flow.hasAnalogTrigger) {
            task->set(kStartTriggerType, tTriggerType::analogEdge, status);
            task->set(kStartTriggerAnalogSource, tCaseInsensitiveBasicString(u"ai0"), status);
            task->set(kStartTriggerAnalogLevel, 1.0, status);
        }
        task->start(status);
        volts = read(*task, 1, 2, status);
        task->stop(status);
        task->uncommit(status);
        return status.getCode();
    }
    // The first signal rises in a moment, so that a trigger sees it.
    void drive() {
        const double start = board->getTime() + 0.05;
        Acquisition::drive(0, [=](double time) { return time < start ? 0.0 : 2.5; });
        Acquisition::drive(1, nSimulation::constant(-2.5));
        if (!GetParam().hasAnalogTrigger) clock.sleep(60'000'000);
    }

    std::vector<double> volts;
};

TEST_P(AcquisitionSweep, LeavesNothingReservedAfterAnyFailure) {
    plug(GetParam().product);
    drive();
    const std::size_t before = getHeld(), first = board->log.getRequests().size();
    ASSERT_EQ(run(), 0);
    ASSERT_EQ(getHeld(), before);
    const std::size_t count = board->log.getRequests().size() - first;
    ASSERT_GT(count, 20u);

    for (std::size_t i = 0; i < count; ++i) {
        plug(GetParam().product);
        drive();
        const std::size_t place = board->log.getRequests().size() + i;
        board->log.failRequest(i, kFailure);
        const i32 code = run();
        const auto failed = board->log.getRequests().at(place);
        SCOPED_TRACE(std::to_string(i) + ", " + failed.toString());
        // The last phase ends with the runtime, which then has no status to report in.
        EXPECT_EQ(code, failed.number == nZVMRL100::tPhase::kDetach ? 0 : kFailure);
        EXPECT_EQ(getHeld(), before);
        volts.clear();
        drive();
        ASSERT_EQ(run(), 0) << "the next try";
        ASSERT_EQ(volts.size(), 2u);
        EXPECT_NEAR(volts[0], 2.5, 0.001);
        EXPECT_NEAR(volts[1], -2.5, 0.001);
        EXPECT_EQ(getHeld(), before);
    }
}

INSTANTIATE_TEST_SUITE_P(, AcquisitionSweep,
                         testing::Values(tFlow{"OnDemand", 0x70AF, tSampleTimingType::onDemand, kFinite},
                                         tFlow{"OnDemandOverUSB", 0x726F, tSampleTimingType::onDemand, kFinite},
                                         tFlow{"ByDMA", 0x70AF, kClocked, kFinite},
                                         tFlow{"OverUSB", 0x726F, kClocked, kFinite},
                                         tFlow{"ByInterrupts", 0x70AF, kClocked, kContinuous, tMechanism::interrupts},
                                         tFlow{"PointByPoint", 0x70AF, kClocked, kSinglePoint},
                                         tFlow{"AfterAnAnalogTrigger", 0x70B8, kClocked, kFinite, {}, true}),
                         [](const auto& flow) { return std::string(flow.param.name); });

}
}
