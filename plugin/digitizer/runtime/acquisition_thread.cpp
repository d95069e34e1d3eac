#include "plugin/digitizer/runtime/acquisition_thread.h"

#include "framework/status/catalogue/digitizer_runtime.h"
#include "framework/status/guard.h"

#include <system_error>

namespace nZVHSDR4QLR100 {

void tAcqThread::start(tMode wanted, tStatus2& status) {
    if (status.isFatal()) return;
    if (wanted != tMode::persistent && wanted != tMode::threadPerStart) wanted = tMode::inWait;
    if (wanted != mode || mode == tMode::threadPerStart) shutdown();
    mode = wanted;
    passTimeout.reset();
    try {
        if (mode != tMode::inWait && !thread.joinable())
            thread = std::thread([this, isPersistent = mode == tMode::persistent] { serve(isPersistent); });
    } catch (const std::system_error&) { return raise(status, kThreadNotResponding); }

    const tLock guard(lock);
    outcome.clear();
    isAbortRequested = false;
    state = tState::pending;
    changed.notify_all();
}

void tAcqThread::serve(bool isPersistent) {
    tLock guard(lock);
    do {
        changed.wait(guard, [&] { return isExitRequested || state == tState::pending; });
        if (isExitRequested) return;
        runPass(guard);
    } while (isPersistent);
}

void tAcqThread::runPass(tLock& guard) {
    state = tState::running;
    guard.unlock();
    tStatus2 status;
    guarded(status, [&] { body(status); });
    guard.lock();
    outcome = status;
    state = tState::idle;
    changed.notify_all();
}

// The timeout is read from the platform's clock, but only the body sleeps on that: on a clock that goes on when it is
// slept on, a waiter would let the timeout pass before the body has run at all.
bool tAcqThread::waitUntilIdle(tLock& guard, u32 timeout) {
    constexpr u64 kLongestWait = 20'000'000; // ns
    tStatus2 dropped;
    const tTimeout time(timeout, tTimerTimeUnit::milliseconds, dropped);
    while (state != tState::idle) {
        const u64 remaining = time.getRemaining(dropped);
        if (remaining == 0) return false;
        if (remaining == tEvent::kForever)
            changed.wait(guard);
        else
            changed.wait_for(guard, std::chrono::nanoseconds(std::min(remaining, kLongestWait)));
    }
    return true;
}

void tAcqThread::requestStop() {
    const tLock guard(lock);
    if (state == tState::pending) state = tState::idle;
    isAbortRequested = true;
    changed.notify_all();
}

void tAcqThread::stop(tStatus2& status) {
    constexpr u32 kStopTimeout = 20'000; // ms
    requestStop();
    tLock guard(lock);
    if (!waitUntilIdle(guard, kStopTimeout)) raise(status, kThreadNotResponding);
}

void tAcqThread::shutdown() {
    requestStop();
    tLock guard(lock);
    waitUntilIdle(guard, tTimeout::kInfinite);
    if (!thread.joinable()) return;
    isExitRequested = true;
    changed.notify_all();
    guard.unlock();
    thread.join();
    isExitRequested = false;
}

bool tAcqThread::wait(u32 timeout) {
    tLock guard(lock);
    if (mode == tMode::inWait && state == tState::pending) {
        tStatus2 dropped;
        passTimeout.emplace(timeout, tTimerTimeUnit::milliseconds, dropped);
        runPass(guard);
    }
    return waitUntilIdle(guard, timeout);
}

bool tAcqThread::isIdle() const {
    const tLock guard(lock);
    return state == tState::idle;
}

void tAcqThread::takeError(tStatus2& status) const {
    const tLock guard(lock);
    status.merge(outcome);
}

bool tAcqThread::hasTimedOut() const {
    tStatus2 dropped;
    return passTimeout && passTimeout->isExpired(dropped);
}

void tAcqThread::pause() {
    tLock guard(lock);
    if (!isAbortRequested) getClock().wait(changed, guard, 1'000'000);
}

}
