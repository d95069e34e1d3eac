#pragma once
// Tasks of all kinds that share a simulated board.

#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/counter_output.h"
#include "framework/attributes/catalogue/triggers.h"
#include "tests/plugin/digital/tasks/digital_fixture.h"

class TasksOnBoard : public DigitalFixture {
  protected:
    static constexpr u32 kFast = 0x70B8, kFastAndWide = 0x70AB;

    // A continuous task on the board's own clock, or on the clock at that terminal.
    tTaskPointer makeClocked(const tNames& channels, double rate, const std::u16string& source = {},
                             bool isDigitalOutput = false) {
        auto task = makeTask(channels, isDigitalOutput);
        if (channels.front() == u"ao0") {
            task->set(kOutputMinimum, u"ao0", -10.0, status);
            task->set(kOutputMaximum, u"ao0", 10.0, status);
            task->set(kOutputBufferSize, u64(16), status);
        }
        task->set(kTimingType, tSampleTimingType::sampleClock, status);
        task->set(kAcquisitionType, tAcquisitionType::continuous, status);
        task->set(kSampleClockRate, rate, status);
        if (!source.empty()) task->set(kSampleClockSource, source, status);
        return task;
    }
    tTaskPointer makeFrequencyOutput(double hertz) {
        auto task = makeInput({u"freqout"});
        task->set(kPulseFrequency, u"freqout", hertz, status);
        return task;
    }
    void limit(tMeasurementTask& task, u64 samples) {
        task.set(kAcquisitionType, tAcquisitionType::finite, status);
        task.set(kSamplesPerChannel, samples, status);
    }
    void setStartTrigger(tMeasurementTask& task, const char16_t* terminal) {
        task.set(kStartTriggerType, tTriggerType::digitalEdge, status);
        task.set(kStartTriggerDigitalSource, terminal, status);
    }

    // The scans that have come by now, at most a thousand.
    static tValues readAvailable(tMeasurementTask& task) {
        const std::size_t width = task.getChannelNames().size();
        tValues values(1000 * width);
        tStatus2 timedOut;
        values.resize(task.read(1000, 0, values, nullptr, timedOut) * width);
        return values;
    }
    // The voltage at the first four inputs rises from 0 V, from now on.
    void driveRamps(double voltsPerSecond) {
        const auto ramp = [=, begin = board->getTime()](double time) { return voltsPerSecond * (time - begin); };
        for (u32 input = 0; input < 4; ++input) board->getAnalog().drive(input, ramp);
    }
    // Notes in `updateTimes` and `updates` when the analog outputs change, and to what.
    void recordAnalogOutputs() {
        board->getAnalog().watchOutputs([this](u32, nSimulation::tBoardTime time, double volts) {
            updateTimes.push_back(nSimulation::toSeconds(time));
            updates.push_back(volts);
        });
    }

    tValues updateTimes;
};
