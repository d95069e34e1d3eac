#pragma once
// What readers and writers of a buffered stream have in common: they let the kernel side catch up, do what can be done,
// and wait until the rest can be done, too.

#include "framework/runtime/runtime.h"
#include "framework/streaming/buffer_stream_settings.h"
#include "framework/streaming/scan_buffer.h"
#include "framework/streaming/stream.h"

#include <functional>
#include <optional>

namespace nZVLMSRL100 {

class tBufferStream {
  public:
    static constexpr i32 kTooSlow = -200010, kTimedOut = -200474, kBeyondEnd = -200278;

    // Takes care of the buffer from its reservation on.
    void reserve(nZVORB100::tObject& owner, u32 kernelPrimitive, std::shared_ptr<tScanBuffer> made, tStatus2& status);
    void unreserve() { buffer.reset(); }

    void start() { isAborted = false; }
    void abort() { isAborted = true; } // may come from another thread

    // Null, with -50256, while it is not reserved.
    tScanBuffer* getBuffer(tStatus2& status) const;
    void catchUp(tStatus2& status) const;

    // Gets a number of scans and gives how many of them it has dealt with.
    using tStep = std::function<u64(u64 scans, tStatus2& status)>;
    u32 transfer(u32 scans, u32 timeout, const tStreamWait& wait, const tStep& step, tStatus2& status) const;

  private:
    nZVMRL110::tRuntime* runtime = nullptr;
    u32 kernelPrimitiveID = kNoPrimitive;
    std::optional<tSharedScanBuffer> buffer;
    std::atomic<bool> isAborted = false;
};

class tBufferInputStreamUserModeSupervisor final
    : public nZVORB100::tRegistered<tBufferInputStreamUserModeSupervisor, nZVMSRL100::iInputStream,
                                    nZVMSRL100::iInputStreamPrimitiveSupervisor> {
  public:
    void initialize(const iPrimitiveSettings& wanted, nZVORB100::tObject& streamOwner, tStatus2& status) override;
    void setSettings(const iPrimitiveSettings& wanted, tStatus2& status) override;
    void attach(tStatus2&) override {}
    void reserve(tStatus2& status) override;
    void commit(tStatus2&) override {}
    void uncommit(tStatus2&) override {}
    void unreserve(tStatus2&) override { stream.unreserve(); }
    void detach(tStatus2&) override {}
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;
    void abort(tStatus2&) override { stream.abort(); }
    void unwind(tStatus2&) override {}

    nZVMSRL100::iInputStream& getInputStream() override { return *this; }
    // A reader that is too slow gets -200010, and what is left of the scans with the next read. After the last scan of
    // a finite task comes -200278.
    u32 read(u32 reads, u32 timeout, std::span<u8> target, nZVMSRL100::iReadCallbacks* callbacks,
             tStatus2& status) override;
    u32 getBufferedCount(tStatus2& status) override;
    u64 getCountBeforeChange() override;

  private:
    u64 take(u64 scans, u8*& place, tStatus2& status);

    nZVORB100::tObject* owner = nullptr;
    tBufferInputStreamUserModeFields settings;
    tBufferStream stream;
};

class tBufferOutputStreamUserModeSupervisor final
    : public nZVORB100::tRegistered<tBufferOutputStreamUserModeSupervisor, nZVMSRL100::iOutputStream,
                                    nZVMSRL100::iOutputStreamPrimitiveSupervisor> {
  public:
    void initialize(const iPrimitiveSettings& wanted, nZVORB100::tObject& streamOwner, tStatus2& status) override;
    void setSettings(const iPrimitiveSettings& wanted, tStatus2& status) override;
    void attach(tStatus2&) override {}
    void reserve(tStatus2& status) override;
    void commit(tStatus2&) override {}
    void uncommit(tStatus2&) override {}
    void unreserve(tStatus2&) override { stream.unreserve(); }
    void detach(tStatus2&) override {}
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;
    void abort(tStatus2&) override { stream.abort(); }
    void unwind(tStatus2&) override {}

    nZVMSRL100::iOutputStream& getOutputStream() override { return *this; }
    // The buffer takes scans before the start, too, and keeps them for the next one.
    u32 write(u32 writes, u32 timeout, std::span<const u8> values, tStatus2& status) override;
    u32 getBufferedCount(tStatus2& status) override;

  private:
    nZVORB100::tObject* owner = nullptr;
    tBufferOutputStreamUserModeFields settings;
    tBufferStream stream;
};

}
