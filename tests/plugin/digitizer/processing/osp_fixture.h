#pragma once
// A task on the digitizer with onboard processing, and ways to look at what reaches the board.

#include "plugin/digitizer/runtime/mega_primitive_interface.h"
#include "tests/plugin/digitizer/processing/osp_device.h"
#include "tests/virtual_clock.h"

#include <complex>
#include <gtest/gtest.h>
#include <numbers>

using namespace nZVHSDE4QLR100;
using namespace nZVHSDR4QLR100;

class OspFixture : public testing::Test {
  protected:
    using tPair = std::complex<double>;

    void SetUp() override {
        board = &plugOspDevice(computer, status);
        addOspChannels(task, status);
        ASSERT_EQ(status.getCode(), 0) << toUtf8(describe(status));
    }
    void TearDown() override { EXPECT_EQ(status.getCode(), 0) << toUtf8(describe(status)); }

    void drive(u32 input, nSimulation::tSignal signal) {
        board->digitizer->getInputs().drive(nSimulation::kFirstScopeTerminal + input, std::move(signal));
    }
    void driveTone(u32 input, double volts, double hertz, double turns = 0, double middle = 0) {
        drive(input,
              [=](double time) { return middle + volts * std::cos(2 * std::numbers::pi * (hertz * time + turns)); });
    }

    // What the board has after a commit.
    tOspKFields commit() {
        task.commit(status);
        EXPECT_EQ(status.getCode(), 0) << toUtf8(describe(status));
        return board->digitizer->getProcessingSettings().value();
    }

    static iMegaPrimitive* findPrimitive(tMeasurementTask& owner, tStatus2& outcome) {
        if (outcome.isFatal()) return nullptr;
        tFixedSizeControlParameterBlock address(8);
        owner.control({tOspTestExpert::of(owner).getAcquisitionPrimitiveId(outcome), nMegaRequest::kGetPrimitive},
                      nullptr, &address, outcome);
        return reinterpret_cast<iMegaPrimitive*>(address.readU64(outcome));
    }
    // The next samples of a channel in volts: doubles, or pairs of them.
    template <class T> static std::vector<T> fetch(tMeasurementTask& owner, u32 channel, i32 count, tStatus2& outcome) {
        iMegaPrimitive* const primitive = findPrimitive(owner, outcome);
        if (!primitive) return {};
        owner.set(kFetchDataType, tHsdReadDataType::eightBytes, outcome);
        owner.set(kFetchSampleCount, count, outcome);
        tGroupedUSettings u;
        tOspTestExpert::of(owner).buildFetchSettings(u, outcome);
        primitive->setSettings(u);
        std::vector<T> samples(count);
        const std::span target(reinterpret_cast<u8*>(samples.data()), samples.size() * sizeof(T));
        tWaveformInfo info;
        primitive->fetch({&channel, 1}, 1.0, {&target, 1}, {&info, 1}, outcome);
        samples.resize(info.actualSamples);
        return samples;
    }
    template <class T> std::vector<T> fetch(u32 channel, i32 count) { return fetch<T>(task, channel, count, status); }

    // Each sample has the magnitude, within two codes, and on average they turn by that much.
    static void expectRotation(std::span<const tPair> samples, double volts, double turns) {
        ASSERT_GE(samples.size(), 100u);
        double turned = 0;
        for (std::size_t i = 1; i < samples.size(); ++i) {
            ASSERT_NEAR(std::abs(samples[i]), volts, 0.016) << i;
            const double step = std::arg(samples[i] / samples[i - 1]) / (2 * std::numbers::pi);
            ASSERT_NEAR(step, turns, 0.015) << i;
            turned += step;
        }
        EXPECT_NEAR(turned / static_cast<double>(samples.size() - 1), turns, 2e-4);
    }

    std::vector<u32>
    listRequests(nSimulation::tRequest::tReceiver receiver = nSimulation::tRequest::tReceiver::processing) {
        std::vector<u32> numbers;
        for (const auto& request : board->log.getRequests())
            if (request.receiver == receiver) numbers.push_back(request.number);
        return numbers;
    }
    i32 takeCode() { return std::exchange(status, {}).getCode(); }

    tVirtualClock clock;
    tDriverFolder folder;
    nSimulation::tComputer computer;
    nSimulation::tBoard* board = nullptr;
    tStatus2 status;
    tMeasurementTask task;
};
