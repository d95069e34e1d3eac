#pragma once
// Numbers that stand for objects of this process, such as open calibration sessions. Can be used from any thread.

#include "framework/status/status.h"

namespace nZVMSAI100 {

struct tTokenManager {
    // Returns a token that is neither 0 nor in use; 0 on an error.
    static u32 addPointer(void* object, tStatus2& status);
    // Both give kUndefined for a token that is not in use.
    static void* getPointer(u32 token, tStatus2& status);
    static void deleteToken(u32 token, tStatus2& status);
};

// A token that is deleted when its owner is destroyed.
class tToken {
  public:
    tToken(void* object, tStatus2& status) : number(tTokenManager::addPointer(object, status)) {}
    ~tToken();
    tToken(const tToken&) = delete;
    tToken& operator=(const tToken&) = delete;

    const u32 number; // 0 when it could not be made
};

}
