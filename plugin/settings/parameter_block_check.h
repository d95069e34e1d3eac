#pragma once
// Control requests bring their arguments in a parameter block; a supervisor refuses one that is missing.

#include "framework/runtime/control_block.h"

namespace nZVQLR100 {

struct tParameterBlockValidateHelper {
    // Raises kNullPointer when there is no block.
    static void checkNotNull(const nZVMRL100::tFixedSizeControlParameterBlock* block, tStatus2& status,
                             std::source_location where = std::source_location::current()) {
        if (!block) raise(status, kNullPointer, where);
    }
};

}
