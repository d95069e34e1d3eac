#pragma once
// The input stream of one channel of a digitizer. It reads through the primitive of the device's mega supervisor.

#include "framework/runtime/passive_supervisor.h"
#include "framework/streaming/stream.h"
#include "plugin/digitizer/runtime/mega_primitive_interface.h"

namespace nZVHSDR4QLR100 {

class tStreamSupervisor
    : public tPassiveSupervisor<
          tRegistered<tStreamSupervisor, nZVMSRL100::iInputStreamPrimitiveSupervisor, nZVMSRL100::iInputStream>> {
  public:
    // The settings are stream settings that name a mega supervisor of the same runtime; else kWrongInterface.
    void initialize(const iPrimitiveSettings& wanted, nZVORB100::tObject& owner, tStatus2& status) override;
    void setSettings(const iPrimitiveSettings& wanted, tStatus2& status) override;

    void attach(tStatus2& status) override;
    void detach(tStatus2&) override { primitive = nullptr; }

    void control(u32, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*, tStatus2&) override {}

    nZVMSRL100::iInputStream* getInputStream(tStatus2& status) override { return status.isFatal() ? nullptr : this; }

    // Fetches at most a record, and no more than the buffer holds. It gives the primitive the stream's settings. Raises
    // kNullPointer while it is not attached.
    u32 read(u32 count, u32 timeout, std::span<u8> buffer, nZVMSRL100::iReadCallbacks* callbacks,
             tStatus2& status) override;
    u32 getBufferedCount(tStatus2& status) override;
    u64 getPosition() override { return samplesRead; }
    void restart() override { samplesRead = 0; }

  protected:
    // A read that also describes what it has fetched.
    u32 fetch(u32 count, u32 timeout, std::span<u8> buffer, tWaveformInfo& info, tStatus2& status);

    tGroupedUSettings settings;
    u32 streamIndex = 0;                 // of the channel
    iMegaPrimitive* primitive = nullptr; // while it is attached

  private:
    nZVORB100::tObject* runtime = nullptr;
    u32 megaSupervisorId = kNoPrimitive;
    u64 samplesRead = 0;
};

}
