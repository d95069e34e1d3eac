#include "plugin/lab_board/multimeter/device_expert.h"

#include "plugin/lab_board/multimeter/channel_expert.h"

namespace nZVQLX100 {

bool tDMMDeviceExpert::addTerminals(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) {
    terminals.add(
        {{tEnvironmentID::kKernel}, tDMMChannelExpert::kSampleSize, multimeter.getPrimitiveID(), tStreamFlavor::input},
        status);
    return status.isNotFatal();
}

void tDMMDeviceExpert::getSupportedSyncStrategies(iItemAdder<std::string>& names, tStatus2& status) {
    guarded(status, [&] { names.add("nZVMAS100::tHarlo2SyncStrategy", status); });
}

}

REGISTER_CLASS(nZVQLX100, tDMMDeviceExpert);
