#include "framework/streaming/terminal.h"

DEFINE_IDENTITY(nZVMSEL200::iTerminalProviderExpert);
