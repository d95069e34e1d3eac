#include "plugin/digitizer/runtime/normal_acquisition.h"

#include "framework/platform/timeout.h"
#include "framework/status/catalogue/digitizer_runtime.h"

#include <algorithm>
#include <cmath>

namespace nZVHSDR4QLR100 {
namespace {

// The one timeout of all requests of a fetch.
class tFetchTimeout {
  public:
    tFetchTimeout(u32 milliseconds, tStatus2& status)
        : total(milliseconds), timeout(milliseconds, tTimerTimeUnit::milliseconds, status) {}

    // In milliseconds, rounded up so that no wait ends early. Raises kFetchTimedOut when it has run out.
    u32 getRemaining(tStatus2& status) const {
        if (total == 0 || total == kWaitForever) return total;
        const u64 remaining = (timeout.getRemaining(status) + 999'999) / 1'000'000;
        if (remaining == 0) raise(status, kFetchTimedOut);
        return static_cast<u32>(std::min<u64>(remaining, total));
    }

  private:
    const u32 total;
    const tTimeout timeout;
};

}

u32 toMilliseconds(double timeout, tStatus2& status) {
    if (timeout == kWithoutTimeout) return kWaitForever;
    if (timeout <= 0) return 0;
    const double milliseconds = std::ceil(timeout * 1000);
    if (milliseconds < kWaitForever) return static_cast<u32>(milliseconds);
    raise(status, kValueNotAllowed);
    return 0;
}

bool tNormalAcq::hasKernel(tStatus2& status) const {
    if (!kernel) raise(status, kDigitizerFault);
    return status.isNotFatal();
}

void tNormalAcq::setFetchStrategy(iFetchStrategy* wanted, tStatus2& status) {
    if (status.isNotFatal()) strategy = wanted;
}

void tNormalAcq::commit(tStatus2& status) {
    if (hasKernel(status)) kernel->commit(status);
}

void tNormalAcq::initiate(const tGroupedUSettings& settings, tStatus2& status) {
    if (hasKernel(status)) kernel->initiate(settings, status);
}

void tNormalAcq::sendSoftwareTrigger(u32 kind, tStatus2& status) {
    if (hasKernel(status)) kernel->sendSoftwareTrigger(kind, status);
}

void tNormalAcq::stop(tStatus2& status) {
    if (hasKernel(status)) kernel->stop(status);
}

void tNormalAcq::getRecordsDone(const tGroupedUSettings& settings, u32& records, tStatus2& status) {
    if (hasKernel(status)) kernel->getRecordsDone(settings, records, status);
}

void tNormalAcq::getAvailableSamples(const tGroupedUSettings& settings, double& samples, tStatus2& status) {
    if (hasKernel(status)) kernel->getAvailableSamples(settings, samples, status);
}

void tNormalAcq::isDone(i32& result, tStatus2& status) {
    if (hasKernel(status)) kernel->getAcquisitionStatus(result, status);
}

std::vector<tFetchRequest> tNormalAcq::buildRequests(const tWaveforms& waveforms, const tGroupedUSettings& settings,
                                                     tDataType targetType, tStatus2& status) {
    const tGroupedFetchRecord& fetch = settings.fetch;
    const u32 components = getWaveformsPerRecord(fetch);
    if (!strategy || components < 1 || components > 2) raise(status, kDigitizerFault);
    if (!hasKernel(status)) return {};
    checkWaveforms(waveforms, settings, countWaveforms(waveforms.channels, fetch),
                   u64{fetch.fetchSampleCountB} * targetType.getSampleSize(status), status);
    return strategy->buildRequests(waveforms, settings, status);
}

// False when not even its first record is complete.
bool tNormalAcq::keepCompleteRecords(tFetchRequest& request, const tGroupedUSettings& settings, tStatus2& status) {
    u32 done = 0;
    kernel->getRecordsDone(settings, done, status);
    const u64 first = request.lastRecord + 1 - request.recordCount;
    if (done <= first) return false;
    const auto count = static_cast<u32>(std::min<u64>(done - first, request.recordCount));
    request.entries.resize(request.entries.size() / request.recordCount * count);
    request.recordCount = count;
    request.lastRecord = first + count - 1;
    return true;
}

void tNormalAcq::fetch(const tWaveforms& waveforms, double timeout, const tGroupedUSettings& settings,
                       tStatus2& status) {
    if (!hasKernel(status)) return;
    const u32 milliseconds = toMilliseconds(timeout, status);
    std::vector<tFetchRequest> requests = buildRequests(waveforms, settings, settings.fetch.readDataType, status);
    const tFetchTimeout time(milliseconds, status);
    for (tFetchRequest& request : requests) {
        const u32 remaining = time.getRemaining(status);
        if (status.isFatal()) return;
        if (milliseconds == 0 && request.recordCount > 1 && !keepCompleteRecords(request, settings, status)) return;
        kernel->fetch(request, settings, remaining, *this, status);
    }
}

void tNormalAcq::fetchRecords(const tWaveforms& waveforms, double timeout, const tGroupedUSettings& settings,
                              u32 parameter, std::span<u32> results, tStatus2& status) {
    if (!hasKernel(status)) return;
    const tGroupedFetchRecord& fetch = settings.fetch;
    const u32 milliseconds = toMilliseconds(timeout, status), stride = getStride(fetch);
    std::vector<tFetchRequest> requests = buildRequests(waveforms, settings, fetch.rawDataType, status);
    const auto isOneRecord = [&](const tFetchRequest& request) {
        return request.recordCount == 1 && request.channelCount == stride;
    };
    if (requests.size() != fetch.recordCount - fetch.firstRecord || waveforms.channels.size() != stride ||
        !std::ranges::all_of(requests, isOneRecord))
        raise(status, kNotRecordWise);
    if (results.size() < requests.size()) raise(status, kDigitizerFault);
    if (status.isFatal()) return;

    // The device knows a channel by its place in the frame, whatever the order in which the caller names them.
    std::vector<std::span<u8>> targets(requests.size() * stride);
    for (std::size_t i = 0; i < requests.size(); ++i)
        for (const tFetchEntry& entry : std::span(requests[i].entries).first(stride))
            targets[i * stride + entry.start] = entry.target;

    const tFetchTimeout time(milliseconds, status);
    for (std::size_t i = 0; i < requests.size(); ++i) {
        const u32 remaining = time.getRemaining(status);
        if (status.isFatal()) return;
        kernel->fetchRecords(requests[i], settings, remaining, parameter, targets, results[i], status);
    }
}

void tNormalAcq::convert(tFetchRequest& request, const tGroupedUSettings& settings, u32 count, std::span<const u8> raw,
                         tStatus2& status) {
    const tGroupedFetchRecord& fetch = settings.fetch;
    const u32 components = getWaveformsPerRecord(fetch), stride = getStride(fetch);
    const std::size_t bytes = std::size_t{count} * fetch.readDataType.getSampleSize(status);
    checkRequest(request, settings, status);
    if (components == 2 && stride != 1) raise(status, kDigitizerFault);
    if (count == 0) return;

    const tSourceSamples source{raw, fetch.rawDataType};
    for (std::size_t c = 0; c < request.channelCount && status.isNotFatal(); ++c) {
        const auto entries = std::span(request.entries).subspan(c * components, components);
        const tScaling scaling = getScaling(settings.channels[entries[0].channel]);
        const tSelection selection{count, entries[0].start, stride};
        const tTargetSamples target{entries[0].target, fetch.readDataType};
        if (components == 2)
            deinterleaveTwoWfmSignExt(scaling, source, count, target, entries[1].target, status);
        else if (fetch.genericJustificationFlag)
            interleaveNormalLeftJustify(scaling, source, selection, target, status);
        else
            interleaveNormalSignExt(scaling, source, fetch.rawResolutionBits, selection, target, status);
        if (status.isFatal()) return;
        for (tFetchEntry& entry : entries) entry.noteWritten(count, bytes);
    }
}

void tNormalAcq::leftJustify(std::span<const u32> channels, const tGroupedUSettings& settings, std::span<u8> data,
                             std::span<tWaveformInfo> infos, tStatus2& status) {
    const tGroupedFetchRecord& fetch = settings.fetch;
    const tDataType type = fetch.readDataType;
    if (!fetch.genericJustificationFlag || type.code == tDataType::kF64 || type.code == tDataType::kComplexF64) return;
    const u64 waveforms = countWaveforms(channels, fetch);
    if (infos.size() < waveforms) return raise(status, kDigitizerFault);
    const double scale =
        convertRightToLeftJustify({data, type}, fetch.readResolutionBits, fetch.fetchSampleCountA * waveforms, status);
    for (tWaveformInfo& info : infos.first(waveforms)) info.gain *= scale;
}

}
