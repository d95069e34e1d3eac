#include "framework/streaming/buffer_input_stream.h"

DEFINE_IDENTITY(nZVMSRL100::iBufferInputStream);
