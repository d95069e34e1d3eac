#pragma once
// The U settings of a digitizer: what the plug-in's own runtime needs to fetch, convert and scale samples.

#include "framework/broker/guid.h"
#include "framework/runtime/settings.h"
#include "plugin/settings/fields/digitizer/acquisition_record.h"
#include "plugin/settings/fields/digitizer/fetch_record.h"
#include "plugin/settings/fields/digitizer/trigger_record.h"

namespace nZVHSDR4QLR100 {

// Random-interleaved sampling: many records, each shifted by a part of a sample period, make up one.
struct tRisSettings {
    enum class tRisMethod : u32 {
        keepAveraging = 2, // a complete bin takes further records
        incomplete = 3,    // a timeout ends the wait with a warning
        fixedTimeStep = 5, // only records within 200 ps of the end of a bin count
    };

    u32 binCount = 0;     // time bins in a sample period
    u32 recordLength = 0; // of the interleaved record
    u32 startAddend = 0;  // added to the fetch offset
    u32 hitsPerBin = 0;   // records that complete a bin
    tDataType accumulatorType;
    u32 fullScaleCode = 0;
    u32 threadMode = 0;        // a change restarts the thread
    tGroupedFetchRecord fetch; // of the single records
    tRisMethod method{};
    u32 reserved220 = 0;

    void clearReserved() {
        reserved220 = 0;
        accumulatorType.clearReserved();
        fetch.clearReserved();
    }
};
static_assert(sizeof(tRisSettings) == 224);
static_assert(offsetof(tRisSettings, recordLength) == 4);
static_assert(offsetof(tRisSettings, startAddend) == 8);
static_assert(offsetof(tRisSettings, hitsPerBin) == 12);
static_assert(offsetof(tRisSettings, accumulatorType) == 16);
static_assert(offsetof(tRisSettings, fullScaleCode) == 32);
static_assert(offsetof(tRisSettings, threadMode) == 36);
static_assert(offsetof(tRisSettings, fetch) == 40);
static_assert(offsetof(tRisSettings, method) == 216);

struct tUserModeSettings {
    enum class tAcqType : u32 { normal = 0, randomInterleaved = 2000 };
    enum class tSoftwareTriggerKind : u64 { edge = 1, mask = 2 };

    u32 preTriggerSamples = 0;
    u32 reserved4 = 0;
    double sampleRate = 1e8, timebaseFrequency = 1e8, boardClockFrequency = 1e8; // Hz
    u32 simulated = 0;
    u32 reserved36 = 0;
    double boardClockPeriod = 1; // s
    u32 ospMode = 0;
    u32 simulatedTriggerType = 5;
    double attributeCopy6627 = 0.04; // the noise of the simulation, as a fraction of full scale
    tAcqType acquisitionType = tAcqType::normal;
    u32 word68 = 1;
    u32 softwareTrigger = 0; // 1 when the plug-in searches the samples for the trigger
    u32 fetchChannelCount = 0;
    tGroupedTriggerRecord trigger;
    tSoftwareTriggerKind softwareTriggerKind{};
    tDataType softwareTriggerDataType;
    u64 word176 = 0;
    std::array<u8, 64> reserved184{};
    u32 autoTriggerMode = 1; // 1 off, 2 on
    u32 reserved252 = 0;
    u64 autoTriggerTimeoutMicroseconds = 0;

    void clearReserved() {
        reserved4 = reserved36 = reserved252 = 0;
        reserved184 = {};
        trigger.clearReserved();
        softwareTriggerDataType.clearReserved();
    }
};
using tGroupedTimingRecord = tUserModeSettings;
static_assert(sizeof(tGroupedTimingRecord) == 264);
static_assert(offsetof(tGroupedTimingRecord, preTriggerSamples) == 0);
static_assert(offsetof(tGroupedTimingRecord, sampleRate) == 8);
static_assert(offsetof(tGroupedTimingRecord, timebaseFrequency) == 16);
static_assert(offsetof(tGroupedTimingRecord, boardClockFrequency) == 24);
static_assert(offsetof(tGroupedTimingRecord, simulated) == 32);
static_assert(offsetof(tGroupedTimingRecord, boardClockPeriod) == 40);
static_assert(offsetof(tGroupedTimingRecord, ospMode) == 48);
static_assert(offsetof(tGroupedTimingRecord, simulatedTriggerType) == 52);
static_assert(offsetof(tGroupedTimingRecord, attributeCopy6627) == 56);
static_assert(offsetof(tGroupedTimingRecord, acquisitionType) == 64);
static_assert(offsetof(tGroupedTimingRecord, softwareTrigger) == 72);
static_assert(offsetof(tGroupedTimingRecord, fetchChannelCount) == 76);
static_assert(offsetof(tGroupedTimingRecord, trigger) == 80);
static_assert(offsetof(tGroupedTimingRecord, softwareTriggerKind) == 152);
static_assert(offsetof(tGroupedTimingRecord, softwareTriggerDataType) == 160);
static_assert(offsetof(tGroupedTimingRecord, autoTriggerMode) == 248);
static_assert(offsetof(tGroupedTimingRecord, autoTriggerTimeoutMicroseconds) == 256);

struct tGroupedUChannelRecord {
    double inputImpedance = 0, bandwidth = 0; // ohms, Hz
    u64 word16 = 0;
    double inputRange = 0, inputOffset = 0, actualInputRange = 0; // V
    double scaleGain = 0, scaleOffset = 0;                        // applied to converted samples
    double readScaleGain = 0, readScaleOffset = 0;                // reported with a waveform
    u32 channelEnabled = 0;
    u32 reserved84 = 0;

    void clearReserved() { reserved84 = 0; }
};
static_assert(sizeof(tGroupedUChannelRecord) == 88);
static_assert(offsetof(tGroupedUChannelRecord, inputImpedance) == 0);
static_assert(offsetof(tGroupedUChannelRecord, bandwidth) == 8);
static_assert(offsetof(tGroupedUChannelRecord, inputRange) == 24);
static_assert(offsetof(tGroupedUChannelRecord, inputOffset) == 32);
static_assert(offsetof(tGroupedUChannelRecord, actualInputRange) == 40);
static_assert(offsetof(tGroupedUChannelRecord, scaleGain) == 48);
static_assert(offsetof(tGroupedUChannelRecord, scaleOffset) == 56);
static_assert(offsetof(tGroupedUChannelRecord, readScaleGain) == 64);
static_assert(offsetof(tGroupedUChannelRecord, readScaleOffset) == 72);
static_assert(offsetof(tGroupedUChannelRecord, channelEnabled) == 80);

struct tGroupedUFields {
    static constexpr tFormRules kFormRules{.baseFirst = true};

    tRisSettings ris;
    tGroupedTimingRecord timing;
    tGroupedFetchRecord fetch;
    tGroupedAcquisitionRecord acquisition;        // a copy of that in the K settings
    std::vector<tGroupedUChannelRecord> channels; // they stay in place as long as their count does
    u32 configurationPrimitiveId = kNoPrimitive, ospPrimitiveId = kNoPrimitive;
    nZVORB100::tGUID deviceGUID;
    // The levels of the software trigger: the level of an edge or the upper limits of a mask, and the mask's lower
    // limits. They are copied, but are not part of the external form.
    std::vector<u32> triggerLevels, triggerLowerLimits;

    template <class List> void external(List& list) {
        list(deviceGUID, asBlock(ris), asBlock(timing), asBlock(fetch), asBlock(acquisition), asBlocks(channels));
        list(configurationPrimitiveId, ospPrimitiveId);
    }
};

}
