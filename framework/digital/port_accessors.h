#pragma once
// The readers of a device's ports with the primitive that combines them, or the writers with the one that splits.

#include "framework/digital/settings.h"
#include "framework/digital/stream_builder.h"
#include "framework/experts/settings_manager.h"

namespace nZVCDX100 {

class tPortAccessors {
  public:
    // Takes a primitive ID for each port of the device.
    void initialize(const tDigBuilderContext& context, tDigDirection direction, tStatus2& status);
    // Commits the readers or writers of the ports in the tree, and no others. Returns the primitive that has whole
    // records; kNoPrimitive for a tree without ports.
    u32 commit(tLineTree& tree, tStatus2& status);

    void uncommit(u32 port, tStatus2& status) { ports[port].uncommit(status); }
    void removeFromRuntime();

  private:
    std::vector<tSettingsManager<nZVCDR100::tImmedDigStreamSettings>> ports;
    tSettingsManager<nZVCDR100::tSplittingCombiningSettings> several;
};

// The ports of a task as one of its terminals: read or written whenever the task asks.
class tPortStream {
  public:
    void initialize(const tDigBuilderContext& context, tDigDirection direction, tStatus2& status);
    // Gives the primitive of the stream.
    u32 commit(tLineTree& tree, tStatus2& status);
    void uncommit(u32 port, tStatus2& status) { accessors.uncommit(port, status); }
    void removeFromRuntime();

    // Adds no terminal while the stream is not committed.
    void addTerminal(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) const;

  private:
    tPortAccessors accessors;
    tSettingsManager<nZVCDR100::tDigStreamSettings> stream;
    tStreamFlavor flavor = tStreamFlavor::input;
};

}
