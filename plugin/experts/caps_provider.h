#pragma once
// Gives the board's row in the table of boards.

#include "framework/broker/object.h"

namespace nZVQLX100 {

class iCapsProvider : public nZVORB100::tInterface<iCapsProvider, nZVORB100::tObject> {};

}
