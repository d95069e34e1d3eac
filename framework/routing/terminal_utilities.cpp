#include "framework/routing/terminal_utilities.h"

DEFINE_IDENTITY(nZVMRU220::iTerminalUtilities);
