// The setters and getters of an EEPROM map, by the type of the value.

#include "plugin/digitizer/eeprom/entries.h"
#include "plugin/digitizer/eeprom/entry_report.h"
#include "plugin/digitizer/eeprom/map_interface.h"
#include "plugin/support/text_conversion.h"

#include <algorithm>
#include <optional>

namespace nZVHSDR4QLR100 {
namespace {

using tContent = tEepromMapValue::tContent;

// Converts a value to the type of an entry, which the argument shows.
template <class Value> auto convertFrom(const Value& value) {
    return [&value]<class T>(const T&) { return static_cast<T>(value); };
}

std::optional<std::string_view> findNarrowText(const tContent& content) {
    if (const auto* text = std::get_if<tShortText>(&content)) return text->getText();
    if (const auto* text = std::get_if<std::string>(&content)) return *text;
    return {};
}

}

template <class... Accepted, class Convert> void iEepromMap::set(tName name, Convert convert, tStatus2& status) {
    tEepromMapEntry* const entry = findEntryToChange(name, status);
    if (!entry) return;
    const u32 size = entry->defaultValue.getSize();
    const auto storeAs = [&]<class T>(const T* ofItsType) {
        if (!ofItsType) return false;
        T content = convert(*ofItsType);
        if constexpr (std::ranges::range<T>)
            if (const u32 most = size / sizeof content[0]; content.size() > most)
                raise(status, kDigitizerFault, aboutEntry(name).add(tReportKey::upperBound, most));
        storeValue(*entry, {std::move(content), size, status}, status);
        return true;
    };
    if (!(storeAs(std::get_if<Accepted>(&entry->defaultValue.getContent())) || ...))
        raise(status, kWrongEepromEntryType, aboutEntry(name));
}

void iEepromMap::setTextValue(tName name, std::string_view text, tStatus2& status) {
    const auto convert = [&]<class T>(const T&) {
        if constexpr (std::is_same_v<T, std::u16string>)
            return convertToWide(text, status);
        else
            return T(text);
    };
    set<tShortText, std::string, std::u16string>(name, convert, status);
}

void iEepromMap::setWideTextValue(tName name, std::u16string_view text, tStatus2& status) {
    set<std::u16string>(name, convertFrom(text), status);
}

void iEepromMap::setUnsignedValue(tName name, u64 number, tStatus2& status) {
    set<u8, u16, u32, u64>(name, convertFrom(number), status);
}

void iEepromMap::setSignedValue(tName name, i64 number, tStatus2& status) {
    set<i8, i16, i32, i64>(name, convertFrom(number), status);
}

void iEepromMap::setFloatValue(tName name, double number, tStatus2& status) {
    set<float, double>(name, convertFrom(number), status);
}

void iEepromMap::setF32ArrayValue(tName name, std::vector<float> list, tStatus2& status) {
    set<std::vector<float>>(name, convertFrom(list), status);
}

void iEepromMap::setNumericValue(tName name, tEepromType type, u64 integer, double real, tStatus2& status) {
    switch (type) {
    case tEepromType::u8:
    case tEepromType::u16:
    case tEepromType::u32:
    case tEepromType::u64: return setUnsignedValue(name, integer, status);
    case tEepromType::i8:
    case tEepromType::i16:
    case tEepromType::i32:
    case tEepromType::i64: return setSignedValue(name, static_cast<i64>(integer), status);
    case tEepromType::f32:
    case tEepromType::f64: return setFloatValue(name, real, status);
    default:
        if (checkIsRead(status)) raise(status, kWrongEepromEntryType, aboutEntry(name));
    }
}

std::string iEepromMap::getTextValue(tName name, tStatus2& status) const {
    const auto text = findNarrowText(getValue(name, status).getContent());
    if (!text) raise(status, kEepromEntryIsNoText, aboutEntry(name));
    return std::string(text.value_or(""));
}

std::u16string iEepromMap::getWideTextValue(tName name, tStatus2& status) const {
    if (const auto* text = std::get_if<std::u16string>(&getValue(name, status).getContent())) return *text;
    return convertToWide(getTextValue(name, status), status);
}

std::vector<float> iEepromMap::getF32ArrayValue(tName name, tStatus2& status) const {
    const auto* list = std::get_if<std::vector<float>>(&getValue(name, status).getContent());
    return list ? *list : std::vector<float>();
}

tEntryStatistics iEepromMap::getEntryStatistics(tStatus2& status) const {
    tEntryStatistics statistics;
    for (const std::string& name : getEntryNames(status)) {
        ++statistics.count;
        statistics.longestName = std::max(statistics.longestName, static_cast<u32>(name.size()));
    }
    return statistics;
}

}
