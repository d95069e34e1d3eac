// A module that does not want to be loaded; it logs how it is called all the same.

#include "framework/platform/log.h"
#include "framework/platform/module_entry.h"

extern "C" bool DllMain(tModuleReason reason) {
    writeLogLine(tLogChannel::packageEvent, std::to_string(static_cast<u32>(reason)));
    return reason != tModuleReason::processAttach;
}
