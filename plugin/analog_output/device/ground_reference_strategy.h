#pragma once
// Connects the reference of a task's DACs to ground, or releases it, while the task is committed or runs.

#include "framework/attributes/attribute.h"
#include "framework/experts/item_adder.h"

#include <optional>

namespace nZVQLX100 {

class tGroundDACReferenceCommittalStrategy final
    : public nZVORB100::tInterface<tGroundDACReferenceCommittalStrategy, nZVMEL200::iAttributeCommittalStrategy> {
  public:
    tGroundDACReferenceCommittalStrategy(nZVMEL200::iTaskFacade& owner, u32 groundPrimitive)
        : task(owner), primitive(groundPrimitive) {}

    // Each compile first sets the permission, and then passes each channel's attribute. An attribute that asks for
    // ground without the permission raises kGroundNotAllowed. The channels share the reference: values that the user
    // has set on two of them have to agree (kChannelsDiffer), and all channels show what is in force.
    void allow(bool mayGround);
    void compile(tAttribute<u32>& isGrounded, tStatus2& status);
    // What the user has set goes to the board with every commit, after the primitive's own operation.
    void addCommitControlOperation(iItemAdder<tControlOperation>& operations, tStatus2& status);

    // Sends a value that the board does not have yet. Raises kGroundCannotChangeNow when the task takes no changes now;
    // gives 1 when the request has failed. Until the task is committed the next compile judges the value, with the
    // permission of that time.
    u32 commit(nZVMEL200::iAttribute& attribute, tStatus2& status) override;
    bool replacesCompile() const override { return task.isCommitted(); }

  private:
    tControlOperation getRequest(bool isGrounded) const;
    void check(bool isGrounded, tStatus2& status) const;
    void show(bool isGrounded) const;

    nZVMEL200::iTaskFacade& task;
    const u32 primitive;
    bool isAllowed = false;
    std::vector<tAttribute<u32>*> attributes; // of the channels since the last compile
    std::optional<bool> wanted, sent;         // what the channels have set, and what the board got since the commit
};

}
