#pragma once
// What the plug-in knows about a product. Every expert, supervisor and calibration manager starts from here:
//
//   const tDeviceDescriptor* board = findDeviceDescriptor(productID, status);
//   if (board && board->analogOutput) ...
//
// What a board lacks is null.

#include "plugin/boards/analog_input.h"
#include "plugin/boards/analog_output.h"
#include "plugin/boards/analog_trigger.h"
#include "plugin/boards/attributes/board_attributes.h"
#include "plugin/boards/calibration.h"
#include "plugin/boards/channels.h"
#include "plugin/boards/digital.h"
#include "plugin/boards/multimeter.h"
#include "plugin/boards/timebase.h"

#include <optional>
#include <string>

namespace nBoards {

// The values are the numbers by which experts and the kernel side know the buses.
enum class tBus : u32 { pci = 2, pxi = 3, usb = 4, pciExpress = 7, pxiExpress = 8 };

// The small USB boards, which get the content of their FPGA from the plug-in.
enum class tSmallUSB : u8 { no, sorvath, tolvo };

enum class tLabBoard : u8 {
    no,
    sharedConverter, // its oscilloscope measures with the multifunction board's converter
    digitizer,       // its oscilloscope has a digitizer of its own
};

// What boards have in common that differ in their bus alone.
struct tFamily {
    std::string_view series; // "G", with the numbers of inputs and outputs: G16-2
    u32 inputCount = 0, outputCount = 0;
    u32 eepromKind = 0; // 0 without an EEPROM; nothing reads it so far
    const tCalibration* calibration = nullptr;
    const tAnalogInput* analogInput = nullptr;
    const tAnalogOutput* analogOutput = nullptr;
    const tDigital* digital = nullptr;
    const tConnector* connector = nullptr;
    const nZVQLX100::tBoardAttributes* attributes = nullptr; // their defaults and ranges
    tSmallUSB smallUSB = tSmallUSB::no;
    tLabBoard labBoard = tLabBoard::no;
};

struct tDeviceDescriptor : tFamily {
    u32 productID = 0;
    tBus bus = tBus::pci;
    u8 marks = 0; // eight yes-or-no marks that come with the product; nothing reads them so far
    const tTimebase* timebase = nullptr;
    std::optional<tClockedDigital> clockedDigital = {};
    tChannels channels = {};
    std::optional<u32> slotSelector =
        {}; // of a board with cartridge slots; 0: their signals take the place of TXF lines
    const tOutputPath* outputPath = nullptr;
    u32 busSubKind = 0;          // passed on to the driver of bulk transfers
    bool isSecondFamily = false; // false for every product of the table

    // First generation: the board sits in the computer, and the plug-in reaches its registers itself. All others are
    // driven over USB.
    constexpr bool isPlugIn() const { return bus != tBus::usb; }
    constexpr bool isLabBoard() const { return labBoard != tLabBoard::no; }
    constexpr bool hasBuiltInTerminals() const { return connector && !isPlugIn(); }
    constexpr bool hasSlotLines() const { return slotSelector == 0u; }
    constexpr bool hasEEPROM() const { return calibration != nullptr; }
    constexpr bool hasPowerUpStates() const {
        return digital && digital->powerUpStatesKind >= 1 && digital->powerUpStatesKind <= 3;
    }
    constexpr u32 getEEPROMSize() const { return isLabBoard() ? 2048 : 0xFFFFFFFF; } // bytes
    // How many input lines with a filter there are on the trigger bus.
    constexpr u32 getFilteredBusLines() const { return isPlugIn() ? 8 : 0; }

    constexpr const tDMMCaps* getMultimeter() const { return isLabBoard() ? &kLabMultimeter : nullptr; }

    const tAnalogTrigger* getAnalogTrigger() const;
    u32 getProductKind() const;
    // Four characters as they lie in memory; 0 for all but the small USB boards.
    u32 getTopographyTag() const;
    // The registered class that describes the terminals and routes of the board.
    std::string_view getTopographyClass() const;
    // The paths are relative to the folder of FPGA images, and in the order in which they are sent; empty when the
    // board needs none.
    std::span<const std::string_view> getFPGAImages() const;
    std::string_view getEEPROMRuntimeManagerClass() const;
    const tInputSupervisors& getInputSupervisors() const;
    // The USB endpoints over which samples travel.
    i32 getInputEndpoint() const { return getFPGAImages().empty() ? 0 : 8; }
    i32 getOutputEndpoint() const { return getFPGAImages().empty() ? 0 : 2; }
    std::string_view getCalibrationManagerClass() const;
    // Terminals that may give the reference, or the offset, of an analog output.
    std::span<const std::string_view> getReferenceTerminals() const;
    std::span<const std::string_view> getOffsetTerminals() const;
    // The device expert that serves a channel; empty when it is not one of the plug-in's.
    std::string_view getExpertClass(const tChannel& channel) const;

    std::string getDisplayName() const; // "PXI R16-2"
};

// These tags are the same on every board, and nothing reads them so far.
constexpr u32 kBusTag = 0x74636C20, kFamilyTag = 0x6C712020;
inline constexpr std::string_view kEEPROMSupervisorClass = "nZVQLR100::tEEPROMSupervisor";

std::string_view getBusName(tBus bus);

// All products, in the order of the table.
std::span<const tDeviceDescriptor> getDeviceDescriptors();

// Raises kUnknownProduct and returns null when the product is unknown; null on an error.
const tDeviceDescriptor* findDeviceDescriptor(u32 productID, i32& status);
const tDeviceDescriptor* findDeviceDescriptor(u32 productID, tStatus2& status);

}

using nBoards::findDeviceDescriptor;
using nBoards::tDeviceDescriptor;
