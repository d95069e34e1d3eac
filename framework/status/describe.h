#pragma once
// A status as one sentence for people:
//
//   The value is not allowed: attribute 6216 = 20000000; at most 1000000; channel "ai0" (code -200077).

#include "framework/status/status.h"

#include <string>

namespace nZVMDBG100 {

std::u16string describe(const tStatus2& status);

// Names of attributes and of the values of enumerated ones, which a sentence then shows in place of the numbers. A
// library that knows some hands them over for as long as the object lives. An empty name stands for one it does not
// know.
class tNameSource {
  public:
    using tAttributeName = std::u16string_view (*)(u32 attributeID);
    using tEnumValueName = std::u16string_view (*)(u32 attributeID, u32 value);

    tNameSource(tAttributeName attributeName, tEnumValueName enumValueName);
    ~tNameSource();
    tNameSource(const tNameSource&) = delete;
    tNameSource& operator=(const tNameSource&) = delete;

    const tAttributeName attributeName;
    const tEnumValueName enumValueName;
};

}

using nZVMDBG100::describe;
using nZVMDBG100::tNameSource;
