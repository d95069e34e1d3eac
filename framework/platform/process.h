#pragma once
// The calling process, as the platform knows it.

#include "framework/types.h"

u64 getCurrentProcessId();
