#include "plugin/hardware/topographies/topography.h"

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

namespace {

template <class> struct tRegistrations;
template <std::size_t... Families> struct tRegistrations<std::index_sequence<Families...>> {
    std::tuple<nZVORB100::tRegistration<tTopography<Families>>...> all{kFamilies[Families].className...};
};
const tRegistrations<std::make_index_sequence<std::size(kFamilies)>> registrations;

}

}
