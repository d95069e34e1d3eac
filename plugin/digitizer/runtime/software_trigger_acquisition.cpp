#include "plugin/digitizer/runtime/software_trigger_acquisition.h"

#include "framework/status/always.h"
#include "framework/status/catalogue/digitizer_runtime.h"

#include <algorithm>

namespace nZVHSDR4QLR100 {
namespace {

constexpr u32 kSearchChannel = 0;
constexpr u32 kChunkTimeout = 10'000; // ms

// About half a millisecond, in multiples of 1024 samples.
u32 getChunkLength(double sampleRate) {
    const double samples = sampleRate > 0 ? std::min(sampleRate * 0.0005, 0x1p30) : 0;
    return (static_cast<u32>(samples) & ~1023u) + 1024;
}

// Consecutive chunks of raw samples, straight into the buffer where the device can do that.
tGroupedFetchRecord makeSearchBlock(u32 samples, tDataType type) {
    return {.relativeToCode = nRelativeTo::kReadPosition,
            .fetchOffset = {},
            .genericJustificationFlag = 1,
            .fetchSampleCountA = samples,
            .fetchSampleCountB = samples,
            .fetchComponentCountA = 1,
            .maxSamplesPerFetch = samples,
            .genericTransferValue = 4096,
            .genericTransferModeFlag = 1,
            .fetchTuningWordA = 1,
            .samplePeriod = 1e-8,
            .recordLength = samples,
            .rawDataType = type,
            .readDataType = type,
            .interleavedChannelCount = 1,
            .waitModeCode = nFetchWaitMode::kWholeTransfer,
            .fetchStrategy = 0};
}

// In seconds, from a moment that is the same for all fetches of a record. Generated samples have no absolute time.
double getFirstSampleTime(const tWaveformInfo& info, const tGroupedUSettings& settings) {
    return settings.timing.simulated ? info.relativeInitialX : info.absoluteInitialX;
}

// To the nearest millisecond.
u32 getSearchTimeout(double seconds) {
    if (seconds == kWithoutTimeout) return kWaitForever;
    return seconds > 0 ? static_cast<u32>(std::min(seconds * 1000 + 0.5, kWaitForever - 1.0)) : 0;
}

}

void tSoftTrig::setInnerAcquisition(iAcqType& wanted, tStatus2& status) {
    if (status.isFatal()) return;
    inner = &wanted;
    if (kernel) inner->setKernel(kernel);
}

void tSoftTrig::setKernel(iKernel* device) {
    kernel = device;
    if (device) inner->setKernel(device);
}

void tSoftTrig::initiate(const tGroupedUSettings& settings, tStatus2& status) {
    auto created = createSoftTrigger(settings, status);
    if (settings.channels.empty() || !settings.channels[kSearchChannel].channelEnabled) raise(status, kDigitizerFault);
    if (!hasKernel(status)) return;
    if (!thread.isIdle()) stop(status);
    if (status.isFatal()) return;

    const tDataType type = settings.timing.softwareTriggerDataType;
    isFound = false;
    trigger = std::move(created);
    chunk.resize(getChunkLength(settings.timing.sampleRate), type.getSampleSize(status), status);
    passSettings = settings;
    passSettings.fetch = makeSearchBlock(chunk.getCount(), type);
    if (status.isFatal()) return;
    // The device starts here, so that no stop can come before its start. A failure is one of the pass.
    deviceStart.clear();
    guarded(deviceStart, [&] { kernel->initiate(passSettings, deviceStart); });
    guarded(status, [&] { thread.start(tAcqThread::tMode::persistent, status); });
    tStatus2 dropped;
    if (status.isFatal()) stop(dropped);
}

void tSoftTrig::run(tStatus2& status) {
    status.merge(deviceStart);
    guarded(status, [&] { kernel->saveFetchPositions(); });
    while (!isFound && mayGoOn(status))
        guarded(status, [&] {
            const tWaveformInfo info = fetchChannel(kSearchChannel, 0, chunk.getBytes(), kChunkTimeout, status);
            if (!mayGoOn(status)) return;
            if (info.actualSamples == 0) thread.pause(); // the record has ended
            if (trigger->getTriggerPosition() == 0) searchStartTime = getFirstSampleTime(info, passSettings);
            isFound = trigger->process(chunk.data(), info.actualSamples);
            if (isFound) kernel->sendSoftwareTrigger(nSoftwareTrigger::kReference, status);
        });
    kernel->restoreFetchPositions(); // the user has read nothing yet
    tStatus2 dropped;
    if (status.isFatal()) always(dropped, [&](tStatus2& own) { kernel->stop(own); });
}

// The device stops first, since the search may be waiting for its samples.
void tSoftTrig::stop(tStatus2& status) {
    if (!hasKernel(status)) return;
    thread.requestStop();
    guarded(status, [&] { kernel->stop(status); });
    thread.stop(status);
}

void tSoftTrig::release(tStatus2& status) {
    tStatus2 stopping;
    stop(stopping);
    if (thread.isIdle()) isFound = false; // the position means nothing in the records of another type
    inner->release(status);
    status.merge(stopping);
}

void tSoftTrig::shutdown() {
    tStatus2 dropped;
    if (!thread.isIdle()) stop(dropped);
    thread.shutdown();
}

void tSoftTrig::fetch(const tWaveforms& waveforms, double timeout, const tGroupedUSettings& settings,
                      tStatus2& status) {
    if (status.isFatal()) return;
    const bool isOver = thread.wait(getSearchTimeout(timeout));
    if (isOver) thread.takeError(status);
    if (!isOver || !isFound) raise(status, kAcquisitionTimedOut);
    if (status.isFatal()) return;

    // The device was triggered later than the event, so positions around its own trigger do not serve.
    tGroupedUSettings moved = settings;
    tGroupedFetchRecord& fetch = moved.fetch;
    const u64 position = trigger->getTriggerPosition();
    u64 offset = static_cast<u64>(fetch.fetchOffset.get());
    if (fetch.relativeToCode == nRelativeTo::kTrigger || fetch.relativeToCode == nRelativeTo::kFirstPretriggerSample) {
        offset +=
            position - (fetch.relativeToCode == nRelativeTo::kTrigger ? 0 : settings.acquisition.preTriggerSamples);
        fetch.relativeToCode = nRelativeTo::kStart;
        fetch.fetchOffset = signedSampleCount::of(static_cast<i64>(offset));
    }
    inner->fetch(waveforms, timeout, moved, status);
    if (status.isFatal()) return;
    const u64 count = std::min<u64>(countWaveforms(waveforms.channels, fetch), waveforms.infos.size());
    const double eventTime = searchStartTime + static_cast<double>(position) * fetch.samplePeriod;
    // Only an offset from the start tells which sample comes first; otherwise the device's time for it does.
    for (tWaveformInfo& info : waveforms.infos.first(count))
        info.relativeInitialX = fetch.relativeToCode == nRelativeTo::kStart
                                    ? static_cast<double>(static_cast<i64>(offset - position)) * fetch.samplePeriod
                                    : getFirstSampleTime(info, settings) - eventTime;
}

}
