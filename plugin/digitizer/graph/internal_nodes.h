#pragma once
// The values that one builder of a digitizer computes and others read.

#include "plugin/digitizer/graph/inode.h"
#include "plugin/settings/fields/digitizer/clocking.h"
#include "plugin/settings/fields/digitizer/data_type.h"
#include "plugin/settings/fields/digitizer/u_settings.h"

namespace nZVHSDE4QLR100 {

struct tChannelNodes {
    tDepInode<double> effectiveImpedance, effectiveBandwidth;
    // Range and offset in volts: as chosen, and as corrected by the calibration constants.
    tDepInode<double> selectedRange, calibratedRange, requestedOffset, calibratedOffset;
    // What a reader adds to the samples of a channel that is processed onboard, in volts. Onboard processing writes it.
    tDepInode<double> processedOffset;
};

struct tDeviceNodes {
    // clocks; the sample rate is sampleRateTimebase * sampleRateFactor / sampleRateDivisor
    tDepInode<nZVHSDR4QLR100::tClockingSettings::tClockScheme> clockScheme;
    tDepInode<u32> referenceClockKind, sampleClockDivisor, sampleRateDivisor, sampleRateFactor;
    tDepInode<double> actualSampleRate, sampleRateTimebase, boardClockRate, timebaseClockRate, clockPeriod;

    // records
    tDepInode<nZVHSDR4QLR100::tUserModeSettings::tAcqType> userModeAcquisitionType;
    tDepInode<u32> preTriggerCount, postTriggerCount, userPreTriggerCount, acquiredRecordCount;
    tDepInode<u32> sampleSizeNode; // in bytes
    tDepInode<u32> interleavedChannels;

    // fetch
    tDepInode<u32> fetchComponentCount, fetchSampleCount, effectiveResolutionBits;
    tDepInode<nZVHSDR4QLR100::tDataType> rawSampleDataType, readSampleDataType;

    // reference trigger
    tDepInode<u32> analogTriggerSourceIndex, analogTriggerSourceCode, triggerSlopeCode, triggerSourceScaleSelect;
    tDepInode<double> triggerSourceRange, triggerSourceCalibratedRange, triggerSourceOffset,
        triggerSourceCalibratedOffset, triggerSourceAttenuation;

    tDepInode<u32> calSourceSelection;

    // Onboard processing writes these; a device without it keeps their presets.
    tDepInode<u32> onboardProcessingMode, ospInUse, dataComponents, ospTimingEngineRequest;
    tDepInode<u32> ospTriggerActive, ospTriggerEnable, ospTriggerMode, ospTriggerOverride, ospMagnitudeMode;
    tDepInode<double> ospTimebaseRate, processingDelay;

    // No builder writes these.
    tDepInode<u32> memoryGroupNode, syncEdgeEnableNode, slopeLinkNode, tdcCorrectionActive;
    tDepInode<double> timebaseLinkNode;
};

}
