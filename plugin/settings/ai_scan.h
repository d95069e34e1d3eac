#pragma once
// The analog-input path below the transfer, as settings objects.

#include "plugin/settings/fields/ai_scan.h"

namespace nZVQLR100 {

class tAIScanningFrontEndSettings final : public tSettings<tAIScanningFrontEndSettings, tAIScanningFrontEndFields> {};
class tAISubsystemSettings final : public tSettings<tAISubsystemSettings, tAISubsystemFields> {};
class tAI_ADCSettings final : public tSettings<tAI_ADCSettings, tAI_ADCFields> {};

}
