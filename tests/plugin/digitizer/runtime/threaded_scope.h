#pragma once
// The scope's runtime with the acquisition types that no builder selects, and a signal for each whose result is known.

#include "tests/plugin/digitizer/runtime/scope_runtime.h"

struct tThreadedScope : tScopeRuntime {
    static constexpr double kHertz = 71'234.567;
    static constexpr u32 kStepAt = 5003; // in samples from the start: in the fifth chunk

    tThreadedScope() {
        digitizer.options.keepsAllSamples = true;
        u.fetch.relativeToCode = nRelativeTo::kFirstPretriggerSample;
    }

    void selectPlain() {
        u.timing.acquisitionType = tUserModeSettings::tAcqType::normal;
        u.timing.softwareTrigger = 0;
        u.fetch.readDataType = tDataType(tDataType::kI8);
        k.trigger.triggerTypeCode = nTriggerType::kImmediate;
        setDivisor(100);
        setRecord(100, 200);
    }

    // 4 bins for a sample period of 64 counts, and a trigger where the sine rises through 0.
    void selectRis(u32 threadMode) {
        selectPlain();
        setDivisor(64);
        setRecord(10, 40);
        setAnalogTrigger(nAnalogTriggerMode::kHighThreshold, nTriggerSlope::kRising, 0, 0);
        drive(0, sine(1, kHertz));
        drive(1, sine(-0.5, kHertz));
        u.timing.acquisitionType = tUserModeSettings::tAcqType::randomInterleaved;
        u.timing.sampleRate *= 4;
        u.fetch.samplePeriod /= 4;
        u.ris = {.binCount = 4,
                 .recordLength = 200,
                 .hitsPerBin = 2,
                 .accumulatorType = tDataType(tDataType::kI32),
                 .fullScaleCode = 127,
                 .threadMode = threadMode,
                 .fetch = u.fetch};
        u.ris.fetch.relativeToCode = nRelativeTo::kFirstPretriggerSample;
        u.ris.fetch.interleavedChannelCount = u.ris.fetch.fetchTuningWordA = 1;
        u.ris.fetch.fetchSampleCountA = u.ris.fetch.fetchSampleCountB = 50;
        u.fetch.readDataType = tDataType(tDataType::kF64);
    }

    // A sample may be off by what the sine moves in one bin, and by a code for the threshold and the rounding.
    bool fetchesTheFineSine() {
        const auto [samples, infos, targets] = fetch<double>({0, 1}, 200, -1);
        bool isRight = samples[0].size() == 200 && samples[1].size() == 200;
        for (std::size_t i = 0; i < 200 && isRight; ++i) {
            const double volts = sine(1, kHertz)(infos[0].relativeInitialX + static_cast<double>(i) * 16e-8);
            const double error = 2 * std::numbers::pi * kHertz * 16e-8 + kVoltsPerCode;
            isRight = std::abs(samples[0][i] - volts) < error && std::abs(samples[1][i] + volts / 2) < error;
        }
        return isRight && std::abs(infos[1].relativeInitialX + 39.5 * 16e-8) < 8e-8;
    }

    // An edge through code 30, and a step from 0 to code 64 or -64 for the start that follows.
    void selectSoftwareTrigger() {
        selectPlain();
        k.trigger.triggerTypeCode = nTriggerType::kSoftware;
        u.timing.softwareTrigger = 1;
        u.timing.softwareTriggerKind = tUserModeSettings::tSoftwareTriggerKind::edge;
        u.triggerLevels = {30};
        driveBySample([](i64 sample) { return sample >= kStepAt; });
    }
    // The samples count from the next start of the board, at 1 MS/s.
    void driveBySample(std::function<bool(i64)> isHigh) {
        for (const u32 channel : {0, 1})
            drive(channel, [=, this](double time) {
                return isHigh(std::llround((time - startTime) * 1e6)) ? (channel ? -0.55 : 0.55) : 0;
            });
    }
    bool fetchesTheStep() {
        const auto fetched = fetch({0, 1}, 300, -1);
        std::vector<i8> first(100, 0), second(100, 0);
        first.resize(300, 64), second.resize(300, -64);
        return fetched.samples == std::vector{first, second};
    }

    // The limits do not travel with the settings, so the primitive gets them between commit and start.
    void start() {
        commit();
        getPrimitive().setSettings(u);
        startTime = board.getTime();
        control(tControlOperation::kStart);
    }

    std::atomic<double> startTime = 0;
};
