// From the attributes of an input channel to its entry of the scan list.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/status/catalogue/channels.h"
#include "plugin/analog_input/channel/channel_expert.h"
#include "plugin/support/rounding.h"

#include <cmath>

namespace nZVQLX100 {
namespace {

using nBoards::tFrontEnd;

// Of pairs: a thermocouple, and the channel that measures its cold junction.
constexpr u32 kThermocouple = 7, kFirstColdJunction = 276;

// Where each input has a converter of its own. A cold junction shares that of its thermocouple.
constexpr u32 getConverter(u32 terminal) {
    // Terminal 279 is the cold junction of input 3, since 279 - 276 = 3, so both get converter 3.
    // Results of 8 and more give converter 0.
    const u32 input = terminal < kFirstColdJunction ? terminal : terminal - kFirstColdJunction;
    return input < 8 ? input : 0;
}

}

void tAIChannelExpert::compileChannelScanEntry(const tInputScan& scan, tInputTaskSettings& shared,
                                               nZVQLR100::tAIScanListEntry& entry, tStatus2& status) {
    // An error that was there before is left alone, so that it does not get the name of this
    // channel.
    if (status.isFatal()) return;
    _compileEntry(scan, shared, entry, status);
    // The steps in _compileEntry return early in many places; adding the name here covers all of
    // them.
    _addChannelNameToStatus(status);
}

void tAIChannelExpert::_compileEntry(const tInputScan& scan, tInputTaskSettings& shared,
                                     nZVQLR100::tAIScanListEntry& entry, tStatus2& status) {
    const auto& input = *device->board.analogInput;
    const tSignalKind kind = terminal.getSignalKind();
    excitation.compile(kind, terminal.getChannel(), terminal.getMeasurement(status), status);
    // what the last compile has made of them does not count
    timingMode.setActualValue(timingMode.getRequestedValue());
    // Coupling and input source also go back to what was requested, because the bridge and the
    // terminal may derive new actual values from them below.
    coupling.coupling.setActualValue(coupling.coupling.getRequestedValue());
    terminal.inputSource.setActualValue(terminal.inputSource.getRequestedValue());
    // Has to come before _compileShared, which compares the timing mode chosen here with that of
    // the other channels.
    _resolveTimingMode(scan, status);
    _compileShared(scan, shared, status);

    terminal.coerceTerminalAttributes(status);
    // With a bridge, the coupling goes into the bridge words of the entry, and couplingCode is not
    // written here.
    if (isBridge(input, kind))
        bridge.compile(terminal.inputSource, coupling.coupling, entry, status);
    else
        entry.couplingCode = coupling.compile(shared.excitation, status);
    if (isResistance(input, kind)) entry.resistanceCode = resistance.compileResistance(terminal.getUsage(), status);
    entry.autoZeroCode = autoZero.getAutoZeroCode(status);
    // The range is read from the interval only after the scaling has been resolved.
    _resolveScaling(status);
    entry.range = interval.getRange();
    const tTerminalNumbers numbers = terminal.getTerminalNumbers(status);
    entry.firstTerminal = static_cast<i32>(numbers.first);
    entry.secondTerminal = static_cast<i32>(numbers.second);
    // Only boards with a converter for each input need its number; a multiplexed board leaves the
    // field as it is.
    if (!input.conditioning.isMultiplexed) entry.terminalOption = getConverter(numbers.first);
    entry.filterIndex = filter.compileFilter(status);
    entry.scanWord = scanWord.getActualValue(status);
    entry.terminalCode = static_cast<i32>(terminal.getMeasurement(status));
    entry.excitation = shared.excitation;
    // Some boards have a resolution of their own for ground-referenced inputs; 0 means that the
    // usual one holds.
    if (input.conditioning.singleEndedBits != 0 &&
        terminal.configuration.getActualValue(status) == tTerminalConfiguration::groundReferenced)
        interval.resolution.setActualValue(input.conditioning.singleEndedBits);
    if (status.isFatal()) return;

    // Reached only on success, so after a failed compile the attributes still count as changed.
    attributes.markUnchanged();
    skipped = numbers.first == nBoards::nTerminal::ghost;
}

void tAIChannelExpert::_resolveTimingMode(const tInputScan& scan, tStatus2& status) {
    const auto& conditioning = device->board.analogInput->conditioning;
    const auto modes = conditioning.timingModes;
    // Without a known sample rate there is no time budget to choose a mode by, so the timing mode
    // stays as requested.
    if (modes.empty() || !scan.sampleRate.isKnown() || status.isFatal()) return;
    const double rate = *scan.sampleRate, timebase = device->board.timebase->frequency;
    // A multiplexed converter has to fit all conversions of a scan into one sample period;
    // otherwise each channel has the whole period to itself.
    const u32 conversions = conditioning.isMultiplexed ? scan.conversions : 1;
    // The ticks for one conversion: a timebase of 1000000 Hz, 100 samples per second and 4
    // conversions give 2500. The tolerance keeps a quotient that falls just short of a whole
    // number through rounding from losing a tick.
    const u32 ticks = floorWithToleranceToU32({timebase / rate / conversions});

    // cold junctions settle slowly
    const bool hasThermocouples = conditioning.frontEnd == tFrontEnd::coldJunctions &&
                                  std::ranges::any_of(scan.channels, [&](tAIChannelExpert* channel) {
                                      // The whole scan is searched, so one such channel takes the
                                      // extra time from the budget of every channel.
                                      const u32 measurement = channel->terminal.getMeasurement(status);
                                      return measurement == 4 || measurement == 6 || measurement == kThermocouple;
                                  });
    const u32 extra = hasThermocouples ? device->board.analogInput->sameChannelTicks : 0;
    // Stops at 0, since an unsigned difference would wrap round to a huge budget: 2500 ticks with
    // 3000 extra leave 0.
    const u32 left = ticks > extra ? ticks - extra : 0;

    const nBoards::tTimingMode* fastest = findSmallestEntry(modes, status);
    if (status.isFatal()) return;
    const auto refuse = [&](u32 mode) {
        // Reports the rate that the whole number of ticks amounts to, which can differ slightly
        // from the requested one.
        raise(status, kADCModeTooSlow,
              conflict(timingMode.getID(), tEnumValue(mode)).with(kSampleClockRate, timebase / ticks / conversions));
    };
    // A mode that the user has set is checked but never replaced.
    if (timingMode.getState() == tAttributeState::byUser) {
        const u32 wanted = static_cast<u32>(timingMode.getRequestedValue());
        const auto mode =
            std::ranges::find(modes, nBoards::attributeValueToIndex(wanted, status), &nBoards::tTimingMode::index);
        if (status.isNotFatal() && mode == modes.end()) raise(status, kNoSuchEntry);
        // The status is tested again because a mode that was not found has just raised an error,
        // and its iterator must not be dereferenced. The fastest mode passes even when it exceeds
        // the budget.
        if (status.isNotFatal() && mode->shortestTicks > left && &*mode != fastest) refuse(wanted);
        return;
    }
    // the slower a mode, the better it is
    const nBoards::tTimingMode* best = nullptr;
    // Takes the slowest mode that still fits: with shortest ticks of 100, 400 and 2000 and a
    // budget of 500, it is the one with 400. A budget of 50 fits none and leaves the pointer null.
    for (const auto& mode : modes)
        if (mode.shortestTicks <= left && (!best || mode.shortestTicks > best->shortestTicks)) best = &mode;
    const u32 chosen = nBoards::indexToAttributeValue((best ? best : fastest)->index, status);
    // When no mode fits, a multiplexed board goes on with the fastest one, while other boards
    // refuse the sample rate.
    if (!best && !conditioning.isMultiplexed) return refuse(chosen);
    // Only the actual value is set, so the next compile starts from the request again and can
    // choose another mode.
    timingMode.setActualValue(tADCTimingMode(chosen));
}

// In this order: of several things in which channels differ, the first one is reported.
void tAIChannelExpert::_compileShared(const tInputScan& scan, tInputTaskSettings& shared, tStatus2& status) {
    // A channel that returns here leaves isFirst set, so the next one that does share sets the
    // common values.
    if (status.isFatal() || !isSharing(status) || _isServedByAccessory()) return;
    const auto share = [&](auto& attribute, auto& common, tSetBy setBy) {
        requireAgreement(attribute, common, shared.isFirst, setBy, status);
    };

    // The actual values show what the last compile has chosen, so they start from the requested ones again.
    const auto shareTransfer = [&](auto& attribute, auto& common, tSetBy setBy) {
        // Decided before the actual value is touched. A later channel takes over the common value
        // only if the user has left the attribute alone and it is listed as inherited; the
        // comparison then finds them equal.
        const bool follows =
            !shared.isFirst && attribute.isDefault() && std::ranges::count(inherited, attribute.getID());
        attribute.setActualValue(attribute.getRequestedValue());
        if (follows) attribute.setActualValue(common.value);
        share(attribute, common, setBy);
    };
    shareTransfer(transferMechanism, shared.transferMechanism, tSetBy::userOrExpert);
    shareTransfer(isMemoryMapped, shared.isMemoryMapped, tSetBy::user);
    filter.compileSharedFilter(shared, status);
    autoZero.checkSharedMode(shared.isFirst, shared.autoZeroMode, status);
    shareTransfer(requestCondition, shared.requestCondition, tSetBy::userOrExpert);
    shareTransfer(usbRequestBytes, shared.usbRequestBytes, tSetBy::user);
    shareTransfer(usbRequests, shared.usbRequests, tSetBy::user);
    share(timingMode, shared.timingMode, tSetBy::user);
    // Compiling the coupling and filling the entry both read shared.excitation, so this has to
    // precede them.
    excitation.compileShared(shared.isFirst, shared.excitation, status);
    _shareSamplesInFIFO(shared, status);
    _checkColdJunction(scan, status);
    terminal.shareInputSource(shared, status);
    // Cleared only at the very end, because each step above has to see the same answer for the
    // first channel.
    if (status.isNotFatal()) shared.isFirst = false;
}

void tAIChannelExpert::_shareSamplesInFIFO(tInputTaskSettings& shared, tStatus2& status) {
    const auto& input = *device->board.analogInput;
    // Starts from the request again, because takeTransferSettings overwrites the actual value.
    samplesInFIFO.setActualValue(samplesInFIFO.getRequestedValue());
    if (!input.hasTransferThreshold) {
        // Without a threshold the channels need not agree; the value of the first one is recorded
        // and the others are ignored.
        if (shared.isFirst) shared.samplesInFIFO.value = samplesInFIFO.getActualValue(status);
        return;
    }
    requireAgreement(samplesInFIFO, shared.samplesInFIFO, shared.isFirst, tSetBy::userOrExpert, status);
    // The limit is in samples, not bytes: a FIFO of 4096 bytes with samples of 2 bytes holds 2048.
    const u32 capacity = input.fifoBytes / input.sampleBytes;
    // Checking the first channel is enough, since later ones have to agree with its value.
    if (shared.isFirst && status.isNotFatal() && shared.samplesInFIFO.value > capacity)
        raise(status, kValueNotAllowed,
              about(samplesInFIFO.getID()).refused(shared.samplesInFIFO.value).add(tReportKey::upperBound, capacity));
}

// A channel that measures a cold junction needs its thermocouple beside it.
void tAIChannelExpert::_checkColdJunction(const tInputScan& scan, tStatus2& status) const {
    if (status.isFatal() || device->board.analogInput->conditioning.frontEnd != tFrontEnd::coldJunctions ||
        terminal.getSignalKind() != tSignalKind::coldJunction)
        return;
    // The reverse of the pairing in getConverter: cold junction 279 belongs to the thermocouple at
    // terminal 3.
    const u32 partner = terminal.getChannel().getFirstTerminal() - kFirstColdJunction;
    const auto found = std::ranges::find_if(scan.channels, [&](const tAIChannelExpert* channel) {
        return channel != this && channel->terminal.getChannel().getFirstTerminal() == partner;
    });
    // A partner that is not in the scan is accepted; the error is for one that is there but
    // measures something else.
    if (found == scan.channels.end() || (*found)->terminal.getMeasurement(status) == kThermocouple) return;
    raise(status, kThermocoupleNeeded,
          tReport()
              .onChannel((*found)->channelName)
              .add(tReportKey::usageType, (*found)->terminal.getUsage())
              .add(tReportKey::secondChannelName, channelName));
}

bool tAIChannelExpert::isCompatibleChannel(tAIChannelExpert& other, tStatus2& status) {
    // Two channels that are both served by an accessory match without a look at their settings; if
    // only one of them is, the last condition below makes them differ.
    if (_isServedByAccessory() && other._isServedByAccessory()) return true;
    return interval.equals(other.interval, status) &&
           scanWord.getActualValue(status) == other.scanWord.getActualValue(status) &&
           coupling.coupling.getActualValue(status) == other.coupling.coupling.getActualValue(status) &&
           terminal.isSameTerminal(other.terminal, status) && _isServedByAccessory() == other._isServedByAccessory();
}

void tAIChannelExpert::updateTrackHoldSettling(f64k& seconds, tStatus2& status) {
    // A track-and-hold in use overrides the time passed in, and the caller gets the new value back
    // through the reference.
    if (trackHold && trackHold->isInUse()) seconds = trackHold->getHoldTime();
    // An unknown time is shown as 0 in the attribute, while the caller's value stays unknown.
    const double settling = seconds.isKnown() ? seconds.getValue(status) : 0.0;
    trackHoldSettling.setValue(tAttributeState::byExpert, settling, status);
}

// Shows on this channel what the task as a whole uses. The requested values are not touched, so
// the next compile can start from them again.
void tAIChannelExpert::takeTransferSettings(const tInputTaskSettings& used) {
    transferMechanism.setActualValue(used.transferMechanism.value);
    isMemoryMapped.setActualValue(used.isMemoryMapped.value);
    requestCondition.setActualValue(used.requestCondition.value);
    usbRequestBytes.setActualValue(used.usbRequestBytes.value);
    usbRequests.setActualValue(used.usbRequests.value);
    samplesInFIFO.setActualValue(used.samplesInFIFO.value);
}

std::optional<double> tAIChannelExpert::getShunt(tStatus2& status) {
    // An empty result means that there is no shunt, which keeps it apart from a shunt whose value
    // is 0.
    return _hasShunt() ? std::optional(shunt.getActualValue(status)) : std::nullopt;
}

tTriggerSource tAIChannelExpert::getTriggerSource(u32 index, tStatus2& status) {
    // Uses the range of the interval, the same one that a compile puts into the scan list entry.
    const tInterval range = tInterval::of(interval.getRange());
    return {.range = {range.low, range.high},
            .scaler = findChildScaler(status),
            .channelName = channelName,
            .channelIndex = index,
            .coupling = getCoupling(status)};
}

}
