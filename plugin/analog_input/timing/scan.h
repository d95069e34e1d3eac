#pragma once
// What the channels of an analog-input task ask of its timing, and the timing that results.

#include "framework/attributes/catalogue/common_values.h"
#include "plugin/support/f64k.h"

namespace nZVQLX100 {

struct tTriggerSource;

// What accessories in front of the inputs need, in seconds.
struct tAccessoryTiming {
    enum tKind { none, scanning, trackAndHold };

    tKind kind = none;
    double convertPeriod = 0.0; // the shortest one from channel to channel; 0 for any
    double extraTime = 0.0;     // once a scan
    double firstDelay = 0.0;    // before the first conversion; 0 for any
};

struct tScan {
    u32 channels = 1;
    u32 groupingPeriod = 1; // channels that share one entry of the scan list
    bool isFiltered = false;
    tAccessoryTiming accessory = {};
    const tTriggerSource* triggerChannel = nullptr; // the channel that analog triggers watch; null for none
};

// A pulse that goes with the conversions.
constexpr u32 kNoPulse = 0xFFFFFFFF;
constexpr i32 kOtherPulse = 1, kConvertPulse = 2;

struct tScanTiming {
    tSampleTimingType type = tSampleTimingType::onDemand;
    f64k sampleRate; // not known for an external clock whose rate is not declared
    double highestSampleRate = 0.0;
    f64k convertRate, convertDelay; // the delay is in seconds, from the sample clock to the first conversion

    bool isContinuous = true;
    bool isSinglePoint = false; // each scan is read by itself, on the hardware's clock
    u64 samples = 0;            // per channel
    u64 pretriggerSamples = 0;
    bool hasReferenceTrigger = false;

    u32 pulseSelector = kNoPulse;
    i32 pulseCode = 0;     // 0 without a pulse
    u64 transferBlock = 0; // samples; 0 for any

    bool isHardwareTimed() const { return type != tSampleTimingType::onDemand; }
};

}
