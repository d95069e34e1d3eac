#pragma once
// The topographies of the board families, each expanded once for all its users.

#include "framework/broker/clone.h"
#include "framework/broker/registered.h"
#include "framework/routing/topography.h"
#include "plugin/hardware/topographies/families.h"

#include <mutex>

namespace nTopographies {

// A topography that is there as long as it has users.
class tSharedTopography {
  public:
    explicit tSharedTopography(std::span<const std::string_view> texts) : terminals(texts) {}

    void acquire(tStatus2& status);
    void release(tStatus2& status);
    const nZVMRU210::tTopographyInformation* getInformation();

  private:
    const std::span<const std::string_view> terminals;
    std::mutex lock;
    u64 users = 0;
    std::unique_ptr<const nZVMRU210::tTopographyInformation> information;
};

template <std::size_t Family> class tTopography final
    : public nZVORB100::tRegistered<tTopography<Family>, nZVMRU230::iReferenceCountingTopography> {
  public:
    const nZVMRU210::tTopographyInformation* getTopographyInformation() const override {
        return shared.getInformation();
    }
    void acquire(tStatus2& status) override { shared.acquire(status); }
    void release(tStatus2& status) override { shared.release(status); }

    nZVORB100::iCloneable* clone(i32& status) const override { return cloneOf(*this, status); }
    // The class name identifies the topography, so there is nothing to write.
    void writeExternal(nZVORB100::iObjectWriter&, i32&) const override {}
    void readExternal(nZVORB100::iObjectReader&, i32&) override {}

  private:
    inline static tSharedTopography shared{kFamilies[Family].terminals};
};

}
