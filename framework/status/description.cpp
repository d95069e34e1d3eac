#include "framework/status/description.h"

#include "framework/broker/clone.h"
#include "framework/broker/instance.h"

#include <algorithm>

namespace nZVMDBG100 {

void tStatus2Description::addReportItem(tReportKey key, std::shared_ptr<const iVariantReportable> value) {
    items.push_back({key, std::move(value)});
}

const iVariantReportable* tStatus2Description::find(tReportKey key) const {
    const auto found = std::ranges::find(items, key, &tItem::key);
    return found == items.end() ? nullptr : found->value.get();
}

nZVORB100::iCloneable* tStatus2Description::clone(i32& status) const { return cloneOf(*this, status); }

void tStatus2Description::writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const {
    writer.writeU32(static_cast<u32>(items.size()), status);
    for (const tItem& item : items) {
        writer.writeU32(static_cast<u32>(item.key), status);
        writer.writeObject(item.value.get(), status);
    }
}

void tStatus2Description::readExternal(nZVORB100::iObjectReader& reader, i32& status) {
    items.clear();
    for (u32 left = reader.readU32(status); left > 0 && status >= 0; --left) {
        const auto key = static_cast<tReportKey>(reader.readU32(status));
        const std::shared_ptr<nZVORB100::iExternalizable> object(reader.readObject(status),
                                                                 nZVORB100::tInstanceDeleter());
        if (status < 0) return;
        auto* value = castTo<iVariantReportable>(object.get());
        if (!value) return mergeCode(status, kWrongInterface);
        items.push_back({key, {object, value}});
    }
}

}

DEFINE_IDENTITY(nZVMDBG100::tStatus2Description);
REGISTER_CLASS(nZVMDBG100, tStatus2Description);
