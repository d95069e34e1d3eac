#include "plugin/settings/ai_scan.h"

REGISTER_CLASS(nZVQLR100, tAIScanningFrontEndSettings);
REGISTER_CLASS(nZVQLR100, tAISubsystemSettings);
REGISTER_CLASS(nZVQLR100, tAI_ADCSettings);
