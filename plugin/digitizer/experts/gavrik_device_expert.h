#pragma once
// The device expert of a digitizer, apart from its opening: it binds the channels, has the builders run, and hands the
// K and U settings and those of one stream for each channel to the task.

#include "framework/runtime/driver.h"
#include "plugin/digitizer/builders/configuration.h"
#include "plugin/digitizer/eeprom/driver_eeprom_proxy.h"
#include "plugin/digitizer/eeprom/map_interface.h"
#include "plugin/digitizer/experts/expert_interface.h"
#include "plugin/digitizer/experts/software_triggers.h"
#include "plugin/digitizer/experts/yurn_channel_expert.h"
#include "plugin/digitizer/processing/osp_device_aspect.h"
#include "plugin/primitives/settings_baggage.h"
#include "plugin/settings/digitizer.h"

namespace nZVHSDE4QLR100 {

// Until the device is open it has no attributes, `createChannel` gives kDigitizerInternal and `compile`
// kDigitizerNotOpen.
class tGavrikDeviceExpert : public tRegisteredDerived<tGavrikDeviceExpert, tPlainDeviceExpert, iHSDDeviceExpert> {
  public:
    // Raises kUnknownDigitizerChannel for a physical channel that the device lacks, kInputUsedTwice for one that is in
    // the task already.
    iChannelExpert* createChannel(std::u16string_view name, const tPhysicalChannelConfigurationItr& connectedTo,
                                  tStatus2& status) override;
    // The channel's attributes go back to their defaults.
    void disableChannel(std::u16string_view name, tStatus2& status) override;
    void compile(tStatus2& status) override;

    iAttribute* queryDeviceAttributePtr(u32 id, tStatus2& status) override;
    iAttribute* getAttribute(u32 id, tStatus2& status) override;

    void addCommitControlOperations(tOperations& operations, tStatus2& status) override;
    void addStartControlOperations(tOperations& operations, tStatus2& status) override;
    void addStopControlOperations(tOperations& operations, tStatus2& status) override;
    void addUncommitControlOperations(tOperations& operations, tStatus2& status) override;
    // Adds one terminal for each channel of the device, whether the task has the channel or not.
    bool addTerminals(iItemAdder<nZVMSEL200::tTerminal>& list, tStatus2& status) override;

    nZVHSDR4QLR100::iEepromMap* getEepromMap() override { return eepromMap.get(); }
    void buildFetchSettings(nZVHSDR4QLR100::tGroupedUSettings& settings, tStatus2& status) override;
    void invalidateChannelAttribute(u32 id, std::span<const std::u16string> channelNames, tStatus2& status) override;
    void invalidateDeviceAttribute(u32 id, tStatus2& status) override;
    u32 getAcquisitionPrimitiveId(tStatus2& status) const override;
    u32 getConfigurationPrimitiveId(tStatus2& status) const override;

  protected:
    static constexpr u32 kChannelsOfDevice = 2;

    enum class tState { constructed, failed, open };
    struct tChannel {
        tSettingsManager<nZVHSDR4QLR100::tStreamSettings> stream;
        nZVMSEL200::tTerminal terminal;
        std::unique_ptr<tYurnChannelExpert> expert; // null while the task does not have the channel
    };

    virtual std::unique_ptr<tYurnChannelExpert> createChannelExpert(tStatus2& status);

    // These members are set when the device is opened. Each uses only those above it.
    tState state = tState::constructed;
    iPrimitiveSettingsManager* task = nullptr;
    nZVORB100::tGUID deviceGUID;
    bool isWithoutHardware = false;
    tOwned<nZVMRL120::iDriverClient> driverClient; // null without hardware
    std::unique_ptr<iTerminalUtilities> terminals;
    std::optional<nZVHSDR4QLR100::tDriverEepromProxy> eepromProxy;
    std::unique_ptr<nZVHSDR4QLR100::iEepromMap> eepromMap;
    tSettingsBaggage<nZVHSDR4QLR100::tGroupedKSettings> k;
    tSettingsManager<nZVHSDR4QLR100::tGroupedUSettings> u;
    tOspDeviceAspect ospAspect;
    std::optional<tDigitizerConfiguration> configuration;
    std::array<tChannel, kChannelsOfDevice> channels;

  private:
    bool isOpen(tStatus2& status) const;
    iAttribute* findAttribute(tAttributeScope scope, u32 id, tStatus2& status) const;
    void compileStream(u32 index, tStatus2& status);
    void restoreChannelDefaults(u32 index, tStatus2& status);

    tSoftwareTriggers softwareTriggers;
};

}
