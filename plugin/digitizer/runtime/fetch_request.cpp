#include "plugin/digitizer/runtime/fetch_request.h"

#include <algorithm>

namespace nZVHSDR4QLR100 {

void describeWaveform(tWaveformInfo& info, const tGroupedUSettings& settings, u32 channel, double absoluteInitialX,
                      double relativeInitialX) {
    info = {.absoluteInitialX = absoluteInitialX,
            .relativeInitialX = relativeInitialX,
            .xIncrement = settings.fetch.samplePeriod,
            .actualSamples = info.actualSamples,
            .offset = settings.channels[channel].readScaleOffset,
            .gain = settings.channels[channel].readScaleGain};
}

void checkWaveforms(const tWaveforms& waveforms, const tGroupedUSettings& settings, u64 waveformCount, u64 targetBytes,
                    tStatus2& status) {
    const auto isUnknown = [&](u32 channel) { return channel >= settings.channels.size(); };
    const auto isTooSmall = [&](std::span<u8> target) { return target.size() < targetBytes; };
    if (std::ranges::any_of(waveforms.channels, isUnknown) || waveforms.infos.size() < waveformCount ||
        waveforms.targets.size() < waveformCount ||
        std::ranges::any_of(waveforms.targets.first(waveformCount), isTooSmall))
        raise(status, kDigitizerFault);
}

void checkRequest(const tFetchRequest& request, const tGroupedUSettings& settings, tStatus2& status) {
    const u32 components = getWaveformsPerRecord(settings.fetch);
    const auto isMisplaced = [&](const tFetchEntry& entry) {
        return entry.channel >= settings.channels.size() || entry.start >= getStride(settings.fetch);
    };
    if (components < 1 || components > 2 || request.entries.empty() ||
        request.entries.size() != u64{request.recordCount} * request.channelCount * components ||
        std::ranges::any_of(request.entries, isMisplaced))
        raise(status, kDigitizerFault);
}

}
