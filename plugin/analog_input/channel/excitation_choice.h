#pragma once
// Which of the voltages and currents that a front end offers drives a sensor.

#include "framework/attributes/enumerations.h"
#include "plugin/boards/channels.h"
#include "plugin/boards/conditioning.h"

namespace nZVQLX100 {

using nZVTLXA100::tExcitationSource;
using nZVTLXA100::tExcitationVoltageOrCurrent;

struct tExcitationWish {
    tExcitationSource source = tExcitationSource::none;
    tExcitationVoltageOrCurrent quantity = tExcitationVoltageOrCurrent::voltage;
    double value = 0.0;
    bool isDefault = true; // nobody has asked for the value
};

struct tExcitationChoice {
    tSIValueOfKind excitation;
    double value = 0.0;
};

constexpr tSIValueOfKind kNoExcitation{nBoards::nExcitation::none, {}},
    kExternalExcitation{nBoards::nExcitation::external, {}};

// The largest one that is not above the wish. -200077 with what would have been taken when there is none.
tExcitationChoice chooseExcitation(const nBoards::tExcitation& frontEnd, const nBoards::tInputChannel& channel,
                                   u32 measurement, const tExcitationWish& wish, tStatus2& status);

}
