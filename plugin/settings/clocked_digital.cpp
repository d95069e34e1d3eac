#include "plugin/settings/clocked_digital.h"

REGISTER_CLASS(nZVQLR100, tCDI_FIFOSettings);
REGISTER_CLASS(nZVQLR100, tCDO_FIFOSettings);
REGISTER_CLASS(nZVQLR100, tCDIImmediateTransferSettings);
REGISTER_CLASS(nZVQLR100, tCDOImmediateTransferSettings);
REGISTER_CLASS(nZVQLR100, tCDIInterruptTransferSettings);
REGISTER_CLASS(nZVQLR100, tCDOInterruptTransferSettings);
REGISTER_CLASS(nZVQLR100, tCDI_DMATransferSettings);
REGISTER_CLASS(nZVQLR100, tCDO_DMATransferSettings);
