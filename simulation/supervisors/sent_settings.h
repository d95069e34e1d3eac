#pragma once
// Reads settings that have come to the kernel side: the fields are known here, the plug-in's classes are not.

#include "framework/broker/byte_stream.h"
#include "framework/runtime/settings.h"

namespace nSimulation {

template <class Fields> Fields readSettings(std::span<const u8> externalForm, u32& primitiveID, tStatus2& status) {
    tPlainSettings<Fields> settings;
    nZVORB100::tByteReader reader(externalForm);
    settings.readExternal(reader, status.plain());
    primitiveID = settings.getRuntimePrimitiveID(status);
    return settings.fields();
}

template <class Fields> Fields readSettings(std::span<const u8> externalForm, tStatus2& status) {
    u32 ignored = 0;
    return readSettings<Fields>(externalForm, ignored, status);
}

}
