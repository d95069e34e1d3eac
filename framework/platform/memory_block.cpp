#include "framework/platform/memory_block.h"

#include "framework/status/guard.h"

#include <map>
#include <mutex>
#include <utility>

namespace {

struct tLockedBlocks {
    std::mutex lock;
    std::map<u32, std::span<u8>> buffers;
    u32 lastHandle = 0;
    tOpenCount count;
};

tLockedBlocks& locked() {
    static tLockedBlocks instance;
    return instance;
}

}

tMemBlockReferenceBase::~tMemBlockReferenceBase() {
    tStatus2 dropped;
    unlockBlock(dropped);
}

void tMemBlockReferenceBase::lockBlock(tStatus2& status) {
    if (bytes.empty()) raise(status, kNullPointer);
    if (handle != 0) raise(status, kWrongState);
    guarded(status, [&] {
        tLockedBlocks& blocks = locked();
        const std::lock_guard guard(blocks.lock);
        if (++blocks.lastHandle == 0) ++blocks.lastHandle;
        blocks.buffers[blocks.lastHandle] = bytes;
        blocks.count.open(status);
        if (status.isFatal())
            blocks.buffers.erase(blocks.lastHandle);
        else
            handle = blocks.lastHandle;
    });
}

void tMemBlockReferenceBase::unlockBlock(tStatus2& status) {
    if (handle == 0) return;
    const std::lock_guard guard(locked().lock);
    locked().buffers.erase(std::exchange(handle, 0));
    locked().count.close(status);
}

std::span<u8> tMemBlockReferenceBase::find(u32 handle) {
    const std::lock_guard guard(locked().lock);
    const auto found = locked().buffers.find(handle);
    return found == locked().buffers.end() ? std::span<u8>() : found->second;
}

tOpenCount& tMemBlockReferenceBase::getLocks() { return locked().count; }
