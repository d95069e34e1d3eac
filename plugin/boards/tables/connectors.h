#pragma once
// Where the analog inputs of a board come out: on connectors for cables, or on screw terminals that are part of the
// board.

#include "plugin/boards/channels.h"

#include <array>

namespace nBoards {

// On connectors for cables the inputs stand side by side, from pin 2 on.
template <std::size_t count, std::size_t onFirst = count> constexpr auto makeCabled() {
    std::array<tPin, count> pins{};
    for (std::size_t input = 0; input < count; ++input) {
        const bool second = input >= onFirst;
        pins[input] = {static_cast<i32>(input),
                       count == onFirst ? u""
                       : second         ? u"Connector 1"
                                        : u"Connector 0",
                       static_cast<u32>(2 + (second ? input - onFirst : input))};
    }
    return pins;
}

// Screw terminals come in threes: both inputs of a pair, then their ground.
template <std::size_t count> constexpr auto makeBuiltIn() {
    std::array<tPin, count> pins{};
    for (std::size_t input = 0; input < count; ++input) {
        const std::size_t pair = input / 16 * 8 + input % 8, second = input / 8 % 2;
        pins[input] = {static_cast<i32>(input), u"", static_cast<u32>(3 * pair + second + 1)};
    }
    return pins;
}

inline constexpr auto kCabled8 = makeCabled<8>();
inline constexpr auto kCabled16 = makeCabled<16>();
inline constexpr auto kCabled32 = makeCabled<32, 16>();
inline constexpr auto kCabled80 = makeCabled<80, 16>();
inline constexpr auto kBuiltIn16 = makeBuiltIn<16>();
inline constexpr auto kBuiltIn32 = makeBuiltIn<32>();
inline constexpr auto kBuiltIn80 = makeBuiltIn<80>();

// clang-format off
constexpr tConnector
    kTerminals     {.typeName = "64Terminals",      .variant = 0, .pinout = kBuiltIn16, .helpTopic = "pinout_64_terminals"},
    kTerminals32   {.typeName = "128Terminals",     .variant = 0, .pinout = kBuiltIn32, .helpTopic = "pinout_128_terminals"},
    kTerminals80   {.typeName = "128Terminals",     .variant = 1, .pinout = kBuiltIn80, .helpTopic = "pinout_128_terminals_80_inputs"},
    kOneConnector  {.typeName = "",                 .variant = 0, .pinout = kCabled16,  .helpTopic = "pinout_68_pins",           .onUSB = &kTerminals},
    kTwoConnectors {.typeName = "",                 .variant = 0, .pinout = kCabled32,  .helpTopic = "pinout_2_x_68_pins",       .onUSB = &kTerminals32},
    kManyInputs    {.typeName = "",                 .variant = 1, .pinout = kCabled80,  .helpTopic = "pinout_80_inputs",         .onUSB = &kTerminals80},
    kDSub          {.typeName = "37PinDSub",        .variant = 3, .pinout = kCabled16,  .helpTopic = "pinout_37_pins"},
    kDSubEight     {.typeName = "37PinDSub",        .variant = 2, .pinout = kCabled8,   .helpTopic = "pinout_37_pins_8_inputs"},
    kSorvathBox    {.typeName = "SorvathTerminals", .variant = 0, .pinout = kBuiltIn16, .helpTopic = "pinout_usb_box"},
    kSorvathBox32  {.typeName = "SorvathTerminals", .variant = 0, .pinout = kBuiltIn32, .helpTopic = "pinout_usb_box_32_inputs"},
    kSorvathBoard  {.typeName = "SorvathPins",      .variant = 0, .pinout = kBuiltIn16, .helpTopic = "pinout_usb_board"},
    kTolvoBox      {.typeName = "",                 .variant = 0, .pinout = kBuiltIn16, .helpTopic = "pinout_small_usb_box"},
    kTolvoBox32    {.typeName = "",                 .variant = 0, .pinout = kBuiltIn32, .helpTopic = "pinout_small_usb_box_32_inputs"};
// clang-format on

}
