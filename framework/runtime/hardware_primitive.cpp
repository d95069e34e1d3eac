#include "framework/runtime/hardware_primitive.h"

DEFINE_IDENTITY(nZVGPL4QLR100::iHardwarePrimitive);
DEFINE_IDENTITY(nZVMRL120::iTypeSafeResource<nZVGPL4QLR100::iHardwarePrimitive*>);
