#pragma once
// The analog trigger and the calibration pulses, as settings objects.

#include "plugin/settings/fields/analog_trigger.h"

namespace nZVQLR100 {

class tAnalogTriggerSettings final : public tSettings<tAnalogTriggerSettings, tAnalogTriggerFields> {};
class tCalPWMSettings final : public tSettings<tCalPWMSettings, tCalPWMFields> {};

}
