#pragma once
// A caller's buffer that is locked for a transfer: a board reaches it by a handle and writes straight into it.

#include "framework/platform/open_count.h"

#include <span>

class tMemBlockReferenceBase {
  public:
    tMemBlockReferenceBase() = default;
    ~tMemBlockReferenceBase();
    tMemBlockReferenceBase(const tMemBlockReferenceBase&) = delete;
    tMemBlockReferenceBase& operator=(const tMemBlockReferenceBase&) = delete;

    // The block must not be locked.
    void assignExternalPointer(std::span<u8> buffer) { bytes = buffer; }
    // Raises kNullPointer without a buffer, kWrongState when it is locked already.
    void lockBlock(tStatus2& status);
    // Runs whatever the status holds, and does nothing for a block that is not locked.
    void unlockBlock(tStatus2& status);

    // The handle is 0 while the block is not locked.
    u32 getHandle() const { return handle; }
    // The buffer behind a handle; empty when none is locked under it.
    static std::span<u8> find(u32 wanted);
    // The locked blocks of the process.
    static tOpenCount& getLocks();

  private:
    std::span<u8> bytes;
    u32 handle = 0;
    tMemBlockReferenceBase* next = nullptr; // the next in the list of locked blocks
};
