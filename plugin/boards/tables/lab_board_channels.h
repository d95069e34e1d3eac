#pragma once
// The channels of the lab board, whose multimeter, oscilloscope, function generator and power supply are channels, too.

#include "plugin/boards/lab_instruments.h"
#include "plugin/boards/tables/channels.h"

namespace nBoards {

constexpr tInputChannel instrument(const char16_t* name, u32 first, tWirings wirings, tMeasurements measurements,
                                   std::string_view expertClass) {
    tInputChannel channel = between(name, first, nTerminal::byWiring, wirings, measurements);
    channel.channelClass = tChannelClass::terminal;
    channel.expertClass = expertClass;
    channel.isInstrument = true;
    return channel;
}

// Sixteen inputs on the connector, the multimeter, and an oscilloscope: on the multifunction board's own converter, or
// one with a digitizer of its own.
constexpr auto makeLabInputs(tWirings scopeWirings, tMeasurements scopeMeasurements, std::string_view scopeExpert) {
    return [&]<std::size_t... number>(std::index_sequence<number...>) {
        return std::array{
            kInputs[number]...,
            instrument(u"dmm", 18, tWirings::differential, multimeter, "nZVQLX100::tHarloDMMDeviceExpert"),
            instrument(u"scopeCh0", 16, scopeWirings, scopeMeasurements, scopeExpert),
            instrument(u"scopeCh1", 17, scopeWirings, scopeMeasurements, scopeExpert)};
    }
    (std::make_index_sequence<16>());
}

// clang-format off
inline constexpr auto kLabInputs = makeLabInputs(tWirings::differential, sensors, {});
inline constexpr auto kLabInputsWithDigitizer =
    makeLabInputs(tWirings::grounded, scopeVoltage, "nZVQLX100::tHarlo2LanvexDeviceExpert");

inline constexpr tInputChannel kLabInternalChannels[]{ // what lies behind the instruments
    boardTemperature(), ghost(),
    between(u"_ai16", 16, nTerminal::byWiring, tWirings::any), between(u"_ai17", 17, nTerminal::byWiring, tWirings::any),
    between(u"_ai18", 18, nTerminal::byWiring, tWirings::any), between(u"_ai19", 19, nTerminal::byWiring, tWirings::any),
    between(u"_ai20", 20, nTerminal::byWiring, tWirings::any), between(u"_ai21", 21, nTerminal::byWiring, tWirings::any),
    between(u"_ai22", 22, nTerminal::byWiring, tWirings::any), between(u"_ai23", 23, nTerminal::byWiring, tWirings::any),
    between(u"_ai24", 24, nTerminal::byWiring, tWirings::singleEnded), between(u"_ai25", 25, nTerminal::byWiring, tWirings::singleEnded),
    between(u"_ai26", 26, nTerminal::byWiring, tWirings::singleEnded), between(u"_ai27", 27, nTerminal::byWiring, tWirings::singleEnded),
    between(u"_ai28", 28, nTerminal::byWiring, tWirings::singleEnded), between(u"_ai29", 29, nTerminal::byWiring, tWirings::singleEnded),
    between(u"_ai30", 30, nTerminal::byWiring, tWirings::singleEnded), between(u"_ai31", 31, nTerminal::byWiring, tWirings::singleEnded),
    between(u"_dutPos", 19, nTerminal::ground, tWirings::grounded, voltage),
    between(u"_dutNeg", 27, nTerminal::ground, tWirings::grounded, voltage),
    between(u"_base", 22, nTerminal::byWiring, tWirings::any, voltage),
    toGround(u"_vpsPos_vs_gnd", 21), toGround(u"_vpsNeg_vs_gnd", 29)};

inline constexpr tChannel kGeneratorChannels[]{
    {.kind = tChannelKind::functionGenerator, .name = u"fgen", .measurements = generatedFunction},
    {.kind = tChannelKind::functionGenerator, .name = u"fgenBNC", .measurements = generatedFunction},
    {.kind = tChannelKind::functionGenerator, .name = u"_fgenImpedance", .measurements = generatedFunction,
     .channelClass = tChannelClass::internal}};
inline constexpr tSupplyChannel kSupplyChannels[]{
    {{.kind = tChannelKind::powerSupply, .name = u"vpsPos", .measurements = outputVoltage, .index = 0},
     0.0, 12.0, kPositivePolarity, kPositiveSupervisor},
    {{.kind = tChannelKind::powerSupply, .name = u"vpsNeg", .measurements = outputVoltage, .index = 1},
     -12.0, 0.0, kNegativePolarity, kNegativeSupervisor}};
// clang-format on

}
