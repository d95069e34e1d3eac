#pragma once
// The expert of digital tasks on boards whose port 0 can follow a clock: on demand, on a sample clock, or at each
// change of chosen lines.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/experts/timing_expert.h"
#include "plugin/digital/clocked/line_tree.h"
#include "plugin/digital/clocked/rules.h"
#include "plugin/digital/static_io/device_expert.h"
#include "plugin/experts/routes/input_route_expert.h"
#include "plugin/experts/routes/output_route_expert.h"

namespace nZVQLX100 {

class tCDIODeviceExpert : public tRegisteredDerived<tCDIODeviceExpert, tQIODigDeviceExpert, nZVMEL200::iTimingExpert,
                                                    iControlProviderExpert, nZVMEL200::iAttributeRetrievalStrategy> {
  public:
    using iAttribute = nZVMEL200::iAttribute;

    void initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr device, tStatus2& status) override;
    void compile(tStatus2& status) override;

    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;
    // Both give only the attributes of the first channel's direction; without a channel that is input.
    iAttribute* queryDeviceAttributePtr(u32 id, tStatus2& status) override;
    iAttribute* getAttribute(u32 id, tStatus2& status) override;
    void exportDeviceAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;
    void exportAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;

    // These add the operations of the routes.
    void addCommitControlOperations(tOperations& operations, tStatus2& status) override;
    void addStartControlOperations(tOperations&, tStatus2&) override {}
    void addStopControlOperations(tOperations&, tStatus2&) override {}
    void addUncommitControlOperations(tOperations& operations, tStatus2& status) override;

  protected:
    std::unique_ptr<nZVCDX100::tDigDeviceCapabilities> _createDeviceCapabilities() override;
    std::unique_ptr<nZVCDX100::tImmedDigSettingsBuilder> _createImmedSettingsBuilder() override;
    tOwned<nZVCDX100::tDigChannelExpert> _createChannelExpert(tStatus2& status) override;
    std::unique_ptr<nZVCDX100::tLineTree> _createLineTree() override;
    std::unique_ptr<nZVCDX100::tChannelGroup> _createChannelGroup() override;

  private:
    // Asks the change detection for its overflow; raises kNeedsActiveTask while the task does not run.
    void retrieve(iAttribute& attribute, tStatus2& status) override;

    void addAttributes(tStatus2& status);
    void createRoutes(tStatus2& status);
    bool isOutputTask(tStatus2& status);
    std::array<tRouteExpert*, 3> getRoutes() { return {&*sampleClock, &changeEventExport, &sampleClockExport}; }

    // The steps of a compile.
    void resetToRequestedValues(tStatus2& status);
    tCDIORequest readRequest(tStatus2& status);
    void compileTiming(const tCDIORequest& request, tStatus2& status);
    void routeSampleClock(const tCDIORequest& request, tStatus2& status);
    void setActualValues();
    void chooseStreamBuilder(tStatus2& status);

    const tDeviceDescriptor* board = nullptr;
    tCDIOPlan* plan = nullptr; // in the device node; null until the initialization has succeeded
    // What the stream builder was made for.
    tStreamBuilderKind builderKind = tStreamBuilderKind::onDemand;
    bool isBuilderForOutput = false;

    tQIOAttributeMap deviceAttributes;
    tAttribute<u64> inputBufferSize{kInputBufferSize}, inputFIFOSize{kInputFIFOSize};
    tAttributeEnum<tOverwriteMode> overwriteMode{kOverwriteMode};
    tAttributeEnum<tWaitMode> readWaitMode{kReadWaitMode};
    tAttribute<double> readSleepTime{kReadSleepTime};
    tAttribute<u64> outputBufferSize{kOutputBufferSize}, outputFIFOSize{kOutputFIFOSize};
    tAttributeEnum<tRegenerationMode> regenerationMode{kRegenerationMode};
    tAttributeEnum<tWaitMode> writeWaitMode{kWriteWaitMode};
    tAttribute<double> writeSleepTime{kWriteSleepTime};

    tQIOAttributeMap timingAttributes;
    tAttributeEnum<tSampleTimingType> timingType{kTimingType};
    tAttributeEnum<tAcquisitionType> sampleMode{kAcquisitionType};
    tAttribute<u64> samplesPerChannel{kSamplesPerChannel};
    tAttribute<double> rate{kSampleClockRate};
    tAttribute<u64> inputBlockSize{kInputTransferBlock}, outputBlockSize{kOutputTransferBlock};
    tAttribute<u32> option12540{kOption12540};
    tAttribute<tTexts> risingLines{kChangeDetectionRisingLines}, fallingLines{kChangeDetectionFallingLines};
    tAttribute<u32> overflow{kChangeDetectionOverflow}, linkedPulse{kLinkedPulse};
    tAttributeEnum<tSignal> linkedPulseKind{kLinkedPulseKind};

    std::unique_ptr<iTerminalUtilities> terminalUtilities;
    std::optional<tEdgeInvertibleInputRouteExpert> sampleClock;
    tOutputRouteExpert sampleClockExport, changeEventExport;
};

}
