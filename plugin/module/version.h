#pragma once
// Which versions of the plug-in a caller can work with.

#include "framework/platform/version.h"

namespace nZVQLR100 {

constexpr tSSVersion kCurrentVersion{0x1680C0D3};
constexpr tSSVersion kOldestCompatibleVersion{0x02004000};

tSSVersion getCurrentVersion(i32& status);
tSSVersion getOldestCompatibleVersion(i32& status);

// Whether the plug-in suits a caller that accepts the versions from `oldest` to `newest`: kInvertedVersionRange when
// the range is inverted, kVersionTooOld when it is wholly older than what the plug-in still serves, kVersionTooNew when
// it is wholly newer. The component's name is for the trace line and may be null.
void compareVersion(const tSSVersion& newest, const tSSVersion& oldest, i32& status, const char* component);

}
