#pragma once
// Something that a supervisor takes before it starts and gives back in the end; several of them act as one.

#include "framework/status/always.h"

#include <vector>

namespace nZVMRTB100 {

class iReserver {
  public:
    virtual ~iReserver() = default;
    virtual void reserve(tStatus2& status) = 0;
    virtual void unreserve(tStatus2& status) = 0;
};

class tMultiReserver final : public iReserver {
  public:
    // The child has to outlive this reserver.
    void addReserver(iReserver& child) { children.push_back(&child); }

    // Reserves all children or none, in the order in which they were added. A child that fails has nothing to release.
    void reserve(tStatus2& status) override {
        if (status.isFatal()) return;
        for (std::size_t i = 0; i < children.size(); ++i) {
            children[i]->reserve(status);
            if (status.isNotFatal()) continue;
            while (i-- > 0) {
                tStatus2 dropped; // the caller learns why reserving failed
                children[i]->unreserve(dropped);
            }
            return;
        }
    }

    // Releases every child in reverse order, even if the status holds an error.
    void unreserve(tStatus2& status) override {
        for (auto child = children.rbegin(); child != children.rend(); ++child)
            always(status, [&](tStatus2& own) { (*child)->unreserve(own); });
    }

  private:
    std::vector<iReserver*> children;
};

}
