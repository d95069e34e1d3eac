#pragma once
// The rules of line filters: which terminals of a board have one, and which setting gives a pulse width.

#include "plugin/boards/device_descriptor.h"
#include "plugin/settings/fields/digital_lines.h"

namespace nZVQLX100 {

struct tFilterLine {
    u32 kind, number; // as in a filter entry

    friend bool operator==(const tFilterLine&, const tFilterLine&) = default;
};

// The terminal is named without its device. Empty when it has no filter.
std::optional<tFilterLine> findFilterLine(const tDeviceDescriptor& board, std::u16string_view terminal);
// This is findFilterLine for the small USB boards, whose output terminals have no filter.
std::optional<tFilterLine> findUSBFilterLine(const tDeviceDescriptor& board, std::u16string_view terminal);
std::u16string nameOf(const tFilterLine& line);

struct tFilterWidth {
    double seconds;
    u32 setting;
    std::u16string_view text; // in reports
};

using nZVQLR100::tLineFilterCode;

// The legal minimum pulse widths, the same on every board.
// clang-format off
inline constexpr tFilterWidth kFilterWidths[]{
    {0.0,      tLineFilterCode::kNoFilter,         u"No Filter"},
    {0.00256,  tLineFilterCode::k2560Microseconds, u"0.00256"},
    {6.425e-6, tLineFilterCode::k6425Nanoseconds,  u"6.425e-006"},
    {1.25e-7,  tLineFilterCode::k125Nanoseconds,   u"1.25e-007"},
};
// clang-format on

// The setting of the first legal width within 1e-7 seconds of the given one; empty when there is none.
std::optional<u32> findFilterSetting(double seconds);
std::u16string_view describeFilterSetting(u32 setting);

}
