#pragma once
// What has to run after an error too: a release, a close, an undo. It gets a status of its own, which is then merged
// into the caller's.
//
//   always(status, [&](tStatus2& own) { child.unreserve(own); });             // at once
//   const tFinally end(status, [&](tStatus2& own) { session.end(own); });     // when the scope is left
//   const tHold hold(status, take, giveBack);                                 // the same, if it could be taken

#include "framework/status/guard.h"

template <class Step> void always(tStatus2& status, Step&& step) {
    tStatus2 own;
    guarded(own, [&] { step(own); });
    status.merge(own);
}

template <class Step> class [[nodiscard]] tFinally {
  public:
    tFinally(tStatus2& callers, Step last) : status(callers), step(std::move(last)) {}
    ~tFinally() { always(status, step); }
    tFinally(const tFinally&) = delete;
    tFinally& operator=(const tFinally&) = delete;

  private:
    tStatus2& status;
    Step step;
};

// Takes something now, and gives it back when the scope is left; what could not be taken is not given back.
template <class GiveBack> class [[nodiscard]] tHold {
  public:
    template <class Take> tHold(tStatus2& callers, Take take, GiveBack last)
        : status(callers), giveBack(std::move(last)) {
        if (status.isFatal()) return;
        take(status);
        isTaken = status.isNotFatal();
    }
    ~tHold() {
        if (isTaken) always(status, giveBack);
    }
    tHold(const tHold&) = delete;
    tHold& operator=(const tHold&) = delete;

  private:
    tStatus2& status;
    GiveBack giveBack;
    bool isTaken = false;
};
