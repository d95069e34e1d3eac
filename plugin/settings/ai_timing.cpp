#include "plugin/settings/ai_timing.h"

REGISTER_CLASS(nZVQLR100, tAITimingControllerSettings);
