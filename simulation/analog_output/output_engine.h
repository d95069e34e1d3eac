#pragma once
// The analog output of a simulated board. It gives each DAC and the timing controller to one task at a time, and
// updates the DACs at once, on the sample clock with a value that they hold, or with the scans of a buffer.

#include "framework/streaming/scan_buffer.h"
#include "plugin/settings/fields/ao_first_generation.h"
#include "simulation/analog_model.h"
#include "simulation/timing/sample_clock.h"

namespace nSimulation {

struct tUpdateTiming {
    u32 divisor = 0, startDelay = 0; // in ticks of the timebase
    u64 totalScans = 0;              // 0 for no end
};

// Any thread may use the engine. An owner is the same address for all primitives of a task.
class tOutputEngine final : iSubsystem {
  public:
    using tOwner = const void*;

    tOutputEngine(const tDeviceDescriptor& product, tTerminals& signals, tAnalogModel& voltages);

    // What another task has gives kWrongState, and what the board does not have kOutOfRange. A DAC keeps its setup and
    // its code when it is given back, but its reference is no longer grounded.
    void takeDAC(tOwner owner, const nZVQLR100::tDACSetup& setup, bool isOffsetBinary, tStatus2& status);
    void takeTiming(tOwner owner, tStatus2& status);
    void giveBackDAC(tOwner owner, u32 channel);
    void giveBackTiming(tOwner owner);
    std::size_t getHeldCount();

    // This applies to all DACs that the owner has, or will take.
    void groundReference(tOwner owner, bool isGrounded);

    // The scans of a buffer go to the channels in this order. The owner needs the timing controller and the DACs
    // (kUndefined).
    void start(tOwner owner, const tUpdateTiming& timing, std::shared_ptr<tScanBuffer> buffer,
               std::vector<u32> channels, tStatus2& status);
    void stop(tOwner owner);
    // Gives whether the timing controller takes the divisor.
    bool setDivisor(tOwner owner, u32 divisor);
    // Counts the updates of the run that goes on or was the last one.
    u64 getScanCount();

    // Writes one scan without a buffer. Gives false while the sample clock has not taken the one before.
    bool write(tOwner owner, std::span<const u32> channels, const u8* codes, bool isSimultaneous, tStatus2& status);
    bool hasStarted(tOwner owner);
    bool holdsScan(tOwner owner);

    // What the DACs of the second generation report: [channel][condition A, condition B]. A test sets it while no
    // task asks.
    std::array<std::array<u32, 2>, 4> conditions{};

  private:
    struct tChannel {
        tOwner owner = nullptr;
        i32 updateMode = 0;
        std::optional<u16> held = {};
    };
    struct tRun {
        tSampleClock clock;
        u64 totalScans;
        std::shared_ptr<tScanBuffer> buffer;
        std::vector<u32> channels;
        std::optional<i32> end = {}; // 0, or the failure that has ended it
    };

    bool isRunning() const override { return run && !run->end; }
    tBoardTime getNextTime() const override { return run->end ? kNever : run->clock.getNextTime(); }
    void act(tBoardTime when, tBoardTime until) override;
    // What samples a voltage does so at its own events, and need not know it in between.
    bool stopsOthers() const override {
        const iSubsystem* const comparator = terminals.subsystems.findRunning(tKind::comparator);
        return startTrigger.hasDestinations() || sampleClock.hasDestinations() ||
               (comparator && comparator->needsEachUpdate());
    }
    void giveUp() override;
    u64 update(u64 count, tBoardTime when);
    u64 updateEach(u64 count, const tSampleClock& clock);
    void updateHeld(tOwner owner, tBoardTime when);
    bool has(tOwner owner, u32 channel) const { return channel < dacs.size() && dacs[channel].owner == owner; }
    void finish(i32 failure, tBoardTime when);

    const nBoards::tAnalogOutput& board;
    tTerminals& terminals;
    tNode &startTrigger, &sampleClock; // as it passes them on
    tAnalogModel& analog;
    std::recursive_mutex& lock = terminals.subsystems.lock;
    std::vector<tChannel> dacs;
    std::vector<tOwner> grounding; // those that have grounded their reference
    tOwner timingOwner = nullptr;
    std::optional<tRun> run;
    u64 scans = 0;
};

}
