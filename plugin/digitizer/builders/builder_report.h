#pragma once
// What a builder says about a failure. Items stand in the order of the calls.

#include "framework/status/report.h"
#include "framework/values/case_insensitive_string.h"
#include "plugin/digitizer/builders/code_table.h"

#include <variant>

namespace nZVHSDE4QLR100 {

// A number, a text, or an enumerated value of the attribute that was named last.
struct tReportedValue {
    template <class T> tReportedValue(const T& value) : content(convert(value)) {}

    template <class T> static auto convert(const T& value) {
        if constexpr (std::is_enum_v<T>)
            return tEnumValue(value);
        else if constexpr (std::is_convertible_v<T, std::u16string_view>)
            return std::u16string_view(value);
        else
            return value;
    }

    std::variant<i32, u32, u64, double, std::u16string_view, tEnumValue> content;
};

class tBuilderReport : public tReport {
  public:
    explicit tBuilderReport(const nZVORB100::tGUID& device);

    tBuilderReport& item(tReportKey key, const tReportedValue& shown);
    tBuilderReport& naming(u32 attribute);
    tBuilderReport& offending(u32 attribute, const tReportedValue& shown) {
        return naming(attribute).item(tReportKey::offendingValue, shown);
    }
    tBuilderReport& conflicting(u32 attribute, const tReportedValue& shown) { return naming(attribute).choice(shown); }
    tBuilderReport& atMost(const tReportedValue& bound) { return item(tReportKey::upperBound, bound); }
    tBuilderReport& atLeast(const tReportedValue& bound) { return item(tReportKey::lowerBound, bound); }

    // Adds the allowed values, either as a list or as a heading with an item for each choice.
    template <class T> tBuilderReport& listOf(const std::vector<T>& list) {
        if constexpr (std::is_enum_v<T>)
            for (const T entry : list) item(tReportKey::allowedValues, entry);
        else
            allowed(list);
        return *this;
    }
    tBuilderReport& choices();
    tBuilderReport& choice(const tReportedValue& shown) { return item(tReportKey::conflictingValue, shown); }
    template <class T> tBuilderReport& choices(tCodeTable<T> table) {
        choices();
        for (const auto& row : table) choice(row.value);
        return *this;
    }
};

}
