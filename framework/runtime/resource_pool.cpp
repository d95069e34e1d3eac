#include "framework/runtime/resource_pool.h"

#include "framework/status/catalogue/primitives.h"

DEFINE_IDENTITY(nZVMRL100::iReservationStrategy);
DEFINE_IDENTITY(nZVMRL100::iLeafResourcePool);
DEFINE_IDENTITY(nZVMRL120::iTypeSafeResource<void*>);

namespace nZVMRL100 {

tResourcePool& tResourcePool::instance() {
    static tResourcePool& pool = *new tResourcePool; // never destroyed: a task may be a global object
    return pool;
}

tResourcePool::tEntry* tResourcePool::find(const iResourceIdentifier& identifier, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    for (tEntry& entry : entries)
        if (entry.identifier->equalTo(identifier)) return &entry;
    raise(status, kUndefined);
    return nullptr;
}

void tResourcePool::addResource(const iResourceIdentifier& identifier, tOwned<iLeafResourcePool> resource,
                                tStatus2& status) {
    tEntry added{{}, std::move(resource)};
    added.identifier.assignCloneOf(identifier, status);
    if (!added.identifier || !added.resource) raise(status, kNullPointer);
    guarded(status, [&] {
        const std::lock_guard guard(lock);
        for (const tEntry& entry : entries)
            if (entry.identifier->equalTo(identifier)) return raise(status, kWrongState);
        entries.push_back(std::move(added));
    });
}

void tResourcePool::removeResource(const iResourceIdentifier& identifier, tStatus2& status) {
    const std::lock_guard guard(lock);
    const tEntry* entry = find(identifier, status);
    if (!entry) return;
    if (entry->resource->isReserved()) return raise(status, kResourceReserved);
    entries.erase(entries.begin() + (entry - entries.data()));
}

iLeafResourcePool* tResourcePool::reserveResource(const iResourceIdentifier& identifier, tStatus2& status) {
    const std::lock_guard guard(lock);
    const tEntry* entry = find(identifier, status);
    return entry && entry->resource->reserve(status) ? entry->resource.get() : nullptr;
}

void tResourcePool::releaseResource(const iResourceIdentifier& identifier, tStatus2& status) {
    const std::lock_guard guard(lock);
    if (const tEntry* entry = find(identifier, status)) entry->resource->release();
}

bool tResourcePool::isReserved(const iResourceIdentifier& identifier, tStatus2& status) {
    const std::lock_guard guard(lock);
    const tEntry* entry = find(identifier, status);
    return entry && entry->resource->isReserved();
}

bool tResourcePool::isEmpty() {
    const std::lock_guard guard(lock);
    return entries.empty();
}

}
