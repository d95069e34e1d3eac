// Lists the defaults and ranges that the experts of a board start from, by running the initializers that they run.

#include "plugin/boards/attributes/initializers.h"
#include "plugin/module/attribute_maker.h"
#include "plugin/module/attribute_text.h"
#include "plugin/module/listed_board.h"
#include "plugin/support/listing.h"

namespace nZVQLX100 {
namespace {

// The word is what a caller gives and what exact listings print; the name appears in the titles
// for people.
struct tKind {
    tExpertKind kind;
    std::string_view word, name;
};
constexpr tKind kKinds[]{
    {tExpertKind::aiDevice, "AIdev", "analog input, device"},
    {tExpertKind::aiTiming, "AItim", "analog input, timing"},
    {tExpertKind::aiChannel, "AIch", "analog input, channel"},
    {tExpertKind::aoDevice, "AOdev", "analog output, device"},
    {tExpertKind::aoTiming, "AOtim", "analog output, timing"},
    {tExpertKind::aoChannel, "AOch", "analog output, channel"},
    {tExpertKind::cdioDevice, "CDdev", "clocked digital lines, device"},
    {tExpertKind::cdioTiming, "CDtim", "clocked digital lines, timing"},
    {tExpertKind::cdioChannel, "CDch", "clocked digital lines, channel"},
};

void writeList(const tDeviceDescriptor& board, const tKind& kind, bool exactly, std::ostream& output,
               tStatus2& status) {
    // The initializer serves twice: its steps tell the maker which type each attribute has, and
    // running it then requests those attributes and fills in their defaults and ranges.
    const tAttributeInitializer initialize = getInitializer(kind.kind, board, status);
    tAttributeMaker attributes(initialize.steps);
    initialize(attributes, status);
    // After a failure nothing is written, not even the title, so no half-filled list appears.
    if (status.isFatal()) return;
    if (!exactly) writeAttributeTitle(board.getDisplayName(), kind.name, output);
    for (const auto& asked : attributes.getAttributes())
        std::visit([&](const auto& made) { writeAttributeLine(*made, exactly, output); }, asked.attribute);
}

void writeAllLists(bool exactly, std::ostream& output, tStatus2& status) {
    for (const tDeviceDescriptor& board : nBoards::getDeviceDescriptors())
        for (const tKind& kind : kKinds) {
            if (!hasExpert(board, kind.kind)) continue;
            // The heading of an exact list is the product in hexadecimal and the kind's word. The
            // stream goes back to decimal at once, as the setting would otherwise stay and change
            // the numbers in the lines below.
            if (exactly)
                output << std::hex << board.productID << std::dec << ' ' << kind.word << '\n';
            else
                output << '\n';
            writeList(board, kind, exactly, output, status);
        }
}

// The words: "--exact" if wanted, then a product and a kind of expert, or nothing for all of them.
void listAttributes(const std::vector<std::string>& words, std::ostream& output, tStatus2& status) {
    const bool exactly = !words.empty() && words.front() == "--exact";
    // The flag counts as 1 or 0 here, so the span skips "--exact" if it is there and otherwise
    // keeps all words.
    const std::span wanted = std::span(words).subspan(exactly);
    if (wanted.empty()) return writeAllLists(exactly, output, status);
    const auto kind = std::ranges::find(kKinds, wanted.back(), &tKind::word);
    // An unknown kind is refused before the board is looked up. If no board is found, nothing is
    // written.
    if (kind == std::end(kKinds)) return raise(status, kUndefined);
    if (const tDeviceDescriptor* board = findListedBoard(wanted.front(), status))
        writeList(*board, *kind, exactly, output, status);
}

const tListing listing("attributes", listAttributes);

}
}
