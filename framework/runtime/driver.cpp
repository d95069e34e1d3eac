#include "framework/runtime/driver.h"

#include "framework/broker/registered.h"

DEFINE_IDENTITY(nZVMRL100::iDriverInitializer);
DEFINE_IDENTITY(nZVMRL100::iDriverClientCompatibilityAdapter);
DEFINE_IDENTITY(nZVMRL120::iDriverFinalizer);
DEFINE_IDENTITY(nZVMRL120::iDriverClient);

REGISTER_CLASS(nZVMRL100, iDriverInitializer);
REGISTER_CLASS(nZVMRL100, iDriverClientCompatibilityAdapter);
REGISTER_CLASS(nZVMRL120, iDriverFinalizer);
REGISTER_CLASS(nZVMRL120, iDriverClient);
