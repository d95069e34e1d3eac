/*
 * Turns defaults and ranges into text with two function objects that offer matching overloads, one
 * exact and one readable. writeAttributeLine chooses between them, applies the chosen one to the
 * default and gives it to rangeOf, which visits the range with it. Ranges and lists of numbers
 * call the same object again for their parts, so a number is written alike wherever it stands.
 */
#pragma once
// Values and ranges of attributes as text, for programs and for people.

#include "framework/attributes/attribute.h"
#include "framework/attributes/attribute_info.h"
#include "framework/values/number_text.h"
#include "framework/values/utf.h"

#include <bit>
#include <iomanip>
#include <sstream>

namespace nZVQLX100 {

inline std::string quote(std::u16string_view text) { return '"' + toUtf8(text) + '"'; }

template <class Values, class Write> std::string join(const Values& values, const char* between, Write write) {
    std::string text;
    // The separator goes before each value once some text exists. An empty string still counts as
    // a value, since quoting turns it into two quotation marks.
    for (const auto& value : values) text += (text.empty() ? "" : between) + write(value);
    return text;
}

// Writes every value exactly, to the last bit.
struct tExactText {
    std::string operator()(std::integral auto value) const { return std::to_string(value); }
    std::string operator()(double value) const {
        std::ostringstream bits;
        // Sixteen hexadecimal digits with leading zeros: 1.0 becomes 3ff0000000000000. This keeps
        // apart values that decimal rounding could merge, and also 0.0 and -0.0.
        bits << std::hex << std::setfill('0') << std::setw(16) << std::bit_cast<u64>(value);
        return bits.str();
    }
    std::string operator()(std::u16string_view text) const { return quote(text); }
    std::string operator()(const tTexts& texts) const { return '[' + join(texts, ",", quote) + ']'; }
    std::string operator()(const tNumbers& numbers) const { return '[' + join(numbers, ",", *this) + ']'; }

    // The dash keeps the last field filled. Otherwise the field starts with a letter for the kind
    // of range: c for two ends, d for single values and g for a grid, so 0 to 10 in steps of 2 is
    // "g 0 10 2".
    std::string operator()(nZVMEL200::tNoRange) const { return "-"; }
    template <class T> std::string operator()(const nZVMEL200::tBetween<T>& range) const {
        return "c " + (*this)(range.low) + ' ' + (*this)(range.high);
    }
    template <class T> std::string operator()(const nZVMEL200::tOneOf<T>& range) const {
        return "d " + join(range.values(), " ", *this);
    }
    template <class T> std::string operator()(const nZVMEL200::tGrid<T>& range) const {
        return "g " + (*this)(range.low) + ' ' + (*this)(range.high) + ' ' + (*this)(range.interval);
    }
};

// Writes values for people. Enumerated values get their names if the attribute is given.
struct tReadableText {
    const tAttributeInfo* attribute = nullptr;

    // This overload is preferred to the general one below for i32 alone, so other integers are
    // written as numbers even if the attribute is given.
    std::string operator()(i32 value) const { return attribute ? attribute->nameOf(value) : std::to_string(value); }
    std::string operator()(std::integral auto value) const { return std::to_string(value); }
    std::string operator()(double value) const { return toUtf8(toText(value)); }
    std::string operator()(std::u16string_view text) const { return quote(text); }
    std::string operator()(const tTexts& texts) const { return join(texts, ", ", quote); }
    std::string operator()(const tNumbers& numbers) const { return join(numbers, ", ", *this); }

    std::string operator()(nZVMEL200::tNoRange) const { return {}; }
    template <class T> std::string operator()(const nZVMEL200::tBetween<T>& range) const {
        // Tested first, since a range with crossed ends admits no value and must not reach the
        // wordings below.
        if (range.high < range.low) return "nothing";
        if constexpr (std::is_floating_point_v<T>) {
            if (range.low == kAnyNumber.low && range.high == kAnyNumber.high) return "any number";
            // An upper end beyond that of any number is no real limit, so only the lower end is
            // written. The case where both ends match has returned already.
            if (range.high > kAnyNumber.high) return (*this)(range.low) + " or more";
            // A tiny positive lower end means that zero itself is excluded: 1e-308 to 5 reads as
            // above 0, up to 5.
            if (range.low > 0.0 && range.low < 1e-300) return "above 0, up to " + (*this)(range.high);
        }
        return (*this)(range.low) + " to " + (*this)(range.high);
    }
    template <class T> std::string operator()(const nZVMEL200::tOneOf<T>& range) const {
        return join(range.values(), ", ", *this);
    }
    template <class T> std::string operator()(const nZVMEL200::tGrid<T>& range) const {
        return (*this)(range.low) + " to " + (*this)(range.high) + " by " + (*this)(range.interval);
    }
};

// Types without a specialization below count as lists, and rangeOf relies on this word to
// recognize them. A new single-valued type therefore needs its own word, or its range is left out.
template <class T> constexpr std::string_view kTypeWord = "list";
template <> inline constexpr std::string_view kTypeWord<i32> = "i32";
template <> inline constexpr std::string_view kTypeWord<u32> = "u32";
template <> inline constexpr std::string_view kTypeWord<u64> = "u64";
template <> inline constexpr std::string_view kTypeWord<double> = "f64";
template <> inline constexpr std::string_view kTypeWord<tText> = "str";

template <class Text, class Attribute> std::string rangeOf(const Attribute& attribute, Text text) {
    // Decided at compile time, so for lists the visit of a range is not even compiled. An
    // attribute whose range is null falls through to the text for no range.
    if constexpr (kTypeWord<typename Attribute::tValue> != "list") // lists have no range
        if (const auto* range = attribute.getRange()) return std::visit(text, *range);
    return text(nZVMEL200::tNoRange{});
}

// Heads the lines that are written for people.
inline void writeAttributeTitle(std::string_view board, std::string_view kind, std::ostream& output) {
    // The widths must agree with those in writeAttributeLine: nine characters up to the name, then
    // 36, 60 and 26.
    output << board << ", " << kind << "\n number  " << std::left << std::setw(36) << "name" << std::setw(60)
           << "description" << std::setw(26) << "default"
           << "allowed\n";
}

// The default and the range of an attribute.
template <class T> void writeAttributeLine(const tAttribute<T>& attribute, bool exactly, std::ostream& output) {
    if (exactly) {
        // An i32 attribute with ID 12, default 5 and a range from 0 to 10 gives "12 i32 5 c 0 10".
        output << attribute.getID() << ' ' << kTypeWord<T> << ' ' << tExactText()(attribute.getDefaultValue()) << ' '
               << rangeOf(attribute, tExactText()) << '\n';
        return;
    }
    // The ID must be in the catalogue, because the result is used without a check.
    const tAttributeInfo& info = *findAttribute(attribute.getID());
    const tReadableText text{&info};
    const std::string range = rangeOf(attribute, text);
    // The alignment is set anew for each line, as it stays on the stream. Without a range the
    // default is not padded, so the line does not end in blanks.
    output << std::right << std::setw(7) << info.number << "  " << std::left << std::setw(36) << info.name
           << std::setw(60) << info.description << std::setw(range.empty() ? 0 : 26)
           << text(attribute.getDefaultValue()) << range << '\n';
}

}
