#pragma once
// What the device experts of both generations have in common: the channels and their agreement, the attributes of the
// buffer, the course of a compile, the buffered stream and the control lists. Each adds its own primitives.

#include "framework/experts/device_expert.h"
#include "framework/streaming/dma_expert.h"
#include "plugin/analog_output/channel/output_channel_expert.h"
#include "plugin/analog_output/device/control_lists.h"
#include "plugin/analog_output/device/ground_reference_strategy.h"
#include "plugin/analog_output/device/transfer_plan.h"
#include "plugin/analog_output/timing/output_timing_expert.h"
#include "plugin/experts/timing/wait_for_next_sample_clock_expert.h"

namespace nZVQLX100 {

class tOutputDeviceExpert : public nZVORB100::tInterface<tOutputDeviceExpert, iDeviceExpert, iTerminalProviderExpert,
                                                         iControlProviderExpert> {
  public:
    // Raises kUnknownProduct for a board without analog output.
    void initialize(nZVMEL200::iTaskFacade& task, IwqsObjectEZPtr configuration, tStatus2& status) override;
    // Initializes the expert with a board descriptor that need not be in the table. The descriptor must outlive the
    // expert.
    void initializeForBoard(nZVMEL200::iTaskFacade& task, const IwqsObjectEZPtr& configuration,
                            const tDeviceDescriptor& board, tStatus2& status);
    void setParentExpert(iDeviceExpert& parentExpert, tStatus2& status) override;
    void addChildExpert(iDeviceExpert&, tStatus2&) override {} // children are never used

    iChannelExpert* createChannel(std::u16string_view name, const tPhysicalChannelConfigurationItr& connectedTo,
                                  tStatus2& status) override;
    void disableChannel(std::u16string_view name, tStatus2& status) override;

    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;
    nZVMEL200::iAttribute* queryDeviceAttributePtr(u32 id, tStatus2& status) override;
    void exportDeviceAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;

    // Both give kNullPointer without a channel.
    void analyzeChannels(tStatus2& status) override;
    void analyzeTiming(tStatus2&) override {}
    void compile(tStatus2& status) override;

    bool addTerminals(iItemAdder<nZVMSEL200::tTerminal>& adder, tStatus2& status) override;
    void addCommitControlOperations(tOperations& operations, tStatus2& status) override;
    void addStartControlOperations(tOperations& operations, tStatus2& status) override;
    void addStopControlOperations(tOperations& operations, tStatus2& status) override;
    void addUncommitControlOperations(tOperations& operations, tStatus2& status) override;

  protected:
    tOutputDeviceExpert(tOutputGeneration kind, const tAttributeHash& ids, const tOutputControlLists& steps)
        : generation(kind), hash(ids), lists(steps) {}

    // Creates the timing expert, and then the primitives. Returns the primitive that grounds the reference.
    virtual tOwned<tOutputTimingExpert> _createTiming(std::string_view className, tStatus2& status) = 0;
    virtual u32 _createPrimitives(tStatus2& status) = 0;
    virtual std::unique_ptr<tOutputChannelExpert> _createChannel(const tOutputChannelOrigin& origin,
                                                                 tStatus2& status) = 0;
    virtual void _releaseChannel(tOutputChannelExpert&, tStatus2&) {}
    // Fills and commits the settings of the plan, and releases the others. It may change the condition that is shown.
    virtual void _compileTransfer(tStatus2& status) = 0;
    // Adds the operation of a part that only one generation has, or of the timing controller.
    virtual void _addOperation(tOutputPart part, u32 kind, tOperations& operations, tStatus2& status) = 0;

    template <class Settings>
    void _initializeManager(tSettingsManager<Settings>& manager, std::string_view supervisor, tStatus2& status) const {
        manager.initialize(device->task, {tEnvironmentID::kKernel}, std::string(supervisor), status);
    }
    template <class Settings> static void _addIfCommitted(const tSettingsManager<Settings>& manager, u32 kind,
                                                          tOperations& operations, tStatus2& status) {
        if (manager.isCommitted()) operations.add({manager.getPrimitiveID(), kind}, status);
    }

    // Fills the settings of the buffered stream, which can be added to before it is configured. The request is the one
    // by which the timing controller tells how many scans were put out.
    void _describeStream(u32 countRequest);
    // The samples of all channels go to that primitive, in their order.
    void _compileScaling(u32 primitive, tStatus2& status);
    // Makes the kernel side of that primitive the one terminal of the task.
    void _writeThrough(u32 primitive);
    // Sets the primitive with which the task waits for the sample clock; kNoPrimitive for none.
    void _waitWith(u32 primitive);
    std::vector<u32> _getChannelIndexes() const;

    std::unique_ptr<iTerminalUtilities> terminalUtilities;
    std::optional<tOutputDevice> device;
    tQIOAttributeMap attributes;
    tOwned<iAOCalibrationDataRetriever> retriever; // created with the first channel
    tOwned<tOutputTimingExpert> timing;
    std::vector<std::unique_ptr<tOutputChannelExpert>> channels;
    tOutputDMADataTransferExpert stream;
    std::vector<nZVMSEL200::tTerminal> terminals; // of a task without a buffer

    tOutputRequest request; // as it was analyzed last
    tOutputPlan plan;

  private:
    bool isReady(bool needsChannels, tStatus2& status) const;
    const nBoards::tChannel* findFreeChannel(std::u16string_view name, const std::u16string& physical,
                                             tStatus2& status);
    void loadRetriever(tStatus2& status);
    void readRequest();
    void checkAgreement(tOutputChannelExpert& channel, tStatus2& status);
    void showPlan();
    void addOperations(std::span<const tOutputStep> steps, tOperations& operations, tStatus2& status);

    const tOutputGeneration generation;
    const tAttributeHash& hash;
    const tOutputControlLists& lists;
    IwqsObjectEZPtr storeObject;
    iDeviceExpert* parent = nullptr;

    tAttribute<u64> bufferSize{kOutputBufferSize}, fifoSize{kOutputFIFOSize};
    tAttributeEnum<tRegenerationMode> regenerationMode{kRegenerationMode};
    tAttributeEnum<tWaitMode> waitMode{kWriteWaitMode};
    tAttribute<double> sleepTime{kWriteSleepTime};

    std::optional<tGroundDACReferenceCommittalStrategy> ground;   // none until the initialization has succeeded
    std::optional<tWaitForNextSampleClockExpert> sampleClockWait; // stays, since users keep it
    u32 waitPrimitive = kNoPrimitive;
};

}
