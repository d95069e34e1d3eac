#pragma once
// The comparator behind a simulated board's analog triggers. It looks at a voltage and gives "AnalogComparisonEvent".

#include "plugin/settings/fields/ai_scan.h"
#include "plugin/settings/fields/analog_trigger.h"
#include "simulation/analog_model.h"
#include "simulation/routing/terminals.h"

namespace nSimulation {

// A comparator runs as long as it lives, and is made and destroyed with the lock of the subsystems held.
class tComparator final : iSubsystem {
  public:
    // The channel is the one that the settings mean, if they mean one. The function tells whether the analog input
    // still needs its triggers.
    tComparator(tTerminals& signals, tAnalogModel& voltages, const nZVQLR100::tAnalogTriggerFields& settings,
                const nZVQLR100::tAIScanListEntry& channel, tBoardTime now, std::function<bool()> needsTriggers);
    ~tComparator() { subsystems.remove(*this); }
    tComparator(const tComparator&) = delete;
    tComparator& operator=(const tComparator&) = delete;

  private:
    bool isRunning() const override { return true; }
    // The voltage may cross a level at any moment that it has not looked at yet.
    tBoardTime getNextTime() const override { return time + 1; }
    void act(tBoardTime when, tBoardTime until) override;
    void advance(tBoardTime until) override;
    void giveUp() override;
    bool isInUse() const;
    bool decide(tBoardTime moment, bool wasHigh) const;
    bool decide(tBoardTime moment) const { return decide(moment, isHigh); }

    tSubsystems& subsystems;
    tNode& event;
    tAnalogModel& analog;
    const std::function<bool()> inputNeedsTriggers;
    u32 terminal, against;
    const i32 mode; // on which side of the levels the event is
    const bool isACCoupled;
    double first, second; // volts
    tBoardTime time;      // up to which the event is known
    bool isHigh = false;
};

}
