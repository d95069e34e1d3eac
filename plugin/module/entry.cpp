// The module entry, which the loader calls when the plug-in comes and goes, and the package hook that it drives.

#include "framework/platform/log.h"
#include "framework/platform/module_entry.h"
#include "plugin/module/version.h"

#include <dlfcn.h>
#include <source_location>

namespace {

constexpr const char* kModuleFile = "zvqlru.dll"; // the name under which hosts know the module
constexpr const char* kHookName = "ssMain";
#ifdef __OPTIMIZE__
constexpr const char* kFlavour = " optimized";
#else
constexpr const char* kFlavour = " for debugging";
#endif

i32 moduleStatus = 0;
bool phase0Succeeded = false, phase2Succeeded = false;

i32 ssMain(u32 phase) {
    if (phase == 0 || phase == 1) moduleStatus = 0;
    return moduleStatus;
}

void logPackageEvent(u32 event) {
    static const std::string build = nZVQLR100::kCurrentVersion.toString() + " built " __DATE__ " " __TIME__ + kFlavour;
    pkgModulePackageEventLog(event, kModuleFile, build, kHookName, reinterpret_cast<const void*>(&ssMain));
}

bool fail(const char* reason, i32 status, std::source_location where = std::source_location::current()) {
    Dl_info module{};
    const bool known = dladdr(reinterpret_cast<const void*>(&ssMain), &module) != 0 && module.dli_fname;
    _vplLogEvent("ssUser", 10, where.file_name(), where.line(),
                 std::string("DllMain(") + reason + ") of " + (known ? module.dli_fname : "Unknown") +
                     " failed with status " + std::to_string(status));
    return false;
}

bool attachProcess() {
    phase0Succeeded = phase2Succeeded = false;
    constexpr const char* reason = "DLL_PROCESS_ATTACH";
    logPackageEvent(0);
    if (const i32 status = ssMain(0); status < 0) return fail(reason, status);
    phase0Succeeded = true;
    logPackageEvent(2);
    if (const i32 status = ssMain(2); status < 0) return fail(reason, status);
    phase2Succeeded = true;
    return true;
}

void detachProcess() {
    if (phase2Succeeded) {
        ssMain(3);
        logPackageEvent(3);
    }
    if (phase0Succeeded) {
        ssMain(1);
        logPackageEvent(1);
    }
}

}

extern "C" bool DllMain(tModuleReason reason) {
    switch (reason) {
    case tModuleReason::processAttach: return attachProcess();
    case tModuleReason::threadAttach:
        if (const i32 status = ssMain(4); status < 0) return fail("DLL_THREAD_ATTACH", status);
        return true;
    case tModuleReason::threadDetach: ssMain(5); return true;
    case tModuleReason::processDetach: detachProcess(); return true;
    }
    return true;
}
