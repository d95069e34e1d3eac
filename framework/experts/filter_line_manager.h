#pragma once
// The expert for the input filters of a device's terminals. The counter library makes it by class name and takes it
// through these steps:
//
//   initialize, then as often as something changes: configureLineFilter for each terminal, commit, and the control
//   operations

#include "framework/attributes/attribute.h"
#include "framework/experts/control_provider_expert.h"
#include "framework/routing/terminal_utilities.h"

namespace nZVQTCR100 {

// The attributes by which a user asks for the filter of one terminal.
struct tLineFilterAttributes {
    tAttribute<tText>& terminal;
    tAttribute<u32>& isEnabled;
    tAttribute<double>& minimumPulseWidth;  // seconds
    nZVMEL200::tAttributeBase& unsupported; // an attribute that the device lacks; the user must not set it
};

class iFilterLineManager : public nZVORB100::tInterface<iFilterLineManager, iControlProviderExpert> {
  public:
    // Each of the primitives gets all filters. The task and the terminal utilities live longer than the expert.
    virtual void initialize(const nZVORB100::tGUID& device, u32 primitiveCount, nZVMEL200::iTaskFacade& task,
                            iTerminalUtilities& terminals, tStatus2& status) = 0;
    virtual void configureLineFilter(const tLineFilterAttributes& attributes, tStatus2& status) = 0;
    virtual void commit(tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVQTCR100::iFilterLineManager);
