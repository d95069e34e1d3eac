// The scan list of a task: tAIDigitizerSubExpert::compile and its steps.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/status/catalogue/channels.h"
#include "framework/status/catalogue/triggers.h"
#include "plugin/analog_input/device/digitizer_sub_expert.h"
#include "plugin/analog_input/device/scan_order.h"
#include "plugin/support/rounding.h"

namespace nZVQLX100 {
// Returns the scan, from which the timing is computed, together with the settings that all
// channels share. The grouping has to be known before the channels are compiled, because it
// decides which entries are kept. After a fatal status the result is only partly filled and
// nothing has been committed.
tAIDigitizerSubExpert::tCompiled tAIDigitizerSubExpert::compile(const tTriggerSources& triggers, const f64k& sampleRate,
                                                                tStatus2& status) {
    tCompiled compiled;
    tScan& scan = compiled.scan;
    scan.channels = static_cast<u32>(channels.size());
    scan.accessory = computeAccessoryTiming();
    checkTriggerSources(triggers, status);
    // The period is also kept in the member, where compileChannels reads it.
    scan.groupingPeriod = groupingPeriod = computeScanGrouping(status);
    compileChannels(triggers, sampleRate, compiled, status);
    if (status.isFatal()) return compiled;

    const auto& input = *device.board.analogInput;
    auto& list = frontEnd.settings.scanList;
    scan.isFiltered = compiled.shared.filter.value != 0;
    // With the filter on, its rate sets the limit; otherwise the time to settle on the next
    // channel does. For example, 80 ticks of a 20 MHz timebase are 4 microseconds, or 4000 ns.
    // Should the product come out a trace above 4000, taking off 0.001 before rounding up still
    // gives 4000 and not 4001.
    const double seconds =
        scan.isFiltered ? 1.0 / input.filteredRate : input.nextChannelTicks / device.board.timebase->frequency;
    // a little less, so that a whole number of nanoseconds stays what it is
    list.minimumConversionPeriod = ceilToU32(seconds * 1e9 - 1e-3);
    // One such entry is enough, because the zero is counted once in a scan however many channels
    // ask for it.
    const bool measuresZero =
        std::ranges::any_of(list.entries, [](const tEntry& entry) { return entry.autoZeroCode == 2; });
    // The conversion of the zero takes time like a channel, so 4 channels count as 5 when the
    // timing is computed. It is added after compileChannels, which has passed on the number
    // without it.
    if (input.conditioning.convertsZero && measuresZero) ++scan.channels;
    list.adcTimingMode = resolveTimingMode(status);
    // The commits come last, when the entries, the shortest period and the timing mode are all in
    // the settings.
    frontEnd.commit(status);
    converter.commit(status);
    return compiled;
}

tAccessoryTiming tAIDigitizerSubExpert::computeAccessoryTiming() const {
    const auto& input = *device.board.analogInput;
    tAccessoryTiming timing;
    // Without a multiplexer or without protocols there is nothing to keep in step with, and the
    // default timing is returned.
    if (!input.conditioning.isMultiplexed || master.protocols.empty()) return timing;
    timing.kind = tAccessoryTiming::scanning;
    // The slowest accessory decides, since all of them advance with the same converter. The list
    // may hold null entries.
    for (const auto* protocol : master.protocols)
        if (protocol) timing.convertPeriod = std::max(timing.convertPeriod, protocol->getNeeds().period);
    // A task with one channel converts the same input again and again, which may need a different
    // settling time than a change of channel.
    const u32 ticks = channels.size() > 1 ? input.nextChannelTicks : input.sameChannelTicks;
    const double shortest = ticks / device.board.timebase->frequency;
    // Protocols are slowed down only if the board is slower than they are. With needs of 3
    // microseconds and a board limit of 4, each is set to 4; with a board limit of 1.25 they are
    // left alone. The period in the result stays at what the accessories need.
    if (shortest > timing.convertPeriod)
        for (auto* protocol : master.protocols)
            if (protocol) protocol->setPeriod(shortest);

    for (const auto& channel : channels) {
        const auto* trackHold = channel->getTrackHoldProtocol();
        if (!trackHold) continue;
        // This comparison has to come before the two maxima below, after which neither time could
        // be greater any more. Times that do not exceed the values so far leave the kind as it is.
        if (trackHold->getTrackTime() > timing.extraTime || trackHold->getHoldTime() > timing.firstDelay)
            timing.kind = tAccessoryTiming::trackAndHold;
        timing.extraTime = std::max(timing.extraTime, trackHold->getTrackTime());
        timing.firstDelay = std::max(timing.firstDelay, trackHold->getHoldTime());
    }
    return timing;
}

// While the converter goes from channel to channel, the comparator sees the signal of one channel alone when the task
// has no other. A start trigger can watch the first channel: there the converter waits.
void tAIDigitizerSubExpert::checkTriggerSources(const tTriggerSources& triggers, tStatus2& status) const {
    // An empty task is let through here and fails in compileChannels; the checks below take the
    // first channel and need one to exist.
    if (status.isFatal() || channels.empty()) return;
    const bool isMultiplexed = device.board.analogInput->conditioning.isMultiplexed;
    // A refusal names either the number of channels, if that is what is wrong, or the sources that
    // would have been accepted. With a multiplexer the latter are the first channel and the
    // comparator's terminals, otherwise all channels and those terminals.
    const auto refuse = [&](tChannelNameAttribute& source, i32 code, bool saysCount) {
        tReport report = source.refused();
        if (saysCount) report.add(static_cast<tReportKey>(51), static_cast<u32>(channels.size()));
        std::vector<std::u16string> allowed;
        for (const auto& channel : channels) {
            allowed.push_back(channel->getName());
            if (isMultiplexed) break;
        }
        if (const auto* comparator = device.board.getAnalogTrigger())
            for (const std::string_view terminal : comparator->terminals)
                allowed.emplace_back(terminal.begin(), terminal.end());
        if (!saysCount) report.add(tReportKey::allowedTerminals, allowed);
        raise(status, code, report);
    };
    // A null source belongs to a trigger that does not watch a channel. findPlace gives the number
    // of channels for a name that is not in the task.
    for (tChannelNameAttribute* source : triggers)
        if (source && status.isNotFatal() && findPlace(source->getActualValue(status)) == channels.size())
            return refuse(*source, kInvalidTriggerSource, false);
    if (!isMultiplexed || status.isFatal()) return;

    // The binding relies on the order start, reference, pause. With channels ai0 and ai1 on a
    // multiplexed board, a start trigger on ai0 passes and one on ai1 is refused, while a
    // reference or pause trigger is refused on either.
    const auto& [start, reference, pause] = triggers;
    if (start && start->getActualValue(status) != channels.front()->getName())
        return refuse(*start, kStartTriggerNotOnFirstChannel, false);
    if (reference && channels.size() > 1) return refuse(*reference, kReferenceTriggerChannelNotAlone, true);
    if (pause && channels.size() > 1) return refuse(*pause, kPauseTriggerChannelNotAlone, true);
}

u32 tAIDigitizerSubExpert::computeScanGrouping(tStatus2& status) const {
    constexpr auto wanted = static_cast<tReportKey>(67), capacity = static_cast<tReportKey>(68);
    const u32 count = static_cast<u32>(channels.size());
    // A period of 1 gives each channel an entry of its own. Grouping is sought only if the list
    // would overflow, and boards without a multiplexer are not held to the capacity here.
    if (!device.board.analogInput->conditioning.isMultiplexed || count <= nBoards::kScanListCapacity) return 1;
    // The comparison reaches for the channel after the given place, so the search may ask only
    // about places below count - 1.
    const u32 period = findGroupingPeriod(
        count, [&](u32 place) { return channels[place]->isCompatibleChannel(*channels[place + 1], status); });
    // What must fit is the number of groups. If the capacity were 512, then 1024 channels with a
    // period of 2 would need 512 entries and pass, while a period of 1 would be refused.
    if (status.isNotFatal() && count / period > nBoards::kScanListCapacity)
        raise(status, kTooManyChannels, tReport().add(wanted, count).add(capacity, nBoards::kScanListCapacity));
    return period;
}

void tAIDigitizerSubExpert::compileChannels(const tTriggerSources& triggers, const f64k& sampleRate,
                                            tCompiled& compiled, tStatus2& status) {
    if (status.isFatal()) return;
    auto& entries = frontEnd.settings.scanList.entries;
    // The settings outlive a compile, so entries of the previous one have to go first.
    entries.clear();
    entries.reserve(channels.size() / groupingPeriod);
    const std::vector<tAIChannelExpert*> scanned = listChannels();
    const tInputScan scan{.channels = scanned, .sampleRate = sampleRate, .conversions = compiled.scan.channels};
    bool hasSamples = false;
    for (u32 i = 0; i < scanned.size(); ++i) {
        tAIChannelExpert& channel = *scanned[i];
        tEntry entry;
        // Channels whose entry is dropped below are compiled too, because they also contribute to
        // the shared settings and have to pass the checks.
        channel.compileChannelScanEntry(scan, compiled.shared, entry, status);
        checkSharedInstrument(channel, status);
        for (tChannelNameAttribute* source : triggers)
            if (source && status.isNotFatal() && source->getActualValue(status) == channel.getName()) {
                // The trigger channel is stored in a member because the scan carries only a
                // pointer to it, which has to stay valid after this method returns. The next
                // compile may overwrite it.
                triggerChannel = channel.getTriggerSource(i, status);
                compiled.scan.triggerChannel = &triggerChannel;
            }
        if (status.isFatal()) return;
        hasSamples |= !channel.isSkipped();
        // Only the first channel of each group puts its entry in the list: with a period of 2,
        // channels 0, 2 and 4 do, and 1 and 3 do not.
        if (i % groupingPeriod == 0) entries.push_back(std::move(entry));
    }
    // Skipped channels have entries but give no samples, so a task of nothing else is refused. An
    // empty task ends here as well, which is why back() below finds an entry.
    if (!hasSamples) return raise(status, kNothingToScan);
    entries.back().lastEntry = 1;
}

// The pointers are borrowed from channels and hold only until a channel is removed.
std::vector<tAIChannelExpert*> tAIDigitizerSubExpert::listChannels() const {
    std::vector<tAIChannelExpert*> list;
    list.reserve(channels.size());
    for (const auto& channel : channels) list.push_back(channel.get());
    return list;
}

// Two channels of a task may be one input of the lab board's instruments, which has one coupling.
void tAIDigitizerSubExpert::checkSharedInstrument(tAIChannelExpert& channel, tStatus2& status) const {
    const nBoards::tInputChannel& input = channel.getInput();
    if (status.isFatal() || !input.isInstrument || device.board.labBoard != nBoards::tLabBoard::sharedConverter) return;
    // Inputs are compared by address, so two channels match only if they refer to the same entry
    // of the board's descriptor. The first match suffices: with A, B and C on one input, A is
    // checked against B, and B and C against A, so all three must agree.
    const auto other = std::ranges::find_if(channels, [&](const auto& candidate) {
        return candidate.get() != &channel && &candidate->getInput() == &input;
    });
    if (other == channels.end()) return;
    const tCoupling theirs = (*other)->getCoupling(status), own = channel.getCoupling(status);
    if (status.isNotFatal() && theirs != own)
        raise(status, kInstrumentSettingsDiffer,
              tReport()
                  .onChannel((*other)->getName())
                  .attributeID(kCoupling)
                  .value(theirs)
                  .onChannel(channel.getName())
                  .attributeID(kCoupling)
                  .value(own));
}

// The first channel that shares anything decides for all of them.
i32 tAIDigitizerSubExpert::resolveTimingMode(tStatus2& status) const {
    if (status.isFatal()) return 0;
    const auto first = std::ranges::find_if(channels, [&](const auto& channel) { return channel->isSharing(status); });
    // The error is raised before first is used, and the test on the next line then keeps the end
    // iterator from being dereferenced. It applies even to boards without timing modes, which
    // otherwise get code 0.
    if (first == channels.end()) raise(status, kNoTimingChannel);
    if (status.isFatal() || device.board.analogInput->conditioning.timingModes.empty()) return 0;
    const tADCTimingMode mode = (*first)->getTimingMode(status);
    // The mode is given to every channel, also to those that share nothing, so they all show the
    // same one.
    for (const auto& channel : channels) channel->setTimingMode(mode);
    // The runtime takes an index and not the attribute's value, so the value is translated last.
    return static_cast<i32>(nBoards::attributeValueToIndex(static_cast<u32>(mode), status));
}

}
