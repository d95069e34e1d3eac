/*
 * Both types count their calls and raise outcome as an error when it is not 0, so a test can let
 * the device or an observer refuse a change.
 */
#pragma once
// Strategies and observers that count and can fail.

#include "framework/attributes/attribute_observable.h"

struct tCountingCommit final : nZVORB100::tInterface<tCountingCommit, nZVMEL200::iAttributeCommittalStrategy> {
    int calls = 0;
    i32 outcome = 0;

    u32 commit(nZVMEL200::iAttribute&, tStatus2& status) override {
        ++calls;
        if (outcome) raise(status, outcome);
        // Given even after an error. Tests look for this 7 to see whether the result of the commit
        // is passed on.
        return 7;
    }
};

struct tCountingObserver final : nZVMEL200::iAttributeObserver {
    int calls = 0;
    i32 outcome = 0;
    i32 before = 0, after = 0;

    void attributeChanged(const nZVMEL200::iAttribute& old, nZVMEL200::iAttribute& now, tStatus2& status) override {
        ++calls;
        // The casts are used unchecked, so this observer fits only attributes of type
        // tAttributeObservable<i32>.
        before = castTo<tAttributeObservable<i32>>(&old)->getRequestedValue();
        after = castTo<tAttributeObservable<i32>>(&now)->getRequestedValue();
        if (outcome) raise(status, outcome);
    }
};
