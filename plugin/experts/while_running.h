#pragma once
// A committal strategy that acts only while its task runs. At other times the next compile judges the new value, with
// the settings of that time instead of those that the strategy was made from.

#include "framework/attributes/attribute_base.h"

namespace nZVQLX100 {

template <class Strategy> class tWhileRunning final
    : public nZVORB100::tInterface<tWhileRunning<Strategy>, nZVMEL200::iAttributeCommittalStrategy> {
  public:
    template <class... Arguments> explicit tWhileRunning(nZVMEL200::iTaskFacade& owner, Arguments&&... arguments)
        : strategy(owner, std::forward<Arguments>(arguments)...), task(owner) {}

    u32 commit(nZVMEL200::iAttribute& attribute, tStatus2& status) override {
        return task.isLocked(status) ? strategy.commit(attribute, status) : 0;
    }

    Strategy strategy;

  private:
    nZVMEL200::iTaskFacade& task;
};

}
