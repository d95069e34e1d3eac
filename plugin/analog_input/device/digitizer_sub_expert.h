#pragma once
// The board's one converter and what leads to it. It owns the channels of a task, in the order of the scan, checks what
// they have to agree on, and makes the scan list of them.

#include "framework/accessories/scanning_master.h"
#include "framework/experts/settings_manager.h"
#include "framework/runtime/control_block.h"
#include "plugin/analog_input/channel/channel_expert.h"
#include "plugin/analog_input/device/fault_report.h"
#include "plugin/analog_input/device/transfer_plan.h"
#include "plugin/experts/routes/route_expert.h"
#include "plugin/experts/triggers/trigger_source.h"
#include "plugin/settings/ai_scan.h"

namespace nZVQLX100 {

class tAIDigitizerSubExpert final
    : public nZVORB100::tInterface<tAIDigitizerSubExpert, nZVMEL200::iAttributeRetrievalStrategy>,
      public iCommittedAttributeChangeHandler {
  public:
    tAIDigitizerSubExpert(const tInputDevice& inputDevice, const nZVORB100::tGUID& deviceGUID,
                          tQIOAttributeMap& attributes, tStatus2& status);

    // Returns null on an error, and then leaves the task as it was.
    tAIChannelExpert* createChannelExpert(std::u16string_view name, const tPhysicalChannelConfiguration& physical,
                                          nZVMEL200::iChannelExpert* parent, tStatus2& status);
    // Does nothing when there is no channel of that name.
    void removeChannelExpert(std::u16string_view name);
    u32 getChannelCount() const { return static_cast<u32>(channels.size()); }
    // This is called once all channels have been created.
    void attachScanningProtocols();

    // The settings that the channels have in common, and what the timing has to know about the channels.
    struct tCompiled {
        tScan scan;
        tInputTaskSettings shared;
    };
    // The triggers' sources name channels; null for triggers that don't watch one.
    using tTriggerSources = std::array<tChannelNameAttribute*, 3>;
    // The sample rate may be an estimate; it is not known without a sample clock.
    tCompiled compile(const tTriggerSources& triggers, const f64k& sampleRate, tStatus2& status);

    // Gives the bytes of a scan.
    u32 assignSampleSizes(const tTransferPlan& plan);
    // Tells the channels which transfer settings the task uses, and which primitive will hold their samples.
    void propagateTransferSettings(const tInputTaskSettings& used, u32 primitiveID, tStatus2& status);
    void distributeTrackHoldSettling(f64k seconds, const f64k& step, tStatus2& status);
    // Connects the shunts of the lab board, whose channels may be measured across a resistor.
    void connectShuntRoutes(tRouteExpert& route, tStatus2& status);

    void changeChannelRange(std::u16string_view channelName, const tSIRange& range, tStatus2& status) override;
    void changeChannelTerminals(std::u16string_view channelName, u32 firstTerminal, u32 secondTerminal,
                                tStatus2& status) override;
    void retrieve(nZVMEL200::iAttribute& attribute, tStatus2& status) override;

    tSynchronousScanningMaster& getScanningMaster() { return master; }

  private:
    using tEntry = nZVQLR100::tAIScanListEntry;

    std::size_t findPlace(std::u16string_view name) const; // the number of channels when there is none
    std::vector<tAIChannelExpert*> listChannels() const;
    void updateScanningMaster();

    // The steps of a compile, in their order.
    tAccessoryTiming computeAccessoryTiming() const;
    void checkTriggerSources(const tTriggerSources& triggers, tStatus2& status) const;
    u32 computeScanGrouping(tStatus2& status) const;
    void compileChannels(const tTriggerSources& triggers, const f64k& sampleRate, tCompiled& compiled,
                         tStatus2& status);
    void checkSharedInstrument(tAIChannelExpert& channel, tStatus2& status) const;
    i32 resolveTimingMode(tStatus2& status) const;

    // The entry of a channel in a committed task; raises kChannelNotInTask for a channel that is not in the task,
    // kOutOfRange when other channels share the entry.
    tEntry* findEntry(std::u16string_view channelName, u32& index, tStatus2& status);
    void control(u32 request, tFixedSizeControlParameterBlock&& change, tStatus2& status);

    void askForFaults(tFaultReport& report, tStatus2& status);
    void showNames(tFaultReport& report, tStatus2& status);

    const tInputDevice& device;
    std::vector<std::unique_ptr<tAIChannelExpert>> channels;
    u32 groupingPeriod = 1;
    tTriggerSource triggerChannel;
    tSynchronousScanningMaster master;
    nZVMEL200::tSettingsManager<nZVQLR100::tAIScanningFrontEndSettings> frontEnd;
    nZVMEL200::tSettingsManager<nZVQLR100::tAI_ADCSettings> converter;
    std::array<tFaultReport, 3> reports;
};

}
