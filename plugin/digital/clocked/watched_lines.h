#pragma once
// Resolves the lists of rising and falling lines of a change detection: a line of the task is marked in its node, any
// other in the plan.

#include "plugin/digital/clocked/line_tree.h"

namespace nZVQLX100 {

struct tWatchedLines {
    std::span<const tText> rising, falling; // as "Dev1/port0/line0:3"; empty entries are skipped
};

// Raises kNoLinesToWatch when there is no entry, kWatchedLineOfOtherDevice for one of another device,
// kLineCannotBeWatched for what is no line of port 0.
void markWatchedLines(const tWatchedLines& lists, std::string_view hostName,
                      const nZVCDX100::tDigDeviceCapabilities& device, nZVCDX100::tLineTree& tree, tCDIOPlan& plan,
                      tStatus2& status);

}
