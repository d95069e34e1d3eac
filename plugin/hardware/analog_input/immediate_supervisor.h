#pragma once
// Drives reads on demand for one task: what it needs of the hardware, when it may read, and the time of its samples.

#include "framework/streaming/stream.h"
#include "plugin/hardware/analog_input/dma_transfer.h"
#include "plugin/hardware/device/device_registry.h"
#include "plugin/settings/ai_transfer.h"
#include "plugin/support/state_tracker.h"

#include <mutex>
#include <optional>

namespace nZVQLR100 {

// Everything that does not depend on where the samples come from. On its own it has no samples: its steps are refused.
template <class Primitive> class tBaseAIImmediateTransferSupervisor
    : public nZVORB100::tRegistered<tBaseAIImmediateTransferSupervisor<Primitive>, nZVMSRL100::iInputStream,
                                    nZVMSRL100::iInputStreamPrimitiveSupervisor> {
  public:
    tBaseAIImmediateTransferSupervisor();

    void initialize(const iPrimitiveSettings& wanted, nZVORB100::tObject& owner, tStatus2& status) override;
    void setSettings(const iPrimitiveSettings& wanted, tStatus2& status) override;
    void attach(tStatus2& status) override { tracker.onRequest(nZVMRL100::tPhase::kAttach, status); }
    void reserve(tStatus2& status) override;
    void commit(tStatus2& status) override { tracker.onRequest(nZVMRL100::tPhase::kCommit, status); }
    void uncommit(tStatus2& status) override { tracker.onRequest(nZVMRL100::tPhase::kUncommit, status); }
    void unreserve(tStatus2& status) override;
    void detach(tStatus2& status) override { tracker.onRequest(nZVMRL100::tPhase::kDetach, status); }
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;
    // Ends a read that is under way; may come from another thread.
    void abort(tStatus2& status) override;
    void unwind(tStatus2& status) override;

    nZVMSRL100::iInputStream* getInputStream(tStatus2&) override { return this; }
    u32 read(u32 reads, u32 timeout, std::span<u8> buffer, nZVMSRL100::iReadCallbacks* callbacks,
             tStatus2& status) override;
    u32 getBufferedCount(tStatus2& status) override;
    u64 getPosition() override { return primitive ? primitive->getPosition() : 0; }
    void restart() override;

  protected:
    // Null on an error.
    virtual Primitive* _reservePrimitive(tStatus2& status);
    virtual void _unreservePrimitive(tStatus2& status);
    virtual void _start(tStatus2& status);
    virtual void _stop(tStatus2& status);

    Primitive* primitive = nullptr;
    tAIImmediateTransferSettings settings;

  private:
    bool _isStarted() const { return tracker.getState() >= tSupervisorState::started; }

    tSupStateTracker tracker;
    std::mutex changing; // held while the primitive is made, started, stopped or destroyed, against a concurrent abort
    struct tTimedScan {
        u64 number;
        tFixedTime time;
    };
    std::optional<tTimedScan> timed; // the scan from which the others get their time; none before the first read
};

// The supervisor for boards whose registers this process reaches.
class tAIImmediateTransferSupervisor final
    : public nZVORB100::tRegisteredDerived<
          tAIImmediateTransferSupervisor,
          tBaseAIImmediateTransferSupervisor<nZVQLP100::tAIImmediateTransferPrimitive>> {
    nZVQLP100::tAIImmediateTransferPrimitive* _reservePrimitive(tStatus2& status) override;
    void _unreservePrimitive(tStatus2& status) override;
    void _start(tStatus2& status) override;
    void _stop(tStatus2& status) override;

    nZVQLP100::tDeviceShare device;
    nZVQLP100::tAIRun run;
};

// The supervisor for any board whose kernel side shares its memory.
class tAIImmediateDMATransferSupervisor final
    : public nZVORB100::tRegisteredDerived<
          tAIImmediateDMATransferSupervisor,
          tBaseAIImmediateTransferSupervisor<nZVQLP100::tAIImmediateDMATransferPrimitive>> {
    nZVQLP100::tAIImmediateDMATransferPrimitive* _reservePrimitive(tStatus2& status) override;
    void _unreservePrimitive(tStatus2& status) override;
    void _start(tStatus2& status) override;
    void _stop(tStatus2& status) override;

    std::unique_ptr<nZVQLP100::tAIImmediateDMATransferPrimitive> ring;
};

}
