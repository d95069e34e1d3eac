#pragma once
// The parameters of a digitizer family's calibration. Ranges are in volts from peak to peak, times in seconds.

#include "framework/types.h"

#include <string>
#include <vector>

namespace nZVHSDC4QLR100 {

struct tCalConstants {
    using tList = std::vector<double>;

    // front end
    tList bandwidths = {};       // Hz
    tList impedances = {};       // ohms; the first one is the default
    tList calibratedRanges = {}; // the ranges that a range adjustment accepts
    double frontConnectorRange = 0;

    // offsets of the scope
    tList offsetRanges = {}, settlingTimes = {}; // the ranges that are measured, and the time for each
    u32 offsetSampleCount = 0;
    u32 maxOffsetDacCode = 0;
    double residualHighFactor = 0, residualLowFactor = 0; // of the range: the bounds of the offset that remains

    // range of the offset DAC
    double offsetDacA = 0, offsetDacB = 0; // highest and lowest one that is accepted
    u32 offsetDacC = 0, offsetDacD = 0;    // second and first code of the measurement

    // attenuator
    u32 varicapBits = 0;     // of one DAC
    u32 varicapReserved = 0; // lowest code that is tried
    double tauRange2V = 0, tauOtherRanges = 0;

    // trigger level
    u32 trigDacBits = 0;
    double trigTimeout = 0, trigReserved = 0; // range and offset during the search
    u32 trigMidA = 0, trigMidB = 0;           // highest and lowest mid code that is accepted
    double trigLimitA = 0, trigLimitB = 0;    // lowest and highest DAC range that is accepted
    u32 trigFlag = 0;                         // polarity of the DAC

    // trigger time and time-to-digital converter
    double timingB = 0;                       // bandwidth, Hz
    double tdcClock = 0;                      // sample rate, Hz
    double trigTimeHigh = 0, trigTimeLow = 0; // limits, V
    double tdcScale = 0;                      // Hz, added to the values of the reference clock
    double tdcB = 1e6;                        // input impedance, ohms
    double tdcC = 1;                          // 0 for limits that are symmetric

    // VCXO
    double vcxoCutoff = 0, vcxoNominal = 0; // Hz
    u32 vcxoCoupling = 0;
    u32 vcxoDacBits = 0;
    u32 vcxoFlag = 0; // polarity of the DAC
    u32 valueA = 0;   // code of the phase DAC

    // calibration source
    u32 vcxoA = 0;                             // samples of a measurement
    double adjustRangeA = 0, adjustRangeB = 0; // high and low level, V

    u32 currentExtCalMapRevision = 0, oldestExtCalMapRevision = 0;

    // No step reads these.
    std::u16string refClockTerminal = {}, syncClockTerminal = {};
    double refClockFrequency = 0;
    tList listA = {}, listB = {}, listC = {}, sourceLevels = {}, trigRanges = {}, trigRangesB = {}, trigLevels = {};
    double timingA = 0, timingC = 0, timingD = 0, timingE = 0, timingF = 0, timingG = 0;
    double ratioLimit = 0, factorA = 0, factorB = 0, valueB = 0, valueC = 0, valueE = 0;
    u32 referenceCount = 0, countA = 0, countB = 0, valueD = 0, flagA = 0, flagB = 0, codeLimitA = 0, codeLimitB = 0;
};

// The constants of the lab board's scope. The selector is the digitizer's kDeviceVariant.
tCalConstants getLanvexCalConstants(u32 clockSelector);

}
