// A device is reset while other threads work with its tasks.

#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/experts/timing_expert.h"
#include "framework/tasks/device_reset.h"
#include "tests/plugin/digitizer/calibration/calibrated_scope.h"

#include <future>
#include <thread>

namespace {

constexpr u32 kForever = 0xFFFFFFFF, kLab = nSimulation::kProductWithDigitizer, kPlugIn = 0x70AF;

// Tells when a thread other than the test's has begun to wait.
class tWatchedClock final : public iClock {
  public:
    explicit tWatchedClock(iClock& underlying) : clock(underlying) {}

    u64 getCounter() override { return clock.getCounter(); }
    void spin(u64 nanoseconds) override { sleep(nanoseconds); }
    void sleep(u64 nanoseconds) override {
        if (std::this_thread::get_id() != watcher) hasWaited = true;
        clock.sleep(nanoseconds);
        std::this_thread::yield();
    }

    std::atomic<bool> hasWaited = false;

  private:
    iClock& clock;
    const std::thread::id watcher = std::this_thread::get_id();
    tClockReplacement replacement{*this};
};

class DeviceReset : public CalibratedScope {
  protected:
    using tCall = void (*)(tMeasurementTask&, tStatus2&);

    static void read(tMeasurementTask& task, tStatus2& own) {
        double values[2];
        task.read(2, kForever, values, nullptr, own);
    }
    static void write(tMeasurementTask& task, tStatus2& own) { task.write(std::array<double, 9>{}, kForever, own); }
    static void waitUntilDone(tMeasurementTask& task, tStatus2& own) { task.waitUntilDone(kForever, own); }
    static void waitForClock(tMeasurementTask& task, tStatus2& own) {
        task.queryExpert<nZVMEL200::iWaitForNextSampleClockExpert>(own)->waitForNextSampleClock(-1.0, own);
    }

    // Its clock or its trigger never comes.
    void startStalled(tMeasurementTask& task, const std::u16string& channel, u64 bufferSize) {
        add(task, channel, status);
        if (channel == u"scopeCh0") {
            task.set(kStartTriggerType, tTriggerType::digitalEdge, status);
            task.set(kStartTriggerDigitalSource, u"TXF0", status);
        } else {
            task.set(kTimingType, tSampleTimingType::sampleClock, status);
            task.set(kSampleClockSource, u"TXF0", status);
            task.set(channel == u"ao0" ? kOutputBufferSize : kInputBufferSize, bufferSize, status);
            if (bufferSize == 0 && board->getOptions().productID == kPlugIn)
                task.set(kAcquisitionType, tAcquisitionType::singlePoint, status);
            if (bufferSize == 0 && channel == u"ai0") task.set(kAIMemoryMapped, channel, 0u, status);
        }
        if (channel == u"ao0") task.write(std::array{0.0}, 0, status);
        task.start(status);
        ASSERT_EQ(takeCode(), 0);
    }

    // Returns when the call waits, or has ended.
    std::future<i32> callInThread(tMeasurementTask& task, tCall call) {
        watched.hasWaited = false;
        auto outcome = std::async(std::launch::async, [&task, call] {
            tStatus2 own;
            call(task, own);
            return own.getCode();
        });
        while (!watched.hasWaited && !hasEnded(outcome)) std::this_thread::yield();
        return outcome;
    }
    static bool hasEnded(const std::future<i32>& call) {
        return call.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }

    tWatchedClock watched{clock};
};

TEST_F(DeviceReset, EndsACallThatWaitsWithAnError) {
    const struct {
        u32 product;
        const char16_t* channel;
        u64 bufferSize;
        tCall call;
    } cases[]{{kLab, u"scopeCh0", 0, read},       {kLab, u"ai0", 1000, read},        {kLab, u"ao0", 4, write},
              {kLab, u"ao0", 4, waitUntilDone},   {kLab, u"ao0", 0, write},          {kPlugIn, u"ai0", 0, read},
              {kPlugIn, u"ai0", 0, waitForClock}, {kPlugIn, u"ao0", 0, waitForClock}};
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        plug(each.product);
        tMeasurementTask task;
        ASSERT_NO_FATAL_FAILURE(startStalled(task, each.channel, each.bufferSize));
        auto call = callInThread(task, each.call);
        nZVMEL200::resetDevice(proxyOf(*board), status);
        EXPECT_EQ(takeCode(), 0);
        EXPECT_EQ(call.get(), -88709);
        EXPECT_EQ(task.getState(), tTaskState::verified);
        EXPECT_EQ(board->getHeldCount(), 0u);

        task.start(status);
        EXPECT_EQ(takeCode(), each.bufferSize == 4 ? -50006 : 0) << "only a waveform is lost";
    }
}

TEST_F(DeviceReset, AStopDoesNotWaitForARead) {
    tMeasurementTask task;
    ASSERT_NO_FATAL_FAILURE(startStalled(task, u"scopeCh0", 0));
    auto call = callInThread(task, read);
    task.stop(status);
    EXPECT_EQ(task.getState(), tTaskState::committed);
    task.uncommit(status);
    EXPECT_EQ(takeCode(), 0);
    EXPECT_LT(call.get(), 0);
}

TEST_F(DeviceReset, ACalibrationMeetsTasksThatAreMadeUsedAndDestroyed) {
    board->getAnalog().drive(0, nSimulation::constant(1.5));
    std::atomic<u32> readings = 0;
    const std::jthread user([&](std::stop_token end) {
        while (!end.stop_requested()) {
            tStatus2 own;
            tMeasurementTask task;
            add(task, u"ai0", own);
            for (const double maximum : {2.0, 10.0}) {
                task.set(kMaximum, u"ai0", maximum, own);
                task.start(own);
                for (int i = 0; i < 5 && own.isNotFatal(); ++i) {
                    double volts = 0.0;
                    task.read(1, kForever, {&volts, 1}, nullptr, own);
                    if (own.isNotFatal()) { EXPECT_NEAR(volts, 1.5, 1e-3); }
                    ++readings;
                }
                task.stop(own);
            }
            EXPECT_TRUE(own.getCode() == 0 || own.getCode() == -50006 || own.getCode() == -88709) << own.getCode();
        }
    });
    createManager();
    for (int sessions = 0; sessions < 30 && !HasFailure(); ++sessions) {
        for (const u32 before = readings; readings == before && !HasFailure();) std::this_thread::yield();
        openSession();
        manager->closeExternalSession(kCancel, token, status);
        EXPECT_EQ(takeCode(), 0);
    }
}

}
