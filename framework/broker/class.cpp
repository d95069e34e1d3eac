#include "framework/broker/class.h"

#include "framework/status/codes.h"
#include "framework/status/guard.h"

#include <map>
#include <mutex>
#include <typeindex>
#include <utility>

namespace nZVORB100 {
namespace {

struct tRegistry {
    std::mutex lock;
    std::map<std::string_view, const tClassImplementation*> classes;
    std::map<std::type_index, const tClassImplementation*> types;
    u32 failures = 0;
};

// Built on first use, since libraries register their classes while they are being loaded.
tRegistry& getRegistry() {
    static tRegistry registry;
    return registry;
}

}

tClassImplementation::tClassImplementation(std::string_view className, const std::type_info& classType, tCreate creator,
                                           tDestroy destroyer) noexcept
    : name(className), type(classType), create(creator), destroy(destroyer) {
    if (name.empty()) return;
    tRegistry& registry = getRegistry();
    const std::lock_guard guard(registry.lock);
    i32 status = 0;
    guarded(status, [&] {
        registry.classes.emplace(name, this);
        registry.types.emplace(type, this);
    });
    registry.failures += status != 0;
}

u32 takeFailedRegistrations() {
    tRegistry& registry = getRegistry();
    const std::lock_guard guard(registry.lock);
    return std::exchange(registry.failures, 0);
}

tClassImplementation::~tClassImplementation() {
    tRegistry& registry = getRegistry();
    const std::lock_guard guard(registry.lock);
    const auto found = registry.classes.find(name);
    if (found != registry.classes.end() && found->second == this) registry.classes.erase(found);
    const auto typed = registry.types.find(type);
    if (typed != registry.types.end() && typed->second == this) registry.types.erase(typed);
}

tClass tClass::forType(const std::type_info& type) {
    tRegistry& registry = getRegistry();
    const std::lock_guard guard(registry.lock);
    const auto found = registry.types.find(type);
    return found == registry.types.end() ? tClass() : tClass(found->second);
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
    for (const auto& [name, record] : registry.classes) names.emplace_back(name);
    return names;
}

}

DEFINE_IDENTITY(nZVORB100::tObject);
