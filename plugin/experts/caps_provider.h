#pragma once
// Gives the board's row in the table of boards.

#include "framework/broker/object.h"

namespace nBoards {
struct tDeviceDescriptor;
}

namespace nZVQLX100 {

class iCapsProvider : public nZVORB100::tInterface<iCapsProvider, nZVORB100::tObject> {
  public:
    virtual const nBoards::tDeviceDescriptor& getCaps() const = 0;
};

}
