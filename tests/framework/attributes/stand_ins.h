#pragma once
// A task that can be locked, and strategies and observers that count and can fail.

#include "framework/attributes/attribute_observable.h"

struct tLockableTask final : nZVORB100::tInterface<tLockableTask, nZVMEL200::iTaskFacade> {
    bool locked = false;

    bool isLocked(tStatus2&) override { return locked; }
    u32 allocateRuntimePrimitiveID(tStatus2&) override { return nZVMEL200::kNoPrimitive; }
    void releaseRuntimePrimitiveID(u32, tStatus2&) override {}
    void reservePrimitive(const nZVMRL100::iPrimitiveSettings&, std::string_view, const nZVMRL100::tEnvironmentID&,
                          tStatus2&) override {}
    void unreservePrimitive(u32, const nZVMRL100::tEnvironmentID&, tStatus2&) override {}
    void updatePrimitiveSettings(const nZVMRL100::iPrimitiveSettings&, const nZVMRL100::tEnvironmentID&, u32,
                                 tStatus2&) override {}
};

struct tCountingCommit final : nZVORB100::tInterface<tCountingCommit, nZVMEL200::iAttributeCommittalStrategy> {
    int calls = 0;
    i32 outcome = 0;

    u32 commit(nZVMEL200::iAttribute&, tStatus2& status) override {
        ++calls;
        if (outcome) raise(status, outcome);
        return 7;
    }
};

struct tCountingObserver final : nZVMEL200::iAttributeObserver {
    int calls = 0;
    i32 outcome = 0;
    i32 before = 0, after = 0;

    void attributeChanged(const nZVMEL200::iAttribute& old, nZVMEL200::iAttribute& now, tStatus2& status) override {
        ++calls;
        before = castTo<tAttributeObservable<i32>>(&old)->getRequestedValue();
        after = castTo<tAttributeObservable<i32>>(&now)->getRequestedValue();
        if (outcome) raise(status, outcome);
    }
};
