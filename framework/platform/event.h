#pragma once
// An event that one thread waits for and another one signals: from this process, or from the kernel side by its handle.

#include "framework/types.h"

#include <condition_variable>
#include <mutex>

// Stays signalled until it is reset.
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
    // Does nothing when the event is gone.
    static void signal(u64 handle);

  private:
    const u64 handle;
    std::mutex lock;
    std::condition_variable changed;
    bool signalled = false;
};
