#pragma once
// The supervisors that maintain a device, as settings objects.

#include "plugin/settings/fields/service.h"

namespace nZVQLR100 {

class tNessardBatchSettings final : public tSettings<tNessardBatchSettings, tNessardBatchFields> {};
class tRemoteChildDeviceDisablerSettings final
    : public tSettings<tRemoteChildDeviceDisablerSettings, tRemoteChildDeviceDisablerFields> {};
class tRemotingCalibrationManagerSettings final
    : public tSettings<tRemotingCalibrationManagerSettings, tRemotingCalibrationManagerFields> {};

}
