#include "framework/runtime/identifiers.h"

namespace nZVMRL100 {

u64 tPrimitiveKey::hash() const {
    // several primitives of one device differ by name and number alone, so each part is mixed with what came before
    constexpr u64 kMix = 0x9E3779B97F4A7C15u;
    u64 code = std::hash<nZVORB100::tGUID>()(device);
    code = code * kMix ^ std::hash<std::string>()(name);
    return code * kMix ^ static_cast<u32>(number);
}

REGISTER_CLASS(nZVMRL100, tGUIDIdentifier);
REGISTER_CLASS(nZVMRL100, tStringIdentifier);
REGISTER_CLASS(nZVMRL100, tNumberIdentifier);
REGISTER_CLASS(nZVMRL100, tGeneralIdentifier);

}

DEFINE_IDENTITY(nZVMRL100::iResourceIdentifier);
DEFINE_IDENTITY(nZVMRL100::tGUIDIdentifier);
DEFINE_IDENTITY(nZVMRL100::tStringIdentifier);
DEFINE_IDENTITY(nZVMRL100::tNumberIdentifier);
DEFINE_IDENTITY(nZVMRL100::tGeneralIdentifier);
