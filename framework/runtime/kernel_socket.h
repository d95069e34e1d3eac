#pragma once
// The path from a hardware primitive to its other half on the kernel side, which listens under a name and answers
// numbered requests. Requests and answers are blocks of a fixed size.

#include "framework/runtime/kernel.h"

namespace nZVMRL100 {

class tKernelSocket {
  public:
    // The address names a host and a component of its kernel side: "vplktp://localhost/zvqlrk". Raises kNoDevice when
    // there is no such host or listener.
    tKernelSocket(std::string_view address, std::string_view listenerName, tStatus2& status);

    // Nothing is asked on a status that holds an error.
    void ask(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status) {
        if (status.isNotFatal()) listener->answer(request, in, out, status);
    }
    // Sends and receives plain structs as the blocks.
    template <class In, class Out> void ask(u32 request, const In& in, Out& out, tStatus2& status) {
        ask(request, {reinterpret_cast<const u8*>(&in), sizeof in}, {reinterpret_cast<u8*>(&out), sizeof out}, status);
    }

  private:
    std::unique_ptr<iKernelListener> listener;
};

}

using nZVMRL100::tKernelSocket;
