#pragma once
// What the device experts of multimeter, generator and supply have in common: the device, its constants, the channels,
// timing on demand, and the control operations of an instrument.

#include "framework/attributes/catalogue/timing.h"
#include "framework/experts/control_provider_expert.h"
#include "framework/experts/device_expert.h"
#include "framework/experts/settings_manager.h"
#include "framework/experts/timing_expert.h"
#include "framework/runtime/identifiers.h"
#include "plugin/lab_board/instrument/channel_expert.h"

namespace nZVQLX100 {

class tInstrumentDeviceExpert
    : public nZVORB100::tInterface<tInstrumentDeviceExpert, iDeviceExpert, iControlProviderExpert,
                                   nZVMEL200::iTimingExpert, nZVMEL200::iAttributeProvider> {
  public:
    // Raises kUnknownProduct for a product that is no lab board.
    void initialize(nZVMEL200::iTaskFacade& task, IwqsObjectEZPtr object, tStatus2& status) final;
    void setParentExpert(iDeviceExpert& parentExpert, tStatus2&) final { parent = &parentExpert; }
    void addChildExpert(iDeviceExpert&, tStatus2&) final {}
    iChannelExpert* createChannel(std::u16string_view name, const tPhysicalChannelConfigurationItr& connectedTo,
                                  tStatus2& status) final;
    // A name that no channel has changes nothing.
    void disableChannel(std::u16string_view name, tStatus2& status) final;
    void exportDeviceAttributes(nZVORB100::iObjectWriter&, tStatus2&) final {}
    void analyzeChannels(tStatus2& status) final;
    void analyzeTiming(tStatus2&) final {}

    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) final;
    nZVMEL200::iAttribute* queryDeviceAttributePtr(u32, tStatus2&) override { return nullptr; }
    nZVMEL200::iAttribute* getAttribute(u32 id, tStatus2& status) final;
    nZVMEL200::iAttribute* getAttribute(u32, std::u16string_view, tStatus2&) final { return nullptr; }
    void exportAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) final;

    void addCommitControlOperations(tOperations& operations, tStatus2& status) final {
        _addOperations(tStep::commit, operations, status);
    }
    void addStartControlOperations(tOperations& operations, tStatus2& status) final {
        _addOperations(tStep::start, operations, status);
    }
    void addStopControlOperations(tOperations& operations, tStatus2& status) final {
        _addOperations(tStep::stop, operations, status);
    }
    void addUncommitControlOperations(tOperations& operations, tStatus2& status) final {
        _addOperations(tStep::uncommit, operations, status);
    }

  protected:
    enum class tStep { commit, start, stop, uncommit };

    // The expert's own part of `initialize`.
    virtual void _setUp(tStatus2& status) = 0;
    // The channel is initialised by the caller.
    virtual std::unique_ptr<tInstrumentChannelExpert>
    _makeChannel(std::u16string_view name, const tPhysicalChannelConfiguration& physical, tStatus2& status) = 0;
    virtual void _addOperations(tStep step, tOperations& operations, tStatus2& status) = 0;

    static void _addOperationsOf(u32 primitiveID, tStep step, tOperations& operations, tStatus2& status);
    // Makes the retriever unless it is there, and lets it read the constants anew.
    void _loadConstants(std::string_view retrieverClass, tStatus2& status);
    // An instrument with one channel calls this, which raises kInputUsedTwice when the task has that channel already.
    void _refuseSecondChannel(std::u16string_view name, const tPhysicalChannelConfiguration& physical,
                              tStatus2& status) const;

    tInstrumentDevice device;
    iDeviceExpert* parent = nullptr;
    std::vector<std::unique_ptr<tInstrumentChannelExpert>> channels; // in the order in which they were created

  private:
    IwqsObjectEZPtr configuration;
    tAttributeEnum<tSampleTimingType> timingType{kTimingType};
};

// A primitive of the device, on the kernel side.
template <class Settings> void initializePrimitive(tSettingsManager<Settings>& manager, const tInstrumentDevice& device,
                                                   std::string_view supervisorClass, std::string_view name, i32 number,
                                                   tStatus2& status) {
    manager.initialize(*device.task, {tEnvironmentID::kKernel}, std::string(supervisorClass), status);
    manager.settings.identifier = tGeneralIdentifier(device.guid, std::string(name), number);
}

}
