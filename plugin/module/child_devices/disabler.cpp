#include "plugin/module/child_devices/disabler.h"

#include "framework/devices/driver_requests.h"
#include "framework/runtime/driver_broker.h"
#include "framework/status/report.h"

namespace nZVQLR100 {
namespace {

using nZVORB100::tGUID;
using tAdapter = nZVMRL100::iDriverClientCompatibilityAdapter;

// The count that a driver reports sizes a buffer.
constexpr u32 kMostChildren = 65'535;

std::vector<tGUID> listChildren(const tDriverProxy& device, tStatus2& status) {
    const u32 count = device.query(nDriverRequest::kCountChildren, status);
    if (count > kMostChildren) raise(status, kOutOfRange, tReport().refused(count).between(0u, kMostChildren));
    if (status.isFatal() || count == 0) return {};
    tFixedSizeControlParameterBlock answer(std::size_t{nDriverRequest::kBytesForChild} * count);
    device.control(nDriverRequest::kListChildren, nullptr, &answer, status);
    std::vector<tGUID> children(status.isFatal() ? 0 : count);
    for (tGUID& child : children) answer.readBytes(child.bytes, status);
    return children;
}

// Some clients are their own adapter, others give it out on request.
tAdapter* findAdapter(nZVMRL120::iDriverClient& client, tStatus2& status) {
    if (auto* adapter = castTo<tAdapter>(&client)) return adapter;
    return nZVMRL120::queryInterface<tAdapter>(client, "nZVMRL100::iDriverClientCompatibilityAdapter", status);
}

void switchChild(const tDriverProxy& parent, const tGUID& child, void (tAdapter::*action)(tStatus2&),
                 tStatus2& status) {
    guarded(status, [&] {
        tStatus2 finding;
        const auto client = tDriverBroker::createDriverClient(tDriverProxy(child, parent.getHostName()), finding);
        tAdapter* const adapter = client ? findAdapter(*client, finding) : nullptr;
        if (!adapter) return raise(status, kNoDevice);
        (adapter->*action)(status);
    });
}

}

void tChildDeviceDisabler::disableChildDevices(tStatus2& status) {
    const std::vector<tGUID> children = listChildren(device, status);
    std::size_t next = children.size();
    while (next > 0 && status.isNotFatal()) switchChild(device, children[--next], &tAdapter::compatibilityOpen, status);
    if (status.isNotFatal()) return;
    while (++next < children.size()) {
        tStatus2 dropped;
        switchChild(device, children[next], &tAdapter::compatibilityClose, dropped);
    }
}

void tChildDeviceDisabler::enableChildDevices(tStatus2& status) {
    for (const tGUID& child : listChildren(device, status))
        always(status, [&](tStatus2& own) { switchChild(device, child, &tAdapter::compatibilityClose, own); });
}

}
