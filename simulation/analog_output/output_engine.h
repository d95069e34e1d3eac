#pragma once
// The analog output of a simulated board. It gives each DAC and the timing controller to one task at a time, and
// updates the DACs at once, on the sample clock with a value that they hold, or with the scans of a buffer.

#include "framework/streaming/scan_buffer.h"
#include "plugin/settings/fields/ao_first_generation.h"
#include "simulation/analog_model.h"
#include "simulation/analog_output/update_clock.h"

namespace nSimulation {

// Can be used from any thread. An owner is the same address for all primitives of a task.
class tOutputEngine final : iSubsystem {
  public:
    using tOwner = const void*;

    tOutputEngine(const tDeviceDescriptor& product, tTerminals& signals, tAnalogModel& voltages);

    // -50006 for what another task has, -50003 for what the board does not have. A DAC keeps its setup and its code
    // when it is given back, but its reference is no longer grounded.
    void takeDAC(tOwner owner, const nZVQLR100::tDACSetup& setup, bool isOffsetBinary, tStatus2& status);
    void takeTiming(tOwner owner, tStatus2& status);
    void giveBackDAC(tOwner owner, u32 channel);
    void giveBackTiming(tOwner owner);
    std::size_t getHeldCount();

    // Of all DACs that the owner has, or will take.
    void groundReference(tOwner owner, bool isGrounded);

    // With a buffer, its scans go to the channels in this order. Needs the timing controller and the DACs (-50150).
    void start(tOwner owner, const tUpdateTiming& timing, std::shared_ptr<tScanBuffer> buffer,
               std::vector<u32> channels, tStatus2& status);
    void stop(tOwner owner);
    // Gives whether the timing controller takes it.
    bool setDivisor(tOwner owner, u32 divisor);
    // Of the run that goes on or was the last one.
    u64 getScanCount();

    // One scan without a buffer. Gives false while the sample clock has not taken the one before.
    bool write(tOwner owner, std::span<const u32> channels, const u8* codes, bool isSimultaneous, tStatus2& status);
    bool hasStarted(tOwner owner);
    bool holdsScan(tOwner owner);

    // What the DACs of the second generation report: [channel][condition A, condition B]. Set while no task asks.
    std::array<std::array<u32, 2>, 4> conditions{};

  private:
    struct tChannel {
        tOwner owner = nullptr;
        i32 updateMode = 0;
        std::optional<u16> held = {};
    };
    struct tRun {
        tUpdateClock clock;
        u64 totalScans;
        std::shared_ptr<tScanBuffer> buffer;
        std::vector<u32> channels;
        bool isOver = false;
    };

    bool isRunning() const override { return run && !run->isOver; }
    void advance(tBoardTime until) override;
    bool takeScan(tBoardTime when);
    void updateHeld(tOwner owner, tBoardTime when);
    bool has(tOwner owner, u32 channel) const { return channel < dacs.size() && dacs[channel].owner == owner; }
    void finish(i32 failure);

    const nBoards::tAnalogOutput& board;
    tTerminals& terminals;
    tAnalogModel& analog;
    std::recursive_mutex& lock = terminals.subsystems.lock;
    std::vector<tChannel> dacs;
    std::vector<tOwner> grounding; // those that have grounded their reference
    tOwner timingOwner = nullptr;
    std::optional<tRun> run;
    u64 scans = 0;
};

}
