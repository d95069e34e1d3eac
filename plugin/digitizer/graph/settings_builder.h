#pragma once
// The base of the builders, which turn attributes into fields of the runtime settings:
//
//   class tDelayBuilder final : public tGavrikSettingsBuilder {
//     public:
//       tDelayBuilder(const tBuilderContext& context, tAttributes& attributes, double& target)
//           : tGavrikSettingsBuilder(context), delay(*this, attributes[kReferenceTriggerDelay]),
//             period(*this, attributes.clockPeriod), field(target) {}
//
//     private:
//       void compute(tStatus2& status) override { field = delay.getDesiredValue(status) / period.getValue(status); }
//
//       tReads<double> delay, period;
//       double& field;
//   };
//
// A builder updates what it reads in the order in which its accessors were constructed.

#include "framework/routing/terminal_utilities.h"
#include "plugin/digitizer/graph/accessors.h"
#include "plugin/digitizer/graph/capabilities.h"

namespace nZVHSDE4QLR100 {

struct tBuilderContext {
    nZVORB100::tGUID deviceGuid;
    iTerminalUtilities& terminalUtilities;
    tDigitizerCapabilities& capabilities;
    tDependency& root; // runs its builders in the order of their construction
};

class tGavrikSettingsBuilder : public tDependency {
  protected:
    explicit tGavrikSettingsBuilder(const tBuilderContext& context)
        : deviceGuid(context.deviceGuid), terminalUtilities(context.terminalUtilities),
          capabilities(context.capabilities) {
        context.root.dependOn(*this);
    }

    void compute(tStatus2& status) override = 0;

    const nZVORB100::tGUID deviceGuid;
    iTerminalUtilities& terminalUtilities;
    tDigitizerCapabilities& capabilities;
};

}
