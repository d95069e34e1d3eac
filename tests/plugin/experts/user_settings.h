#pragma once
// What a test sets in a user's place, and which attributes a failure is about.

#include "framework/attributes/attribute.h"

#include <variant>

// An attribute and a value of its type: {kPauseTriggerType, tTriggerType::analogWindow}.
struct tUserSetting {
    template <class T> tUserSetting(tAttributeID<T> attribute, std::type_identity_t<T> wanted)
        : id(attribute), value(tStored<T>(wanted)) {}

    // Gives the attribute the value, or restores its default.
    void change(nZVMEL200::iAttribute* found, bool restores, tStatus2& status) const {
        std::visit(
            [&]<class T>(const T& typed) {
                if (auto* attribute = castToAttribute<tAttribute<T>>(found, status))
                    restores ? attribute->restoreDefault(status)
                             : attribute->setValue(tAttributeState::byUser, typed, status);
            },
            value);
    }

    u32 id;
    std::variant<i32, u32, u64, double, tText, tTexts, tNumbers> value;
};
using tUserSettings = std::vector<tUserSetting>;

// The owner is whatever gives out attributes by ID.
template <class Owner> void setAsUser(Owner& owner, const tUserSettings& settings, tStatus2& status) {
    for (const tUserSetting& setting : settings) setting.change(owner.getAttribute(setting.id, status), false, status);
}

inline std::vector<u32> getAttributesNamedIn(const tStatus2& status) {
    std::vector<u32> ids;
    if (const auto* description = status.getDescription())
        for (const auto& item : description->getItems())
            if (const auto* id = castTo<nZVMDBG100::tPropertyIDReportable>(item.value.get()))
                ids.push_back(id->getAttributeID());
    return ids;
}
