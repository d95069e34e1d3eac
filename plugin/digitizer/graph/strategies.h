#pragma once
// The strategies by which a digitizer's attributes are carried to the running device and read back from it. A commit
// gives 0 when all is well. A retrieval changes values only after a request that was delivered and has succeeded.

#include "framework/attributes/attribute_base.h"

namespace nZVHSDE4QLR100 {

class tAttributeBlock;

// Where a strategy sends its requests. A strategy that is not bound raises kDigitizerInternal.
struct tStrategyTarget {
    u32 primitiveID = 0xFFFFFFFF;
    nZVMEL200::iTaskFacade* task = nullptr;
    bool disabled = false; // for a device without hardware: nothing is sent

    // Whether the strategy is bound, the status holds no error, and requests are to be sent.
    bool isEnabled(tStatus2& status) const;
    // Whether the request was delivered and has succeeded.
    bool send(u32 request, nZVMRL100::tFixedSizeControlParameterBlock* in,
              nZVMRL100::tFixedSizeControlParameterBlock* out, tStatus2& status) const;
};

class tBindableStrategy {
  public:
    void bind(const tStrategyTarget& newTarget) { target = newTarget; }

  protected:
    tStrategyTarget target;
};

// Lets an attribute change while the task runs; the next fetch uses it.
class tFetchCommittalStrategy final : public nZVMEL200::iAttributeCommittalStrategy {
  public:
    u32 commit(nZVMEL200::iAttribute&, tStatus2&) override { return 0; }
};

// Sends the code of a trigger threshold. When the user takes his own back, the running device gets the one that the
// graph chooses.
class tTrigDacCommittalStrategy final : public nZVMEL200::iAttributeCommittalStrategy, public tBindableStrategy {
  public:
    explicit tTrigDacCommittalStrategy(const tAttributeBlock& block) : device(block) {}
    u32 commit(nZVMEL200::iAttribute& attribute, tStatus2& status) override;

  private:
    const tAttributeBlock& device;
};

class tPLLPhaseDACRetrievalStrategy final : public nZVMEL200::iAttributeRetrievalStrategy, public tBindableStrategy {
  public:
    void retrieve(nZVMEL200::iAttribute& attribute, tStatus2& status) override;
};

// Sends all three values when the last one, kTriggerToJClkTimeB, is stored.
class tTrigToJClkTimeCommittalStrategy final : public nZVMEL200::iAttributeCommittalStrategy, public tBindableStrategy {
  public:
    explicit tTrigToJClkTimeCommittalStrategy(const tAttributeBlock& block) : device(block) {}
    u32 commit(nZVMEL200::iAttribute& attribute, tStatus2& status) override;

  private:
    const tAttributeBlock& device;
};

// Takes all three values from the reply when kTriggerToJClkTimeA is read.
class tTrigToJClkTimeRetrievalStrategy final : public nZVMEL200::iAttributeRetrievalStrategy, public tBindableStrategy {
  public:
    explicit tTrigToJClkTimeRetrievalStrategy(const tAttributeBlock& block) : device(block) {}
    void retrieve(nZVMEL200::iAttribute& attribute, tStatus2& status) override;

  private:
    const tAttributeBlock& device;
};

}
