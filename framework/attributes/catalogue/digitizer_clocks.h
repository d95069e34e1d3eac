// The attributes of a digitizer's clocks, beyond those that every task has.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ATTRIBUTE(kOnboardTimebaseRate,                5223,  double, "rate of the onboard timebase, in Hz");
// In seconds, so 1 nanosecond is 1e-9; kConnectorDelay and kAdditionalPhaseDelay use the same
// unit.
ATTRIBUTE(kPhaseDelay,                         6543,  double, "delay of the sample clock, in seconds");
// Bounds the division of the timebase: at 100 MHz with a largest divisor of 1000, the slowest
// sample clock is 100 kHz.
ATTRIBUTE(kMaximumTimebaseDivisor,             6492,  u32,    "largest divisor of the sample clock timebase");
ATTRIBUTE(kMinimumTimebaseRate,                6542,  double, "lowest rate of an external timebase, in Hz");
ATTRIBUTE(kVcxoDacCode,                        6512,  u32,    "code of the DAC that tunes the VCXO");
ATTRIBUTE(kVcxoPhaseDacCode,                   6538,  u32,    "code of the VCXO's phase DAC");
// Decides whether kVcxoPhaseDacCode depends on kPhaseDelay; when it does not, a new delay leaves
// the code as it is.
ATTRIBUTE(kPhaseDacFollowsDelay,               6653,  u32,    "whether the code of the phase DAC follows the phase delay");
// The ratio is kept as two integers because a double cannot hold fractions such as 4/3 exactly. A
// sample rate of 250 MHz with a reference of 10 MHz is 25 over 1.
ATTRIBUTE(kSampleToReferenceNumerator,         8790,  u64,    "sample rate over reference clock rate: numerator");
ATTRIBUTE(kSampleToReferenceDenominator,       8791,  u64,    "sample rate over reference clock rate: denominator");
ATTRIBUTE(kActualReferenceClockRate,           10882, double, "rate of the reference clock in use, in Hz");
ATTRIBUTE(kReferenceTableValue,                6513,  double, "the device's table value for the reference clock rate");
ATTRIBUTE(kReferenceAuxValue,                  6514,  double, "auxiliary value of the reference clock");
ATTRIBUTE(kExportedReferenceClockDestinations, 5941,  tTexts, "terminals that get a digitizer's reference clock");
ATTRIBUTE(kOscillatorDestinations,             8798,  tTexts, "terminals that get the internal 10 MHz oscillator");
ATTRIBUTE(kConnectorDelay,                     8794,  double, "delay from the I/O connector to the timing engine, in seconds");
ATTRIBUTE(kVcxoPhaseStep,                      8982,  double, "phase step of the VCXO, in seconds");
// With a board clock of 100 MHz the period is 10 ns, so 100 steps would make each one 100 ps.
ATTRIBUTE(kClockMultiplier,                    10706, u32,    "phase steps in one period of the board clock");
ATTRIBUTE(kActualSampleRate,                   10734, double, "rate of the sample clock in use, in Hz");
ATTRIBUTE(kBoardClockRate,                     10735, double, "rate of the board clock, in Hz");
// The denominator has the lower number here, 10736 before 10737, whereas in the ratio to the
// reference clock the numerator does, 8790 before 8791. Both parts are u64, so exchanging them
// compiles and inverts the ratio.
ATTRIBUTE(kSampleToBoardClockDenominator,      10736, u64,    "sample rate over board clock rate: denominator");
ATTRIBUTE(kSampleToBoardClockNumerator,        10737, u64,    "sample rate over board clock rate: numerator");
ATTRIBUTE(kClk10Source,                        8627,  tText,  "source terminal of CLK10");
ATTRIBUTE(kSyncEdgeB,                          8633,  u32,    "second edge to synchronize with the board clock");
// The common edge for the comparison of kSyncEdgeA, which is declared in digitizer.h, and
// kSyncEdgeB.
ATTRIBUTE(kSyncEdgeReference,                  8797,  u32,    "edge with which the synchronized edges are compared");
// Divided from kDividerBaseFrequency, which also serves the test tone.
ATTRIBUTE(kPowerClockFrequency,                6535,  double, "power clock: frequency, in Hz");
ATTRIBUTE(kPowerClockDutyCycle,                6536,  double, "power clock: duty cycle, in percent");
ATTRIBUTE(kClock10PulseTerminal,               8550,  tText,  "terminal that carries the 10 MHz pulse");
// Kept apart from kPhaseDelay, so reading that one alone does not give the whole delay of the
// sample clock.
ATTRIBUTE(kAdditionalPhaseDelay,               8621,  double, "further delay of the sample clock, in seconds");
// clang-format on

}
