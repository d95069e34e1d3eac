#pragma once
// Loads a module, which registers its classes by itself, and unloads it again.

#include "framework/platform/listing.h"
#include "framework/platform/module_entry.h"

class tModule {
  public:
    // A file that cannot be loaded and a module that refuses to attach give kCannotOpen; the log says why.
    tModule(const std::string& file, tStatus2& status);
    // Nothing of the module may be in use any more: no object of its classes, no thread in its code.
    ~tModule() { unload(); }
    tModule(const tModule&) = delete;
    tModule& operator=(const tModule&) = delete;

    bool isLoaded() const { return library != nullptr; }

    // A thread that works with the module may tell it so; false when the module refuses.
    bool attachThread() { return isLoaded() && entry(tModuleReason::threadAttach); }
    void detachThread() {
        if (isLoaded()) entry(tModuleReason::threadDetach);
    }

    // Writes one of the module's listings for people. A module without any gives kUndefined.
    void list(const std::string& name, const std::vector<std::string>& words, std::ostream& output,
              tStatus2& status) const;

    // A function that the module exports under a plain name; raises kUndefined and returns null when there is none.
    template <class Function> Function* find(const char* name, tStatus2& status) const {
        return reinterpret_cast<Function*>(findSymbol(name, status));
    }

  private:
    void* findSymbol(const char* name, tStatus2& status) const;
    void unload();

    void* library = nullptr;
    decltype(&DllMain) entry = nullptr;
};
