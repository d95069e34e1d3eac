#include "plugin/digitizer/graph/accessible.h"

namespace nZVHSDE4QLR100 {

u32 tDepAttributeBase::getAttributeID() {
    const auto* attribute = getAttribute();
    return attribute ? attribute->getID() : 0;
}

bool tDepAttributeBase::hasChanged() {
    const auto* attribute = getAttribute();
    return attribute && attribute->hasChanged();
}

void tDepAttributeBase::invalidateIfChanged(tStatus2& status) {
    if (status.isFatal() || !hasChanged()) return;
    invalidate(status);
    if (!isWatched) return;
    // A watcher runs without updating the attribute, which may thus be dirty while the watcher is clean.
    invalidateDependents(status);
    getAttribute()->markUnchanged();
}

void tDepAttributeBase::clear(tStatus2& status) {
    if (status.isFatal()) return;
    tDependency::clear(status);
    if (auto* attribute = getAttribute()) attribute->markUnchanged();
}

void tDepAttributeBase::attachWatcher(tDependency& builder) {
    addDependent(builder);
    isWatched = true;
}

bool tDepAttributeBase::attachWriter(tDependency& builder, tStatus2& status) {
    if (!writePermitted) raise(status, kSecondWriter, about(getAttributeID()));
    if (status.isFatal()) return false;
    dependOn(builder);
    writePermitted = false;
    return true;
}

bool tDepAttributeBase::attachCoercer(tDependency& builder, tStatus2& status) {
    if (!attachWriter(builder, status)) return false;
    addDependent(builder);
    builder.addPostUpdate(*this);
    return true;
}

}
