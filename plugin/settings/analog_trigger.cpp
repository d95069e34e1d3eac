#include "plugin/settings/analog_trigger.h"

REGISTER_CLASS(nZVQLR100, tAnalogTriggerSettings);
REGISTER_CLASS(nZVQLR100, tCalPWMSettings);
