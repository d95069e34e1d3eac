#include "plugin/digitizer/graph/attributes.h"

#include "framework/devices/hardware_configuration.h"
#include "framework/routing/primitive_settings_manager.h"
#include "framework/routing/terminal_utilities.h"
#include "plugin/digitizer/graph/attribute_table.h"
#include "plugin/digitizer/graph/digitizer_description.h"

namespace nZVHSDE4QLR100 {
namespace {

// The bus whose backplane brings the reference clock.
constexpr u32 kBackplaneBusCode = 2;

u32 toBusCode(u32 busType) {
    constexpr std::pair<u32, u32> kCodes[]{{12583, kBackplaneBusCode}, {12582, 3}, {kUSBBusType, 4}, {12585, 5}};
    const auto found = std::ranges::find(kCodes, busType, &std::pair<u32, u32>::first);
    return found == std::end(kCodes) ? 0 : found->second;
}

void setSupportedGroups(tDigitizerCapabilities& capabilities, std::span<const tSupportGroup> groups, u32 variant) {
    for (std::size_t i = 0; i < kOptionalGroupCount; ++i) {
        const auto group = static_cast<tSupportGroup>(i);
        capabilities.groupSupported[i] =
            (variant < 3 && group <= tSupportGroup::group14) || std::ranges::count(groups, group) != 0;
    }
}

void setVariantDefaults(const tAttributeBlock& block, u32 variant, tStatus2& status) {
    block.setDefault(kDeviceVariant, variant, status);
    block.setDefault(kMaximumSamplesPerFetch, variant < 2 ? 1048576 : 4194304, status);
    block.setDefault(kFetchDirectTransfer, variant <= 2, status);
    block.setDefault(kFetchBufferAlignment, variant == 2 ? 1 : 4, status);
}

void setDeviceDefaults(const tAttributeBlock& block, iPrimitiveSettingsManager& task, const nZVORB100::tGUID& device,
                       iTerminalUtilities& terminals, tStatus2& status) {
    const tMHWConfiguration host(task.getHostName(), status);
    const u32 busCode = toBusCode(host.getDeviceConfiguration().getBusType(device, status));
    const bool hasBackplane = busCode == kBackplaneBusCode;
    const auto fullName = [&](std::u16string_view name) { return terminals.getFullName(name, device, status); };

    block.setDefault(kBusCode, busCode, status);
    block.setDefault(kIsSimulated, host.getDeviceConfiguration().getPhantomDeviceState(device, status), status);
    block.setDefault(kOption8792, hasBackplane, status);
    block.setDefault(kOption6583, hasBackplane ? u"PXI_Clk" : u"OnboardRefClk", status);
    block.setDefault(kOption8793, fullName(hasBackplane ? u"PXI_Clk" : u"PXI_Trig7"), status);
    block.setDefault(kClock10PulseTerminal, fullName(u"Clock10Pulse"), status);
    block.setDefault(kDigitizerStartTriggerTerminal, fullName(u"StartTrigger"), status);
    block.setDefault(kDigitizerReferenceTriggerTerminal, fullName(u"ReferenceTrigger"), status);
    for (const auto id :
         {kReferenceSoftwareTrigger, kArmSoftwareTrigger, kStartSoftwareTrigger, kAdvanceSoftwareTrigger})
        block.setDefault(id, task.allocateSoftwareTriggerKey(status), status);
}

void setChannelDefaults(const tAttributes& attributes, u32 index, tStatus2& status) {
    const tAttributeBlock& block = attributes.channel(index);
    const u32 sampleSize = attributes[kSampleSize].getDefaultValue();
    block.setDefault(kMaximumInputLevel, readCapability(attributes.capabilities.maxInputLevel, status), status);
    block.setDefault(kMaximumInputLevel50Ohm, readCapability(attributes.capabilities.maxInputLevel50Ohm, status),
                     status);
    block.setDefault(kDdcQSource, toUtf16(std::to_string(index)), status);
    block.setDefault(kResolution, attributes[kDigitizerResolution].getDefaultValue(), status);
    block.setDefault(kRawSampleSize, sampleSize > 8 ? sampleSize : 16, status);
}

void changeDefaults(const tAttributeBlock& block, std::span<const tChangedDefault> defaults, tStatus2& status) {
    for (const tChangedDefault& changed : defaults)
        std::visit([&]<class T>(T value) { block.setDefault(tAttributeID<T>{changed.id}, value, status); },
                   changed.value);
}

}

tAttributes::tAttributes() = default;
tAttributes::~tAttributes() = default;

void tAttributes::initialize(tDigitizerDescription description, nZVMEL200::iTaskFacade& owner,
                             const nZVORB100::tGUID& device, u32 channelCount, iTerminalUtilities& terminals,
                             u32 variant, tStatus2& status) {
    if (status.isFatal()) return;
    if (!nodes.empty()) return raise(status, kAlreadyInitialized);
    auto* const task = nZVORB100::castTo<iPrimitiveSettingsManager>(&owner);
    if (!task) return raise(status, kWrongInterface);

    guarded(status, [&] {
        capabilities = std::move(description.capabilities);
        setSupportedGroups(capabilities, description.supportedGroups, variant);

        createAttributes(*this, getDeviceAttributeRows(), owner, status);
        setDefault(kChannelCount, channelCount, status);
        setDefault(kVcxoPhaseStep, readCapability(capabilities.vcxoPhaseStepDefault, status), status);
        setVariantDefaults(*this, variant, status);
        setDeviceDefaults(*this, *task, device, terminals, status);
        changeDefaults(*this, description.deviceDefaults, status);
        for (const u32 id : description.unsupportedAttributes) markUnsupported(id);

        for (u32 index = 0; index < channelCount; ++index) {
            tChannelBlock& block = *channels.emplace_back(std::make_unique<tChannelBlock>());
            createAttributes(block, getChannelAttributeRows(), owner, status);
            block.processedOffset.preset(0.0);
            setChannelDefaults(*this, index, status);
            changeDefaults(block, description.channelDefaults, status);
        }
    });
    if (status.isFatal()) {
        channels.clear();
        static_cast<tAttributeBlock&>(*this) = {};
        return;
    }

    ospTriggerOverride.preset(0);
    ospMagnitudeMode.preset(0);
    ospTriggerMode.preset(1, 1);
    if (description.presetInternalNodes) description.presetInternalNodes(*this);
}

void tAttributes::createAttributes(tAttributeBlock& block, std::span<const tAttributeRow> rows,
                                   nZVMEL200::iTaskFacade& owner, tStatus2& status) {
    block.nodes.reserve(rows.size());
    for (const tAttributeRow& row : rows) {
        tDepAttributeBase& node = *block.nodes.emplace_back(row.create(row, status));
        nZVMEL200::tAttributeBase& attribute = *node.getAttribute();
        attribute.setOwner(&owner);
        if (row.strategies & row.kFetch) attribute.setCommittalStrategy(&fetchCommit);
        if (row.strategies & row.kTriggerDac) attribute.setCommittalStrategy(&triggerDacCommit);
        if (row.strategies & row.kCommitsJClk) attribute.setCommittalStrategy(&triggerToJClkCommit);
        if (row.strategies & row.kRetrievesJClk) attribute.setRetrievalStrategy(&triggerToJClkRetrieval);
        if (row.strategies & row.kPhaseDac) attribute.setRetrievalStrategy(&phaseDacRetrieval);

        block.all.insert(row.id, node);
        if (row.group != tSupportGroup::processing) block.registered.insert(row.id, node);
        const auto group = static_cast<std::size_t>(row.group);
        if (group < kOptionalGroupCount && !readCapability(capabilities.groupSupported[group], status))
            block.unsupported.insert(row.id, node);
    }
}

const tAttributeMap* tAttributes::selectMap(tAttributeScope scope, u32 channelIndex, tStatus2& status) const {
    if (status.isFatal()) return nullptr;
    if (scope == tAttributeScope::timing || scope == tAttributeScope::device) return &getMap();
    if (scope == tAttributeScope::channel && channelIndex < channels.size()) return &channels[channelIndex]->getMap();
    raise(status, scope == tAttributeScope::channel ? kNoSuchChannelIndex : kNoSuchAttributeScope);
    return nullptr;
}

nZVMEL200::iAttribute* tAttributes::getAttribute(tAttributeScope scope, u32 channelIndex, u32 id,
                                                 tStatus2& status) const {
    const tAttributeMap* map = selectMap(scope, channelIndex, status);
    tDepAttributeBase* node = map ? map->find(id) : nullptr;
    return node ? node->getAttribute() : nullptr;
}

void tAttributes::exportUserDesiredValues(tAttributeScope scope, u32 channelIndex, nZVORB100::iObjectWriter& writer,
                                          tStatus2& status) const {
    if (const tAttributeMap* map = selectMap(scope, channelIndex, status))
        for (const auto& entry : *map) {
            if (status.isFatal()) return;
            entry.node->getAttribute()->exportUserDesiredValue(writer, status);
        }
}

void tAttributes::invalidateChangedAttributes(tStatus2& status) const {
    for (const auto& block : channels) block->getMap().invalidateChanged(status);
    getMap().invalidateChanged(status);
}

}
