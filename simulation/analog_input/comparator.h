#pragma once
// The comparator behind a simulated board's analog triggers. It looks at a voltage and gives "AnalogComparisonEvent".

#include "plugin/settings/fields/ai_scan.h"
#include "plugin/settings/fields/analog_trigger.h"
#include "simulation/analog_model.h"
#include "simulation/routing/terminals.h"

namespace nSimulation {

// The voltage between two terminals, and on which side of the levels the event is.
struct tComparison {
    u32 terminal, against;
    i32 mode;
    bool isACCoupled;
    double first, second; // volts

    friend bool operator==(const tComparison&, const tComparison&) = default;
};

// The channel is the one that the settings mean, if they mean one.
tComparison getComparison(const nZVQLR100::tAnalogTriggerFields& settings, const nZVQLR100::tAIScanListEntry& channel);

// A comparator runs as long as it lives, and is made and destroyed with the lock of the subsystems held. When it looks
// at the voltage depends on the board's time alone, so its event is the same whoever uses it, and from when on.
class tComparator final : iSubsystem {
  public:
    // The function tells whether the analog input still needs its triggers.
    tComparator(tTerminals& signals, tAnalogModel& voltages, const tComparison& wanted, tBoardTime now,
                std::function<bool()> needsTriggers);
    ~tComparator() { subsystems.remove(*this); }
    tComparator(const tComparator&) = delete;
    tComparator& operator=(const tComparator&) = delete;

    const tComparison& getComparison() const { return comparison; }
    // Takes the voltage between two other terminals from now on, with the same levels.
    void watch(u32 terminal, u32 against, tBoardTime now);

  private:
    bool isRunning() const override { return true; }
    tBoardTime getNextTime() const override;
    void act(tBoardTime when, tBoardTime until) override;
    bool needsEachUpdate() const override { return followsOutput && isInUse(); }
    void advance(tBoardTime until) override;
    void giveUp() override;

    bool isInUse() const;
    tBoardTime getNextUpdate() const;
    bool hasChanged() const;
    bool hasHysteresis() const;
    double getVolts(tBoardTime moment) const;
    bool decide(tBoardTime moment, bool wasHigh) const;
    bool decide(tBoardTime moment) const { return decide(moment, isHigh); }
    bool findsChange(tBoardTime after);

    tComparison comparison;
    tSubsystems& subsystems;
    tNode& event;
    tAnalogModel& analog;
    const std::function<bool()> inputNeedsTriggers;
    tBoardTime next = 0; // look, or change of the level
    bool isHigh = false; // until then
    u64 revision = 0;    // of the inputs when that was planned
    bool followsOutput = false;
    double volts = 0; // that were expected then
};

}
