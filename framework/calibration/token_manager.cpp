/*
 * Hands out numbers for raw pointers, kept in one map for the whole process behind one mutex; the
 * map does not own the objects, so deleting a token leaves its object alone.
 */
#include "framework/calibration/token_manager.h"

#include "framework/status/guard.h"

#include <map>
#include <mutex>

namespace nZVMSAI100 {
namespace {

std::mutex lock;
std::map<u32, void*> objects;
u32 last = 0;

}

u32 tTokenManager::addPointer(void* object, tStatus2& status) {
    return guarded(status, [&] {
        const std::lock_guard guard(lock);
        // After 0xFFFFFFFF the counter wraps to 0, which is skipped, as are numbers still in the
        // map.
        while (++last == 0 || !objects.emplace(last, object).second) {}
        return last;
    });
}

void* tTokenManager::getPointer(u32 token, tStatus2& status) {
    const std::lock_guard guard(lock);
    const auto found = objects.find(token);
    if (found == objects.end()) raise(status, kUndefined);
    return status.isFatal() ? nullptr : found->second;
}

void tTokenManager::deleteToken(u32 token, tStatus2& status) {
    const std::lock_guard guard(lock);
    if (status.isNotFatal() && objects.erase(token) == 0) raise(status, kUndefined);
}

tToken::~tToken() {
    tStatus2 dropped;
    if (number != 0) tTokenManager::deleteToken(number, dropped);
}

}
