#include "framework/calibration/calibration_context.h"

#include "framework/broker/instance.h"
#include "framework/status/report.h"

#include <algorithm>

namespace nZVCAL100 {

void tCalibrationContext::store(u32 id, tValuePtr value) {
    entries.insert_or_assign(static_cast<i32>(id), std::move(value));
}

void tCalibrationContext::setEntry(u32 id, const iValue* value, tStatus2& status) {
    guarded(status, [&] {
        if (!value) return store(id, nullptr);
        tOwned<iValue> clone(castTo<iValue>(value->clone(status.plain())));
        if (status.isNotFatal()) store(id, std::move(clone));
    });
}

const iValue* tCalibrationContext::getEntry(u32 id, tStatus2& status) const {
    return guarded(status, [&]() -> const iValue* {
        const auto found = entries.find(static_cast<i32>(id));
        if (found != entries.end() && found->second) return found->second.get();
        raise(status, found == entries.end() ? kUndefined : kNullPointer, about(id));
        return nullptr;
    });
}

bool tCalibrationContext::includes(const tCalibrationContext& other, const tStatus2& status) const {
    return status.isNotFatal() && std::ranges::all_of(other.entries, [&](const auto& wanted) {
               const auto own = entries.find(wanted.first);
               if (own == entries.end()) return false;
               return own->second && wanted.second ? *own->second == *wanted.second : own->second == wanted.second;
           });
}

tCalibrationContext tCalibrationContext::mergedWith(const tCalibrationContext& additions, tStatus2& status) const {
    return guarded(status, [&] {
        tCalibrationContext merged = additions;
        merged.entries.insert(entries.begin(), entries.end());
        return merged;
    });
}

void tCalibrationContext::assign(const tCalibrationContext& other, tStatus2& status) {
    guarded(status, [&] { entries = tEntries(other.entries); });
}

}
