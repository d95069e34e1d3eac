#include "framework/calibration/digitizer_calibration.h"

DEFINE_IDENTITY(nZVDSS4QLR100::iDriverRecipient);
DEFINE_IDENTITY(nZVCAL100::iDigitizerAdjustments);
