#include "framework/streaming/stream.h"

DEFINE_IDENTITY(nZVMSRL100::iInputStream);
DEFINE_IDENTITY(nZVMSRL100::iOutputStream);
DEFINE_IDENTITY(nZVMSRL100::iInputStreamPrimitiveSupervisor);
DEFINE_IDENTITY(nZVMSRL100::iOutputStreamPrimitiveSupervisor);
