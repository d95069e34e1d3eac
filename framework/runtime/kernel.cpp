#include "framework/runtime/kernel.h"

#include "framework/platform/host_name.h"

#include <algorithm>
#include <mutex>
#include <vector>

namespace nZVMRL100 {
namespace {

struct tConnected {
    const tKernelConnection* connection;
    std::string hostName;
    iKernel* kernel;
};

std::mutex connectionsLock;
std::vector<tConnected> connections;

std::string_view canonical(std::string_view hostName) { return isLocalHost(hostName) ? std::string_view() : hostName; }

}

tKernelConnection::tKernelConnection(std::string hostName, iKernel& kernel) {
    const std::lock_guard lock(connectionsLock);
    connections.push_back({this, std::string(canonical(hostName)), &kernel});
}

tKernelConnection::~tKernelConnection() {
    const std::lock_guard lock(connectionsLock);
    std::erase_if(connections, [this](const tConnected& connected) { return connected.connection == this; });
}

iKernel* findKernel(std::string_view hostName, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    const std::lock_guard lock(connectionsLock);
    const auto found = std::find_if(connections.rbegin(), connections.rend(), [&](const tConnected& connected) {
        return connected.hostName == canonical(hostName);
    });
    if (found != connections.rend()) return found->kernel;
    raise(status, kNoDevice);
    return nullptr;
}

}
