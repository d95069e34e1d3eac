#include "plugin/analog_input/device/digitizer_sub_expert.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/status/catalogue/channels.h"
#include "plugin/analog_input/device/scan_order.h"
#include "plugin/support/primitive_names.h"
#include "plugin/support/terminal_names.h"

#include <utility>

namespace nZVQLX100 {
namespace {

bool isSame(std::u16string_view first, std::u16string_view second) {
    return compareCaseInsensitive(first, second) == 0;
}

}

tAIDigitizerSubExpert::tAIDigitizerSubExpert(const tInputDevice& inputDevice, const nZVORB100::tGUID& deviceGUID,
                                             tQIOAttributeMap& attributes, tStatus2& status)
    : device(inputDevice), reports{{{kFrontEndReport1Channels, kFrontEndReport1State, 420},
                                    {kFrontEndReport2Channels, kFrontEndReport2State, 421},
                                    {kFrontEndReport3Channels, kFrontEndReport3State, 422}}} {
    master.device = deviceGUID;
    master.advanceTerminal = kHoldCompleteDestinations;
    master.advancePolarity = kHoldCompletePolarity;
    master.pins = {{{u"AIHoldComplete", u"TXF7", u"TXF7"}, {u"_sqvxPxiTrig0", u"_sqvxPxiTrig1", u"_sqvxPxiTrig1"}}};

    const auto& supervisors = device.board.getInputSupervisors();
    frontEnd.initialize(device.task, {tEnvironmentID::kKernel}, std::string(supervisors.scanningFrontEnd), status);
    frontEnd.settings.identifier = {deviceGUID, std::string(nPrimitives::kAIFrontEnd), 0};
    converter.initialize(device.task, {tEnvironmentID::kKernel}, std::string(supervisors.adc), status);
    converter.settings.identifier = {deviceGUID, std::string(nPrimitives::kAIConverter), 0};

    for (tFaultReport& report : reports) {
        attributes.addAttributes({&report.names, &report.state}, status);
        report.names.setRetrievalStrategy(this);
        report.state.setRetrievalStrategy(this);
    }
}

tAIChannelExpert* tAIDigitizerSubExpert::createChannelExpert(std::u16string_view name,
                                                             const tPhysicalChannelConfiguration& physical,
                                                             nZVMEL200::iChannelExpert* parent, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    if (!device.board.analogInput->conditioning.isMultiplexed)
        for (const auto& channel : channels)
            if (isSame(channel->getPhysicalChannel(), physical.channels.front())) {
                raise(status, kInputUsedTwice,
                      tReport()
                          .onChannel(channel->getName())
                          .add(tReportKey::requestedChannelName, name)
                          .add(tReportKey::connectedChannels, physical.channels.front())
                          .ofDevice(physical.device));
                return nullptr;
            }
    auto channel = std::make_unique<tAIChannelExpert>();
    channel->initialize(device, name, physical, parent, channels.empty() ? nullptr : channels.front().get(), status);
    if (parent) parent->setChildChannelExpert(channel.get(), status);
    if (status.isFatal()) return nullptr;
    return channels.emplace_back(std::move(channel)).get();
}

void tAIDigitizerSubExpert::removeChannelExpert(std::u16string_view name) {
    const std::size_t place = findPlace(name);
    if (place == channels.size()) return;
    const auto removed = std::move(channels[place]); // its end may take other channels along
    channels.erase(channels.begin() + static_cast<std::ptrdiff_t>(place));
    if (!master.protocols.empty()) updateScanningMaster();
}

void tAIDigitizerSubExpert::attachScanningProtocols() {
    const auto& conditioning = device.board.analogInput->conditioning;
    const bool hasAccessory =
        std::ranges::any_of(channels, [](const auto& channel) { return channel->getScanningProtocol() != nullptr; });
    if (conditioning.isMultiplexed && hasAccessory) {
        std::vector<std::optional<tScanLink>> links;
        for (const auto& channel : channels) {
            const auto* protocol = channel->getScanningProtocol();
            links.push_back(
                protocol ? std::optional(tScanLink{protocol->getNeeds().key, protocol->getNeeds().predecessorKey})
                         : std::nullopt);
        }
        std::vector<std::unique_ptr<tAIChannelExpert>> ordered;
        for (const std::size_t place : chainByAccessories(links)) ordered.push_back(std::move(channels[place]));
        channels = std::move(ordered);
    }
    if (hasAccessory || !conditioning.isMultiplexed)
        updateScanningMaster();
    else
        master.protocols.clear();
    if (conditioning.isScannedByName)
        std::ranges::stable_sort(channels, [](const auto& first, const auto& second) {
            return compareCaseInsensitive(first->getPhysicalChannel(), second->getPhysicalChannel()) < 0;
        });
}

void tAIDigitizerSubExpert::updateScanningMaster() {
    master.protocols.clear();
    for (const auto& channel : channels) master.protocols.push_back(channel->getScanningProtocol());
}

u32 tAIDigitizerSubExpert::assignSampleSizes(const tTransferPlan& plan) {
    constexpr u32 kInSharedMemory = 4;
    const bool isShared = !device.isWithoutHardware && !plan.isBuffered() && plan.mechanism == tMechanism::dma;
    const u32 bytes = isShared ? kInSharedMemory : device.board.analogInput->sampleBytes;
    u32 sum = 0;
    for (const auto& channel : channels) {
        if (channel->isSkipped()) continue;
        channel->setSampleSize(bytes);
        sum += bytes;
    }
    return sum;
}

void tAIDigitizerSubExpert::propagateTransferSettings(const tInputTaskSettings& used, u32 primitiveID,
                                                      tStatus2& status) {
    if (status.isFatal()) return;
    for (const auto& channel : channels) channel->takeTransferSettings(used);
    u32 offset = 0;
    for (const auto& channel : channels) channel->buildInputScaling(primitiveID, offset, status);
}

void tAIDigitizerSubExpert::distributeTrackHoldSettling(f64k seconds, const f64k& step, tStatus2& status) {
    for (const auto& channel : channels) {
        f64k own = seconds;
        channel->updateTrackHoldSettling(own, status);
        seconds = seconds.isKnown() && step.isKnown() ? f64k(seconds.getValueOr(0.0) + step.getValueOr(0.0)) : f64k();
    }
}

void tAIDigitizerSubExpert::connectShuntRoutes(tRouteExpert& route, tStatus2& status) {
    static constexpr struct {
        double ohms;
        std::u16string_view terminal;
    } kShunts[]{{10000.0, nTerminals::kLabShuntA}, {100.0, nTerminals::kLabShuntB}, {1.0, nTerminals::kLabNoShunt}};

    const tAIChannelExpert* first = nullptr;
    double common = 0.0;
    for (const auto& channel : channels) {
        const std::optional<double> ohms = channel->getShunt(status);
        if (!ohms) continue;
        if (first && *ohms != common)
            return raise(status, kInstrumentSettingsDiffer,
                         about(kInputShunt)
                             .value(common)
                             .onChannel(first->getName())
                             .attributeID(kInputShunt)
                             .value(*ohms)
                             .onChannel(channel->getName()));
        const auto* shunt = std::ranges::find(kShunts, *ohms, [](const auto& known) { return known.ohms; });
        if (shunt == std::end(kShunts)) return raise(status, kUndefined, about(kInputShunt).refused(*ohms));
        route.routeToDestination(shunt->terminal, nTerminals::kLabAnalyzerShunt, tSignalModifiers::kNone, status);
        first = channel.get();
        common = *ohms;
    }
}

std::size_t tAIDigitizerSubExpert::findPlace(std::u16string_view name) const {
    const auto found =
        std::ranges::find_if(channels, [&](const auto& channel) { return isSame(channel->getName(), name); });
    return static_cast<std::size_t>(found - channels.begin());
}

tAIDigitizerSubExpert::tEntry* tAIDigitizerSubExpert::findEntry(std::u16string_view channelName, u32& index,
                                                                tStatus2& status) {
    if (status.isFatal()) return nullptr;
    const std::size_t place = findPlace(channelName);
    auto& entries = frontEnd.settings.scanList.entries;
    if (place == channels.size()) {
        raise(status, kChannelNotInTask, tReport().onChannel(std::u16string(channelName)));
    } else if (groupingPeriod == 1 && place < entries.size()) {
        index = static_cast<u32>(place);
        return &entries[place];
    } else {
        raise(status, kOutOfRange, tReport().onChannel(std::u16string(channelName)));
    }
    return nullptr;
}

void tAIDigitizerSubExpert::control(u32 request, tFixedSizeControlParameterBlock&& change, tStatus2& status) {
    tFixedSizeControlParameterBlock answer(sizeof(u32));
    device.task.control({frontEnd.getPrimitiveID(), request}, &change, &answer, status);
}

void tAIDigitizerSubExpert::changeChannelRange(std::u16string_view channelName, const tSIRange& range,
                                               tStatus2& status) {
    u32 index = 0;
    tEntry* const entry = findEntry(channelName, index, status);
    if (!entry) return;
    const auto& [low, high] = range;
    control(nZVQLR100::kChangeRange,
            tFixedSizeControlParameterBlock::fromFields(index, low.mantissa, low.exponent, low.unit, high.mantissa,
                                                        high.exponent, high.unit),
            status);
    if (status.isNotFatal()) entry->range = range;
}

void tAIDigitizerSubExpert::changeChannelTerminals(std::u16string_view channelName, u32 firstTerminal,
                                                   u32 secondTerminal, tStatus2& status) {
    u32 index = 0;
    tEntry* const entry = findEntry(channelName, index, status);
    if (!entry) return;
    control(nZVQLR100::kChangeTerminals,
            tFixedSizeControlParameterBlock::fromFields(index, firstTerminal, secondTerminal), status);
    if (status.isFatal()) return;
    entry->firstTerminal = static_cast<i32>(firstTerminal);
    entry->secondTerminal = static_cast<i32>(secondTerminal);
}

void tAIDigitizerSubExpert::retrieve(nZVMEL200::iAttribute& attribute, tStatus2& status) {
    const u32 id = attribute.getID(status);
    if (status.isFatal()) return;
    for (tFaultReport& report : reports) {
        if (id == report.names.getID()) return showNames(report, status);
        if (id == report.state.getID()) return askForFaults(report, status);
    }
    raise(status, kUndefined, about(id));
}

void tAIDigitizerSubExpert::askForFaults(tFaultReport& report, tStatus2& status) {
    tFixedSizeControlParameterBlock answer(channels.size() * sizeof(u32));
    const bool isOffered = &report == &reports.front() ||
                           device.board.analogInput->conditioning.frontEnd == nBoards::tFrontEnd::furtherReports;
    if (isOffered) device.task.control({frontEnd.getPrimitiveID(), report.request}, nullptr, &answer, status);
    tTexts names;
    u32 all = 0;
    for (const auto& channel : channels) {
        const u32 state = answer.readU32(status);
        all |= state;
        if (state != 0) names.emplace_back(channel->getName());
    }
    if (status.isFatal()) return;
    report.state.setActualValue(all);
    report.latest = std::move(names);
}

void tAIDigitizerSubExpert::showNames(tFaultReport& report, tStatus2& status) {
    const auto latest = std::exchange(report.latest, std::nullopt);
    report.names.setActualValue(latest.value_or(tTexts()));
    if (!latest) raise(status, kReadStateFirst, about(report.names.getID()).attributeID(report.state.getID()));
}

}
