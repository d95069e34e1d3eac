#pragma once
// The clocks of a digitizer: reference, sample clock, the clock of its power supply, and the phase of its oscillator.

#include "framework/types.h"

#include <cstddef>

namespace nZVHSDR4QLR100 {

struct tClockingSettings {
    enum class tClockScheme : u32 { lockedToReference = 0, onboardClock = 1, externalTimebase = 2 };

    tClockScheme clockScheme = tClockScheme::onboardClock;
    u32 referenceClockSourceCode = 1, referenceClockExportCode = 4;
    u32 sampleClockSourceCode = 0, sampleClockExportCode = 4;
    u32 sampleClockTimebaseDivisor = 1, sampleClockSelect = 2;
    u32 word28 = 0;
    u64 externalTimebaseRateMicrohertz = 0;
    u32 boardClockKilohertz = 0;
    u32 powerClockDivisorMinusOne = 1, powerClockHighCount = 1, powerClockEnabled = 0;
    u16 word56 = 0, reserved58 = 0;
    u32 reserved60 = 0;
    u64 referenceClockFrequency = 10'000'000, referenceTableValue = 200'000, referenceAuxValue = 100'000'000; // Hz
    u64 word88 = 0;
    u32 word96 = 0, reserved100 = 0;
    u16 vcxoPhaseDacCode = 0; // 65535 when it is not in use
    u16 reserved106 = 0;
    u32 vcxoPhaseDacZero = 0, vcxoPhaseDacStep = 0, vcxoPhaseDacEnabled = 0;
    i64 phaseDelayAttoseconds = 0;
    u32 phaseDelayRequested = 0;
    u32 reserved132 = 0;
    u64 word136 = 0;
    u32 word144 = 1, word148 = 1;
    u64 word152 = 1;

    void clearReserved() { reserved60 = reserved100 = reserved132 = reserved58 = reserved106 = 0; }
};
static_assert(sizeof(tClockingSettings) == 160);
static_assert(offsetof(tClockingSettings, clockScheme) == 0);
static_assert(offsetof(tClockingSettings, referenceClockSourceCode) == 4);
static_assert(offsetof(tClockingSettings, referenceClockExportCode) == 8);
static_assert(offsetof(tClockingSettings, sampleClockSourceCode) == 12);
static_assert(offsetof(tClockingSettings, sampleClockExportCode) == 16);
static_assert(offsetof(tClockingSettings, sampleClockTimebaseDivisor) == 20);
static_assert(offsetof(tClockingSettings, sampleClockSelect) == 24);
static_assert(offsetof(tClockingSettings, externalTimebaseRateMicrohertz) == 32);
static_assert(offsetof(tClockingSettings, boardClockKilohertz) == 40);
static_assert(offsetof(tClockingSettings, powerClockDivisorMinusOne) == 44);
static_assert(offsetof(tClockingSettings, powerClockHighCount) == 48);
static_assert(offsetof(tClockingSettings, powerClockEnabled) == 52);
static_assert(offsetof(tClockingSettings, referenceClockFrequency) == 64);
static_assert(offsetof(tClockingSettings, referenceTableValue) == 72);
static_assert(offsetof(tClockingSettings, referenceAuxValue) == 80);
static_assert(offsetof(tClockingSettings, vcxoPhaseDacCode) == 104);
static_assert(offsetof(tClockingSettings, vcxoPhaseDacZero) == 108);
static_assert(offsetof(tClockingSettings, vcxoPhaseDacStep) == 112);
static_assert(offsetof(tClockingSettings, vcxoPhaseDacEnabled) == 116);
static_assert(offsetof(tClockingSettings, phaseDelayAttoseconds) == 120);
static_assert(offsetof(tClockingSettings, phaseDelayRequested) == 128);

}
