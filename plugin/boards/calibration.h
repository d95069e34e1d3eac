#pragma once
// How a board is calibrated, and within which limits its constants are accepted.

#include "framework/values/si_range.h"

#include <span>
#include <string_view>

namespace nBoards {

// The gains and offsets that are accepted, both ends excluded. The middle is what a perfect board would have.
struct tConstantLimits {
    double highest, middle, lowest;

    constexpr bool accept(double value) const { return lowest < value && value < highest; }
};

struct tInputLimits {
    tSIRange range;
    tConstantLimits offset, gain; // volts, volts a code
};

struct tOutputRangeLimits {
    i32 reference;                // of the DAC, in volts
    tConstantLimits offset, gain; // codes, codes a volt or an ampere

    // The range under which the constants are stored, also those of current outputs.
    constexpr tSIRange getRange() const { return {{-reference}, {reference}}; }
};

struct tCalibrationProcedure;

struct tCalibration {
    std::string_view boardCalibratorClass;
    std::span<const tInputLimits> inputLimits;
    std::span<const tOutputRangeLimits> outputLimits;
    u32 recordValue = 12;                                 // passed on to the framework as it is
    u32 cubicPolynomials = 1;                             // how many of the stored polynomials have to be of degree 3
    bool hasTemperature = true;                           // a sensor on the board, whose voltage counts negated
    double lowestReference = 5.0, highestReference = 8.5; // volts, of the source that a user calibrates against
    double currentSenseFactor = 0.0;                      // amperes a volt at the loopback of a current output
    bool supportsExternalCalibration = true, supportsSelfCalibration = true;
    const tCalibrationProcedure* procedure = nullptr; // of the instruments of a lab board
};

// These values are the same on every board.
constexpr u32 kInputBlobWords = 34, kOutputBlobWords = 52, kPolynomialDegree = 3;
constexpr u32 kSetContextKind = 0, kAcquireContextKind = 15854, kExternalAdjustmentItem = 14830;
inline constexpr std::string_view kInputRetrieverClass = "nZVQLX100::tDCalAICalibrationDataRetriever",
                                  kOutputRetrieverClass = "nZVQLX100::tDCalAOCalibrationDataRetriever",
                                  kPWMSupervisorClass = "nZVQLR100::tCalPWMSupervisor",
                                  kBlobUpdaterClass = "nZVQLR100::tDCalWQSLoader";

// Ranges are compared by value: 1 V is 1000 mV.
struct tCalRanges {
    // Null when the range is not calibrated; raises kNullPointer when the board has no calibration at all.
    static const tInputLimits* findRange(const tCalibration* calibration, const tSIRange& range, tStatus2& status);
};

}
