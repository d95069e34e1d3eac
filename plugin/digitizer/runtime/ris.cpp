#include "plugin/digitizer/runtime/ris.h"

#include "framework/platform/timer.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/digitizer_runtime.h"
#include "framework/status/catalogue/transfer.h"

#include <algorithm>
#include <cmath>

namespace nZVHSDR4QLR100 {
namespace {

using tMethod = tRisSettings::tRisMethod;

constexpr double kFixedWindow = 2e-10; // s
constexpr u32 kRecordTimeout = 1000;   // ms, for a record that is complete
constexpr u32 kKeptBytes = 10'000;     // of an accumulator that is not in use
constexpr u32 kPollsBetweenPauses = 16;
// In interleaved samples. Sums and hit counts take four bytes each, and the size of an array has 32 bits.
constexpr u32 kLongestRecord = std::numeric_limits<u32>::max() / 4;

// How many records can be summed before the accumulator overflows.
double getMostHits(const tRisSettings& ris, tStatus2& status) {
    const auto bits = [&](tDataType type) { return 8 * static_cast<int>(type.getSampleSize(status)); };
    return std::floor(std::ldexp(1.0, bits(ris.accumulatorType) - bits(ris.fetch.rawDataType) - 1));
}

}

void tRis::initiate(const tGroupedUSettings& settings, tStatus2& status) {
    if (hasKernel(status)) thread.stop(status);
    if (status.isFatal()) return;
    const tRisSettings& ris = settings.ris;
    accumulators.resize(settings.channels.size());
    for (tCachedArray& accumulator : accumulators) accumulator.resize(0, 1, status);
    passSettings = settings;
    passSettings.fetch = ris.fetch;
    passSettings.fetch.fetchTuningWordA = 0; // a direct transfer would overwrite the sums
    binsComplete = acceptedCount = 0;
    timeSum = 0;
    isAutoTriggered = false;

    // Each channel is fetched by itself, so the samples of a frame would be summed as consecutive ones.
    if (getStride(ris.fetch) > 1) return raise(status, kDigitizerFault);
    const u64 samples = u64{settings.acquisition.preTriggerSamples} + settings.acquisition.postTriggerSamples;
    if (ris.binCount > kLongestRecord / std::max<u64>(samples, 1)) return raise(status, kDigitizerFault);
    const auto length = static_cast<u32>(samples * ris.binCount);
    hits.assign(ris.binCount, 0);
    for (std::size_t channel = 0; channel < accumulators.size(); ++channel) {
        if (!settings.channels[channel].channelEnabled) continue;
        accumulators[channel].resize(length, ris.accumulatorType.getSampleSize(status), status);
        std::ranges::fill(accumulators[channel].getBytes(), 0);
    }
    thread.start(static_cast<tAcqThread::tMode>(ris.threadMode), status);
}

void tRis::stop(tStatus2& status) {
    if (status.isNotFatal()) thread.stop(status);
}

void tRis::release(tStatus2& status) {
    thread.stop(status);
    if (!thread.isIdle()) return;
    tStatus2 fits;
    for (tCachedArray& accumulator : accumulators) {
        accumulator.resize(0, 1, fits);
        if (accumulator.getCapacity() > kKeptBytes) accumulator = {};
    }
}

void tRis::reportTimeout(tStatus2& status) const {
    raise(status, passSettings.ris.method == tMethod::incomplete ? kAcquisitionIncomplete : kAcquisitionTimedOut);
}

void tRis::run(tStatus2& status) {
    const tFinally stopDevice(status, [&](tStatus2& own) { kernel->stop(own); });
    while (needsRecords(status)) {
        u32 recordsDone = 0;
        kernel->initiate(passSettings, status);
        kernel->getRecordsDone(passSettings, recordsDone, status);
        for (u32 record = 0; record < passSettings.acquisition.recordsToAcquire; ++record) {
            if (!waitForRecord(record, recordsDone, status)) break;
            sortIn(record, status);
        }
    }
    if (!isComplete() && thread.hasTimedOut()) reportTimeout(status);
}

// False when the pass ends first. The time of the automatic trigger counts for each record, so that no record of any
// phase gets into the average of a signal that triggers. Once it has run out, the other records do not wait for it.
bool tRis::waitForRecord(u32 record, u32& recordsDone, tStatus2& status) {
    const bool hasAutoTrigger = passSettings.timing.autoTriggerMode == kAutoTriggerOn;
    tTimer autoTriggerTimer;
    autoTriggerTimer.setTimeout(isAutoTriggered ? 0 : passSettings.timing.autoTriggerTimeoutMicroseconds, status);
    autoTriggerTimer.start(status);
    for (u32 polls = 1; recordsDone <= record && needsRecords(status); ++polls) {
        const bool pauses = polls % kPollsBetweenPauses == 0;
        pauses ? thread.pause() : std::this_thread::yield();
        kernel->getRecordsDone(passSettings, recordsDone, status);
        // Only after a pause: a trigger during the pretrigger samples would give every record the same bin.
        if (hasAutoTrigger && pauses && recordsDone <= record && autoTriggerTimer.isExpired(status))
            forceTrigger(status);
    }
    return recordsDone > record && mayGoOn(status) && !isComplete();
}

void tRis::forceTrigger(tStatus2& status) {
    if (status.isFatal()) return;
    tStatus2 outcome;
    kernel->sendSoftwareTrigger(nSoftwareTrigger::kReference, outcome);
    if (outcome.getCode() == kAlreadyTriggered) return;
    isAutoTriggered = true;
    status.merge(outcome);
}

void tRis::sortIn(u32 record, tStatus2& status) {
    const tRisSettings& ris = passSettings.ris;
    const double rate = passSettings.timing.sampleRate;
    double offset = 0;
    kernel->getRecordTimeOffset(record, passSettings, offset, status);

    // A record counts when its offset lies within the window before the end of its step, which no negative one does.
    const double steps = std::trunc(std::abs(offset) * rate);
    const bool isInWindow =
        ris.method == tMethod::fixedTimeStep ? (steps + 1) / rate - offset <= kFixedWindow : offset >= 0;
    const u32 bin = steps >= ris.binCount ? ris.binCount - 1 : steps > 0 ? static_cast<u32>(steps) : 0;
    const u32 hitsNeeded = std::max(ris.hitsPerBin, 1u);
    const bool canExceed = ris.method == tMethod::keepAveraging && hits[bin] < getMostHits(ris, status);
    if (status.isFatal() || !isInWindow || (hits[bin] >= hitsNeeded && !canExceed)) return;

    tWaveformInfo info;
    for (u32 channel = 0; channel < accumulators.size() && status.isNotFatal(); ++channel) {
        tCachedArray& sums = accumulators[channel];
        if (sums.getCount() == 0) continue;
        info = fetchChannel(channel, record, sums.getBytes().subspan(std::size_t{bin} * sums.getElementSize()),
                            kRecordTimeout, status);
        // An aborted fetch spoils the average, also when the abort has been taken back since.
        if (kernel->isAborted() || info.actualSamples == 0) raise(status, kAborted);
    }
    ++acceptedCount;
    timeSum += info.relativeInitialX - bin / rate;
    binsComplete += ++hits[bin] == hitsNeeded;
}

void tRis::convert(tFetchRequest& request, const tGroupedUSettings& settings, u32 count, std::span<const u8> raw,
                   tStatus2& status) {
    const tRisSettings& ris = settings.ris;
    const std::size_t elementSize = ris.accumulatorType.getSampleSize(status), step = elementSize * ris.binCount;
    if (!raw.data() || step == 0) return raise(status, kDigitizerFault);
    for (tFetchEntry& entry : request.entries) {
        const auto fitting =
            static_cast<u32>(std::min<std::size_t>(count, (entry.target.size() + step - elementSize) / step));
        const u32 elements = interleaveAndSumSignExt(
            getScaling(settings.channels[entry.channel]), {raw, settings.fetch.rawDataType},
            settings.fetch.rawResolutionBits, fitting, {entry.target, ris.accumulatorType}, ris.binCount, status);
        entry.noteWritten(elements, elements * elementSize);
    }
}

// Gives whether the pass has ended. Without any time it only looks.
bool tRis::waitForPass(double timeout, tStatus2& status) {
    const u32 milliseconds = toMilliseconds(timeout, status);
    if (milliseconds != 0 && status.isNotFatal() && !thread.wait(milliseconds)) {
        reportTimeout(status);
        if (status.isNotFatal()) thread.stop(status);
    }
    return hasEnded(status);
}

void tRis::fetch(const tWaveforms& waveforms, double timeout, const tGroupedUSettings& settings, tStatus2& status) {
    const tGroupedFetchRecord& fetch = settings.fetch;
    const bool isFinished = waitForPass(timeout, status);
    const auto isMissing = [&](u32 channel) {
        return channel >= accumulators.size() || accumulators[channel].getCount() == 0;
    };
    if (waveforms.channels.size() > accumulators.size() || std::ranges::any_of(waveforms.channels, isMissing))
        raise(status, kChannelNotAcquired);
    if (fetch.fetchOffset.negative && fetch.fetchOffset.magnitude != 0) raise(status, kReadBeforeStart);
    if (fetch.fetchOffset.magnitude > settings.ris.fetch.fetchSampleCountA) raise(status, kReadBeyondEnd);
    if (status.isFatal() || waveforms.channels.empty()) return;

    const u64 start = fetch.fetchOffset.magnitude + settings.ris.startAddend;
    const u64 length = accumulators[waveforms.channels[0]].getCount();
    const auto count = static_cast<u32>(std::min<u64>(fetch.fetchSampleCountA, length - std::min(start, length)));
    checkWaveforms(waveforms, settings, waveforms.channels.size(),
                   u64{count} * fetch.readDataType.getSampleSize(status), status);
    if (isFinished && !isComplete()) raise(status, kAcquisitionIncomplete);
    const double firstTime = isFinished && acceptedCount != 0
                                 ? static_cast<double>(start) * fetch.samplePeriod + timeSum / acceptedCount
                                 : 0;
    for (std::size_t i = 0; i < waveforms.channels.size() && status.isNotFatal(); ++i) {
        const u32 channel = waveforms.channels[i];
        if (isFinished && count != 0)
            divideByArrayCorrectly(getScaling(settings.channels[channel]),
                                   {accumulators[channel].getBytes(), passSettings.ris.accumulatorType},
                                   static_cast<u32>(start), count, hits, settings.ris.fullScaleCode,
                                   {waveforms.targets[i], fetch.readDataType}, status);
        describeWaveform(waveforms.infos[i], settings, channel, 0, firstTime);
        waveforms.infos[i].actualSamples = isFinished && status.isNotFatal() ? count : 0;
    }
}

}
