#include "plugin/digitizer/runtime/simulation_kernel.h"

#include "framework/platform/clock.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace nZVHSDR4QLR100 {
namespace {

constexpr u32 kImmediateTrigger = 5; // it finds the signal at any phase

// 85 % of the codes that the resolution has.
double getFullScale(const tGroupedUSettings& settings, u32 componentBits, u32 components) {
    const u32 resolution = settings.fetch.rawResolutionBits / components;
    u32 codes = (1u << componentBits % 32) - (1u << (componentBits - resolution) % 32) - 1;
    if (settings.timing.timebaseFrequency == 120e6) codes = static_cast<u32>(codes / 2.1);
    return codes * 0.85;
}

// Integers are truncated and wrap.
template <class T> T toSample(double value) {
    if constexpr (std::is_floating_point_v<T>)
        return value;
    else
        return std::abs(value) < 0x1p62 ? static_cast<T>(static_cast<i64>(value)) : T{};
}

}

double tSimulation::drawFraction() { return static_cast<double>(random() >> 16) / 32767; }

void tSimulation::initiate(const tGroupedUSettings&, tStatus2& status) {
    if (status.isFatal()) return;
    lastRecord = kNoRecord;
    restartReadTimes();
    const std::lock_guard guard(startLock);
    startTimestamp = getClock().getTime();
}

tFixedTime tSimulation::getStartTimestamp() {
    const std::lock_guard guard(startLock);
    return startTimestamp;
}

void tSimulation::getAcquisitionStatus(i32& result, tStatus2& status) {
    if (status.isNotFatal()) result = 1;
}

void tSimulation::getRecordsDone(const tGroupedUSettings& settings, u32& records, tStatus2& status) {
    if (status.isNotFatal()) records = static_cast<u32>(settings.acquisition.recordsToAcquire);
}

void tSimulation::getAvailableSamples(const tGroupedUSettings& settings, double& available, tStatus2& status) {
    if (status.isNotFatal())
        available = settings.acquisition.preTriggerSamples + settings.acquisition.postTriggerSamples;
}

void tSimulation::getDeviceValue(u32& value, tStatus2& status) {
    if (status.isNotFatal()) value = 0;
}

void tSimulation::getRecordTimeOffset(u32 record, const tGroupedUSettings& settings, double& seconds,
                                      tStatus2& status) {
    if (status.isFatal()) return;
    if (record != lastRecord) {
        lastRecord = record;
        timeOffset = drawFraction() / settings.timing.timebaseFrequency;
        const bool isShifted = settings.timing.simulatedTriggerType == kImmediateTrigger;
        triggerShift = isShifted ? settings.fetch.fetchSampleCountB * drawFraction() : 0;
        restartReadTimes();
    }
    seconds = timeOffset;
}

template <class T> void tSimulation::generate(const tFetchRequest& request, const tGroupedUSettings& settings,
                                              double firstTime, double period, tStatus2& status) {
    using tWide = std::conditional_t<std::is_floating_point_v<T>, double, i64>;
    const tGroupedFetchRecord& fetch = settings.fetch;
    const auto entries = std::span(request.entries).first(request.channelCount);
    const auto divisorOf = [](const tFetchEntry& entry) { return static_cast<T>(tWide{1} + entry.channel); };
    if (std::ranges::find(entries, T{}, divisorOf) != entries.end()) return raise(status, kDigitizerFault);

    const u32 components = fetch.rawDataType.getNumComponents(status);
    const double fullScale = getFullScale(settings, 8 * sizeof(T), components);
    const u32 recordLength = settings.acquisition.preTriggerSamples + settings.acquisition.postTriggerSamples;
    const double frequency = 10 / (recordLength * period);
    const auto withNoise = [&](T value) {
        return static_cast<T>(tWide{value} +
                              toSample<T>(settings.timing.attributeCopy6627 * fullScale * drawFraction()));
    };
    for (std::size_t k = 0; k < fetch.fetchSampleCountB; ++k) {
        const double time = static_cast<double>(k) * period + firstTime - triggerShift;
        const T pure = toSample<T>(std::sin(2 * std::numbers::pi * frequency * time) * (fullScale * 0.5));
        const bool isHigh = components == 2 ? pure != 0 : pure > 0;
        const T sine = withNoise(pure);
        const T square = withNoise(toSample<T>((isHigh ? 0.48 : -0.48) * fullScale));
        for (const tFetchEntry& entry : entries) {
            const auto value = static_cast<T>(tWide{entry.channel % 2 ? square : sine} / divisorOf(entry));
            std::fill_n(samples.data<T>() + (entry.start + getStride(fetch) * k) * components, components, value);
        }
    }
}

void tSimulation::fetch(tFetchRequest& request, const tGroupedUSettings& settings, u32, iConverter& converter,
                        tStatus2& status) {
    const tGroupedFetchRecord& fetch = settings.fetch;
    tStatus2 typeStatus;
    const u32 sampleSize = fetch.rawDataType.getSampleSize(typeStatus);
    const u64 elements = u64{getStride(fetch)} * fetch.fetchSampleCountB;
    if (typeStatus.isFatal() || elements > std::numeric_limits<u32>::max()) raise(status, kDigitizerFault);
    checkRequest(request, settings, status);
    samples.resize(static_cast<u32>(elements), sampleSize, status);
    if (status.isFatal()) return;

    const double rate = std::min(settings.timing.sampleRate, settings.timing.timebaseFrequency), period = 1 / rate;
    double firstTime = 0;
    getRecordTimeOffset(static_cast<u32>(request.lastRecord), settings, firstTime, status);
    switch (fetch.relativeToCode) {
    case nRelativeTo::kStart:
    case nRelativeTo::kFirstPretriggerSample:
    case nRelativeTo::kNewestSample: firstTime -= settings.acquisition.preTriggerSamples / rate; break;
    case nRelativeTo::kReadPosition: firstTime = readTimeOf(request.firstChannel); break;
    default: break;
    }
    firstTime += static_cast<u32>(fetch.fetchOffset.magnitude) * (fetch.fetchOffset.negative ? -period : period);

    for (u32 i = 0; i < request.channelCount; ++i)
        readTimeOf(request.firstChannel + getWaveformsPerRecord(fetch) * i) =
            fetch.fetchSampleCountB * period + firstTime;
    for (const tFetchEntry& entry : request.entries) {
        describeWaveform(*entry.waveformInfo, settings, entry.channel, 0, firstTime);
        entry.waveformInfo->actualSamples = 0;
    }
    request.infosFilled = true;

    switch (fetch.rawDataType.getComponentSize(status)) {
    case 1: generate<i8>(request, settings, firstTime, period, status); break;
    case 2: generate<i16>(request, settings, firstTime, period, status); break;
    case 4: generate<i32>(request, settings, firstTime, period, status); break;
    default: generate<double>(request, settings, firstTime, period, status); break;
    }
    if (status.isNotFatal())
        converter.convert(request, settings, fetch.fetchSampleCountB, {samples.data<u8>(), elements * sampleSize},
                          status);
}

}
