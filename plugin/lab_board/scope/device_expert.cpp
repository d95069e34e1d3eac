#include "plugin/lab_board/scope/device_expert.h"

REGISTER_CLASS(nZVQLX100, tHarlo2LanvexDeviceExpert);
