#pragma once
// The timing controller of analog input, as a settings object.

#include "plugin/settings/fields/ai_timing.h"

namespace nZVQLR100 {

class tAITimingControllerSettings final : public tSettings<tAITimingControllerSettings, tAITimingControllerFields> {};

}
