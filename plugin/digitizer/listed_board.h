#pragma once
// The board that a listing of a digitizer is asked for.

#include "framework/devices/configuration_store.h"
#include "framework/routing/terminal_utilities.h"
#include "framework/runtime/task.h"
#include "plugin/module/listed_board.h"

namespace nZVHSDE4QLR100 {

// Returns null on an error. A product without a digitizer is an error.
inline const tDeviceDescriptor* findBoardWithDigitizer(std::string_view product, tStatus2& status) {
    const tDeviceDescriptor* board = nZVQLX100::findListedBoard(product, status);
    if (board && board->labBoard != nBoards::tLabBoard::digitizer) raise(status, kUnknownProduct);
    return status.isFatal() ? nullptr : board;
}

// The board need not be plugged in: it is the only device of a host that exists for the listing.
struct tListingHost {
    explicit tListingHost(const tDeviceDescriptor& board) {
        store.addDevice({.guid = device, .name = u"Dev1", .productNumber = board.productID, .busType = kUSBBusType});
    }

    const std::string name = "digitizer listing";
    const nZVORB100::tGUID device{{1}};
    tConfigurationStore store{name};
    tTask task{name};
    const std::unique_ptr<iTerminalUtilities> terminals =
        nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities(name);
};

}
