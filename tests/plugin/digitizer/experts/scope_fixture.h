/*
 * Prepares a task on a simulated board and splits what it reads into channels. open() plugs in the
 * device, drives its inputs, configures the task and makes sure that this succeeded; a test then
 * starts the task and calls read(). plug() can be used alone by fixtures that add other channels,
 * but has to come before drive(), which needs the board. Errors collect in the shared status until
 * takeCode() returns the code and clears it.
 */
#pragma once
// A task on a test device, with a sine of 1.5 V and 10 kHz at the first input and 0.5 V at the second.

#include "framework/tasks/measurement_task.h"
#include "plugin/digitizer/graph/attribute_ids.h"
#include "tests/plugin/digitizer/eeprom/digitizer_settings.h"
#include "tests/plugin/digitizer/experts/test_devices.h"
#include "tests/virtual_clock.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>
#include <utility>

class ScopeFixture : public testing::Test {
  protected:
    static constexpr double kTolerance = 2 * 4.4 / 256; // two codes at limits of -2 and 2

    // A device without hardware gets no digitizer from plugTestDevice(), so there are no inputs to
    // drive.
    void plug(const tTestDevice& device = {}) {
        board = &plugTestDevice(computer, device, status);
        if (device.withoutHardware) return;
        drive(0, [](double time) { return 1.5 * std::sin(2 * std::numbers::pi * 1e4 * time); });
        drive(1, nSimulation::constant(0.5));
    }
    void drive(u32 input, nSimulation::tSignal signal) {
        board->digitizer->getInputs().drive(nSimulation::kFirstScopeTerminal + input, std::move(signal));
    }

    // The channels "a" and "b" within 2 V, and 1000 samples at 1 MS/s.
    static void configure(tMeasurementTask& scope, tStatus2& outcome) {
        // The order of the calls decides the columns: "a" becomes column 0 of read() and "b"
        // column 1.
        scope.addChannel(u"Dev1/scopeCh0", u"a", outcome);
        scope.addChannel(u"Dev1/scopeCh1", u"b", outcome);
        for (const char16_t* name : {u"a", u"b"}) setLimits(scope, name, 2.0, outcome);
        scope.set(kSampleClockRate, 1e6, outcome);
        scope.set(kSamplesPerChannel, u64{1000}, outcome);
    }
    static void setLimits(tMeasurementTask& scope, std::u16string_view name, double volts, tStatus2& outcome) {
        scope.set(kMinimum, name, -volts, outcome);
        scope.set(kMaximum, name, volts, outcome);
    }
    void open(const tTestDevice& device = {}) {
        plug(device);
        configure(task, status);
        ASSERT_EQ(takeCode(), 0);
    }

    // The values of each channel.
    std::vector<std::vector<double>> read(u32 scans, u32 timeout = 1000) {
        // The task delivers scan after scan, so value i belongs to channel i % width. If 400 of
        // 600 scans arrive from two channels, 1200 places shrink to 800 and each column gets 400.
        // After a failure the columns are still there, but empty.
        const std::size_t width = task.getChannelNames().size();
        std::vector<double> values(scans * width);
        values.resize(task.read(scans, timeout, values, nullptr, status) * width);
        std::vector<std::vector<double>> columns(width);
        for (std::size_t i = 0; i < values.size(); ++i) columns[i % width].push_back(values[i]);
        return columns;
    }
    // The status is reset along with the query, so an expected error doesn't carry over into the
    // next calls.
    i32 takeCode() { return std::exchange(status, {}).getCode(); }

    // Members are destroyed in reverse order: the task goes first, while the computer, the
    // settings and the clock still exist.
    tVirtualClock clock;
    tDigitizerSettings settings;
    nSimulation::tComputer computer;
    nSimulation::tBoard* board = nullptr;
    tStatus2 status;
    tMeasurementTask task;
};
