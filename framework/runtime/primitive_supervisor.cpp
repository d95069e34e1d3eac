#include "framework/runtime/primitive_supervisor.h"

DEFINE_IDENTITY(nZVMRL100::iPrimitiveSupervisor);
