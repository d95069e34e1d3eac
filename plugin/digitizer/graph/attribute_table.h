#pragma once
// The rows of the table from which a digitizer's attributes are made.

#include "plugin/digitizer/graph/accessible.h"
#include "plugin/digitizer/graph/support_group.h"

#include <span>

namespace nZVHSDE4QLR100 {

struct tAttributeRow {
    enum tStrategy : u32 { kFetch = 1, kTriggerDac = 2, kCommitsJClk = 4, kRetrievesJClk = 8, kPhaseDac = 16 };

    u32 id;
    tSupportGroup group;
    u32 strategies;
    // The default, as the attribute's type has it.
    double number = 0.0;
    std::u16string_view text = {};
    std::unique_ptr<tDepAttributeBase> (*create)(const tAttributeRow& row, tStatus2& status);
};

// The rows are in the order of their IDs.
std::span<const tAttributeRow> getDeviceAttributeRows();
std::span<const tAttributeRow> getChannelAttributeRows();

}
