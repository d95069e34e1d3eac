#include "plugin/hardware/registers/numbered_register.h"

#include <bit>

#include "framework/status/catalogue/platform.h"

namespace nZVQLRLP100::nTarsk {
namespace {

constexpr u32 kNothingRead = 0xDEADBEEF, kNothing = 0xFFFFFFFF;

}

tTarsk::tRegister::tRegister(tTarsk& owner, u32 registerID) : map(owner), id(registerID), info(kRegisters.at(id)) {
    for (const tFieldTable& table : kFieldTables)
        if (id - table.first < table.count) fields = &table;
}

void tTarsk::tRegister::flush(tStatus2& status, bool force) {
    if (status.isFatal()) return;
    if (!isWritable()) return raise(status, kRegisterNotWritable);
    if (info.access == writable) map.flush(id, info, force);
}

void tTarsk::tRegister::refresh(tStatus2& status) {
    if (!isReadable()) return raise(status, kRegisterNotReadable);
    map.copies[id] = status.isFatal() ? info.mask() : map.registers.read<u16>(info.offset);
}

void tTarsk::tRegister::setField(u32 field, u32 value, tStatus2& status) {
    if (status.isFatal()) return;
    if (!fields || info.access == strobe) return raise(status, kRegisterNotWritable);
    if (!_accepts(field, value, status)) return;
    const u32 mask = fields->masks[field];
    const u32 next = (static_cast<u32>(map.copies[id]) & ~mask) | value << std::countr_zero(mask);
    if (info.access == writable)
        map.store(id, next);
    else
        map.copies[id] = next;
}

void tTarsk::tRegister::writeField(u32 field, u32 value, tStatus2& status, bool force) {
    if (status.isFatal()) return;
    if (!isWritable()) return raise(status, kRegisterNotWritable);
    if (!_accepts(field, value, status)) return;
    if (info.access == strobe) return map.send(id, info, value << std::countr_zero(fields->masks[field]));
    setField(field, value, status);
    flush(status, force);
}

u32 tTarsk::tRegister::getField(u32 field, tStatus2& status) const {
    if (status.isFatal()) return kNothing;
    if (!fields || info.access == strobe) {
        raise(status, kRegisterNotReadable);
        return kNothingRead;
    }
    if (!_accepts(field, 0, status)) return info.mask();
    const u32 mask = fields->masks[field];
    return (map.copies[id] & mask) >> std::countr_zero(mask);
}

u32 tTarsk::tRegister::readField(u32 field, tStatus2& status) {
    if (isReadable()) refresh(status);
    return getField(field, status);
}

u32 tTarsk::tRegister::getFieldMask(u32 field, tStatus2& status) const {
    if (status.isNotFatal() && !(fields && field < fields->masks.size())) raise(status, kOutOfRange);
    return status.isFatal() ? kNothing : fields->masks[field];
}

u32 tTarsk::tRegister::getFieldShift(u32 field, tStatus2& status) const {
    const u32 mask = getFieldMask(field, status);
    return status.isFatal() ? kNothing : mask ? std::countr_zero(mask) : 0;
}

tRegisterGroup* tTarsk::tRegister::getGroup() const { return info.group ? &map.groups[info.group - 1] : nullptr; }

bool tTarsk::tRegister::_accepts(u32 field, u32 value, tStatus2& status) const {
    if (!fields->accepts(field))
        raise(status, kOutOfRange);
    else if (const u32 mask = fields->masks[field]; value > mask >> std::countr_zero(mask))
        raise(status, kFieldOverflow);
    return status.isNotFatal();
}

}
