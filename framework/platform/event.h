#pragma once
// An event that one thread waits for and another one signals: from this process, or from the kernel side by its handle.

#include "framework/types.h"

#include <condition_variable>
#include <functional>
#include <mutex>

// The event stays signalled until it is reset.
class tEvent {
  public:
    static constexpr u64 kForever = ~u64(0);

    tEvent();
    ~tEvent();
    tEvent(const tEvent&) = delete;
    tEvent& operator=(const tEvent&) = delete;

    void signal();
    void reset();
    // False when it was not signalled within that many nanoseconds.
    bool wait(u64 nanoseconds);

    u64 getHandle() const { return handle; }
    // Both do nothing when the event is gone. A source that signals only on demand is called during each
    // wait: it does what is due, and says after how many nanoseconds there may be more to do.
    static void signal(u64 handle);
    static void onWait(u64 handle, std::function<u64()> doWhatIsDue);

  private:
    const u64 handle;
    std::mutex lock;
    std::condition_variable changed;
    bool signalled = false;
    std::function<u64()> source;
};
