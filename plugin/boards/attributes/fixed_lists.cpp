/*
 * Holds the step tables of the frequency output and the lab instruments, and runs them on the
 * attributes of an expert. Each function hands one or more tables to setDefaults, in order, with
 * the same provider and status. Parts that variants have in common sit in a table of their own, so
 * the two supplies and the two kinds of frequency timing differ only in the tables they combine.
 * The functions do not look at the status between tables; they just pass it along.
 */
#include "plugin/boards/attributes/fixed_lists.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/counter_output.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"
#include "plugin/boards/attributes/set_defaults.h"

namespace nZVQLX100 {
namespace {

using nZVMEL200::iAttributeProvider;

// clang-format off
constexpr tStep kFrequencyChannel[]{
    {kChannelType,       tChannelType::counterOutput, oneOf(tChannelType::counterOutput)},
    {kOption6438,        u""},
    {kCounterOutputType, 10119,                       oneOf(10119)},
};
// In the order of tFrequencyTerminal.
constexpr tStep kFrequencyTerminals[]{
    {kPulseTerminal, u"TXF14"},
    {kPulseTerminal, u"TXF6"},
    {kPulseTerminal, u"TXF8"},
    {kPulseTerminal, u"TXF5"},
    {kPulseTerminal, u""},
};
// Only the frequency can vary, from 0 to 10 MHz, and it starts at the top. The other rows have
// their default as the single permitted value.
constexpr tStep kFrequencySignal[]{
    {kOption4464,          tLevel::low,            oneOf(tLevel::low)},
    {kPulseFrequencyUnits, tFrequencyUnits::hertz, oneOf(tFrequencyUnits::hertz)},
    {kPulseFrequency,      1e7,                    between(0.0, 1e7)},
    {kOption4470,          0.5,                    oneOf(0.5)},
    {kOption665,           0.0,                    oneOf(0.0)},
};

// Leaves no choice but continuous output with one timing type. The number of samples has a default
// but no limits of its own.
constexpr tStep kFrequencyTiming[]{
    {kTimingType,        tSampleTimingType{10451},     oneOf(tSampleTimingType{10451})},
    {kAcquisitionType,   tAcquisitionType::continuous, oneOf(tAcquisitionType::continuous)},
    {kSamplesPerChannel, 1000ul},
};
// Kept apart from kFrequencyTiming because some boards have no reference clock. The rate may be 10
// or 20 MHz, and the source starts as the word None rather than as empty text.
constexpr tStep kFrequencyReferenceClock[]{
    {kReferenceClockDestinations, kEmptyText},
    {kReferenceClockRate,         1e7, oneOf(1e7, 2e7)},
    {kReferenceClockSource,       u"None"},
};

// One table covers every kind of measurement, so the range and the expected minimum and maximum
// accept any number instead of a fixed list; the ±10 defaults go with the default of voltage. A
// 24-bit reading is stored right-justified in 32 bits, which leaves 8 bits spare. Excitation is a
// current here, where kInputChannelSteps starts with a voltage. The sensor class is given as text,
// so the compiler will not notice if the class is renamed.
constexpr tStep kMultimeterChannel[]{
    {kMeasurementType,        tUsageTypeAI::voltage,
        oneOf(tUsageTypeAI::current, tUsageTypeAI::acCurrent, tUsageTypeAI::resistance, tUsageTypeAI::resistance10301,
              tUsageTypeAI::resistance10302, tUsageTypeAI::thermocoupleVoltage, tUsageTypeAI::voltage, tUsageTypeAI::acVoltage)},
    {kTerminalConfiguration,  tTerminalConfiguration::differential,        oneOf(tTerminalConfiguration::differential)},
    {kCoupling,               tCoupling::dc},
    {kOption6438,             u""},
    {kChannelType,            tChannelType::analogInput,                   oneOf(tChannelType::analogInput)},
    {kMinimum,                -10.0,                                       kAnyNumber},
    {kMaximum,                10.0,                                        kAnyNumber},
    {kRangeLow,               -10.0,                                       kAnyNumber},
    {kRangeHigh,              10.0,                                        kAnyNumber},
    {kResolutionUnits,        tResolutionType::bits,                       oneOf(tResolutionType::bits)},
    {kResolution,             24.0,                                        oneOf(24.0)},
    {kRawSampleSize,          32u,                                         oneOf(32u)},
    {kRawSampleJustification, tDataJustification::right,                   oneOf(tDataJustification::right)},
    {kAITransferMechanism,    tDataTransferActiveTransferMode::immediate,  oneOf(tDataTransferActiveTransferMode::immediate)},
    {kAIMemoryMapped,         0u,                                          oneOf(0u)},
    {kIsInScan,               1u},
    {kTrackHoldSettlingTime,  0.0,                                         kAnyNumber},
    {kOption9048,             0u},
    {kInputSource,            u"",                                         oneOf(u"")},
    {kSensorRangesClass,      u"nZVQLX100::nDMMSensor::tSensorChannelARI", oneOf(u"nZVQLX100::nDMMSensor::tSensorChannelARI")},
    {kExcitationSource,       tExcitationSource::none,
        oneOf(tExcitationSource::none, tExcitationSource::internal)},
    {kExcitationValue,        0.0,                                         kAnyNumber},
    {kExcitationQuantity,     tExcitationVoltageOrCurrent::current,        oneOf(tExcitationVoltageOrCurrent::current)},
};

// Amplitude and offset lie on a grid of 10.0 / 1024, about 0.00977 volts, which is the full span
// of -5 to 5 divided by 10 bits. An offset of 2.5 is 768 steps above -5, and the largest amplitude
// is 512 steps. The limits of the codes, 0 to 1023, come from the same 10 bits, so resolution,
// grid and codes have to change together. The duty cycle is a fraction: 0.5 is half of the period.
constexpr tStep kGeneratorChannel[]{
    {kOutputTerminalConfiguration, tTerminalConfiguration::groundReferenced, oneOf(tTerminalConfiguration::groundReferenced)},
    {kChannelType,                 tChannelType::analogOutput,               oneOf(tChannelType::analogOutput)},
    {kOutputType,                  tUsageTypeAO::functionGenerator,          oneOf(tUsageTypeAO::functionGenerator)},
    {kOutputVoltageUnits,          tVoltageUnits::volts,                     oneOf(tVoltageUnits::volts)},
    {kOption6438,                  u""},
    {kOutputMaximum,               5.0,                                      between(-5.0, 5.0)},
    {kOutputResolutionUnits,       tResolutionType::bits,                    oneOf(tResolutionType::bits)},
    {kOutputResolution,            10.0,                                     oneOf(10.0)},
    {kOutputMinimum,               -5.0,                                     between(-5.0, 5.0)},
    {kGeneratorAmplitude,          5.0,                                      grid(0.0, 5.0, 10.0 / 1024)},
    {kGeneratorOffset,             0.0,                                      grid(-5.0, 5.0, 10.0 / 1024)},
    {kGeneratorDutyCycle,          0.5,                                      between(0.0, 1.0)},
    {kGeneratorAmplitudeCode,      0u,                                       between(0u, 1023u)},
    {kGeneratorOffsetCode,         0u,                                       between(0u, 1023u)},
    {kGeneratorDutyCycleCode,      0u,                                       between(0u, 1023u)},
    {kGeneratorFrequency,          1000.0,                                   kAnyNumber},
    {kGeneratorFunction,           tFunctionType::sine,
        oneOf(tFunctionType::sine, tFunctionType::triangle, tFunctionType::square)},
    {kGeneratorModulation,         tModulationType::none,
        oneOf(tModulationType::none, tModulationType{14756}, tModulationType{14757})},
};

// What both supplies share. The minimum and maximum accept any number because the sign depends on
// the supply; the actual range comes from kPositiveSupply or kNegativeSupply.
constexpr tStep kSupplyChannel[]{
    {kOutputTerminalConfiguration, tTerminalConfiguration::groundReferenced, oneOf(tTerminalConfiguration::groundReferenced)},
    {kOption6438,                  u""},
    {kChannelType,                 tChannelType::analogOutput,               oneOf(tChannelType::analogOutput)},
    {kOutputMinimum,               0.0,                                      kAnyNumber},
    {kOutputMaximum,               0.0,                                      kAnyNumber},
    {kOutputType,                  tUsageTypeAO::voltage,                    oneOf(tUsageTypeAO::voltage)},
    {kOutputVoltageUnits,          tVoltageUnits::volts,                     oneOf(tVoltageUnits::volts)},
};
constexpr tStep kPositiveSupply[]{
    {kOutputRangeLow,  0.0,  oneOf(0.0)},
    {kOutputRangeHigh, 12.0, oneOf(12.0)},
};
// The low end is the one far from zero, so that low stays below high for a negative supply too.
constexpr tStep kNegativeSupply[]{
    {kOutputRangeLow,  -12.0, oneOf(-12.0)},
    {kOutputRangeHigh, 0.0,   oneOf(0.0)},
};
// Over a range of 12 volts, 10 bits make 1024 steps of about 0.0117 volts.
constexpr tStep kSupplyResolution[]{
    {kOutputResolutionUnits, tResolutionType::bits, oneOf(tResolutionType::bits)},
    {kOutputResolution,      10.0,                  oneOf(10.0)},
};

// Acquisition is always finite. The reference trigger can be analog, whereas the start trigger
// takes only a digital edge, immediate or none. Automatic triggering starts off, and its result
// has an attribute of its own.
constexpr tStep kScopeTiming[]{
    {kTimingType,           tSampleTimingType::onDemand, oneOf(tSampleTimingType::sampleClock)},
    {kSampleClockEdge,      tEdge::rising,               oneOf(tEdge::rising)},
    {kSampleClockSource,    u"",                         oneOf(u"", u"OnboardClock")},
    {kReferenceTriggerType, tTriggerType::none,
        oneOf(tTriggerType::analogEdge, tTriggerType::analogWindow, tTriggerType::digitalEdge, tTriggerType::immediate,
              tTriggerType::none)},
    {kStartTriggerType,     tTriggerType::none,          oneOf(tTriggerType::digitalEdge, tTriggerType::immediate, tTriggerType::none)},
    {kAcquisitionType,      tAcquisitionType::finite,    oneOf(tAcquisitionType::finite)},
    {kAutoTriggerEnable,    0u,                          oneOf(1u, 0u)},
    {kWasAutoTriggered,     0u,                          oneOf(1u, 0u)},
    {kMaximumSampleRate,    0.0,                         kAnyNumber},
};
// The filter starts on, unlike that of the usual analog inputs, and 20 MHz is its only cutoff. An
// attenuation of 1.0 means that the probe passes the signal unchanged; a probe that divides by ten
// has 10.0, and values below 1 are outside the limits.
constexpr tStep kScopeChannel[]{
    {kOption6438,       u""},
    {kChannelType,      tChannelType::analogInput, oneOf(tChannelType::analogInput)},
    {kMeasurementType,  tUsageTypeAI::voltage,     oneOf(tUsageTypeAI::voltage)},
    {kFilterEnable,     1u,                        oneOf(1u, 0u)},
    {kFilterCutoff,     2e7,                       oneOf(2e7)},
    {kProbeAttenuation, 1.0,                       atLeast(1.0)},
};
// The buffer has one permitted size, 16384 samples, so it does not follow the length of an
// acquisition.
constexpr tStep kScopeDevice[]{
    {kInputBufferSize, 16384ul, oneOf(16384ul)},
};
// clang-format on

}

// Sets the three groups of channel attributes; the terminal is the only part that the caller
// chooses.
void initFreqOutChannelAttributes(tFrequencyTerminal terminal, iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kFrequencyChannel, attributes, status);
    // Makes a list of a single step from the row that the terminal selects: txf8 has the value 2
    // and picks the third row, TXF8. Passing the whole table would set the same attribute once for
    // each row. A new enumerator needs a row at the same position, since nothing checks the index.
    setDefaults({&kFrequencyTerminals[static_cast<std::size_t>(terminal)], 1}, attributes, status);
    setDefaults(kFrequencySignal, attributes, status);
}

void initFreqOutTimingAttributes(iAttributeProvider& attributes, tStatus2& status) {
    // Boards with a reference clock get everything that boards without one get, and then the three
    // clock attributes on top.
    initializeFrequencyOutputTimingAttributes(attributes, status);
    setDefaults(kFrequencyReferenceClock, attributes, status);
}

void initializeFrequencyOutputTimingAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kFrequencyTiming, attributes, status);
}

void initializeDMMChannelAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kMultimeterChannel, attributes, status);
}

void initializeFunctionGeneratorChannelAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kGeneratorChannel, attributes, status);
}

// Differs from the negative supply only in the middle table, which sets the range.
void initializePositiveSupplyChannelAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kSupplyChannel, attributes, status);
    setDefaults(kPositiveSupply, attributes, status);
    setDefaults(kSupplyResolution, attributes, status);
}

void initializeNegativeSupplyChannelAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kSupplyChannel, attributes, status);
    setDefaults(kNegativeSupply, attributes, status);
    setDefaults(kSupplyResolution, attributes, status);
}

void initializeScopeTimingAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kScopeTiming, attributes, status);
}

void initializeScopeChannelAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kScopeChannel, attributes, status);
}

void initializeScopeDeviceAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kScopeDevice, attributes, status);
}

}
