#pragma once
// A runtime for work outside a task, such as an EEPROM access or a calibration. It is taken down when its owner is
// destroyed.
//
//   tScopedRuntime runtime(hostName, status);
//   const u32 id = runtime.add(settings, supervisorClass, tEnvironmentID::kKernel, status);
//   runtime.commit(status);
//   runtime.control(id, request, &in, &out, status);

#include "framework/runtime/runtime.h"

#include <functional>

namespace nZVQLR100 {

// Where the proxy of a stream on another host lives: in this process.
inline tEnvironmentID getNetworkProxyEnvironment() { return {tEnvironmentID::kProcess, 10}; }

// After a failed creation and after `close` there is no runtime, and requests raise kUndefined.
class tScopedRuntime {
  public:
    tScopedRuntime(std::string host, tStatus2& status);
    ~tScopedRuntime();
    tScopedRuntime(const tScopedRuntime&) = delete;
    tScopedRuntime& operator=(const tScopedRuntime&) = delete;

    // These add a primitive on one side of the runtime's host, or in any environment. Settings that have no ID get one,
    // which is returned. Both wait for the next commit, and so does an update.
    u32 add(iPrimitiveSettings& settings, std::string_view supervisorClass, u32 side, tStatus2& status);
    u32 add(iPrimitiveSettings& settings, std::string_view supervisorClass, const tEnvironmentID& environment,
            tStatus2& status);
    void update(const iPrimitiveSettings& settings, tStatus2& status, u32 side = tEnvironmentID::kKernel);

    // Applies the pending changes, then reserves and commits the new primitives. Raises kDeviceNotPresent when the
    // device has gone.
    void commit(tStatus2& status);
    // Sends a request to a primitive; a missing block is null.
    void control(u32 primitiveID, u32 request, tFixedSizeControlParameterBlock* in,
                 tFixedSizeControlParameterBlock* out, tStatus2& status);
    void send(u32 primitiveID, u32 request, tStatus2& status) {
        control(primitiveID, request, nullptr, nullptr, status);
    }

    // Runs every step whatever the status holds and whatever fails on the way.
    void close(tStatus2& status);

    // The runtime itself, for all other operations; null on an error.
    tRuntime* get(tStatus2& status);
    // The stream of a primitive; raises kWrongInterface and returns null when it is of another kind.
    template <class Stream> Stream* getStream(u32 primitiveID, tStatus2& status) {
        return get(status) ? castTo<Stream>(runtime->getStream(primitiveID, status), status) : nullptr;
    }

  private:
    const std::string hostName;
    std::unique_ptr<tRuntime> runtime;
    tRuntimeSpecificationChangeList changes;
    std::vector<u32> primitives;
};

// Hands the call a supervisor in a process of another host, which exists for this call alone.
void callRemoteSupervisor(const std::string& hostName, iPrimitiveSettings& settings, std::string_view supervisorClass,
                          tStatus2& status, const std::function<void(tScopedRuntime&, u32 primitiveID)>& call);

}
