#pragma once
// A few primitives of one device, put into a runtime with settings that only their class name and their fields tell.

#include "framework/broker/byte_stream.h"
#include "framework/runtime/control_operation.h"
#include "framework/runtime/runtime.h"
#include "framework/runtime/settings.h"

class tDeviceTask {
  public:
    tDeviceTask(const nZVORB100::tGUID& deviceGUID, tStatus2& status)
        : device(deviceGUID), runtime(tRuntime::create({}, status)) {}

    struct tPrimitive {
        const char* name;
        const char* settingsClass;
        const char* supervisorClass;
        u32 environment;
    };

    // Gives the primitive's ID.
    template <class Fields> u32 add(const tPrimitive& primitive, Fields fields, tStatus2& status) {
        if (status.isFatal()) return kNoPrimitive;
        const u32 id = runtime->allocatePrimitiveID(status);
        fields.identifier = {device, primitive.name, 0};
        tPlainSettings<Fields> plain;
        plain.fields() = std::move(fields);
        plain.setRuntimePrimitiveID(id, status);
        nZVORB100::tByteWriter writer;
        plain.writeExternal(writer, status.plain());
        const auto settings = createInstanceOf<iPrimitiveSettings>(primitive.settingsClass, status);
        if (status.isFatal()) return kNoPrimitive;
        nZVORB100::tByteReader reader(writer.getBytes());
        settings->readExternal(reader, status.plain());
        changes.reserve(*settings, primitive.supervisorClass, {primitive.environment, 0, {}}, status);
        return id;
    }

    void commit(tStatus2& status) {
        if (status.isFatal()) return;
        runtime->apply(changes, status);
        runtime->reserve(status);
        runtime->commit(status);
    }

    void control(u32 primitiveID, u32 kind, tStatus2& status) {
        if (status.isNotFatal()) runtime->control(primitiveID, kind, nullptr, nullptr, status);
    }

    // Of a primitive that runs in this process.
    template <class Supervisor> Supervisor* getSupervisor(u32 primitiveID, tStatus2& status) {
        return status.isFatal() ? nullptr : castTo<Supervisor>(runtime->getSupervisor(primitiveID, status), status);
    }

  private:
    const nZVORB100::tGUID device;
    const std::unique_ptr<tRuntime> runtime;
    tRuntimeSpecificationChangeList changes;
};
