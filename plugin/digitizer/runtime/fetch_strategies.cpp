#include "plugin/digitizer/runtime/fetch_strategies.h"

#include "framework/attributes/catalogue/digitizer_channel.h"
#include "framework/attributes/catalogue/digitizer_fetch.h"
#include "framework/status/report.h"

#include <algorithm>

namespace nZVHSDR4QLR100 {
namespace {

// A fetch that leaves out no more than this of a channel's record counts as one of whole records.
constexpr u64 kSlackBytes = 3500;

// How many records one request may carry. Only whole records are worth a common transfer.
u32 getBlockSize(iKernel& kernel, const tGroupedFetchRecord& fetch, u32 channelsInFrame, tStatus2& status) {
    if (fetch.recordCount <= 1) return 1;
    const tRecordBufferSize region = kernel.getRecordBufferSize(status);
    const u32 sampleSize = fetch.rawDataType.getSampleSize(status);
    const u32 recordSamples = region.bytes / sampleSize;
    if (!region.isKnown || recordSamples == 0) return 1;
    if (fetch.fetchSampleCountB + channelsInFrame * kSlackBytes / sampleSize < recordSamples) return 1;
    return std::max(getBudget(fetch) / recordSamples, 1u);
}

tFetchEntry makeEntry(const tWaveforms& waveforms, std::size_t waveform, u32 channel, u32 start) {
    waveforms.infos[waveform].actualSamples = 0;
    return {channel, start, &waveforms.infos[waveform], waveforms.targets[waveform]};
}

// One request for each channel, with `count` records after the first `done` of the fetch.
void buildBlock(const tWaveforms& waveforms, const tGroupedFetchRecord& fetch, u32 done, u32 count,
                std::vector<tFetchRequest>& requests) {
    const std::size_t channels = waveforms.channels.size(), components = getWaveformsPerRecord(fetch);
    for (std::size_t c = 0; c < channels; ++c) {
        const u32 channel = waveforms.channels[c];
        tFetchRequest request{{}, u64{fetch.firstRecord} + done + count - 1, count, channel};
        for (std::size_t record = done; record < done + count; ++record)
            for (std::size_t k = 0; k < components; ++k)
                request.entries.push_back(makeEntry(waveforms, (record * channels + c) * components + k, channel, 0));
        requests.push_back(std::move(request));
    }
}

bool isEnabled(const tGroupedUChannelRecord& channel) { return channel.channelEnabled != 0; }

u32 channelPosition(const tGroupedUSettings& settings, u32 channel) {
    return static_cast<u32>(std::ranges::count_if(std::span(settings.channels).first(channel), isEnabled));
}

// Raises kDigitizerFault, with the attribute to change, when the channel is not in the frames.
void checkIsInFrame(const tGroupedUSettings& settings, u32 channel, tStatus2& status) {
    const bool isAcquired = isEnabled(settings.channels[channel]) || std::ranges::none_of(settings.channels, isEnabled);
    if (!isAcquired || channelPosition(settings, channel) >= getStride(settings.fetch))
        raise(status, kDigitizerFault,
              about(isAcquired ? kInterleaveChannels : kChannelEnabled).refused(0u).allowed<u32>({1}));
}

}

std::vector<tFetchRequest> tDeinterleavedFetchStrategy::buildRequests(const tWaveforms& waveforms,
                                                                      const tGroupedUSettings& settings,
                                                                      tStatus2& status) {
    const tGroupedFetchRecord& fetch = settings.fetch;
    if (getStride(fetch) > 1) // every channel would get the first sample of each frame
        raise(status, kDigitizerFault,
              because(u"The channel count asks for a fetch channel by channel, but the digitizer interleaves its "
                      u"channels; leave channelCount at its default"));
    if (status.isFatal()) return {};
    const u32 blockSize = getBlockSize(kernel, fetch, 1, status);
    std::vector<tFetchRequest> requests;
    for (u32 done = 0; done < fetch.recordCount && status.isNotFatal();) {
        // Only the first record can have been read in part.
        const bool standsAlone = done == 0 && fetch.relativeToCode == nRelativeTo::kReadPosition;
        const u32 count = standsAlone ? 1 : std::min(blockSize, fetch.recordCount - done);
        buildBlock(waveforms, fetch, done, count, requests);
        done += count;
    }
    return requests;
}

std::vector<tFetchRequest> tInterleavedFetchStrategy::buildRequests(const tWaveforms& waveforms,
                                                                    const tGroupedUSettings& settings,
                                                                    tStatus2& status) {
    const tGroupedFetchRecord& fetch = settings.fetch;
    const std::span<const u32> channels = waveforms.channels;
    for (const u32 channel : channels)
        if (status.isNotFatal()) checkIsInFrame(settings, channel, status);
    if (status.isFatal() || channels.empty() || fetch.recordCount == 0) return {};
    const auto entryOf = [&](std::size_t waveform, u32 channel) {
        return makeEntry(waveforms, waveform, channel, channelPosition(settings, channel));
    };

    // In the first record, channels that have been read to different positions need requests of their own.
    std::vector<tFetchRequest> requests;
    for (std::size_t c = 0; c < channels.size(); ++c) {
        auto request = std::ranges::find_if(
            requests, [&](const tFetchRequest& known) { return canMerge(channels[c], fetch, known, status); });
        if (request == requests.end()) request = requests.insert(request, {{}, fetch.firstRecord, 1, channels[c], 0});
        request->entries.push_back(entryOf(c, channels[c]));
        request->firstChannel = std::min(request->firstChannel, channels[c]);
        ++request->channelCount;
    }

    const u32 blockSize = getBlockSize(kernel, fetch, getStride(fetch), status);
    for (u32 done = 1; done < fetch.recordCount && status.isNotFatal();) {
        const u32 count = std::min(blockSize, fetch.recordCount - done);
        tFetchRequest request{{},
                              u64{fetch.firstRecord} + done + count - 1,
                              count,
                              std::ranges::min(channels),
                              static_cast<u32>(channels.size())};
        for (std::size_t record = done; record < done + count; ++record)
            for (std::size_t c = 0; c < channels.size(); ++c)
                request.entries.push_back(
                    entryOf((record * channels.size() + c) * getWaveformsPerRecord(fetch), channels[c]));
        requests.push_back(std::move(request));
        done += count;
    }
    return requests;
}

bool tInterleavedFetchStrategy::canMerge(u32 channel, const tGroupedFetchRecord& fetch, const tFetchRequest& request,
                                         tStatus2& status) {
    return fetch.relativeToCode != nRelativeTo::kReadPosition ||
           kernel.getFetchPosition(request.firstChannel, request.lastRecord, false, status) ==
               kernel.getFetchPosition(channel, request.lastRecord, false, status);
}

}
