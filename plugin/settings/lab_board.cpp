#include "plugin/settings/lab_board.h"

REGISTER_CLASS(nZVQLR100, tVPSTransferSettings);
REGISTER_CLASS(nZVQLR100, tVPSSettings);
REGISTER_CLASS(nZVQLR100, tDMMSettings);
REGISTER_CLASS(nZVQLR100, tFGenSettings);
