#pragma once
// Reads complete scans that the kernel side puts into a ring in shared memory.

#include "framework/broker/guid.h"
#include "framework/platform/timeout.h"
#include "plugin/settings/fields/ai_listeners.h"

#include <atomic>
#include <span>

namespace nZVQLP100 {

class tAIImmediateDMATransferPrimitive {
  public:
    tAIImmediateDMATransferPrimitive(const nZVORB100::tGUID& device, u32 scanBytes)
        : deviceGUID(device), bytesPerScan(scanBytes) {}
    ~tAIImmediateDMATransferPrimitive();

    // Attaches the ring of the kernel side. A ring without records or words is refused (kOutOfRange).
    void start(tStatus2& status);
    void stop(tStatus2& status);
    // Reads begin anew; the kernel side empties the ring when the task starts.
    void commit() { next = 0, scansTaken = 0, isAborted = false; }
    // How many scans were read or passed over since the commit.
    u64 getPosition() const { return scansTaken; }
    // When the last complete read ended.
    const tFixedTime& getLastTime() const { return lastTime; }

    // Reads as the immediate transfer does (immediate_transfer.h).
    u32 read(std::span<u8> buffer, u32 reads, u32& bytesOfLastRead, u32 timeout, tTimerTimeUnit unit, tStatus2& status);
    // Until the next commit, a read ends short instead of waiting. This call may come from another thread.
    void abort();

  private:
    bool _readRecord(std::span<u8>& buffer, const tTimeout& timeout, tStatus2& status);
    void _waitFor(u32 record, const tTimeout& timeout, tStatus2& status);
    // The last record that is complete; the next one when there is none.
    u32 _findNewest(tStatus2& status) const;
    u32 _after(u32 record) const { return record + 1 == ring->records ? 0 : record + 1; }
    u32* _getWords(u32 record) const { return reinterpret_cast<u32*>(ring + 1) + record * ring->wordsPerRecord; }
    bool _isFull(u32 record) const;
    void _empty(u32 record);

    const nZVORB100::tGUID deviceGUID;
    const u32 bytesPerScan;
    nZVQLR100::tAIRingAnswer attached;
    nZVQLR100::tAIRing* ring = nullptr;
    u32 next = 0; // the record after the last one read
    u64 scansTaken = 0;
    tFixedTime lastTime;
    std::atomic<bool> isAborted = false;
    tEvent scansArrived;
};

}
