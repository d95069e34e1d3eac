#include "plugin/digitizer/experts/lanvex_device_expert.h"

#include "plugin/digitizer/eeprom/lanvex_map.h"

REGISTER_CLASS(nZVHSDE4QLR100, tLanvexDeviceExpert);

namespace nZVHSDE4QLR100 {

using namespace nZVHSDR4QLR100;

std::unique_ptr<iEepromMap> tLanvexDeviceExpert::createEepromMap(tStatus2& status) {
    return status.isFatal() ? nullptr : std::make_unique<tLanvexEepromMap>(productID, status);
}

tLanvexDeviceExpert::tDeviceLimits tLanvexDeviceExpert::initializeDeviceLimits(tStatus2&) {
    return {.maxSampleRate = productID == kSlowerLanvexProduct ? 5e7 : 1e8, .rawSampleBits = 8, .resolutionBits = 8};
}

}
