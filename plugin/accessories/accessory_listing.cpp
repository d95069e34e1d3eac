// Lists the accessories that fit a board.

#include "plugin/accessories/accessory_table.h"
#include "plugin/module/listed_board.h"
#include "plugin/support/listing.h"

#include <ostream>

namespace nZVQLX100 {
namespace {

// The one word is a product. Each line is the product number of an accessory, as "0x44A".
void listAccessories(const std::vector<std::string>& words, std::ostream& output, tStatus2& status) {
    if (words.size() != 1) return raise(status, kUndefined);
    const tDeviceDescriptor* board = findListedBoard(words.front(), status);
    if (!board || !board->connector) return;
    for (const tAccessoryDescription& row : getAccessoryDescriptions())
        if (row.productID != 0 && findAccessoryDescription(row.productID, board) == &row)
            output << "0x" << std::hex << std::uppercase << row.productID << std::dec << '\n';
}

const tListing listing("accessories", listAccessories);

}
}
