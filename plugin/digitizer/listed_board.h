#pragma once
// The board that a listing of a digitizer is asked for.

#include "plugin/module/listed_board.h"

namespace nZVHSDE4QLR100 {

// Null on an error, which a product without a digitizer is.
inline const tDeviceDescriptor* findBoardWithDigitizer(std::string_view product, tStatus2& status) {
    const tDeviceDescriptor* board = nZVQLX100::findListedBoard(product, status);
    if (board && board->labBoard != nBoards::tLabBoard::digitizer) raise(status, kUnknownProduct);
    return status.isFatal() ? nullptr : board;
}

}
