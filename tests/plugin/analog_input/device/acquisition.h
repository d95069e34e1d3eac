#pragma once
// An analog-input task of a user on a simulated board that is up, on a clock of its own.

#include "framework/attributes/catalogue/timing.h"
#include "framework/experts/control_provider_expert.h"
#include "framework/tasks/measurement_task.h"
#include "plugin/analog_input/device/transfer_plan.h"
#include "tests/plugin/module/machine.h"
#include "tests/virtual_clock.h"

namespace nZVQLX100 {

constexpr auto kClocked = tSampleTimingType::sampleClock;
constexpr auto kFinite = tAcquisitionType::finite, kContinuous = tAcquisitionType::continuous,
               kSinglePoint = tAcquisitionType::singlePoint;

struct tTimes final : nZVMSRL100::iReadCallbacks {
    void setTimestamp(const tFixedTime& firstScan, tStatus2&) override { first = firstScan.toSeconds(); }
    void setSampleInterval(const tFixedTime& each, tStatus2&) override { interval = each.toSeconds(); }
    double first = -1.0, interval = -1.0;
};

class Acquisition : public Machine {
  protected:
    static constexpr u32 kBoard = 0x70AF;

    nSimulation::tBoard& plug(u32 productID = kBoard) {
        tStatus2 status;
        board = &computer.plug({.productID = productID});
        tDriverBroker::startDevice(proxyOf(*board), status);
        EXPECT_EQ(status.getCode(), 0);
        return *board;
    }
    // A voltage at an input that is measured against ground.
    void drive(u32 input, nSimulation::tSignal signal) { board->getAnalog().drive(input, std::move(signal)); }

    // Makes a task with these channels of the last board, "ai0" and so on.
    std::unique_ptr<tMeasurementTask> makeTask(const std::vector<std::u16string>& channels, tStatus2& status) {
        auto task = std::make_unique<tMeasurementTask>();
        const std::u16string device = computer.configuration.getDeviceName(board->getGUID(), status) + u"/";
        for (const auto& channel : channels) task->addChannel(device + channel, channel, status);
        return task;
    }
    static void setClock(tMeasurementTask& task, double rate, tAcquisitionType acquisition, u64 samples,
                         tStatus2& status) {
        task.set(kTimingType, kClocked, status);
        task.set(kSampleClockRate, rate, status);
        task.set(kAcquisitionType, acquisition, status);
        task.set(kSamplesPerChannel, samples, status);
    }
    static std::vector<double> read(tMeasurementTask& task, u32 scans, u32 channels, tStatus2& status,
                                    tTimes* times = nullptr, u32 timeout = 10'000) {
        std::vector<double> values(scans * channels);
        values.resize(task.read(scans, timeout, values, times, status) * channels);
        return values;
    }

    // A time of day as the signals of the board know it.
    double toBoardTime(double time) const { return time - getClock().getTime().toSeconds() + board->getTime(); }

    // What a task has taken of the board and not given back.
    std::size_t getHeld() const { return board->getHeldCount(); }

    tVirtualClock clock{1};
    nSimulation::tBoard* board = nullptr;
};

}
