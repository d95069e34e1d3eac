#include "framework/runtime/driver_broker.h"

#include "framework/status/guard.h"

namespace nZVMRL120 {
namespace {

nZVMRL100::tDriverClasses classesOf(const tDriverProxy& device, tStatus2& status) {
    auto* kernel = nZVMRL100::findKernel(device.getHostName(), status);
    return kernel ? kernel->getDriverClasses(device.getDeviceGUID(), status) : nZVMRL100::tDriverClasses();
}

}

void tDriverBroker::startDevice(const tDriverProxy& device, tStatus2& status) {
    guarded(status, [&] {
        const auto classes = classesOf(device, status);
        if (const auto initializer = createInstanceOf<nZVMRL100::iDriverInitializer>(classes.initializer, status))
            initializer->initialize(device, status);
    });
}

void tDriverBroker::stopDevice(const tDriverProxy& device, tStatus2& status) {
    guarded(status, [&] {
        const auto classes = classesOf(device, status);
        if (const auto finalizer = createInstanceOf<iDriverFinalizer>(classes.finalizer, status))
            finalizer->finalize(device, status);
    });
}

tOwned<iDriverClient> tDriverBroker::createDriverClient(const tDriverProxy& device, tStatus2& status) {
    return guarded(status, [&] {
        auto client = createInstanceOf<iDriverClient>(classesOf(device, status).client, status);
        if (client) client->initialize(device, status);
        return status.isFatal() ? nullptr : std::move(client);
    });
}

}
