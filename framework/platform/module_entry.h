#pragma once
// What a loadable module exports: one entry, called when the module and its threads come and go.

#include "framework/types.h"

// The numbers are part of the contract between loader and module.
enum class tModuleReason : u32 { processDetach = 0, processAttach = 1, threadAttach = 2, threadDetach = 3 };

// Returning false makes the attach fail.
extern "C" bool DllMain(tModuleReason reason);
