#pragma once
// The memory in which the samples of a task wait, a ring of scans. One side puts scans in and the other takes them out,
// each at its own pace and in its own thread; the scans are written and read where they lie.
//
//   buffer.write(100, [&](std::span<u8> place) { board.transfer(place); });
//   buffer.read(100, [&](std::span<const u8> scans) { file.append(scans); });

#include "framework/platform/fixed_time.h"

#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <span>

namespace nZVLMSL100 {

class tScanBuffer {
  public:
    enum class tWhenFull { wait, overwrite };

    tScanBuffer(u32 scanCount, u32 scanBytes, tWhenFull isFull = tWhenFull::wait, bool playsAgain = false)
        : capacity(scanCount), bytesPerScan(scanBytes), whenFull(isFull), regenerates(playsAgain),
          memory(new u8[std::size_t(scanCount) * scanBytes]) {}

    u32 getBytesPerScan() const { return bytesPerScan; }
    bool hasShape(u32 scanCount, u32 scanBytes, bool playsAgain) const {
        return capacity == scanCount && bytesPerScan == scanBytes && regenerates == playsAgain;
    }

    // Both work on the scans in a few contiguous pieces and return how many scans there were. After unread scans were
    // overwritten, nothing can be read until the overflow has been reported.
    template <class Fill> u64 write(u64 scans, Fill fill) { return transfer<&tScanBuffer::beginWrite>(scans, fill); }
    template <class Take> u64 read(u64 scans, Take take) { return transfer<&tScanBuffer::beginRead>(scans, take); }
    bool takeLoss();
    bool hasLostScans() const;
    // A writer that has so many scans to come need not make those that the last ones would overwrite. They count as
    // written, and the result is their number.
    u64 skipOverwritten(u64 scans);

    u64 getUnread() const;
    // The number of the next scan to be read.
    u64 getPosition() const;
    // How many scans were written so far.
    u64 getWritten() const;
    // Shows all scans that the buffer holds, read or not, and lets nobody write meanwhile.
    void view(const std::function<void(std::span<const u8>)>& look) const;

    // Until a trigger comes nothing can be read; then reading begins that many scans before it.
    void awaitTrigger(u64 pretriggerScans);
    void onTrigger();

    // Ends the run: no more scans will be written or taken. `failure` is a status code, 0 for a normal end.
    void finish(i32 failure);
    struct tEnd {
        bool isFinished = false;
        i32 failure = 0;
    };
    tEnd getEnd() const;

    // The time at which the first scan was taken.
    void setStartTime(const tFixedTime& time);
    tFixedTime getStartTime() const;

    void clear();
    // Prepares the next run. In a buffer that regenerates, the scans that it still holds count as unread again.
    void rewind();

  private:
    struct tPiece {
        std::span<u8> place;
        u32 scans;
    };
    template <auto begin, class Use> u64 transfer(u64 scans, Use use) {
        u64 done = 0;
        while (done < scans) {
            const tPiece piece = (this->*begin)(scans - done);
            if (piece.scans == 0) break;
            use(piece.place);
            if constexpr (begin == &tScanBuffer::beginRead)
                endRead(piece.scans);
            else
                endWrite(piece.scans);
            done += piece.scans;
        }
        return done;
    }
    bool overwrites() const { return isAwaitingTrigger || whenFull == tWhenFull::overwrite; }
    tPiece beginWrite(u64 wanted);
    tPiece beginRead(u64 wanted);
    void endWrite(u32 scans);
    void endRead(u32 scans);
    tPiece getPiece(u64 first, u64 scans) const;

    const u32 capacity, bytesPerScan;
    const tWhenFull whenFull;
    const bool regenerates;
    const std::unique_ptr<u8[]> memory;

    mutable std::mutex lock;
    std::condition_variable readEnded;
    u64 written = 0, taken = 0; // counted from the last clear
    u64 pretrigger = 0;
    u32 beingWritten = 0;
    bool isAwaitingTrigger = false, isReading = false, hasLoss = false;
    tEnd end;
    tFixedTime startTime;
};

// Both sides of a stream find its buffer by the ID of the primitive that stands for it on the kernel side.
class tSharedScanBuffer {
  public:
    tSharedScanBuffer(u32 kernelPrimitiveID, std::shared_ptr<tScanBuffer> shared);
    ~tSharedScanBuffer();
    tSharedScanBuffer(const tSharedScanBuffer&) = delete;
    tSharedScanBuffer& operator=(const tSharedScanBuffer&) = delete;

    // From now on, both sides find another buffer.
    void replace(std::shared_ptr<tScanBuffer> other);

    tScanBuffer* operator->() const { return buffer.get(); }
    tScanBuffer& operator*() const { return *buffer; }

    // Null when there is none.
    static std::shared_ptr<tScanBuffer> find(u32 kernelPrimitiveID);

  private:
    const u32 primitiveID;
    std::shared_ptr<tScanBuffer> buffer;
};

// The buffer of an output on its way from one stream to the next.
struct tWrittenBuffer {
    std::shared_ptr<tScanBuffer> scans; // null for none
    bool isPartlyFilled = false;        // it has room left, and no run has begun since the first write
};

// How many scans a continuous task keeps by default: those of one second.
u64 getDefaultContinuousBufferSize(double scansPerSecond);

}

namespace nZVMSEL200 {
using nZVLMSL100::getDefaultContinuousBufferSize;
}

using nZVLMSL100::tScanBuffer;
using nZVLMSL100::tSharedScanBuffer;
using nZVLMSL100::tWrittenBuffer;
