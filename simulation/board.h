#pragma once
// A simulated board as its driver sees it: it answers every request of the bring-up, keeps what it was sent, and knows
// what is still held.

#include "framework/broker/guid.h"
#include "framework/runtime/kernel.h"
#include "plugin/settings/fields/analog_trigger.h"
#include "simulation/analog_input/analog_input.h"
#include "simulation/analog_output/output_engine.h"
#include "simulation/calibration/firmware.h"
#include "simulation/digitizer/eeprom.h"
#include "simulation/eeprom/eeprom.h"
#include "simulation/request_log.h"
#include "simulation/routing/router.h"
#include "simulation/routing/terminals.h"
#include "simulation/slot.h"

#include <algorithm>
#include <mutex>
#include <optional>
#include <set>

namespace nSimulation {

using nZVORB100::tGUID;

class tDigitalEngine;
class tDigitizer;
struct tLabInstruments;

struct tBoardOptions {
    u32 productID = 0;
    bool withoutHardware = false; // a device that a user has made up, to try programs on: nothing behind it
    bool blankEEPROM = false;     // else as it comes from the factory
    nZVMRL100::tDriverClasses driver{"nZVQLR100::tDriverInitializer", "nZVQLR100::tDriverFinalizer",
                                     "nZVQLR100::tDriverClient"};
};

// What came for the FPGA.
struct tFPGAImage {
    i32 kind;
    u32 size;
    u64 digest; // FNV-1a
};

u64 digestOf(std::span<const u8> bytes);

class tBoard {
  public:
    tBoard(const tGUID& identity, tBoardOptions wanted, tScheduler& computer);

    const tGUID& getGUID() const { return guid; }
    const tBoardOptions& getOptions() const { return options; }

    void controlDriver(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                       tStatus2& status);

    // The board answers the request with this number from now on, instead of its own.
    void setAnswer(u32 request, u32 answer) { answers[request] = answer; }

    // How much was taken and not given back: holds, accesses, sessions and supervisors. Nothing of it goes by itself.
    std::size_t getHoldCount() const { return holds.size(); }
    // This count adds what tasks take besides: routes, the comparator, mapped registers.
    std::size_t getHeldCount() const;
    // Whether it is switched off, as a child is while the EEPROM of its parent is worked on.
    bool isDisabled() const;
    const std::vector<tFPGAImage>& getImages() const { return images; }
    // Forgets the requests and the images that it has noted.
    void clearRecords() { log.clear(), images.clear(); }

    tEEPROM eeprom;
    std::optional<tDigitizerEEPROM> digitizerEEPROM; // only on a board with a digitizer
    tFirmware firmware;
    std::vector<tGUID> children; // other boards of the same computer
    tRequestLog log;
    tTerminals terminals;
    tRouter router{terminals};
    std::optional<nZVQLR100::tAnalogTriggerFields> comparator; // of the analog triggers; none while it is unused
    std::unique_ptr<tAnalogInput> analogInput;                 // null when the board has none, or has no hardware
    std::unique_ptr<tOutputEngine> analogOutput;               // null likewise

    std::shared_ptr<tDigitizer> digitizer;        // null as well; see digitizer/digitizer.h
    std::shared_ptr<tLabInstruments> instruments; // null unless it is a lab board; see lab_board/instruments.h
    std::shared_ptr<tDigitalEngine> digital;      // null as well; see digital/digital_engine.h

    std::shared_ptr<tSlot> slot; // in which it sits; null for a board on USB

    // The voltages at its terminals. The board has to have an analog input.
    tAnalogModel& getAnalog() { return analogInput->converter.analog; }

    // The seconds since the board was plugged in, as its signals know them.
    double getTime() { return toSeconds(terminals.clock.getNow()); }

    // Requests can come from several threads; whoever serves one holds this.
    std::mutex lock;

    // Whoever serves a request notes here who took something, and what.
    void take(const void* owner, u32 what) { holds.emplace(owner, what); }
    void giveBack(const void* owner, u32 what) { holds.erase({owner, what}); }
    bool isTaken(u32 what) const {
        return std::ranges::any_of(holds, [=](const auto& hold) { return hold.second == what; });
    }

  private:
    void listChildren(tFixedSizeControlParameterBlock* out, tStatus2& status) const;
    void receiveImage(tFixedSizeControlParameterBlock& in, tStatus2& status);

    const tGUID guid;
    const tBoardOptions options;
    std::map<u32, u32> answers;
    std::vector<tFPGAImage> images;
    std::set<std::pair<const void*, u32>> holds;
};

}
