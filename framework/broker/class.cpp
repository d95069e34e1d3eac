#include "framework/broker/class.h"

#include "framework/status/codes.h"

#include <map>
#include <mutex>

namespace nZVORB100 {
namespace {

struct tRegistry {
    std::mutex lock;
    std::map<std::string, const tClassImplementation*, std::less<>> classes;
};

// Built on first use, since libraries register their classes while they are being loaded.
tRegistry& getRegistry() {
    static tRegistry registry;
    return registry;
}

}

tClassImplementation::tClassImplementation(std::string className, tCreate creator, tDestroy destroyer)
    : name(std::move(className)), create(creator), destroy(destroyer) {
    if (name.empty()) return;
    tRegistry& registry = getRegistry();
    const std::lock_guard guard(registry.lock);
    registry.classes.emplace(name, this);
}

tClassImplementation::~tClassImplementation() {
    tRegistry& registry = getRegistry();
    const std::lock_guard guard(registry.lock);
    const auto found = registry.classes.find(name);
    if (found != registry.classes.end() && found->second == this) registry.classes.erase(found);
}

tClass tClass::forName(std::string_view name, i32& status) {
    if (status < 0) return {};
    tRegistry& registry = getRegistry();
    const std::lock_guard guard(registry.lock);
    const auto found = registry.classes.find(name);
    if (found == registry.classes.end()) {
        mergeCode(status, kUndefined);
        return {};
    }
    return tClass(found->second);
}

tObject* tClass::newInstance(i32& status) const {
    if (status < 0) return nullptr;
    if (!record) {
        mergeCode(status, kUndefined);
        return nullptr;
    }
    return record->create(status);
}

void tClass::deleteInstance(tObject* object, i32& status) const {
    if (status < 0) return;
    if (!record) return mergeCode(status, kUndefined);
    record->destroy(object, status);
}

tClass tObject::getClass(i32&) const { return {}; }

std::vector<std::string> getRegisteredClassNames() {
    tRegistry& registry = getRegistry();
    const std::lock_guard guard(registry.lock);
    std::vector<std::string> names;
    for (const auto& [name, record] : registry.classes) names.push_back(name);
    return names;
}

}

DEFINE_IDENTITY(nZVORB100::tObject);
