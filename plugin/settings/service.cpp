#include "plugin/settings/service.h"

REGISTER_CLASS(nZVQLR100, tNessardBatchSettings);
REGISTER_CLASS(nZVQLR100, tRemoteChildDeviceDisablerSettings);
REGISTER_CLASS(nZVQLR100, tRemotingCalibrationManagerSettings);
