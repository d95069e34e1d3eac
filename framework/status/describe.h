#pragma once
// A status as one sentence for people:
//
//   The value is not allowed: attribute sampleClockEdge (4865, edge of the sample clock) = 10214;
//   allowed: rising, falling (code -200077).

#include "framework/status/status.h"

#include <string>

namespace nZVMDBG100 {

std::u16string describe(const tStatus2& status);

}

using nZVMDBG100::describe;
