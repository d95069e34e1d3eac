#pragma once
// Runs the passes of an acquisition that is more than one request to the device: on a thread, or inside `wait`.

#include "framework/platform/timeout.h"

#include <optional>
#include <thread>

namespace nZVHSDR4QLR100 {

//             start     the body begins   stop                              the body ends
//   idle      pending                     idle
//   pending             running           idle: the pass is dropped
//   running                               asks the body to end, and waits   idle
class tAcqThread {
  public:
    // Any other value counts as the first one.
    enum class tMode : u32 { inWait = 0, persistent = 1, threadPerStart = 2 };
    using tBody = std::function<void(tStatus2&)>;

    explicit tAcqThread(tBody pass) : body(std::move(pass)) {}
    ~tAcqThread() { shutdown(); }

    // The state must be idle. Raises kThreadNotResponding when no thread can be created.
    void start(tMode wanted, tStatus2& status);
    // Asks the body to end, and does not wait for that.
    void requestStop();
    // Runs whatever the status holds; raises kThreadNotResponding when the body has not ended after 20 s.
    void stop(tStatus2& status);
    // Stops, however long that takes, and joins the thread.
    void shutdown();

    // False when the pass has not ended after that many milliseconds. Without a thread the pass runs here, and the
    // timeout is the body's to observe.
    bool wait(u32 timeout);
    bool isIdle() const;
    // Merges the status of the last pass, which stays until the next start.
    void takeError(tStatus2& status) const;

    // The body calls these.
    bool abortRequested() const { return isAbortRequested; }
    bool hasTimedOut() const;
    // Waits for a millisecond, or until a stop.
    void pause();

  private:
    enum class tState { idle, pending, running };
    using tLock = std::unique_lock<std::mutex>;

    void serve(bool isPersistent);
    void runPass(tLock& guard);
    bool waitUntilIdle(tLock& guard, u32 timeout);

    const tBody body;
    tMode mode = tMode::inWait;
    std::optional<tTimeout> passTimeout; // of a pass without a thread
    mutable std::mutex lock;
    std::condition_variable changed;
    tState state = tState::idle;
    std::atomic<bool> isAbortRequested = false;
    bool isExitRequested = false;
    tStatus2 outcome;
    std::thread thread;
};

}
