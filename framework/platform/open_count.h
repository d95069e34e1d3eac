#pragma once
// Counts what was opened and not yet closed. Opening or closing can be made to fail, once.

#include "framework/status/status.h"

#include <atomic>

class tOpenCount {
  public:
    void open(tStatus2& status) {
        if (status.isFatal()) return;
        fail(openFailure, status);
        if (status.isNotFatal()) ++count;
    }
    // Closes even if the status holds an error, and even if the close is made to fail.
    void close(tStatus2& status) {
        --count;
        fail(closeFailure, status);
    }

    int getCount() const { return count; }
    void failNextOpen(i32 code) { openFailure = code; }
    void failNextClose(i32 code) { closeFailure = code; }

  private:
    static void fail(std::atomic<i32>& failure, tStatus2& status) {
        if (const i32 code = failure.exchange(0)) raise(status, code);
    }

    std::atomic<int> count = 0;
    std::atomic<i32> openFailure = 0, closeFailure = 0;
};
