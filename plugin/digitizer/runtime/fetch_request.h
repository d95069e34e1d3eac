#pragma once
// What passes between the layers of a fetch: a strategy cuts it into requests, a kernel gets their raw samples, and a
// converter writes them to the caller's waveforms.

#include "plugin/digitizer/runtime/converters.h"
#include "plugin/settings/digitizer.h"

namespace nZVHSDR4QLR100 {

// What a fetch tells its caller about a waveform. Times are in seconds.
struct tWaveformInfo {
    double absoluteInitialX = 0;
    double relativeInitialX = 0; // of the first sample, from the trigger
    double xIncrement = 0;
    u32 actualSamples = 0;
    double offset = 0, gain = 0; // from codes to volts
    double reserved48 = 0, reserved56 = 0;
};
static_assert(sizeof(tWaveformInfo) == 64);

// The waveforms of a fetch are ordered by record, then by channel as the caller names them, then by component.
struct tWaveforms {
    std::span<const u32> channels;
    std::span<const std::span<u8>> targets;
    std::span<tWaveformInfo> infos;
};

struct tFetchEntry {
    u32 channel;
    u32 start; // the channel's place in a frame of raw samples
    tWaveformInfo* waveformInfo;
    std::span<u8> target; // what is not written yet

    void noteWritten(u32 samples, std::size_t bytes) {
        waveformInfo->actualSamples += samples;
        target = target.subspan(std::min(bytes, target.size()));
    }
};

// One unit of work for a kernel. The entries are ordered as waveforms are.
struct tFetchRequest {
    std::vector<tFetchEntry> entries;
    u64 lastRecord = 0;
    u32 recordCount = 1;
    u32 firstChannel = 0; // the lowest one
    u32 channelCount = 1;
    bool infosFilled = false;
};

class iConverter {
  public:
    // Takes the next `count` frames of a request of one record. A kernel calls it for every block that it gets.
    virtual void convert(tFetchRequest& request, const tGroupedUSettings& settings, u32 count, std::span<const u8> raw,
                         tStatus2& status) = 0;

  protected:
    ~iConverter() = default;
};

// In these four functions, a count of 0 is taken as 1.
inline u32 getStride(const tGroupedFetchRecord& fetch) { return std::max(fetch.interleavedChannelCount, 1u); }
inline u32 getBudget(const tGroupedFetchRecord& fetch) { return std::max(fetch.maxSamplesPerFetch, 1u); }
inline u32 getGranularity(const tGroupedFetchRecord& fetch) { return std::max(fetch.fetchComponentCountA, 1u); }
inline u32 getAlignment(const tGroupedFetchRecord& fetch) { return std::max(fetch.fetchTuningWordB, 1u); }

inline u32 getWaveformsPerRecord(const tGroupedFetchRecord& fetch) { return fetch.fetchComponentCountB; }
inline u64 countWaveforms(std::span<const u32> channels, const tGroupedFetchRecord& fetch) {
    return u64{fetch.recordCount} * channels.size() * getWaveformsPerRecord(fetch);
}
inline tScaling getScaling(const tGroupedUChannelRecord& channel) { return {channel.scaleGain, channel.scaleOffset}; }

// Fills in a waveform's info, except for the number of samples.
void describeWaveform(tWaveformInfo& info, const tGroupedUSettings& settings, u32 channel, double absoluteInitialX,
                      double relativeInitialX);

// Raises kDigitizerFault unless every channel has a record in the settings, and each of that many waveforms has an info
// and a target of that size.
void checkWaveforms(const tWaveforms& waveforms, const tGroupedUSettings& settings, u64 waveformCount, u64 targetBytes,
                    tStatus2& status);
// Raises kDigitizerFault unless the request has an entry for each of its waveforms, with a known channel and a place in
// the frame.
void checkRequest(const tFetchRequest& request, const tGroupedUSettings& settings, tStatus2& status);

}
