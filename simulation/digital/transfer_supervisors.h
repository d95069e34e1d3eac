#pragma once
// The supervisors of clocked digital input and output: the FIFO of a direction, and the three ways to and from it.

#include "plugin/settings/fields/clocked_digital.h"
#include "simulation/digital/clocked_transfer.h"
#include "simulation/digital/digital_supervisor.h"
#include "simulation/digital/fifo_streams.h"

namespace nSimulation {

// One task at a time has the FIFO.
template <bool isOutput> class tDigitalFIFOSupervisor final : public tDigitalSupervisor {
  public:
    using tDigitalSupervisor::tDigitalSupervisor;
    void setSettings(std::span<const u8> form, tStatus2& status) override { _receive(form, settings, status); }

  private:
    void _reserve(tStatus2& status) override {
        if (settings.requestCondition < 0) return raise(status, kOutOfRange);
        _takeUnit(isOutput ? tDigitalEngine::clockedOutput : tDigitalEngine::clockedInput, status);
    }

    nZVQLR100::tCDIO_FIFOFields settings;
};

// A transfer runs between its start and its stop. It needs the FIFO and the clocked lines of its task, a route to its
// sample clock and, unless it is immediate, a buffer (kUndefined).
template <class Fields, bool isOutput> class tTransferSupervisor final : public tDigitalSupervisor {
  public:
    using tDigitalSupervisor::tDigitalSupervisor;
    void setSettings(std::span<const u8> form, tStatus2& status) override { _receive(form, settings, status); }
    nZVORB100::tObject* getStream() override { return stream ? &*stream : nullptr; }

  private:
    static constexpr bool isImmediate = requires(Fields fields) { fields.fifoSize; };

    void _reserve(tStatus2& status) override;
    void _unreserve() override { transfer.reset(); }
    void _serve(u32 request, tFixedSizeControlParameterBlock*, tStatus2& status) override;
    void start(tStatus2& status);
    void stop();
    u64 getTotalSamples(tStatus2& status) const;

    Fields settings;
    u32 lineMask = 0;
    std::optional<tClockedTransfer> transfer;
    // Only an immediate transfer has these two.
    std::shared_ptr<tScanBuffer> fifo;
    std::optional<std::conditional_t<isOutput, tFIFOWriter, tFIFOReader>> stream;
};

}
