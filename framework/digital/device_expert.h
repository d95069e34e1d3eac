#pragma once
// The expert that serves the digital ports of a device. On its own it runs an on-demand task over any lines; a driver
// replaces its parts with classes of its own through the creation hooks.

#include "framework/digital/immediate_settings_builder.h"
#include "framework/experts/device_expert.h"
#include "framework/routing/primitive_settings_manager.h"

namespace nZVCDX100 {

class tDigDeviceExpert : public nZVORB100::tInterface<tDigDeviceExpert, iDeviceExpert> {
  public:
    void initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr device, tStatus2& status) override;
    void setParentExpert(iDeviceExpert& parentExpert, tStatus2&) override { parent = &parentExpert; }
    void addChildExpert(iDeviceExpert&, tStatus2&) override {} // children are never used

    // A line that another channel has gives kPhysicalChannelUsedTwice.
    nZVMEL200::iChannelExpert* createChannel(std::u16string_view name,
                                             const tPhysicalChannelConfigurationItr& connectedTo,
                                             tStatus2& status) override;
    void disableChannel(std::u16string_view name, tStatus2& status) override;

    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;
    iAttribute* queryDeviceAttributePtr(u32 id, tStatus2& status) override;
    void exportDeviceAttributes(nZVORB100::iObjectWriter&, tStatus2&) override {}

    void analyzeChannels(tStatus2&) override {}
    void analyzeTiming(tStatus2&) override {}
    void compile(tStatus2& status) override;

  protected:
    // The creation hooks. Those that make an object by name return null on an error.
    virtual std::unique_ptr<tDigDeviceCapabilities> _createDeviceCapabilities();
    virtual std::unique_ptr<tImmedDigSettingsBuilder> _createImmedSettingsBuilder();
    virtual tOwned<iDigStreamBuilder> _createStreamBuilder();
    virtual tOwned<tDigChannelExpert> _createChannelExpert(tStatus2& status);
    virtual std::unique_ptr<tLineTree> _createLineTree();
    virtual std::unique_ptr<tChannelGroup> _createChannelGroup();

    // The first and the last steps of every compile.
    void _beginCompile(tStatus2& status);
    void _compileBuilders(tStatus2& status);
    tDigBuilderContext _getBuilderContext() { return {*task, controlProvider, *capabilities, *tree, *group}; }

    iPrimitiveSettingsManager* task = nullptr;
    // Each of these members may use the ones declared above it.
    std::unique_ptr<tDigDeviceCapabilities> capabilities;
    std::unique_ptr<tLineTree> tree;
    tDigChannelExperts channels;
    std::unique_ptr<tChannelGroup> group;
    tDigControlProviderExpert controlProvider;
    std::unique_ptr<tImmedDigSettingsBuilder> immediateBuilder;
    tOwned<iDigStreamBuilder> streamBuilder; // null until the initialization has succeeded

  private:
    void checkFree(std::span<const tLineCaps* const> lines, std::u16string_view name, tStatus2& status) const;

    iDeviceExpert* parent = nullptr;
};

}

DECLARE_IDENTITY(nZVCDX100::tDigDeviceExpert);
