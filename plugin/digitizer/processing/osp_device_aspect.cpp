#include "plugin/digitizer/processing/osp_device_aspect.h"

#include "plugin/digitizer/builders/configuration.h"
#include "plugin/digitizer/graph/on_the_fly_strategies.h"
#include "plugin/digitizer/processing/coefficient_records.h"
#include "plugin/digitizer/processing/osp_builder.h"
#include "plugin/primitives/settings_baggage.h"
#include "plugin/settings/digitizer.h"

namespace nZVHSDE4QLR100 {
namespace {

constexpr const char* kPrimitiveClass = "nZVHSDR100::tGavrikOspPrimitive";
constexpr const char* kSupervisorClass = "nZVHSDR100::tGavrikOspSupervisor";
constexpr u32 kChannelsOfBoard = 2; // each has a down-converter

// clang-format off
constexpr u32 kChannelAttributes[]{
    kChannelProcessingEnable, kOnboardGain, kOnboardOffset, kEqualizationCoefficients, kEqualizationLength,
    kEqualizationSelection, kDdcEnable, kNcoFrequency, kFrequencyTranslation, kDdcProcessingMode, kNcoPhaseI, kNcoPhaseQ,
    kDdcQSource};
constexpr u32 kDeviceAttributes[]{
    kOspErrorReporting, kDdcCount, kIQRate, kDataProcessingMode, kOspFeatureFlags, kOspDataDelay,
    kTriggerDetectorLocation, kBurstTriggerTime, kResamplingEnable, kResamplingPermitted};
// clang-format on

// The strategies that send a channel's attributes to the running board.
struct tChannelStrategies {
    void attach(const tStrategyTarget& target, u32 index, tChannelBlock& channel, tOspReferenceAttributes& words) {
        tDdcReferences& ddc = words.ddcs[index];
        tOspChannelReferences& entry = words.channels[index];
        frequency.bind(target, index,
                       {channel[kNcoFrequency], ddc.frequencyLow, ddc.frequencyHigh, channel.processedOffset});
        phase.bind(target, index,
                   {channel[kNcoPhaseI], channel[kNcoPhaseQ], ddc.iPhase, ddc.qPhase, channel.processedOffset});
        gain.bind(target, index, {channel[kOnboardGain], entry.pathEnabled, entry.gain, channel.processedOffset});
        channel.get(kNcoFrequency).setCommittalStrategy(&frequency);
        channel.get(kOnboardGain).setCommittalStrategy(&gain);
        for (const auto id : {kNcoPhaseI, kNcoPhaseQ}) channel.get(id).setCommittalStrategy(&phase);
    }

    tDdcNcoFrequencyCommit frequency;
    tDdcNcoPhaseCommit phase;
    tChGainCommit gain;
};

}

struct tOspDeviceAspect::tProcessing {
    void registerOspAttributes(tAttributes& attributes, const tStrategyTarget& target) {
        for (u32 index = 0; index < attributes.getChannelCount(); ++index) {
            for (const u32 id : kChannelAttributes) attributes.channel(index).registerAttribute(id);
            strategies[index].attach(target, index, attributes.channel(index), nodes->words);
        }
        for (const u32 id : kDeviceAttributes) attributes.registerAttribute(id);
    }

    void wireBuilders(tWiring& configuration, tWiring& fetch) {
        wireOspFetch(fetch, *nodes);
        wireDownConverters(configuration, *nodes);
        wireDecimation(configuration, *nodes, files);
        wireOspTrigger(configuration, *nodes);
        wireResampler(configuration, *nodes, files);
        wireOspChannels(configuration, *nodes);
    }

    tCoefficientFiles files;
    tSettingsBaggage<nZVHSDR4QLR100::tOspKSettings> baggage;
    std::optional<tOspNodes> nodes;
    std::array<tChannelStrategies, kChannelsOfBoard> strategies;
};

tOspDeviceAspect::tOspDeviceAspect() = default;
tOspDeviceAspect::~tOspDeviceAspect() = default;

void tOspDeviceAspect::build(nZVMEL200::iTaskFacade& task, const tDevice& device,
                             tDigitizerConfiguration& configuration, tStatus2& status) {
    if (status.isFatal() || !device.hasProcessing) return;
    tAttributes& attributes = configuration.attributes;
    attributes.onboardProcessingMode.preset(1);
    if (processing || attributes.getChannelCount() > kChannelsOfBoard) return raise(status, kDigitizerInternal);

    guarded(status, [&] {
        processing = std::make_unique<tProcessing>();
        processing->files.open(device.object, status);
        processing->baggage.initialize(task, device.environment, kSupervisorClass, {device.guid, kPrimitiveClass, 0},
                                       status);
        processing->baggage.settings.setEntryCounts(kChannelsOfBoard, kChannelsOfBoard, status);
        if (status.isFatal()) return;

        processing->nodes.emplace(processing->baggage.settings);
        processing->registerOspAttributes(attributes, {getOspPrimitiveId(), &task, device.isBypassed});
        configuration.wire([&](tWiring& wiring, tWiring& fetch) { processing->wireBuilders(wiring, fetch); }, status);
        attributes.setDefault(kHasOnboardProcessing, device.statedPresence, status);
    });
}

u32 tOspDeviceAspect::getOspPrimitiveId() const {
    return processing ? processing->baggage.getPrimitiveID() : kNoPrimitive;
}

void tOspDeviceAspect::requestOspSupervisor(tStatus2& status) {
    if (processing) processing->baggage.commit(status);
}

void tOspDeviceAspect::addCommitControlOperation(iItemAdder<tControlOperation>& operations, tStatus2& status) const {
    if (processing) operations.add({getOspPrimitiveId(), tControlOperation::kCommit}, status);
}

void tOspDeviceAspect::addStartControlOperation(iItemAdder<tControlOperation>& operations, tStatus2& status) const {
    if (processing) operations.add({getOspPrimitiveId(), tControlOperation::kStart}, status);
}

}
