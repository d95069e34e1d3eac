#include "plugin/settings/ao_first_generation.h"

REGISTER_CLASS(nZVQLR100, tAOMemoryMappedSettings);
REGISTER_CLASS(nZVQLR100, tAO_DACSettings);
REGISTER_CLASS(nZVQLR100, tAO_DACTransferSettings);
REGISTER_CLASS(nZVQLR100, tAO_FIFOSettings);
REGISTER_CLASS(nZVQLR100, tAOGroundRefSettings);
REGISTER_CLASS(nZVQLR100, tAOTimingControllerSettings);
