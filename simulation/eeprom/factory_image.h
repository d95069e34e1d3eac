#pragma once
// What the EEPROM of a simulated board holds when it is new: nothing at all, or what a factory leaves there.

#include "plugin/boards/device_descriptor.h"

#include <vector>

namespace nSimulation {

std::vector<u8> makeBlankImage(u32 productID);

// Header, texts and both calibrations, with the constants of a perfect board of that product. A product that is in no
// table of boards gets a blank one.
std::vector<u8> makeFactoryImage(u32 productID);

// How far a board converts beyond the ends of its input ranges: 1.0 for not at all.
double getOverrange(const nBoards::tDeviceDescriptor& board);

inline constexpr std::u16string_view kFactoryPassword = u"SIM";
constexpr double kReference = 5.0; // volts, of the source that a board is calibrated with

}
