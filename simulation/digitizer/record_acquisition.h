#pragma once
// One acquisition of a simulated digitizer: after the start trigger, records of samples around their reference
// triggers.

#include "plugin/settings/fields/digitizer/requests.h"
#include "simulation/digitizer/trigger_search.h"
#include "simulation/routing/terminals.h"
#include "simulation/timing/pace.h"

#include <deque>

namespace nSimulation {

struct tDigitizerOptions {
    u32 channelCount = 2;
    u32 sampleBytes = 1; // or 2; of each component of an I/Q pair
    // Every sample from the start of a record can be read, also before the trigger has come.
    bool keepsAllSamples = false;
};

class tRecordAcquisition {
  public:
    using tSettings = nZVHSDR4QLR100::tGroupedKFields;

    // Positions count samples from the record's start.
    struct tRecord {
        u64 startCount;
        u64 written = 0; // samples taken
        // These fields are known once the trigger has come.
        std::optional<u64> triggerCount = {};
        bool isSoftwareTriggered = false;
        u64 first = 0, trigger = 0, end = 0; // the first pretrigger sample, the first posttrigger one, behind the last
        std::vector<u8> frames = {};         // of the active channels, from `first` on

        bool isComplete() const { return triggerCount && written == end; }
    };

    // Raises kOutOfRange for settings that the board cannot carry out.
    static void check(const tSettings& settings, const tDigitizerOptions& options, tStatus2& status);

    // Starts now. The caller holds the board's lock, since routes are followed; one that is missing gives kUndefined.
    // The words of onboard processing may be null.
    tRecordAcquisition(const tSettings& sent, const tSignalPath::tWords* processing,
                       const tDigitizerOptions& boardOptions, const tFrontEndErrors& errors, tAnalogModel& inputs,
                       tTerminals& signals, tStatus2& status);
    tRecordAcquisition(const tRecordAcquisition&) = delete;
    tRecordAcquisition& operator=(const tRecordAcquisition&) = delete;

    void advance(tBoardTime until);
    // These act at the moment to which the acquisition has advanced.
    void sendSoftwareTrigger(u32 kind, tStatus2& status);
    void changeProcessing(const tSignalPath::tWords& words);
    void stop() { isStopped = true; }
    // Ends it because samples were lost.
    void giveUp() { isStopped = hasLoss = true; }

    bool isComplete() const { return getRecordsDone() == settings.acquisition.recordsToAcquire; }
    bool isRunning() const { return !isStopped && !isComplete(); }
    bool hasLostSamples() const { return hasLoss; }
    u64 getRecordsDone() const { return records.empty() ? 0 : records.size() - !records.back().isComplete(); }
    // Returns null for a record that has not begun.
    const tRecord* findRecord(u64 index) const { return index < records.size() ? &records[index] : nullptr; }
    // Behind a resampler a sample lies between two counts; this gives the later one.
    u64 getCount(const tRecord& record, u64 position) const;
    // The position of the first sample at or after the count.
    u64 getPosition(const tRecord& record, u64 count) const;
    // The size of a stored sample, which is twice that of a code for I and Q.
    u32 getSampleBytes() const { return components * options.sampleBytes; }

    // Frames of these channels from a position on, all of which have been taken. `view` gives them where they lie, or
    // null when they have to be put together.
    const u8* view(const tRecord& record, std::span<const u32> channels, u64 position) const;
    void copy(const tRecord& record, std::span<const u32> channels, u64 position, u64 count, u8* target) const;

    tSettings settings; // only the thresholds may change
    const tDigitizerOptions options;
    const tCountClock clock;
    const std::vector<u32> activeChannels;
    const tBoardTime initiateTime;
    const u64 initiateCount;

  private:
    std::optional<u64> findStart(tBoardTime until) const;
    void beginRecord(u64 startCount);
    std::optional<u64> findHardwareTrigger(u64 lastCount);
    void waitForTrigger(tRecord& record);
    void takeSamples(tRecord& record, tPace& pace);
    void writeSample(u32 channel, const tRecord& record, u64 position, u8* target) const;

    tTerminals& terminals;
    tTap startTap, referenceTap;
    tFrontEnd frontEnd;
    tSignalPath path;
    const u32 components;
    // The distance between two samples, in counts, is the sum of these two.
    const u64 divisor;
    const double fraction;
    tTriggerSearch search;
    std::deque<tRecord> records;
    u64 now;                                           // the last count that has come
    u64 armCount = 0;                                  // from which the last record accepts its trigger
    std::optional<u64> softwareStart, softwareTrigger; // sent, and not yet used
    bool isStopped = false, hasLoss = false;
};

}
