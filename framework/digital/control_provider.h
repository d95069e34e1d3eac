#pragma once
// The control operations of a digital task: those of each part that has registered during the last compile. What is
// committed and started first is stopped and uncommitted last.

#include "framework/experts/control_provider_expert.h"

#include <ranges>

namespace nZVCDX100 {

class tDigControlProviderExpert final : public iControlProviderExpert {
  public:
    void reset() { providers.clear(); }
    // The provider must live until the next reset.
    void add(iControlProviderExpert& provider, tStatus2& status) {
        if (status.isNotFatal()) providers.push_back(&provider);
    }

    void addCommitControlOperations(tOperations& operations, tStatus2& status) override {
        for (auto* provider : providers) provider->addCommitControlOperations(operations, status);
    }
    void addStartControlOperations(tOperations& operations, tStatus2& status) override {
        for (auto* provider : providers) provider->addStartControlOperations(operations, status);
    }
    void addStopControlOperations(tOperations& operations, tStatus2& status) override {
        for (auto* provider : providers | std::views::reverse) provider->addStopControlOperations(operations, status);
    }
    void addUncommitControlOperations(tOperations& operations, tStatus2& status) override {
        for (auto* provider : providers | std::views::reverse)
            provider->addUncommitControlOperations(operations, status);
    }

  private:
    std::vector<iControlProviderExpert*> providers;
};

}
