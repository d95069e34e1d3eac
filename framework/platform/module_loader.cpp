#include "framework/platform/module_loader.h"

#include "framework/broker/class.h"
#include "framework/platform/log.h"
#include "framework/status/guard.h"

#include <dlfcn.h>

tModule::tModule(const std::string& file, tStatus2& status) {
    if (status.isFatal()) return;
    const auto fail = [&](const std::string& reason) {
        _vplLogEvent("ssLoader", 10, __FILE__, __LINE__, reason);
        raise(status, kCannotOpen);
    };
    // Nothing of the module becomes visible to other libraries: a reference would keep it from being unloaded.
    library = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (nZVORB100::takeFailedRegistrations() != 0) raise(status, kOutOfMemory);
    guarded(status, [&] {
        if (library) entry = reinterpret_cast<decltype(entry)>(dlsym(library, "DllMain"));
        if (!entry)
            fail(dlerror());
        else if (!entry(tModuleReason::processAttach))
            fail(file + " refused to be loaded");
    });
    if (status.isFatal()) unload();
}

void tModule::list(const std::string& name, const std::vector<std::string>& words, std::ostream& output,
                   tStatus2& status) const {
    if (const auto write = find<decltype(writeListing)>("writeListing", status)) write(name, words, output, status);
}

void* tModule::findSymbol(const char* name, tStatus2& status) const {
    if (status.isFatal()) return nullptr;
    void* const symbol = library ? dlsym(library, name) : nullptr;
    if (!symbol) raise(status, kUndefined);
    return symbol;
}

void tModule::unload() {
    tStatus2 dropped;
    if (entry) guarded(dropped, [&] { entry(tModuleReason::processDetach); });
    if (library) dlclose(library);
    entry = nullptr;
    library = nullptr;
}
