#include "plugin/hardware/topographies/topography.h"

#include "framework/broker/registered_rows.h"
#include "framework/status/guard.h"

namespace nTopographies {

void tSharedTopography::acquire(tStatus2& status) {
    if (status.isFatal()) return;
    const std::lock_guard guard(lock);
    ++users;
    if (!information)
        information =
            guarded(status, [&] { return nZVMRU230::tDecompressor::decompressTopography(terminals, status); });
}

void tSharedTopography::release(tStatus2& status) {
    if (status.isFatal()) return;
    const std::lock_guard guard(lock);
    if (users && --users == 0) information.reset();
}

const nZVMRU210::tTopographyInformation* tSharedTopography::getInformation() {
    const std::lock_guard guard(lock);
    return information.get();
}

static const tRowRegistrations<tTopography, kFamilies> registrations;

}
