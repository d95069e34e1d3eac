// Lists the defaults that the attributes of a board's digitizer start from.

#include "plugin/digitizer/graph/attributes.h"
#include "plugin/digitizer/graph/digitizer_description.h"
#include "plugin/digitizer/listed_board.h"
#include "plugin/module/attribute_text.h"
#include "plugin/support/listing.h"

namespace nZVHSDE4QLR100 {
namespace {

// The attribute's type is known only at run time, so the fold tries a cast to each of the given
// types. A cast that gives null writes nothing, so an attribute of a type outside the list is left
// out without a message.
template <class... Types> void writeAttribute(nZVMEL200::iAttribute& attribute, bool exactly, std::ostream& output) {
    const auto write = [&](const auto* typed) {
        if (typed) nZVQLX100::writeAttributeLine(*typed, exactly, output);
    };
    (write(nZVORB100::castTo<tAttribute<Types>>(&attribute)), ...);
}

// The words: "--exact" if wanted, a product, and "HSDdev" or "HSDch".
void listAttributes(const std::vector<std::string>& words, std::ostream& output, tStatus2& status) {
    const bool exactly = !words.empty() && words.front() == "--exact";
    // The flag counts as 0 or 1 here: of "--exact", a product and "HSDch", subspan(1) leaves the
    // last two words.
    const std::span wanted = std::span(words).subspan(exactly);
    // The size is tested first, since the other tests read the second word.
    if (wanted.size() != 2 || (wanted[1] != "HSDdev" && wanted[1] != "HSDch")) return raise(status, kUndefined);
    const bool ofChannel = wanted[1] == "HSDch";
    const tDeviceDescriptor* board = findBoardWithDigitizer(wanted[0], status);
    if (!board) return;

    tListingHost host(*board);
    tAttributes attributes;
    attributes.initialize(describeUSB4471(), host.task, host.device, 2, *host.terminals, kUSB4471Variant, status);
    if (status.isFatal()) return;

    if (!exactly)
        nZVQLX100::writeAttributeTitle(board->getDisplayName(), ofChannel ? "digitizer, channel" : "digitizer, device",
                                       output);
    // Of the channels, only the first is listed.
    for (const auto& entry : ofChannel ? attributes.channel(0).getMap() : attributes.getMap())
        writeAttribute<i32, u32, u64, double, tText, tTexts, tNumbers>(*entry.node->getAttribute(), exactly, output);
}

const tListing listing("digitizerAttributes", listAttributes);

}
}
