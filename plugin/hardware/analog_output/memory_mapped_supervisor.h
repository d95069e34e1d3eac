#pragma once
// Drives one analog output that is updated by software.

#include "framework/runtime/software_actions.h"
#include "framework/streaming/stream.h"
#include "plugin/hardware/analog_output/memory_mapped_writer.h"
#include "plugin/settings/ao_first_generation.h"

#include <atomic>

namespace nZVQLR100 {

class tGenericAOMemoryMappedSupervisor final
    : public nZVORB100::tRegistered<tGenericAOMemoryMappedSupervisor, nZVMSRL100::iOutputStream,
                                    nZVMSRL100::iOutputStreamPrimitiveSupervisor> {
  public:
    // The owner is the stream that the output belongs to; a stream without software actions is refused
    // (kWrongInterface).
    void initialize(const iPrimitiveSettings& wanted, nZVORB100::tObject& owner, tStatus2& status) override;
    void setSettings(const iPrimitiveSettings& wanted, tStatus2& status) override;
    void attach(tStatus2&) override {}
    void reserve(tStatus2& status) override;
    void commit(tStatus2& status) override;
    void uncommit(tStatus2&) override {}
    void unreserve(tStatus2& status) override;
    void detach(tStatus2&) override {}
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override;
    // Ends a write of several values before its next one; may come from another thread.
    void abort(tStatus2& status) override;
    void unwind(tStatus2&) override {}

    nZVMSRL100::iOutputStream* getOutputStream(tStatus2&) override { return this; }
    // Each write is one value of 16 bits. Always answers the full count: a write that was ended reports kAborted.
    u32 write(u32 writes, u32 timeout, std::span<const u8> values, tStatus2& status) override;
    u32 getBufferedCount(tStatus2&) override { return 0; }

  private:
    bool _takesPartInActions() const { return !settings.isWithoutHardware && settings.softwareAction; }

    tAOMemoryMappedSettings settings;
    nZVMRL110::iSoftwareActionStreamWritable* stream = nullptr;
    std::unique_ptr<nZVQLP100::tTarskAOMemoryMappedWriter> writer;
    std::atomic<bool> isStopped = false;
};

}
