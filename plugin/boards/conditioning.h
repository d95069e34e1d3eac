#pragma once
// The capabilities of analog inputs that condition signals themselves. So far no board has any of them.

#include "framework/values/si_value.h"
#include "plugin/boards/timing_modes.h"

#include <optional>
#include <string_view>

namespace nBoards {

// What drives a sensor: the kind says where it comes from.
namespace nExcitation {
constexpr u32 unknown = 0, internal = 1, external = 2, none = 3;
}

struct tExcitationOffer {
    enum class tFor : u8 { everyChannel, firstTerminal, secondTerminal, measurement };

    tSIValueOfKind excitation;
    tFor offeredFor = tFor::everyChannel;
    u32 key = 0; // which terminal or measurement
};

struct tExcitation {
    std::span<const tExcitationOffer> offers;
    std::optional<tSIValue> highestVoltage = {}, highestCurrent = {}; // else that of the offers
    bool isPerChannel = false;                                        // else all channels of a task share one
};

struct tBridge {
    double lowest, highest; // volts a volt
    bool quarterInOhms = false;
};

// The lists hold the values of kResistanceConfiguration that the board allows for each of two measurement types.
struct tResistance {
    double lowest, highest; // ohms
    std::span<const u32> ofResistance, ofResistance10301;
};

// A signal inside the front end that can be measured in place of the external one.
struct tInputSource {
    std::u16string_view name;
    u32 firstTerminal, secondTerminal;
};

enum class tFrontEnd : u32 {
    plain = 0,
    otherDifferential = 2, // a differential channel gets the terminal configuration of this name
    currentExcited = 3,    // a current through the sensor needs AC coupling
    excitationPins = 4,    // on a 37-pin connector, the wiring names pins for an external excitation
    coldJunctions = 6,     // the inputs come in pairs: a thermocouple and its cold junction
    furtherReports = 7,    // has the second and the third front-end report
};

struct tConditioning {
    tFrontEnd frontEnd = tFrontEnd::plain;
    std::optional<tExcitation> excitation = {};
    std::optional<tBridge> bridge = {};
    std::optional<tResistance> resistance = {};
    std::span<const tInputSource> sources = {};
    std::span<const tTimingMode> timingModes = {};
    bool hasAutoZero = false;
    bool isLeftJustified = false; // samples fill their bytes from the top
    // Some converters give single-ended inputs codes from the upper half alone, with this resolution; 0 on all others.
    u32 singleEndedBits = 0;
    bool isMultiplexed = true;    // one converter goes from channel to channel; it does on all boards
    bool isScannedByName = false; // else in the order in which the user has added the channels
    bool convertsZero = false;    // each scan with an auto-zero has one more conversion
    u32 calibrationGroups = 1;    // sets of calibration constants; when there are several, each channel has its own
};

}
