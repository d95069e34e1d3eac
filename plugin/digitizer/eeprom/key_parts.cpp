/*
 * Builds the qualifiers that make up the names of EEPROM entries, each in the form "Name=value;".
 * Numbers first pass through the two text functions, which fix their notation. Entries are found
 * by their exact name, so code that declares an entry and code that looks it up must use the same
 * parts in the same order, and a change of format here makes existing names unknown.
 */
#include "plugin/digitizer/eeprom/key_parts.h"

#include "framework/attributes/catalogue/common_values.h"
#include "framework/attributes/catalogue/digitizer_triggers.h"

#include <charconv>

namespace nZVHSDR4QLR100 {
namespace {

// The chain of += yields a reference to the parameter, so the move spares a copy of the text.
std::string qualifier(std::string name, std::string_view value) { return std::move(((name += '=') += value) += ';'); }

}

std::string intToKeyText(u32 number, tStatus2& status) {
    return status.isFatal() ? std::string() : std::to_string(static_cast<i32>(number));
}

std::string doubleToKeyText(double number, tStatus2& status) {
    if (status.isFatal()) return {};
    char digits[16];
    // to_chars writes no terminating zero, so the text ends at the returned pointer. The longest
    // finite result, such as "-1.797693e+308", has 14 characters and fits.
    std::string text(digits, std::to_chars(digits, std::end(digits), number, std::chars_format::scientific, 6).ptr);
    constexpr std::string_view shortForm = "1.000000e+00";
    // The length tells whether the exponent has two digits: 0.04 gives "4.000000e-02" with 12
    // characters and becomes "4.000000e-002", while 1e100 already has 13 and stays as it is.
    if (text.size() == shortForm.size()) text.insert(text.size() - 2, 1, '0');
    return text;
}

std::string channelKeyPart(u32 channel, tStatus2& status, bool isTrigger) {
    return qualifier("Channel", isTrigger ? "Trig" : intToKeyText(channel, status));
}

std::string rangeKeyPart(double range, tStatus2& status) { return qualifier("Range", doubleToKeyText(range, status)); }

std::string impedanceKeyPart(double impedance, tStatus2& status) {
    return qualifier("Impedance", doubleToKeyText(impedance, status));
}

std::string bandwidthKeyPart(double bandwidth, tStatus2& status) {
    return qualifier("Bandwidth", doubleToKeyText(bandwidth, status));
}

std::string edgeKeyPart(i32 slope, tStatus2&) {
    return qualifier("Edge", tEdge{slope} == tEdge::rising ? "Rising" : "Falling");
}

std::string thresholdKeyPart(i32 level, tStatus2&) {
    return qualifier("Threshold",
                     tEdgeTriggerCondition{level} == tEdgeTriggerCondition::highThreshold ? "High" : "Low");
}

std::string dacKeyPart(u32 selector, tStatus2&) { return qualifier("Dac", selector == 0 ? "Mid" : "Range"); }

std::string calTypeKeyPart(tCalType type, tStatus2& status) {
    switch (type) {
    case tCalType::self: return qualifier("CalType", "Self");
    case tCalType::external: return qualifier("CalType", "Ext");
    case tCalType::factory: return qualifier("CalType", "Factory");
    }
    // Reached only by a number cast to the enumeration that matches none of its values.
    raise(status, kUndefined);
    return qualifier("CalType", "");
}

}
