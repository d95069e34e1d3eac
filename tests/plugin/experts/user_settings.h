#pragma once
// What a test sets in a user's place, and which attributes a failure is about.

#include "framework/attributes/attribute.h"

#include <variant>

using tUserSetting = std::pair<u32, std::variant<i32, u32, u64, double, const char16_t*, tTexts>>;
using tUserSettings = std::vector<tUserSetting>;

// The owner is whatever gives out attributes by ID.
template <class Owner> void setAsUser(Owner& owner, const tUserSettings& settings, tStatus2& status) {
    for (const auto& [id, value] : settings)
        std::visit(
            [&, wanted = id](auto known) {
                using tKnown = decltype(known);
                using T = std::conditional_t<std::is_pointer_v<tKnown>, tCaseInsensitiveBasicString, tKnown>;
                if (auto* attribute = castToAttribute<tAttribute<T>>(owner.getAttribute(wanted, status), status))
                    attribute->setValue(tAttributeState::byUser, T(known), status);
            },
            value);
}

inline std::vector<u32> getAttributesNamedIn(const tStatus2& status) {
    std::vector<u32> ids;
    if (const auto* description = status.getDescription())
        for (const auto& item : description->getItems())
            if (const auto* id = castTo<nZVMDBG100::tPropertyIDReportable>(item.value.get()))
                ids.push_back(id->getAttributeID());
    return ids;
}
