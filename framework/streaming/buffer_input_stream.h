#pragma once
// A stream whose samples wait in a buffer that a reader can ask about, such as the record of an oscilloscope.

#include "framework/streaming/stream.h"

namespace nZVMSRL100 {

// The position from which a read's offset counts.
enum class tReadOrigin : u32 {
    firstSample = 0,
    currentReadPosition = 1,
    referenceTrigger = 2,
    firstPretriggerSample = 3,
    mostRecentSample = 4
};

// Counts and offsets are in samples.
class iBufferInputStream : public nZVORB100::tInterface<iBufferInputStream, nZVORB100::tObject> {
  public:
    // Gives the number of samples that are in the buffer afterwards. Timeout and callbacks are those of an
    // iInputStream.
    virtual u32 read(u64 count, tReadOrigin relativeTo, i64 offset, u32 timeout, std::span<u8> buffer,
                     iReadCallbacks* callbacks, tStatus2& status) = 0;
    virtual u64 getPosition(tReadOrigin relativeTo, i64 offset, tStatus2& status) = 0;
    virtual i64 getAvailableFrom(tReadOrigin relativeTo, i64 offset, tStatus2& status) = 0;
    virtual u64 getTotalSamples(tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMSRL100::iBufferInputStream);
