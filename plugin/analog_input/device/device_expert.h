#pragma once
// Serves the analog inputs of a board in a task. It holds what the task has once for all channels, and turns a
// configured task into settings of the runtime:
//
//   digitizer     the channels, and the scan list that comes of them
//   timing        clocks and triggers
//   reads, buffer the ways in which samples get to the user, one of which is in use

#include "framework/accessories/control_operation_sequence.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/broker/registered.h"
#include "framework/experts/device_expert.h"
#include "plugin/analog_input/device/buffered_transfer.h"
#include "plugin/analog_input/device/digitizer_sub_expert.h"
#include "plugin/analog_input/device/immediate_reads.h"
#include "plugin/analog_input/timing/timing_expert.h"
#include "plugin/experts/caps_provider.h"

namespace nZVQLX100 {

class tAIDeviceExpert final : public tRegistered<tAIDeviceExpert, iDeviceExpert, iTerminalProviderExpert,
                                                 iControlProviderExpert, iCapsProvider> {
  public:
    // Raises kUndefined for a device without analog inputs.
    void initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr configuration, tStatus2& status) override;
    void setParentExpert(iDeviceExpert& parentExpert, tStatus2& status) override;
    void addChildExpert(iDeviceExpert& child, tStatus2& status) override;
    void removeChildExpert(iDeviceExpert& child) override { std::erase(children, &child); }

    nZVMEL200::iChannelExpert* createChannel(std::u16string_view name,
                                             const tPhysicalChannelConfigurationItr& connectedTo,
                                             tStatus2& status) override;
    void disableChannel(std::u16string_view name, tStatus2& status) override;
    void exportDeviceAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;

    void analyzeChannels(tStatus2& status) override;
    void analyzeTiming(tStatus2& status) override;
    void compile(tStatus2& status) override;

    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;
    nZVMEL200::iAttribute* queryDeviceAttributePtr(u32 id, tStatus2& status) override;
    const tDeviceDescriptor& getCaps() const override { return *board; }

    bool addTerminals(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) override;
    void addCommitControlOperations(tOperations& operations, tStatus2& status) override;
    void addStartControlOperations(tOperations& operations, tStatus2& status) override;
    void addStopControlOperations(tOperations& operations, tStatus2& status) override;
    // The operations come in the reverse order of the commit.
    void addUncommitControlOperations(tOperations& operations, tStatus2& status) override;

  private:
    void loadConstants(const IwqsObjectEZPtr& configuration, tStatus2& status);
    void createPrimitives(const tTransferOwner& owner, tStatus2& status);

    // The steps of a compile.
    tTransferRequest getTransferRequest(const tInputTaskSettings& shared, const tScanTiming& reached, tStatus2& status);
    tNextSampleWait getNextSampleWait(tStatus2& status);
    void showPlan(const tTransferPlan& plan);
    // Gives the primitive that the channels' samples come from.
    u32 compileTransfer(const tTransfer& transfer, tInputTaskSettings& used, tStatus2& status);
    void commitSubsystem(const tTransferPlan& plan, tStatus2& status);
    template <class T> T getTimingValue(tAttributeID<T> id, tStatus2& status);

    const tDeviceDescriptor* board = nullptr;
    nZVORB100::tGUID guid;
    iDeviceExpert* parent = nullptr;
    std::vector<iDeviceExpert*> children;

    tOwned<iAICalibrationDataRetriever> constants;
    tOwned<iCalibrationDataRetriever> scopeConstants;
    std::unique_ptr<iTerminalUtilities> terminalUtilities;
    tQIOAttributeMap attributes;
    std::optional<tInputDevice> device;
    std::unique_ptr<tAIDigitizerSubExpert> digitizer;
    tOwned<tAITimingExpert> timing;
    tMRURouteSpecifierStrategyParamBlock routeParameters;
    std::unique_ptr<tRouteExpert> labRoute;                                     // only on the lab board
    std::unique_ptr<nZVSCI100::tAccessoryControlOperationSequence> accessories; // created on first request

    tAIImmediateReads reads;
    tAIBufferedTransfer buffer;
    nZVMEL200::tSettingsManager<nZVQLR100::tAIDeviceFIFOSettings> fifo;
    nZVMEL200::tSettingsManager<nZVQLR100::tAISubsystemSettings> subsystem;
    nZVMSEL200::tTerminal terminal; // of single reads

    tAttribute<u64> bufferSize{kInputBufferSize}, fifoDepth{kInputFIFOSize};
    tAttributeEnum<tOverwriteMode> overwriteMode{kOverwriteMode};
    tAttributeEnum<tWaitMode> waitMode{kReadWaitMode};
    tAttribute<double> sleepTime{kReadSleepTime};
    tAttribute<u32> unused{kOption8903}, checksLateReads{kNextSampleWaitFlag};
};

}
