/*
 * Maps terminal names to filter lines and pulse widths to filter settings. The two find functions
 * for lines test the form of a name and leave its number to findLine, which holds it against the
 * board's line count.
 */
#include "plugin/digital/line_filters/filter_rules.h"

#include "framework/values/case_folding.h"
#include "plugin/support/tolerant_value.h"

namespace nZVQLX100 {
namespace {

using tEntry = nZVQLR100::tTarskLineFilterEntry;

// By line number.
constexpr std::u16string_view kSlotLines[]{u"Slot5/Oversample", u"Slot5/Trigger",    u"Slot5/Ready", u"Slot5/Convert",
                                           u"Slot5/Func",       u"Slot5/CartSelect", u"Slot5/MISO",  u"Slot5/MOSI",
                                           u"Slot6/Oversample", u"Slot6/Trigger",    u"Slot6/Ready", u"Slot6/Convert",
                                           u"Slot6/Func",       u"Slot6/CartSelect", u"Slot6/MISO",  u"Slot6/MOSI"};

// The line that the digits at the end of the name give, if the board has that many.
std::optional<tFilterLine> findLine(u32 kind, std::u16string_view terminal, u32 lineCount) {
    // For TXF12 this leaves 12. A name without digits at its end leaves an empty view and gives no
    // line.
    const std::u16string_view digits = terminal.substr(terminal.find_last_not_of(u"0123456789") + 1);
    u32 number = 0;
    for (const char16_t digit : digits) number = 10 * number + (digit - u'0');
    if (digits.empty() || number >= lineCount) return {};
    return tFilterLine{kind, number};
}

u32 countTXFLines(const tDeviceDescriptor& board) { return board.digital ? board.digital->filteredTXFs : 0; }

}

std::optional<tFilterLine> findFilterLine(const tDeviceDescriptor& board, std::u16string_view terminal) {
    if (board.hasSlotLines())
        for (u32 line = 0; line < std::size(kSlotLines); ++line)
            if (compareCaseInsensitive(terminal, kSlotLines[line]) == 0) return tFilterLine{tEntry::kTXF, line};
    constexpr std::size_t kLongestName = 9;
    // The limit also bounds the number: at most six digits can follow TXF, which cannot overflow a
    // u32.
    if (terminal.size() > kLongestName) return {};
    if (terminal.starts_with(u"TXF")) return findLine(tEntry::kTXF, terminal, countTXFLines(board));
    // Both spellings lead to the same kind, so VRSB7 and PXI_Trig7 are one line, which nameOf
    // reports as VRSB.
    if (terminal.starts_with(u"VRSB") || terminal.starts_with(u"PXI_Trig"))
        return findLine(tEntry::kVRSB, terminal, board.getFilteredBusLines());
    return {};
}

std::optional<tFilterLine> findUSBFilterLine(const tDeviceDescriptor& board, std::u16string_view terminal) {
    constexpr std::size_t kLongestName = 5;
    if (terminal.size() > kLongestName || !terminal.starts_with(u"TXF")) return {};
    const auto line = findLine(tEntry::kTXF, terminal, countTXFLines(board));
    const bool isInput = line && line->number % 8 < 4; // TXF0 to TXF3, and TXF8 to TXF11
    // TXF9 passes, since 9 % 8 is 1, while TXF5 passes only on a tolvo board. A number beyond the
    // board's lines stays empty on either.
    return isInput || board.smallUSB == nBoards::tSmallUSB::tolvo ? line : std::nullopt;
}

std::u16string nameOf(const tFilterLine& line) {
    return std::u16string(
        std::u16string_view(nBoards::tName(line.kind == tEntry::kTXF ? u"TXF" : u"VRSB", line.number)));
}

std::optional<u32> findFilterSetting(double seconds) {
    // The order of the table decides between neighbours: 5e-8 lies within 1e-7 of both 0 and
    // 1.25e-7 and gives no filter.
    for (const tFilterWidth& width : kFilterWidths)
        if (tTolerantValue{seconds}.equals(width.seconds)) return width.setting;
    return {};
}

std::u16string_view describeFilterSetting(u32 setting) {
    const auto found = std::ranges::find(kFilterWidths, setting, &tFilterWidth::setting);
    return found == std::end(kFilterWidths) ? u"Illegal" : found->text;
}

}
