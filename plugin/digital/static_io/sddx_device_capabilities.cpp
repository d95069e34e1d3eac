// What the library for static digital I/O learns about a board of this plug-in.

#include "framework/broker/registered.h"
#include "framework/digital/base_device_capabilities.h"
#include "framework/status/guard.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLR100 {

// Finds the product and its board during initialization and answers from the stored results
// afterwards. The watchdog questions are refused with kUndefined, in line with hasWatchdog.
class tSDDXDeviceCapabilities final
    : public tRegisteredDerived<tSDDXDeviceCapabilities, nZVSDDX000::tBaseDeviceCapabilities> {
  public:
    using tBaseDeviceCapabilities::initialize;
    void initialize(nZVMEL200::iTaskFacade& task, const IwqsObjectEZPtr& device, tStatus2& status) override {
        // The base class goes first, since the lookup below works with the host name and GUID of
        // the initialized object.
        tBaseDeviceCapabilities::initialize(task, device, status);
        guarded(status, [&] {
            const tMHWConfiguration configuration(hostName, status);
            productNumber = configuration.getDeviceConfiguration().getProductNumber(getGUID(), status);
            const tDeviceDescriptor* const board = findDeviceDescriptor(productNumber, status);
            if (!board) return raise(status, kUndefined);
            // A board without a digital part keeps the defaults of the members: tristate, but no
            // power-up states.
            if (board->digital) readKind(board->digital->powerUpStatesKind);
        });
    }

    bool supportsTristate() const override { return canTristate; }
    bool supportsPowerUpStates() const override { return hasPowerUpStates; }
    bool supportsLineAccess() const override { return true; }
    bool supportsHandshaking() const override { return false; }
    bool supportsOpenCollector() const override { return false; }
    u32 getProductNumber() const override { return productNumber; }
    u32 getProductVariant() const override { return 0; }
    double getWarmUpTime() const override { return 900.0; }

    bool hasWatchdog() const override { return false; }
    u32 getWatchdogPorts(tStatus2& status) const override { return refuse(0u, status); }
    u32 getWatchdogCounterBits(tStatus2& status) const override { return refuse(0u, status); }
    // The result is a reference, so even a refusal has to yield a real string; the address of a
    // member outlives the call.
    const std::string& getWatchdogSupervisorName(tStatus2& status) const override { return *refuse(&noName, status); }
    double getWatchdogTimebase(tStatus2& status) const override { return refuse(-1.0, status); }
    double getShortestWatchdogTimeout(tStatus2& status) const override { return refuse(-1.0, status); }
    double getLongestWatchdogTimeout(tStatus2& status) const override { return refuse(-1.0, status); }

  private:
    // Raises the error and still returns a value that fits the caller's type. As a default
    // argument, the source location is that of the calling method, so the error points there and
    // not here.
    template <class T>
    static T refuse(T answer, tStatus2& status, std::source_location where = std::source_location::current()) {
        raise(status, kUndefined, where);
        return answer;
    }

    void readKind(u32 kind) {
        // Kinds 2 and 3 give both abilities; 1, 4 and 5 give power-up states without tristate.
        // Other kinds, such as 0, give tristate alone.
        hasPowerUpStates = kind >= 1 && kind <= 5;
        canTristate = kind != 1 && kind != 4 && kind != 5;
    }

    bool hasPowerUpStates = false, canTristate = true;
    u32 productNumber = 0;
    const std::string noName;
};

}

REGISTER_CLASS(nZVQLR100, tSDDXDeviceCapabilities);
