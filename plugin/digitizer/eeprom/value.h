#pragma once
// The value of an EEPROM entry, with the size of its field and its encoding there.

#include "framework/status/status.h"

#include <array>
#include <span>
#include <string>
#include <variant>
#include <vector>

namespace nZVHSDR4QLR100 {

// The first eight characters of a text, filled up with zeros.
struct tShortText {
    explicit tShortText(std::string_view text = {}) { text.copy(characters.data(), characters.size()); }
    std::string_view getText() const {
        const std::string_view all(characters.data(), characters.size());
        return all.substr(0, all.find('\0'));
    }

    std::array<char, 8> characters{};
};

// The types are in the order of the alternatives of tEepromMapValue::tContent.
enum class tEepromType : u32 {
    none,
    u32,
    u16,
    u8,
    i32,
    i16,
    i8,
    f32,
    f64,
    shortText,
    text,
    wideText,
    u64,
    i64,
    f32List
};

class tEepromMapValue {
  public:
    using tContent = std::variant<std::monostate, u32, u16, u8, i32, i16, i8, float, double, tShortText, std::string,
                                  std::u16string, u64, i64, std::vector<float>>;

    tEepromMapValue() = default;
    // Content that is larger than the field gives kDigitizerFault and no value.
    tEepromMapValue(const tContent& value, u32 fieldSize, tStatus2& status);
    tEepromMapValue(const tEepromMapValue& other);
    tEepromMapValue(tEepromMapValue&&) = default;
    tEepromMapValue& operator=(const tEepromMapValue& other) { return *this = tEepromMapValue(other); }
    tEepromMapValue& operator=(tEepromMapValue&&) = default;

    const tContent& getContent() const { return content; }
    tEepromType getType() const { return static_cast<tEepromType>(content.index()); }
    bool isPadded() const { return getType() == tEepromType::text || getType() == tEepromType::wideText; }

    // Sizes in bytes: of the content, of its field, and of what encoding writes, which is the whole field for a padded
    // text.
    static std::size_t getWidth(const tContent& value);
    u32 getSize() const { return size; }
    u32 getEncodedSize() const { return isPadded() ? size : static_cast<u32>(getWidth(content)); }

    // The bytes of a number or a short text, the first one lowest; 0 for the other types.
    u64 getBits() const;
    // Returns 0.0 for a value that is not numeric.
    double toDouble() const;
    // Numbers are compared by their bits, the elements of lists by their values.
    bool equals(const tEepromMapValue& other) const;

    // The span begins with the field. Numbers have their low byte first, the units of a wide text their high byte.
    void toBytes(std::span<u8> field) const;
    // Decodes the field as a value of this one's type and size. A list gets as many elements as this one has.
    tEepromMapValue fromBytes(std::span<const u8> field) const;

  private:
    tContent content;
    u32 size = 8;
};

}
