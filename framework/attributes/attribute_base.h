#pragma once
// What attributes of all types have in common: an ID, an owner, where the value comes from, and who is notified of
// changes.

#include "framework/attributes/task_facade.h"
#include "framework/broker/object_stream.h"
#include "framework/status/report.h"

namespace nZVMEL200 {

class iAttribute : public nZVORB100::tInterface<iAttribute, nZVORB100::tObject> {
  public:
    virtual u32 getID(tStatus2& status) const = 0;
    // Writes the attribute's ID, its state and the requested value.
    virtual void exportUserDesiredValue(nZVORB100::iObjectWriter& writer, tStatus2& status) const = 0;
    // Reads what the attribute of the same ID has written, and stores the value if it was the user's.
    virtual void importUserDesiredValue(nZVORB100::iObjectReader& reader, tStatus2& status) = 0;
};

// Sends a stored value to a running device.
class iAttributeCommittalStrategy : public nZVORB100::tInterface<iAttributeCommittalStrategy, nZVORB100::tObject> {
  public:
    virtual u32 commit(iAttribute& attribute, tStatus2& status) = 0;
    // Whether `commit` has done all that a compile would do with the value, so that the task can stay as it is.
    virtual bool replacesCompile() const { return false; }
};

// Brings the actual value up to date before it is read.
class iAttributeRetrievalStrategy : public nZVORB100::tInterface<iAttributeRetrievalStrategy, nZVORB100::tObject> {
  public:
    virtual void retrieve(iAttribute& attribute, tStatus2& status) = 0;
};

// Where an attribute's value comes from. The number is part of the external form.
enum class tAttributeState : u32 { isDefault = 0, byUser = 1, byExpert = 2, neverSet = 3 };

class tAttributeBase : public nZVORB100::tInterface<tAttributeBase, iAttribute> {
  public:
    explicit tAttributeBase(u32 attributeID) : id(attributeID) {}
    tAttributeBase(const tAttributeBase&) = delete;
    tAttributeBase& operator=(const tAttributeBase&) = delete;

    u32 getID() const { return id; }
    u32 getID(tStatus2&) const final { return id; }

    tAttributeState getState() const { return state; }
    // Adds the attribute, with its actual value, to what a failure is about.
    virtual void describe(tReport& report) = 0;

    bool isDefault() const { return state == tAttributeState::isDefault; }

    // Whether a value was stored since an expert last marked the attribute as dealt with.
    bool hasChanged() const { return changed; }
    void markUnchanged() { changed = false; }

    // None of these is owned, and each may be null. An attribute without an owner is never locked.
    void setOwner(iTaskFacade* task) { owner = task; }
    void setCommittalStrategy(iAttributeCommittalStrategy* strategy) { committalStrategy = strategy; }
    void setRetrievalStrategy(iAttributeRetrievalStrategy* strategy) { retrievalStrategy = strategy; }
    bool hasCommittalStrategy() const { return committalStrategy != nullptr; }

  protected:
    // Raises the code with the attribute's ID.
    void setStatusAndDescription(i32 code, tStatus2& status,
                                 std::source_location where = std::source_location::current()) const {
        raise(status, code, about(id), where);
    }
    // Whether the owner lets the value change now; raises kLocked if not. An attribute with a committal strategy may
    // change while the task runs.
    bool _mayChange(tStatus2& status) const;
    void _tellOwner(tStatus2& status) const;
    u32 _invokeCommittalStrategy(tStatus2& status) {
        return status.isFatal() ? 0 : committalStrategy->commit(*this, status);
    }
    void _invokeRetrievalStrategy(tStatus2& status) {
        if (retrievalStrategy && status.isNotFatal()) retrievalStrategy->retrieve(*this, status);
    }

    const u32 id;
    tAttributeState state = tAttributeState::neverSet;
    bool changed = true;
    iTaskFacade* owner = nullptr;
    iAttributeCommittalStrategy* committalStrategy = nullptr;
    iAttributeRetrievalStrategy* retrievalStrategy = nullptr;
};

}

DECLARE_IDENTITY(nZVMEL200::iAttribute);
DECLARE_IDENTITY(nZVMEL200::iAttributeCommittalStrategy);
DECLARE_IDENTITY(nZVMEL200::iAttributeRetrievalStrategy);
DECLARE_IDENTITY(nZVMEL200::tAttributeBase);

using nZVMEL200::tAttributeState;
