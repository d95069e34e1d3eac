#include "plugin/settings/ao_second_generation.h"

REGISTER_CLASS(nZVQLR100, tAORefactorDACSettings);
REGISTER_CLASS(nZVQLR100, tAOImmedTransferSettings);
REGISTER_CLASS(nZVQLR100, tAOInterruptTransferSettings);
REGISTER_CLASS(nZVQLR100, tAOWaitForNextSampleClockSettings);
REGISTER_CLASS(nZVQLR100, tOutputDMATransferSettings);
REGISTER_CLASS(nZVQLR100, tOutputTimingControllerSettings);
