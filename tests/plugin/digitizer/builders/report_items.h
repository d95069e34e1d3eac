/*
 * Lets a test compare the items of a status with one short string. The items are walked in the
 * order of the description, each is translated with plain separators and bare numbers, and the
 * result is UTF-8. A status without a description gives an empty string.
 */
#pragma once
// The items of a failure as one line of text.

#include "framework/status/report.h"
#include "framework/status/status.h"

#include <sstream>

struct tBareTranslator final : nZVMDBG100::iReportableTranslator {
    std::u16string separatorText() const override { return u","; }
    std::u16string emptyListText() const override { return {}; }
    std::u16string textOf(i64 value) const override { return toUtf16(std::to_string(value)); }
    std::u16string textOf(u64 value) const override { return toUtf16(std::to_string(value)); }
    std::u16string textOf(double value) const override { return toUtf16((std::ostringstream() << value).str()); }
    std::u16string textOf(std::u16string_view value) const override { return std::u16string(value); }
    std::u16string textOfAttribute(u32 id) const override { return textOf(u64{id}); }
    std::u16string textOfEnumValue(u32, u32 value) const override { return textOf(u64{value}); }
};

// "device 43=4932 115=100000000"
inline std::string itemsOf(const tStatus2& status) {
    std::u16string text;
    tStatus2 translating;
    if (const auto* description = status.getDescription())
        for (const auto& [key, item] : description->getItems()) {
            // The device item shows only that it is present; its value is left out.
            text += toUtf16(key == tReportKey::device ? " device" : ' ' + std::to_string(static_cast<u32>(key)) + '=');
            if (key != tReportKey::device) item->translate(tBareTranslator(), text, translating);
        }
    // Each item starts with a space, so the first one goes; on an empty text the erase does
    // nothing.
    return toUtf8(text).erase(0, 1);
}
