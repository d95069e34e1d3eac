#pragma once
// Resolves the two lists of a change detection: a line of the task is marked in its node, any other in the plan.

#include "plugin/digital/clocked/line_tree.h"

namespace nZVQLX100 {

struct tWatchedLines {
    std::span<const tText> rising, falling; // as "Dev1/port0/line0:3"; empty entries are skipped
};

// -200751 when there is no entry, -200648 for one of another device, -201020 for what is no line of port 0.
void markWatchedLines(const tWatchedLines& lists, std::string_view hostName,
                      const nZVCDX100::tDigDeviceCapabilities& device, nZVCDX100::tLineTree& tree, tCDIOPlan& plan,
                      tStatus2& status);

}
