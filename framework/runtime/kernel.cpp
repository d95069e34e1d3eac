#include "framework/runtime/kernel.h"

#include "framework/platform/current_host.h"
#include "framework/platform/host_name.h"

namespace nZVMRL100 {
namespace {

tByHost<iKernel> kernels;

}

tKernelConnection::tKernelConnection(std::string_view hostName, iKernel& connected) : kernel(connected) {
    kernels.add(hostName, kernel);
}
tKernelConnection::~tKernelConnection() { kernels.remove(kernel); }

iKernel* findKernel(std::string_view hostName, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    iKernel* kernel = kernels.find(tCurrentHost::resolve(hostName));
    if (!kernel) raise(status, kNoDevice);
    return kernel;
}

}
