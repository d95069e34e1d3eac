#include "plugin/digitizer/calibration/cal_constants.h"

#include "framework/attributes/catalogue/analog_input.h"

namespace nZVHSDC4QLR100 {

tCalConstants getLanvexCalConstants(u32 clockSelector) {
    constexpr u32 kVariantWithBackplaneClock = 2;
    // clang-format off
    return {
        .bandwidths          = {2e7, 5e7},
        .impedances          = {1e6},
        .calibratedRanges    = {0.04, 0.1, 0.2, 0.4, 1.0, 2.0, 4.0, 10.0, 20.0, 40.0},
        .frontConnectorRange = 10.0,

        .offsetRanges        = {0.04, 0.1, 2.0, 40.0},
        .settlingTimes       = {3.0,  0.8, 0.8, 0.8, 0.8, 0.8, 0.8, 0.8, 0.8, 0.8},
        .offsetSampleCount   = 4000,
        .maxOffsetDacCode    = 4095,
        .residualHighFactor  = 1.0, .residualLowFactor = -1.0,

        .offsetDacA = 1023.0, .offsetDacB = 682.0, .offsetDacC = 2355, .offsetDacD = 1741,

        .varicapBits = 5, .varicapReserved = 0, .tauRange2V = 4.7e-6, .tauOtherRanges = 7.05e-6,

        .trigDacBits = 8, .trigTimeout = 10.0, .trigReserved = 0.0, .trigMidA = 160, .trigMidB = 96,
        .trigLimitA = 170.0, .trigLimitB = 256.0, .trigFlag = 1,

        .timingB = 5e7, .tdcClock = 2e9, .trigTimeHigh = 5.0, .trigTimeLow = -5.0, .tdcScale = 12920.0, .tdcC = 0.0,

        .vcxoCutoff = 2e7, .vcxoNominal = 1e7, .vcxoCoupling = static_cast<u32>(tCoupling::dc), .vcxoDacBits = 8,
        .vcxoFlag = 1, .valueA = 169,

        .vcxoA = 400'000, .adjustRangeA = 3.75, .adjustRangeB = 0.0,

        .refClockTerminal    = clockSelector == kVariantWithBackplaneClock ? u"PXI_Clk10" : u"QXMClk/Internal10MHzOsc",
        .syncClockTerminal   = u"PXI_Clk10",
        .refClockFrequency   = 1e7,
        .sourceLevels        = {-0.1, -0.25, -0.5, -1.0, -0.25, -0.5, -1.0, -0.25, -0.5, -1.0},
        .trigRanges = {0.4, 4.0, 40.0}, .trigRangesB = {4.0, 40.0}, .trigLevels = {-1.0, -1.0},
        .timingA = 3.75, .timingC = 2.5e8, .timingD = 40.0, .timingE = 0.0, .timingF = 3.75, .timingG = 2e7,
        .ratioLimit = 1.2, .factorA = 1.2, .factorB = 0.8, .valueB = 10.0, .valueC = 2.0, .valueE = 10.0,
        .referenceCount = 2, .countA = 256, .countB = 128, .valueD = 2, .flagA = 1, .flagB = 1,
        .codeLimitA = 4095, .codeLimitB = 255,
    };
    // clang-format on
}

}
