#include "framework/runtime/primitive_settings.h"

namespace nZVMRL100 {

void tPrimitiveSettings::setRuntimePrimitiveID(u32 id, tStatus2& status) {
    if (status.isNotFatal()) runtimePrimitiveID = id;
}

u32 tPrimitiveSettings::getRuntimePrimitiveID(tStatus2& status) const {
    return status.isFatal() ? kNoPrimitive : runtimePrimitiveID;
}

void tPrimitiveSettings::writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const {
    writer.writeU32(runtimePrimitiveID, status);
}

void tPrimitiveSettings::readExternal(nZVORB100::iObjectReader& reader, i32& status) {
    const u32 id = reader.readU32(status);
    if (status >= 0) runtimePrimitiveID = id;
}

}

DEFINE_IDENTITY(nZVMRL100::iPrimitiveSettings);
DEFINE_IDENTITY(nZVMRL100::tPrimitiveSettings);
