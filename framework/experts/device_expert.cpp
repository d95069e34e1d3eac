/*
 * Defines the identities of the device expert and its accessor.
 */
#include "framework/experts/device_expert.h"

DEFINE_IDENTITY(nZVMEL200::iDeviceExpertAccessor);
DEFINE_IDENTITY(nZVMEL200::iDeviceExpert);
