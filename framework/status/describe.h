#pragma once
// A status as one sentence for people:
//
//   The value is not allowed: attribute 6216 = 20000000; at most 1000000; channel "ai0" (code -200077).

#include "framework/status/status.h"

#include <string>

namespace nZVMDBG100 {

// What an attribute is for, in a few words; empty when that is not known.
using tRoleOfAttribute = std::string_view (*)(u32 attributeID);

// With the roles, attributes are no mere numbers: "attribute 4932 (rate of the sample clock, in Hz) = 1000".
std::u16string describe(const tStatus2& status, tRoleOfAttribute getRole = nullptr);

}

using nZVMDBG100::describe;
