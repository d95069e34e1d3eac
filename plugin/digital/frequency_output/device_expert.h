#pragma once
// Serves the frequency output of a board in a task.

#include "framework/experts/control_provider_expert.h"
#include "framework/experts/device_expert.h"
#include "plugin/digital/frequency_output/channel_expert.h"
#include "plugin/digital/frequency_output/timing_expert.h"

namespace nZVQLX100 {

// Compiling and collecting control operations without a channel give kNullPointer.
class tTarskFREQOUTDeviceExpert final
    : public tRegistered<tTarskFREQOUTDeviceExpert, iDeviceExpert, iControlProviderExpert> {
  public:
    void initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr configuration, tStatus2& status) override;
    void setParentExpert(iDeviceExpert& parentExpert, tStatus2&) override { parent = &parentExpert; }
    void addChildExpert(iDeviceExpert&, tStatus2&) override {}

    // A second channel raises kPhysicalChannelUsedTwice.
    iChannelExpert* createChannel(std::u16string_view name, const tPhysicalChannelConfigurationItr& connectedTo,
                                  tStatus2& status) override;
    void disableChannel(std::u16string_view name, tStatus2& status) override;
    void exportDeviceAttributes(nZVORB100::iObjectWriter&, tStatus2&) override {}

    void analyzeChannels(tStatus2&) override {}
    void analyzeTiming(tStatus2&) override {}
    void compile(tStatus2& status) override;

    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;
    nZVMEL200::iAttribute* queryDeviceAttributePtr(u32, tStatus2&) override { return nullptr; }

    void addCommitControlOperations(tOperations& operations, tStatus2& status) override;
    void addStartControlOperations(tOperations& operations, tStatus2& status) override;
    void addStopControlOperations(tOperations& operations, tStatus2& status) override;
    void addUncommitControlOperations(tOperations& operations, tStatus2& status) override;

  private:
    void addOperations(u32 kind, tOperations& operations, tStatus2& status);
    // The routes are in the order in which they are committed; those that the board does not have are null.
    std::array<tRouteExpert*, 3> getReferenceClockRoutes();

    iPrimitiveSettingsManager* task = nullptr;
    const tDeviceDescriptor* board = nullptr;
    iDeviceExpert* parent = nullptr;

    tTarskCtrAttributeManager manager;
    tTarskFREQOUTTimingExpert timing;
    std::unique_ptr<tTarskFREQOUTChannelExpert> channel;
};

}
