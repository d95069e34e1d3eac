#include "framework/platform/process.h"

#include <unistd.h>

u64 getCurrentProcessId() { return static_cast<u64>(getpid()); }
