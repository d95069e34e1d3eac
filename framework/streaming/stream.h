#pragma once
// How a task's samples enter and leave the runtime: the streams of the supervisors that drive its transfers.

#include "framework/platform/fixed_time.h"
#include "framework/runtime/primitive_supervisor.h"

namespace nZVMSRL100 {

// Is told when the samples of a read were taken. The read of a task calls it when the device is no longer in use. A
// stream that is read directly calls it in the middle of the read, so the stream must not go meanwhile.
class iReadCallbacks {
  public:
    virtual void setTimestamp(const tFixedTime& firstSample, tStatus2& status) = 0;
    virtual void setSampleInterval(const tFixedTime& interval, tStatus2& status) = 0;

  protected:
    ~iReadCallbacks() = default;
};

class iInputStream : public nZVORB100::tInterface<iInputStream, nZVORB100::tObject> {
  public:
    // One read fills the buffer with one scan; gives the number of complete reads. The timeout is in milliseconds and
    // counts for all of them: 0 takes what is there, 0xFFFFFFFF waits forever. The callbacks may be null.
    virtual u32 read(u32 reads, u32 timeout, std::span<u8> buffer, iReadCallbacks* callbacks, tStatus2& status) = 0;
    // How many samples wait in the stream's own buffer; raises kNeedsBuffer when it has none.
    virtual u32 getBufferedCount(tStatus2& status) = 0;
    // The number of the scan that follows the last one read, counted from 0 in each run.
    virtual u64 getPosition() = 0;
    // Called before each start of the task: nothing of the last run is left, and positions count from 0.
    virtual void restart() {}
};

class iOutputStream : public nZVORB100::tInterface<iOutputStream, nZVORB100::tObject> {
  public:
    // One write takes one scan from the values; gives the number of complete writes. The timeout counts as above.
    virtual u32 write(u32 writes, u32 timeout, std::span<const u8> values, tStatus2& status) = 0;
    // How many scans wait to be put out.
    virtual u32 getBufferedCount(tStatus2& status) = 0;
    // Waits until the last scan of a finite task was put out, and raises kTimedOut after the timeout. A stream that
    // keeps no scans back is done at once.
    virtual void waitUntilDone(u32, tStatus2&) {}
};

class iInputStreamPrimitiveSupervisor
    : public nZVORB100::tInterface<iInputStreamPrimitiveSupervisor, iPrimitiveSupervisor> {
  public:
    // Raises kWrongInterface and returns null when the primitive has no such stream.
    virtual iInputStream* getInputStream(tStatus2& status) = 0;
};

class iOutputStreamPrimitiveSupervisor
    : public nZVORB100::tInterface<iOutputStreamPrimitiveSupervisor, iPrimitiveSupervisor> {
  public:
    virtual iOutputStream* getOutputStream(tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMSRL100::iInputStream);
DECLARE_IDENTITY(nZVMSRL100::iOutputStream);
DECLARE_IDENTITY(nZVMSRL100::iInputStreamPrimitiveSupervisor);
DECLARE_IDENTITY(nZVMSRL100::iOutputStreamPrimitiveSupervisor);
