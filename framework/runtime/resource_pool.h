#pragma once
// The resources that supervisors reserve, by identifier. Any thread may use the pool. Whoever adds a resource removes
// it before the library that made it is unloaded.

#include "framework/runtime/resource.h"
#include "framework/runtime/resource_identifier.h"

#include <mutex>
#include <vector>

namespace nZVMRL100 {

// An unknown identifier gives kUndefined.
class tResourcePool {
  public:
    static tResourcePool& instance();

    // An identifier that is taken gives kWrongState.
    void addResource(const iResourceIdentifier& identifier, tOwned<iLeafResourcePool> resource, tStatus2& status);
    // Destroys the resource; one that is held gives kResourceReserved and stays.
    void removeResource(const iResourceIdentifier& identifier, tStatus2& status);

    // Returns null unless the resource's strategy grants the reservation. The resource stays at least until it is
    // released.
    iLeafResourcePool* reserveResource(const iResourceIdentifier& identifier, tStatus2& status);
    void releaseResource(const iResourceIdentifier& identifier, tStatus2& status);

    bool isReserved(const iResourceIdentifier& identifier, tStatus2& status);
    bool isEmpty();

  private:
    struct tEntry {
        tOwnedCopy<iResourceIdentifier> identifier;
        tOwned<iLeafResourcePool> resource;
    };

    tEntry* find(const iResourceIdentifier& identifier, tStatus2& status);

    std::mutex lock;
    std::vector<tEntry> entries;
};

}

using nZVMRL100::tResourcePool;
