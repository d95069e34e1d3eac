#pragma once
// What a device expert gains on a digitizer with onboard signal processing (OSP): its attributes, the builders of its
// settings, and the primitive that gets them.

#include "framework/devices/configuration_store.h"
#include "framework/experts/item_adder.h"
#include "framework/runtime/control_operation.h"
#include "framework/runtime/environment_id.h"

namespace nZVMEL200 {
class iTaskFacade;
}

namespace nZVHSDE4QLR100 {

class tDigitizerConfiguration;

// Until it is built for a device that has onboard processing, it does nothing and holds nothing.
class tOspDeviceAspect {
  public:
    struct tDevice {
        const IwqsObjectEZPtr& object; // names the coefficient file
        nZVORB100::tGUID guid;
        tEnvironmentID environment;
        bool hasProcessing;
        bool isBypassed;    // nothing is sent when an attribute changes while the task runs
        u32 statedPresence; // the default of kHasOnboardProcessing
    };

    tOspDeviceAspect();
    ~tOspDeviceAspect();

    // This is called once, after the configuration's own wiring and before its first verification. From then on the
    // configuration points into the aspect. Raises kDigitizerInternal for more than two channels.
    void build(nZVMEL200::iTaskFacade& task, const tDevice& device, tDigitizerConfiguration& configuration,
               tStatus2& status);

    // The ID is kNoPrimitive until the aspect is built.
    u32 getOspPrimitiveId() const;
    // Reserves the primitive the first time, and updates its settings afterwards.
    void requestOspSupervisor(tStatus2& status);
    void addCommitControlOperation(iItemAdder<tControlOperation>& operations, tStatus2& status) const;
    void addStartControlOperation(iItemAdder<tControlOperation>& operations, tStatus2& status) const;

  private:
    struct tProcessing;
    std::unique_ptr<tProcessing> processing; // null until it is built
};

}
