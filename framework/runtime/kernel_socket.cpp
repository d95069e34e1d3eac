#include "framework/runtime/kernel_socket.h"

namespace nZVMRL100 {

tKernelSocket::tKernelSocket(std::string_view address, std::string_view listenerName, tStatus2& status) {
    constexpr std::string_view scheme = "vplktp://";
    const auto slash = address.find('/', scheme.size());
    if (!address.starts_with(scheme) || slash == std::string_view::npos)
        raise(status, kUndefined);
    else if (iKernel* kernel = findKernel(address.substr(scheme.size(), slash - scheme.size()), status))
        listener = kernel->openListener(address.substr(slash + 1), listenerName, status);
}

}
