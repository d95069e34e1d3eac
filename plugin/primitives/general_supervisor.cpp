#include "plugin/primitives/general_supervisor.h"

#include "framework/runtime/control_operation.h"
#include "framework/runtime/identifiers.h"
#include "framework/runtime/resource_pool.h"
#include "framework/status/always.h"
#include "framework/status/report.h"
#include "plugin/primitives/resources.h"

namespace nZVGPL4QLR100 {
namespace {

void release(const iResourceIdentifier& resource, tStatus2& status) {
    always(status, [&](tStatus2& own) { tResourcePool::instance().releaseResource(resource, own); });
}

}

tGeneralPrimitiveSupervisor::~tGeneralPrimitiveSupervisor() {
    tStatus2 dropped;
    if (reserved) release(*reserved, dropped);
}

void tGeneralPrimitiveSupervisor::setSettings(const iPrimitiveSettings& changed, tStatus2& status) {
    if (status.isFatal()) return;
    settings.assignCloneOf(changed, status);
    if (!settings) return raise(status, kWrongInterface);
    if (isCommitted) primitive->configure(*settings, status);
    nameDevice(status);
}

void tGeneralPrimitiveSupervisor::reserve(tStatus2& status) {
    if (status.isFatal()) return;
    if (!settings || !settings->identifier) return raise(status, kUndefined);
    tOwnedCopy<iResourceIdentifier> wanted;
    wanted.assignCloneOf(*settings->identifier, status);
    if (status.isFatal()) return;
    iLeafResourcePool* const granted = tResourcePool::instance().reserveResource(*wanted, status);
    if (!granted) return;

    const auto* const resource = castTo<iHardwarePrimitiveResource>(granted, status);
    if (resource && !resource->getResource()) {
        raise(status, kUndefined);
        nameDevice(status);
    }
    if (status.isFatal()) return release(*wanted, status);
    unreserve(status);
    reserved = std::move(wanted);
    primitive = resource->getResource();
}

void tGeneralPrimitiveSupervisor::unreserve(tStatus2& status) {
    if (status.isFatal()) return;
    if (reserved)
        release(*reserved, status);
    else if (!settings)
        raise(status, kUndefined);
    nameDevice(status);
    reserved.reset();
    primitive = nullptr;
    isCommitted = false;
}

void tGeneralPrimitiveSupervisor::control(u32 request, tFixedSizeControlParameterBlock* in,
                                          tFixedSizeControlParameterBlock* out, tStatus2& status) {
    if (status.isFatal()) return;
    if (request == tControlOperation::kUncommit) {
        isCommitted = false;
        return;
    }
    if (!settings) return raise(status, kUndefined);
    switch (request) {
    case tControlOperation::kCommit:
        if (hasPrimitive(status)) primitive->configure(*settings, status);
        if (status.isNotFatal()) isCommitted = true;
        break;
    case tGeneralRequest::kUpdateSettings: update(in, status); break;
    case tGeneralRequest::kGetObject: writeObject(out, status); break;
    default:
        if (hasPrimitive(status)) primitive->control(request, in, out, status);
    }
    nameDevice(status);
}

void tGeneralPrimitiveSupervisor::unwind(tStatus2& status) {
    if (status.isFatal()) return;
    isCommitted = false;
    if (primitive) primitive->unconfigure(status);
    nameDevice(status);
}

void tGeneralPrimitiveSupervisor::update(tFixedSizeControlParameterBlock* in, tStatus2& status) {
    if (!in) return raise(status, kNullPointer);
    const auto object = in->readObject(status);
    const auto* const changed = castTo<tGeneralPrimitiveSettings>(object.get());
    if (!changed) return raise(status, kWrongInterface);
    settings->assignFrom(*changed, status);
    if (isCommitted && status.isNotFatal()) primitive->configure(*changed, status);
}

void tGeneralPrimitiveSupervisor::writeObject(tFixedSizeControlParameterBlock* out, tStatus2& status) {
    if (!hasPrimitive(status)) return;
    if (!out) return raise(status, kNullPointer);
    const auto* const object = castTo<nZVORB100::iExternalizable>(primitive->getObject(status));
    out->writeObject(object, status);
}

bool tGeneralPrimitiveSupervisor::hasPrimitive(tStatus2& status) const {
    if (!primitive) raise(status, kUndefined);
    return primitive != nullptr;
}

// Gives an error that has no description the device as its subject.
void tGeneralPrimitiveSupervisor::nameDevice(tStatus2& status) const {
    if (status.isNotFatal() || status.getDescription() || !settings) return;
    tStatus2 dropped; // without memory the error stays as it is
    if (const auto* const general = castTo<tGeneralIdentifier>(settings->identifier.get()))
        guarded(dropped, [&] { status.setDescription(aboutDevice(general->device)); });
}

}

REGISTER_CLASS(nZVGPL4QLR100, tGeneralPrimitiveSupervisor);
