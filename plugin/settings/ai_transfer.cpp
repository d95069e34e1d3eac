#include "plugin/settings/ai_transfer.h"

REGISTER_CLASS(nZVQLR100, tAIImmediateTransferSettings);
REGISTER_CLASS(nZVQLR100, tAIInterruptTransferSettings);
REGISTER_CLASS(nZVQLR100, tAI_DMATransferSettings);
REGISTER_CLASS(nZVQLR100, tAIDeviceFIFOSettings);
REGISTER_CLASS(nZVQLR100, tAI_WFNSCSettings);
