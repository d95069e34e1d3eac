#pragma once
// The change detection of a simulated board: between its start and its stop it raises "ChangeDetectionEvent" at the
// chosen edges of port 0. Without a transfer it also keeps the newest sample, which shows the levels after the edge.

#include "plugin/settings/fields/digital_lines.h"
#include "simulation/digital/fifo_streams.h"
#include "simulation/digital/port_supervisors.h"

namespace nSimulation {

class tChangeDetectionSupervisor final : public tDigitalSupervisor, iSubsystem {
  public:
    using tDigitalSupervisor::tDigitalSupervisor;
    void setSettings(std::span<const u8> form, tStatus2& status) override { _receive(form, settings, status); }
    nZVORB100::tObject* getStream() override { return reader ? &*reader : nullptr; }

  private:
    // The task has to hold each line that it watches (kUndefined).
    void _reserve(tStatus2& status) override;
    void _unreserve() override { stop(); }
    void _serve(u32 request, tFixedSizeControlParameterBlock* out, tStatus2& status) override;
    void start();
    void stop();

    bool isRunning() const override { return !isComplete() && !hasGivenUp; }
    tBoardTime getNextTime() const override;
    void act(tBoardTime when, tBoardTime until) override;
    void advance(tBoardTime until) override { _getEngine().lines.noteRestingLines(0, until); }
    bool hasLostSamples() const override;
    void giveUp() override;
    bool isComplete() const { return settings.finiteAcquisition && changes == settings.sampleCount; }

    nZVQLR100::tChangeDetectionFields settings;
    tNode* event = nullptr;
    tBoardTime last = 0; // change, or the start
    u64 changes = 0;
    bool hasOverflow = false, hasGivenUp = false;

    // These are used only without a transfer.
    const tRecordSupervisor<false>* source = nullptr;
    std::shared_ptr<tScanBuffer> latch;
    std::optional<tFIFOReader> reader;
};

}
