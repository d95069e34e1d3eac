#include "plugin/settings/empty_settings.h"

#include "framework/broker/clone.h"
#include "framework/broker/registered.h"

namespace nZVQLR100 {

using nZVORB100::tClassID;

void* const tEmptySettings::___classID = const_cast<void**>(&___classID);

tEmptySettings::tEmptySettings() = default;
tEmptySettings::tEmptySettings(const tEmptySettings&) = default;
tEmptySettings& tEmptySettings::operator=(const tEmptySettings&) = default;
tEmptySettings::~tEmptySettings() = default;

nZVORB100::iCloneable* tEmptySettings::clone(i32& status) const { return cloneOf(*this, status); }

void tEmptySettings::writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const {
    guarded(status, [&] { tPrimitiveSettings::writeExternal(writer, status); });
}

void tEmptySettings::readExternal(nZVORB100::iObjectReader& reader, i32& status) {
    guarded(status, [&] { tPrimitiveSettings::readExternal(reader, status); });
}

nZVORB100::tClass tEmptySettings::getClass(i32& status) const { return staticGetClass(status); }
nZVORB100::tClass tEmptySettings::staticGetClass(i32&) { return nZVORB100::tRegistration<tEmptySettings>::getClass(); }

void* tEmptySettings::___CPPKRLCast(tEmptySettings* object, tClassID wanted) {
    return wanted == &___classID ? object : object->tPrimitiveSettings::___CPPKRLDynamicCast(wanted);
}
const void* tEmptySettings::___CPPKRLCast(const tEmptySettings* object, tClassID wanted) {
    return ___CPPKRLCast(const_cast<tEmptySettings*>(object), wanted);
}
void* tEmptySettings::___CPPKRLDynamicCast(tClassID wanted) { return ___CPPKRLCast(this, wanted); }
const void* tEmptySettings::___CPPKRLDynamicCast(tClassID wanted) const { return ___CPPKRLCast(this, wanted); }
nZVORB100::tObject& tEmptySettings::___ORBGetTObject() { return *this; }

tEmptyRuntimeData::tEmptyRuntimeData() = default;
tEmptyRuntimeData::tEmptyRuntimeData(const tEmptyRuntimeData&) = default;
tEmptyRuntimeData& tEmptyRuntimeData::operator=(const tEmptyRuntimeData&) = default;
tEmptyRuntimeData::~tEmptyRuntimeData() = default;

void tEmptyRuntimeData::serialize(nZVORB100::iObjectWriter&, i32&) const {}
void tEmptyRuntimeData::deserialize(nZVORB100::iObjectReader&, i32&) {}
void tEmptyRuntimeData::checkStatus(i32&) const {}
void tEmptyRuntimeData::checkStatus(tStatus2&) const {}
u32 tEmptyRuntimeData::operator==(const tEmptyRuntimeData&) const { return 1; }
u32 tEmptyRuntimeData::operator!=(const tEmptyRuntimeData&) const { return 0; }

}

REGISTER_CLASS(nZVQLR100, tEmptySettings);
