#include "framework/runtime/driver_broker.h"

namespace nZVMRL120 {
namespace {

nZVMRL100::tDriverClasses classesOf(const tDriverProxy& device, tStatus2& status) {
    auto* kernel = nZVMRL100::findKernel(device.getHostName(), status);
    return kernel ? kernel->getDriverClasses(device.getDeviceGUID(), status) : nZVMRL100::tDriverClasses();
}

}

void tDriverBroker::startDevice(const tDriverProxy& device, tStatus2& status) {
    const auto classes = classesOf(device, status);
    if (const auto initializer = createInstanceOf<nZVMRL100::iDriverInitializer>(classes.initializer, status))
        initializer->initialize(device, status);
}

void tDriverBroker::stopDevice(const tDriverProxy& device, tStatus2& status) {
    const auto classes = classesOf(device, status);
    if (const auto finalizer = createInstanceOf<iDriverFinalizer>(classes.finalizer, status))
        finalizer->finalize(device, status);
}

tOwned<iDriverClient> tDriverBroker::createDriverClient(const tDriverProxy& device, tStatus2& status) {
    const auto classes = classesOf(device, status);
    auto client = createInstanceOf<iDriverClient>(classes.client, status);
    if (client) client->initialize(device, status);
    if (status.isFatal()) return nullptr;
    return client;
}

}
