#include "framework/platform/memory_block.h"

#include <mutex>
#include <utility>

namespace {

struct tLockedBlocks {
    std::mutex lock;
    tMemBlockReferenceBase* first = nullptr; // a list through the references, so that locking needs no memory
    u32 lastHandle = 0;
    tOpenCount count;
};

tLockedBlocks& locked() {
    static tLockedBlocks& instance = *new tLockedBlocks; // never destroyed: a task may be a global object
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
    tLockedBlocks& blocks = locked();
    blocks.count.open(status);
    if (status.isFatal()) return;
    const std::lock_guard guard(blocks.lock);
    if (++blocks.lastHandle == 0) ++blocks.lastHandle;
    handle = blocks.lastHandle;
    next = std::exchange(blocks.first, this);
}

void tMemBlockReferenceBase::unlockBlock(tStatus2& status) {
    if (handle == 0) return;
    const std::lock_guard guard(locked().lock);
    tMemBlockReferenceBase** link = &locked().first;
    while (*link != this) link = &(*link)->next;
    *link = next;
    handle = 0;
    locked().count.close(status);
}

std::span<u8> tMemBlockReferenceBase::find(u32 wanted) {
    const std::lock_guard guard(locked().lock);
    for (const tMemBlockReferenceBase* block = locked().first; block; block = block->next)
        if (block->handle == wanted) return block->bytes;
    return {};
}

tOpenCount& tMemBlockReferenceBase::getLocks() { return locked().count; }
