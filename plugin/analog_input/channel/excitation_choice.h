#pragma once
// Which of the voltages and currents that a front end offers drives a sensor.

#include "framework/attributes/catalogue/sensors.h"
#include "plugin/boards/channels.h"
#include "plugin/boards/conditioning.h"

namespace nZVQLX100 {

struct tExcitationRequest {
    tExcitationSource source = tExcitationSource::none;
    tExcitationVoltageOrCurrent quantity = tExcitationVoltageOrCurrent::voltage;
    double value = 0.0;
    bool isDefault = true; // the value is not user-set
};

struct tExcitationChoice {
    tSIValueOfKind excitation;
    double value = 0.0;
};

constexpr tSIValueOfKind kNoExcitation{nBoards::nExcitation::none, {}},
    kExternalExcitation{nBoards::nExcitation::external, {}};

// Chooses the largest excitation that is not above the requested value. If there is none, raises kValueNotAllowed with
// the allowed values.
tExcitationChoice chooseExcitation(const nBoards::tExcitation& frontEnd, const nBoards::tInputChannel& channel,
                                   u32 measurement, const tExcitationRequest& requested, tStatus2& status);

}
