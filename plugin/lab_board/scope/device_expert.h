#pragma once
// The device expert of the lab board's oscilloscope: a Lanvex digitizer with records of up to 16384 samples, and an
// automatic trigger that is on or off.

#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/provider.h"
#include "framework/experts/supported_sync_strategies.h"
#include "plugin/digitizer/experts/lanvex_device_expert.h"
#include "plugin/experts/caps_provider.h"

namespace nZVQLX100 {

class tHarlo2LanvexChannelExpert;

class tHarlo2LanvexDeviceExpert final
    : public tRegisteredDerived<tHarlo2LanvexDeviceExpert, nZVHSDE4QLR100::tLanvexDeviceExpert,
                                nZVMEL200::iAttributeProvider, iCapsProvider, nZVMEL200::iSupportedSyncStrategies,
                                nZVMEL200::iAttributeRetrievalStrategy> {
  public:
    // Raises kUnknownProduct for a product that is not in the table of boards.
    void initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr device, tStatus2& status) override;
    void analyzeChannels(tStatus2& status) override;
    void compile(tStatus2& status) override;

    nZVMEL200::iAttribute* getAttribute(u32 id, tStatus2& status) override;
    nZVMEL200::iAttribute* getAttribute(u32, std::u16string_view, tStatus2&) override { return nullptr; }
    nZVMEL200::iAttribute* queryDeviceAttributePtr(u32 id, tStatus2& status) override {
        return getAttribute(id, status);
    }
    void exportDeviceAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;
    void exportAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;

    const nBoards::tDeviceDescriptor& getCaps() const override { return *descriptorRecord; }
    void getSupportedSyncStrategies(iItemAdder<std::string>&, tStatus2&) override {}
    // Asks the device whether the automatic trigger came; raises kNeedsActiveTask while the task is not committed.
    void retrieve(nZVMEL200::iAttribute& attribute, tStatus2& status) override;

  private:
    std::unique_ptr<nZVHSDE4QLR100::tYurnChannelExpert> createChannelExpert(tStatus2& status) override;
    void forEachChannel(void (tHarlo2LanvexChannelExpert::*step)(tStatus2&), const tStatus2& status);
    void checkLabBoardTiming(tStatus2& status) const;
    std::array<nZVMEL200::tAttributeBase*, 4> getAttributes() {
        return {&bufferSize, &autoTriggerEnable, &wasAutoTriggered, &maximumSampleRate};
    }

    const nBoards::tDeviceDescriptor* descriptorRecord = nullptr;
    tAttribute<u64> bufferSize{kInputBufferSize};
    tAttribute<u32> autoTriggerEnable{kAutoTriggerEnable}, wasAutoTriggered{kWasAutoTriggered};
    tAttribute<double> maximumSampleRate{kMaximumSampleRate};
};

}
