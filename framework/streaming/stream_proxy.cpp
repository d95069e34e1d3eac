#include "framework/streaming/stream_proxy.h"

#include "framework/runtime/passive_supervisor.h"
#include "framework/runtime/runtime.h"
#include "framework/streaming/stream.h"

#include <map>
#include <mutex>

DEFINE_IDENTITY(nZVMSRL100::tNetworkProxyPrimitiveSettings);
DEFINE_IDENTITY(nZVLMSRL100::tUserKernelProxyPrimitiveSettings);

namespace nZVMSRL100 {
namespace {

using tAddress = std::pair<std::string, std::string>; // host and name

struct tServed {
    tRuntime* runtime;
    u32 primitiveID;
};
std::mutex lock;
std::map<tAddress, tServed> dispatchers;

// What dispatchers and proxies have in common: an address, and no requests of their own.
template <class Self, class Supervisor> class tEndSupervisor
    : public tPassiveSupervisor<tRegistered<Self, Supervisor>> {
  public:
    void initialize(const iPrimitiveSettings& settings, nZVORB100::tObject& owner, tStatus2& status) override {
        served.runtime = castTo<tRuntime>(&owner, status);
        setSettings(settings, status);
    }
    void setSettings(const iPrimitiveSettings& settings, tStatus2& status) override {
        const auto* network = castTo<tNetworkProxyPrimitiveSettings>(&settings);
        const tStreamProxyFields* fields = network;
        if (!network) fields = castTo<nZVLMSRL100::tUserKernelProxyPrimitiveSettings>(&settings, status);
        if (status.isFatal()) return;
        address = {network ? network->hostName : std::string(), fields->dispatcherName};
        served.primitiveID = fields->servedPrimitiveID;
    }
    void control(u32, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*, tStatus2& status) override {
        raise(status, kOutOfRange);
    }

  protected:
    template <class Stream> Stream* findStream(tStatus2& status) const {
        std::unique_lock guard(lock);
        const auto found = dispatchers.find(address);
        if (found == dispatchers.end()) raise(status, kUndefined);
        if (status.isFatal()) return nullptr;
        const tServed target = found->second;
        guard.unlock();
        return castTo<Stream>(target.runtime->getStream(target.primitiveID, status), status);
    }

    tAddress address;
    tServed served{};
};

class tStreamDispatcherSupervisor final : public tEndSupervisor<tStreamDispatcherSupervisor, iPrimitiveSupervisor> {
  public:
    void reserve(tStatus2& status) override {
        const std::lock_guard guard(lock);
        const auto [place, isNew] = dispatchers.emplace(address, served);
        if (!isNew) return raise(status, kWrongState);
        entry = place;
    }
    void unreserve(tStatus2&) override {
        const std::lock_guard guard(lock);
        if (entry) dispatchers.erase(*entry);
        entry.reset();
    }

  private:
    std::optional<decltype(dispatchers)::iterator> entry;
};

class tInputStreamProxySupervisor final
    : public tEndSupervisor<tInputStreamProxySupervisor, iInputStreamPrimitiveSupervisor> {
  public:
    iInputStream* getInputStream(tStatus2& status) override { return findStream<iInputStream>(status); }
};

class tOutputStreamProxySupervisor final
    : public tEndSupervisor<tOutputStreamProxySupervisor, iOutputStreamPrimitiveSupervisor> {
  public:
    iOutputStream* getOutputStream(tStatus2& status) override { return findStream<iOutputStream>(status); }
};

}
}

REGISTER_CLASS(nZVMSRL100, tNetworkProxyPrimitiveSettings);
REGISTER_CLASS(nZVLMSRL100, tUserKernelProxyPrimitiveSettings);
REGISTER_CLASS(nZVMSRL100, tStreamDispatcherSupervisor);
REGISTER_CLASS(nZVMSRL100, tInputStreamProxySupervisor);
REGISTER_CLASS(nZVMSRL100, tOutputStreamProxySupervisor);
