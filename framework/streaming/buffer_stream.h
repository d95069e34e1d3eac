#pragma once
// The side of a buffered stream that is in the user's process: it has the buffer, lets the kernel side catch up, and
// waits until it can do what the user wants.

#include "framework/broker/instance.h"
#include "framework/runtime/control_operation.h"
#include "framework/runtime/runtime.h"
#include "framework/streaming/buffer_stream_settings.h"
#include "framework/streaming/scan_buffer.h"
#include "framework/streaming/stream.h"

#include <functional>
#include <optional>

namespace nZVLMSRL100 {

class tBufferStream {
  public:
    // Makes the buffer known to the kernel side for as long as it is reserved.
    void reserve(nZVORB100::tObject& owner, u32 kernelPrimitive, std::shared_ptr<tScanBuffer> made, tStatus2& status);
    void replace(std::shared_ptr<tScanBuffer> other) { buffer->replace(std::move(other)); }
    void unreserve() { buffer.reset(); }
    bool isReserved() const { return buffer.has_value(); }

    void start() { isAborted = false; }
    void abort() { isAborted = true; } // may come from another thread

    // Raises kInternal and returns null while the stream is not reserved.
    tScanBuffer* getBuffer(tStatus2& status) const;
    // The number of unread scans in the buffer.
    u32 getUnread(tStatus2& status) const;

    // Calls the step until it has transferred all scans, and returns their number. The step is told how many are left,
    // and returns how many it could transfer. A timeout raises kReadTimedOut.
    using tStep = std::function<u64(u64 scans, tStatus2& status)>;
    u32 transfer(u32 scans, u32 timeout, const tStreamWait& wait, const tStep& step, tStatus2& status) const;

  private:
    void catchUp(tStatus2& status) const;

    nZVMRL110::tRuntime* runtime = nullptr;
    u32 kernelPrimitiveID = kNoPrimitive;
    std::optional<tSharedScanBuffer> buffer;
    std::atomic<bool> isAborted = false;
};

// What the supervisors of both directions have in common.
template <class Self, class Settings, class Stream, class Supervisor> class tBufferStreamSupervisor
    : public nZVORB100::tRegistered<Self, Stream, Supervisor> {
  public:
    void initialize(const iPrimitiveSettings& wanted, nZVORB100::tObject& streamOwner, tStatus2& status) override {
        owner = &streamOwner;
        setSettings(wanted, status);
    }
    void setSettings(const iPrimitiveSettings& wanted, tStatus2& status) override {
        if (const auto* own = castTo<Settings>(&wanted, status)) settings = own->fields();
    }
    void attach(tStatus2&) override {}
    void reserve(tStatus2& status) override {
        guarded(status, [&] { stream.reserve(*owner, settings.kernelPrimitiveID, _makeBuffer(status), status); });
    }
    void commit(tStatus2&) override {}
    void uncommit(tStatus2&) override {}
    void unreserve(tStatus2&) override { stream.unreserve(); }
    void detach(tStatus2&) override {}
    void control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                 tStatus2& status) override {
        tScanBuffer* const buffer = stream.getBuffer(status);
        if (buffer && request == tControlOperation::kStop) _stop();
        if (!buffer || request != tControlOperation::kStart) return;
        stream.start();
        _start(*buffer);
    }
    void abort(tStatus2&) override { stream.abort(); }
    void unwind(tStatus2&) override {}

    u32 getBufferedCount(tStatus2& status) override { return stream.getUnread(status); }

  protected:
    // Null on an error.
    virtual std::shared_ptr<tScanBuffer> _makeBuffer(tStatus2& status) const = 0;
    virtual void _start(tScanBuffer& buffer) = 0;
    virtual void _stop() {}

    std::remove_reference_t<decltype(std::declval<Settings&>().fields())> settings;
    tBufferStream stream;

  private:
    nZVORB100::tObject* owner = nullptr;
};

class tBufferInputStreamUserModeSupervisor final
    : public tBufferStreamSupervisor<tBufferInputStreamUserModeSupervisor, tBufferInputStreamUserModeSettings,
                                     nZVMSRL100::iInputStream, nZVMSRL100::iInputStreamPrimitiveSupervisor> {
  public:
    // A reserved stream gets a new buffer when its size, its width or the overwriting changes. Raises kWrongState while
    // the stream runs. Settings that are refused change nothing.
    void setSettings(const iPrimitiveSettings& wanted, tStatus2& status) override;
    nZVMSRL100::iInputStream* getInputStream(tStatus2&) override { return this; }
    // A reader that is too slow gets kSamplesLost, and what is left of the scans with the next read. After the last
    // scan of a finite task comes kReadBeyondEnd.
    u32 read(u32 reads, u32 timeout, std::span<u8> target, nZVMSRL100::iReadCallbacks* callbacks,
             tStatus2& status) override;
    u64 getPosition() override { return position; }

  private:
    std::shared_ptr<tScanBuffer> _makeBuffer(tStatus2& status) const override;
    void _start(tScanBuffer& buffer) override;
    void _stop() override { isRunning = false; }
    u64 take(tScanBuffer& buffer, u64 scans, u8*& place, tStatus2& status);

    bool isRunning = false;
    u64 position = 0;
};

class tBufferOutputStreamUserModeSupervisor final
    : public tBufferStreamSupervisor<tBufferOutputStreamUserModeSupervisor, tBufferOutputStreamUserModeSettings,
                                     nZVMSRL100::iOutputStream, nZVMSRL100::iOutputStreamPrimitiveSupervisor> {
  public:
    nZVMSRL100::iOutputStream* getOutputStream(tStatus2&) override { return this; }
    // The buffer takes scans before the start, too, as many as fit (kValueNotAllowed). The first write after a stop
    // replaces what it holds. A writer that was too slow gets kSamplesLost, one after the end of a finite task
    // kReadBeyondEnd.
    u32 write(u32 writes, u32 timeout, std::span<const u8> values, tStatus2& status) override;
    void waitUntilDone(u32 timeout, tStatus2& status) override;

    // The buffer of a stream that does not run can go to another one, which refuses it unless its own is of the same
    // kind. The next write there replaces what the buffer holds, unless that is the first part of a waveform.
    tWrittenBuffer shareBuffer() const;
    bool adoptBuffer(tWrittenBuffer earlier);

  private:
    enum class tState { filling, running, stopped };

    std::shared_ptr<tScanBuffer> _makeBuffer(tStatus2& status) const override;
    void _start(tScanBuffer& buffer) override;
    void _stop() override { state = tState::stopped; }
    bool repeats() const { return settings.mayRegenerate || settings.onlyOnboardMemory; }
    void prepareWrite(tScanBuffer& buffer, u32 scans, tStatus2& status);
    void reportFailure(i32 failure, tStatus2& status) const;

    std::atomic<tState> state = tState::filling;
};

}
