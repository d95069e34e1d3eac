/*
 * Splits the digits off the end of a channel's name and keeps their count only when there are
 * leading zeros to restore: "ai7" gives number 7 and width 0, "ai007" gives 7 and 3.
 */
#include "plugin/analog_input/calibration_data_retriever.h"

#include "framework/broker/registered.h"

namespace nZVQLX100 {

std::optional<tChannelNumber> parseChannelNumber(std::u16string_view name, tStatus2& status) {
    if (status.isFatal()) return {};
    const std::size_t last = name.find_last_not_of(u"0123456789");
    if (last == name.npos) {
        raise(status, kUndefined);
        return {};
    }
    const std::u16string_view digits = name.substr(last + 1);
    if (digits.empty()) return {};
    // The last digit never counts as a leading zero, so "ai0" has width 0 and "ai00" width 2.
    const std::size_t zeros = std::min(digits.find_first_not_of(u'0'), digits.size() - 1);
    // At most nine significant digits remain, and 999999999 fits into a u32.
    if (digits.size() - zeros >= 10) return {};
    tChannelNumber found{.width = zeros == 0 ? 0 : static_cast<u32>(digits.size())};
    for (const char16_t digit : digits) found.number = found.number * 10 + (digit - u'0');
    return found;
}

}

REGISTER_CLASS(nZVQLX100, iAICalibrationDataRetriever);
