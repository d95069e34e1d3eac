#include "plugin/hardware/analog_output/memory_mapped_supervisor.h"

#include "framework/broker/instance.h"
#include "framework/runtime/control_operation.h"
#include "framework/status/always.h"
#include "plugin/hardware/device/device_id.h"

#include <cstring>

namespace nZVQLR100 {

using namespace nZVQLP100;
using nZVMRL110::iSoftwareActionStreamWritable;

namespace {

constexpr u32 kStreamActions[]{1, 2};

}

void tGenericAOMemoryMappedSupervisor::initialize(const iPrimitiveSettings& wanted, nZVORB100::tObject& owner,
                                                  tStatus2& status) {
    stream = castTo<iSoftwareActionStreamWritable>(&owner, status);
    setSettings(wanted, status);
}

void tGenericAOMemoryMappedSupervisor::setSettings(const iPrimitiveSettings& wanted, tStatus2& status) {
    const auto* own = castTo<tAOMemoryMappedSettings>(&wanted, status);
    guarded(status, [&] { settings = *own; });
}

void tGenericAOMemoryMappedSupervisor::reserve(tStatus2& status) {
    if (status.isFatal()) return;
    writer =
        tTarskAOMemoryMappedWriter::create(getDeviceID(settings.identifier.device, status), settings.channel, status);
    if (writer && _takesPartInActions())
        for (const u32 action : kStreamActions) stream->registerForSoftwareAction(action, status);
}

void tGenericAOMemoryMappedSupervisor::unreserve(tStatus2& status) {
    if (writer && _takesPartInActions())
        for (const u32 action : kStreamActions)
            always(status, [&](tStatus2& own) { stream->unregisterFromSoftwareAction(action, own); });
    writer.reset();
}

void tGenericAOMemoryMappedSupervisor::commit(tStatus2& status) {
    if (status.isNotFatal()) isStopped = false;
}

void tGenericAOMemoryMappedSupervisor::control(u32 request, tFixedSizeControlParameterBlock*,
                                               tFixedSizeControlParameterBlock*, tStatus2& status) {
    if (status.isFatal()) return;
    switch (request) {
    case tControlOperation::kCommit:
    case tControlOperation::kUncommit: return;
    case tControlOperation::kStop:
        if (!stream) return raise(status, kNullPointer);
        if (settings.softwareAction) stream->raiseSoftwareAction(iSoftwareActionStreamWritable::kIsDone, status);
        return;
    default: raise(status, kInternal);
    }
}

void tGenericAOMemoryMappedSupervisor::abort(tStatus2& status) {
    if (status.isNotFatal()) isStopped = true;
}

u32 tGenericAOMemoryMappedSupervisor::write(u32 writes, u32, std::span<const u8> values, tStatus2& status) {
    if (status.isNotFatal() && !writer) raise(status, kNullPointer);
    if (status.isNotFatal() && writes * sizeof(i16) > values.size()) raise(status, kOutOfRange);
    if (status.isFatal() || writes == 0) return 0;
    for (u32 i = 0; i < writes && (writes == 1 || !isStopped); ++i) {
        i16 value = 0;
        std::memcpy(&value, &values[i * sizeof value], sizeof value);
        writer->write(value);
    }
    if (writes > 1 && isStopped) raise(status, kAborted);
    return writes;
}

REGISTER_CLASS_AS("nZVQLR100::tGenericAOMemoryMappedSupervisor<nZVQLP100::tTarskAOMemoryMappedWriter>",
                  tGenericAOMemoryMappedSupervisor);

}
