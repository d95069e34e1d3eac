#pragma once
// The analog channels and counters of all boards. A board takes the first few of a list.

#include "plugin/boards/channels.h"

#include <array>
#include <utility>

namespace nBoards {

using enum tMeasurements;

// Every second group of inputs holds the second terminals of the pairs that the group before it can form.
template <u32 count> constexpr auto makeInputs(u32 pairDistance) {
    const auto input = [=](u32 number) {
        return tInputChannel{{.kind = tChannelKind::analogInput,
                              .name = {u"ai", number},
                              .measurements = sensors,
                              .index = number,
                              .wirings = number / pairDistance % 2 == 0 ? tWirings::any : tWirings::singleEnded},
                             nTerminal::byWiring,
                             nTerminal::sense};
    };
    return [&]<u32... number>(std::integer_sequence<u32, number...>) { return std::array{input(number)...}; }
    (std::make_integer_sequence<u32, count>());
}

constexpr tInputChannel currentInput(u32 number) {
    return {{.kind = tChannelKind::analogInput,
             .name = {u"ai", number},
             .measurements = currents,
             .index = number,
             .wirings = tWirings::differential},
            nTerminal::byWiring,
            nTerminal::none,
            false,
            0,
            "nZVQLX100::nCurrentSensor::tSensorChannelARI"};
}

// A measurement between two terminals of the multiplexer.
constexpr tInputChannel between(const char16_t* name, u32 first, u32 second, tWirings wirings = tWirings::differential,
                                tMeasurements measurements = voltageOrTemperature) {
    return {{.kind = tChannelKind::analogInput,
             .name = name,
             .measurements = measurements,
             .index = first,
             .channelClass = tChannelClass::internal,
             .wirings = wirings},
            second};
}

constexpr tInputChannel toGround(const char16_t* name, u32 first) {
    return between(name, first, nTerminal::ground, tWirings::grounded);
}

constexpr tInputChannel boardTemperature() {
    tInputChannel channel = toGround(u"_boardTempSensor_vs_aignd", nTerminal::boardTemperature);
    channel.sensorKind = 3;
    channel.rangeInitializerClass = "nZVQLX100::nICTempSensor::tSensorChannelARI";
    return channel;
}

constexpr tInputChannel ghost() {
    tInputChannel channel = between(u"_ghost", nTerminal::ghost, nTerminal::ghost, tWirings::grounded);
    channel.channelClass = tChannelClass::other;
    return channel;
}

constexpr tChannel output(u32 number, tMeasurements measurements) {
    return {.kind = tChannelKind::analogOutput, .name = {u"ao", number}, .measurements = measurements, .index = number};
}

// clang-format off
inline constexpr auto kInputs = makeInputs<80>(8);
inline constexpr auto kEightInputChannels = makeInputs<8>(4);
inline constexpr tInputChannel kCurrentInputChannels[]{
    currentInput(0), currentInput(1), currentInput(2), currentInput(3),
    currentInput(4), currentInput(5), currentInput(6), currentInput(7)};

inline constexpr tInputChannel kCalibrationChannels[]{ // the last four: one for each output
    between(u"_ai0_vs_calSrcHi", 0, nTerminal::calibrationSource),
    between(u"_aignd_vs_aisense", nTerminal::ground, nTerminal::sense),
    toGround(u"_aignd_vs_aignd", nTerminal::ground),
    toGround(u"_calref_vs_aignd", nTerminal::reference),
    between(u"_ao0_vs_aognd", nTerminal::firstOutput, nTerminal::outputGround),
    between(u"_ao1_vs_aognd", nTerminal::firstOutput + 1, nTerminal::outputGround),
    between(u"_ao2_vs_aognd", nTerminal::firstOutput + 2, nTerminal::outputGround),
    between(u"_ao3_vs_aognd", nTerminal::firstOutput + 3, nTerminal::outputGround)};
inline constexpr std::size_t kOtherCalibrationChannels = 4;
inline constexpr tInputChannel kInternalChannels[]{boardTemperature(), ghost()};

inline constexpr tChannel kOutputs[]{
    output(0, outputVoltage), output(1, outputVoltage), output(2, outputVoltage), output(3, outputVoltage)};
inline constexpr tChannel kCurrentOutputs[]{output(0, outputCurrent), output(1, outputCurrent)};
inline constexpr tChannel kOutputImpedance{
    .kind = tChannelKind::analogOutput, .name = u"_ao0Impedance", .measurements = outputVoltage,
    .channelClass = tChannelClass::internal};
// Second generation: the impedance of the first output is a channel, too.
inline constexpr tChannel kTwoOutputsAndImpedance[]{kOutputs[0], kOutputs[1], kOutputImpedance};
inline constexpr tChannel kFourOutputsAndImpedance[]{kOutputs[0], kOutputs[1], kOutputs[2], kOutputs[3], kOutputImpedance};

inline constexpr tChannel kCounters[]{
    {.kind = tChannelKind::counter, .name = u"ctr0", .measurements = counting, .index = 0},
    {.kind = tChannelKind::counter, .name = u"ctr1", .measurements = counting, .index = 1},
    {.kind = tChannelKind::counter, .name = u"freqout", .measurements = frequency, .index = 2,
     .expertClass = "nZVQLX100::tTarskFREQOUTDeviceExpert"}};
// clang-format on

}
