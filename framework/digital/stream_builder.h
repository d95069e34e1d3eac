#pragma once
// A stream builder makes the primitives that transfer the samples of a digital task, and gives the channels their IDs.

#include "framework/digital/channel_group.h"
#include "framework/digital/control_provider.h"
#include "framework/streaming/terminal.h"

namespace nZVCDX100 {

// What all builders work with. Everything lives longer than they do.
struct tDigBuilderContext {
    nZVMEL200::iTaskFacade& task;
    tDigControlProviderExpert& controlProvider;
    const tDigDeviceCapabilities& capabilities;
    tLineTree& tree;
    tChannelGroup& group;
};

class iDigStreamBuilder : public nZVORB100::tInterface<iDigStreamBuilder, iTerminalProviderExpert> {
  public:
    // This is called once, before anything else.
    virtual void initialize(const tDigBuilderContext& context, tStatus2& status) = 0;
    // This runs after the immediate settings builder, because it refers to that builder's primitives.
    virtual void compile(tStatus2& status) = 0;
    // The task no longer uses that port.
    virtual void removeSubdevice(const tSubdeviceNode& subdevice, tStatus2& status) = 0;
    // Releases as much as it can, whatever fails.
    virtual void removeAllSettingsFromRuntime() = 0;
};

// Runs each step under a status of its own, and drops what fails.
template <class... Steps> void runDroppingErrors(Steps... steps) {
    const auto run = [](auto step) {
        tStatus2 dropped;
        guarded(dropped, [&] { step(dropped); });
    };
    (run(steps), ...);
}

template <class... Managers> void uncommitDroppingErrors(Managers&... managers) {
    runDroppingErrors([&managers](tStatus2& own) { managers.uncommit(own); }...);
}

}

DECLARE_IDENTITY(nZVCDX100::iDigStreamBuilder);
