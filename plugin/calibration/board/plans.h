#pragma once
// How each class of board is calibrated. The linearity of the converter is measured first, then the widest input range
// against the board's reference. From there the steps of a plan go down the ranges: a tap of the PWM is measured in a
// range that is known, and then is the reference for narrower ones. The outputs come last, measured by the inputs.

#include "plugin/boards/channels.h"
#include "plugin/boards/input_ranges.h"

#include <span>

namespace nZVQLR100 {

// The PWM goes from a duty, in percent, to 100 less that duty; each level is averaged over as many samples.
struct tPWMStep {
    double hertz, highDuty;
    u32 samples, zeroSamples = 5000;
};

struct tPlanStep {
    enum tKind {
        slope,   // measures the tap's volts per full duty cycle in the range
        rescale, // rescales the unfiltered path's polynomial to the codes of the filtered path
        range,   // finds the range's gain and offset from the last slope
    } kind;
    u32 tap;
    tSIRange inputRange;
    tPWMStep pwm{8500, 90, 4706};
};

struct tCalibrationPlan {
    u32 sampleDivisor;
    tSIRange widestRange;
    std::span<const tPlanStep> steps;
    i32 firstCode = -30000, lastCode = 30000; // voltage outputs are driven between these
    bool hasFilter = false;                   // it is on while measuring, and its path has a polynomial of its own
    bool isLoopbackLinear = false;            // the outputs are measured without the square and cubic terms
};

extern const tCalibrationPlan kBasicPlan, kGoodPlan, kBetterPlan, kBestPlan;

}
