// Lists the graph of the builders of a board's digitizer, in the dot language.

#include "framework/values/utf.h"
#include "plugin/digitizer/builders/configuration.h"
#include "plugin/digitizer/eeprom/lanvex_map.h"
#include "plugin/digitizer/listed_board.h"
#include "plugin/support/listing.h"

namespace nZVHSDE4QLR100 {
namespace {

// The one word is a product. No builder runs, so the EEPROM is not read.
void listGraph(const std::vector<std::string>& words, std::ostream& output, tStatus2& status) {
    if (words.size() != 1) return raise(status, kUndefined);
    const tDeviceDescriptor* board = findBoardWithDigitizer(words.front(), status);
    if (!board) return;

    tListingHost host(*board);
    const nZVHSDR4QLR100::tLanvexEepromMap eeprom(board->productID, status);
    nZVHSDR4QLR100::tGroupedKFields k;
    nZVHSDR4QLR100::tGroupedUFields u;
    tDigitizerConfiguration configuration({host.task, host.device, *host.terminals, eeprom, k, u, true},
                                          describeUSB4471(), status);
    configuration.wire(wireScope, status);
    configuration.dumpTopology(status);
    if (status.isNotFatal()) output << toUtf8(configuration.attributes[kGraphText].getValue(status));
}

const tListing listing("digitizerGraph", listGraph);

}
}
