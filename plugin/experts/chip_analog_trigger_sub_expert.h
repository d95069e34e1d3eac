#pragma once
// The part of an analog trigger that depends on the trigger chip.

#include "framework/broker/object.h"

namespace nZVQLX100 {

class iChipAnalogTriggerSubExpert : public nZVORB100::tInterface<iChipAnalogTriggerSubExpert, nZVORB100::tObject> {};

}
