#pragma once
// The comparator behind a simulated board's analog triggers. It looks at a voltage and gives "AnalogComparisonEvent".

#include "plugin/settings/fields/ai_scan.h"
#include "plugin/settings/fields/analog_trigger.h"
#include "simulation/analog_model.h"
#include "simulation/routing/terminals.h"

namespace nSimulation {

class tComparator {
  public:
    // The channel is the one that the settings mean, if they mean one.
    tComparator(tTerminals& signals, tAnalogModel& voltages, const nZVQLR100::tAnalogTriggerFields& settings,
                const nZVQLR100::tAIScanListEntry& channel, tBoardTime now);

    // Brings the event up to that moment.
    void advance(tBoardTime until);

  private:
    bool decide(tBoardTime time) const;

    tTerminals& terminals;
    tAnalogModel& analog;
    u32 terminal, against;
    const i32 mode;       // on which side of the levels the event is
    double first, second; // volts
    tBoardTime time;
    bool isHigh = false;
};

}
