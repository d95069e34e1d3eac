#pragma once
// The external form of one attribute on all lines of a channel. Nothing is written unless the user has set it on one of
// them; then it counts as user-set on all. Equal values are one record, and others a list:
//
//   u16 16, u32 size, a record for each line, u16 65535
//
// The size is nominal, so a reader goes by the closing word.

#include "framework/attributes/attribute.h"

namespace nZVQLX100 {

template <class T>
void exportMultiAttribute(std::span<tAttribute<T>* const> list, nZVORB100::iObjectWriter& writer, tStatus2& status) {
    constexpr u16 opening = 16, closing = 0xFFFF;
    constexpr u32 recordBytes = 10 + sizeof(T);
    const auto isUserSet = [](const auto* attribute) { return attribute->getState() == tAttributeState::byUser; };
    if (std::ranges::none_of(list, isUserSet)) return;
    for (tAttribute<T>* attribute : list)
        if (!isUserSet(attribute))
            attribute->_storeValue(tAttributeState::byUser, attribute->getRequestedValue(), status);
    if (status.isFatal()) return;

    const T& first = list.front()->getRequestedValue();
    if (std::ranges::all_of(list, [&](const auto* attribute) { return attribute->getRequestedValue() == first; }))
        return list.front()->exportUserDesiredValue(writer, status);
    writer.writeU16(opening, status.plain());
    writer.writeU32(recordBytes * static_cast<u32>(list.size()) + 4, status.plain());
    for (const tAttribute<T>* attribute : list) attribute->exportUserDesiredValue(writer, status);
    writer.writeU16(closing, status.plain());
}

}
