#include "framework/runtime/usb4471_driver_client.h"

DEFINE_IDENTITY(nZVHSDR4QLR100::iUSB4471DriverClient);
