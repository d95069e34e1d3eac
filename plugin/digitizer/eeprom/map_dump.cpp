// The fields of an EEPROM map as text, for calibration logs.

#include "plugin/digitizer/eeprom/eeprom_map.h"
#include "plugin/support/format_text.h"
#include "plugin/support/text_conversion.h"

#include <algorithm>
#include <cinttypes>

namespace nZVHSDR4QLR100 {
namespace {

// In the order of tEepromType.
constexpr const char* kTypeTexts[]{"bad", "u32", "u16", " u8", "i32", "i16", " i8", "f32",
                                   "f64", "str", "Str", "WSt", "u64", "i64", "lst"};

// Turns the content of a value into text, with one overload for each kind of content that
// std::visit may find.
struct tValueText {
    std::string operator()(std::monostate) const { return "0 (0x0)"; }
    // The decimal number is signed and the hexadecimal one padded to the width of the type: a u16
    // of 8 gives "8 (0x0008)", and a u32 of 0xFFFFFFFF gives "-1 (0xffffffff)".
    template <std::integral T> std::string operator()(T number) const {
        if constexpr (sizeof number == 8)
            return format("%" PRId64 " (0x%016" PRIx64 ")", static_cast<i64>(number), static_cast<u64>(number));
        else
            return format("%d (0x%0*x)", static_cast<i32>(number), int{2 * sizeof number}, static_cast<u32>(number));
    }
    std::string operator()(std::floating_point auto number) const { return format("%10.3e", double{number}); }
    std::string operator()(const tShortText& text) const { return std::string(text.getText()); }
    // Going through c_str() ends the text at its first zero character, so padding behind it is not
    // printed.
    std::string operator()(const std::string& text) const { return text.c_str(); }
    std::string operator()(const std::u16string& text) const { return convertToNarrow(text, status); }
    std::string operator()(const std::vector<float>& list) const {
        std::string text;
        for (const float element : list) (text += text.empty() ? "" : " ") += (*this)(element);
        return text;
    }

    tStatus2& status;
};

// The type serves as an index into kTypeTexts, so a new tEepromType needs its text at the same
// position.
std::string formatLine(const tEepromMapEntry& entry, tStatus2& status) {
    const tEepromType type = entry.current.getType();
    // The mask has a fixed length, so the line does not give away how long the password is.
    const bool isSecret = entry.name.find("Password") != std::string::npos;
    std::string name = entry.name;
    // Pads short names to 50 characters; without the maximum, resize would cut longer ones.
    name.resize(std::max<std::size_t>(name.size(), 50), ' ');
    return "Id: " + name +
           format("\t Address: %4X\t %s: %3s\t Value: ", entry.address, type == tEepromType::none ? "Size" : "Type",
                  kTypeTexts[static_cast<u32>(type)]) +
           (isSecret ? "********" : std::visit(tValueText{status}, entry.current.getContent())) + '\n';
}

}

std::string tEepromMap::dump(tStatus2& status) const {
    if (!checkState(tState::defined, status)) return {};
    // The pointers lead into the map's own entries and stay valid because nothing is inserted
    // during the dump.
    std::vector<const tEepromMapEntry*> fields;
    entries.walk([&](const tEepromMapEntry& entry) {
        if (!entry.name.starts_with("Reserved;")) fields.push_back(&entry);
    });
    // The walk follows the hash table, so sorting is what makes two logs easy to compare. Names
    // are unique, which leaves no ties.
    std::ranges::sort(fields, {}, &tEepromMapEntry::name);
    std::string lines;
    // The lines show current values, including changes that have not been committed.
    for (const tEepromMapEntry* entry : fields) lines += formatLine(*entry, status);
    return lines;
}

}
