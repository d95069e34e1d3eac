#include "simulation/digitizer/record_acquisition.h"

#include "framework/status/catalogue/digitizer_runtime.h"

#include <algorithm>
#include <cmath>

namespace nSimulation {
namespace {

using namespace nZVHSDR4QLR100;
using namespace nInputCondition;

tCountClock getBoardClock(const tClockingSettings& clocking) {
    constexpr u64 kUsualKilohertz = 100'000;
    if (clocking.clockScheme == tClockingSettings::tClockScheme::externalTimebase)
        return {std::max<u64>(clocking.externalTimebaseRateMicrohertz, 1)};
    return {(clocking.boardClockKilohertz ? clocking.boardClockKilohertz : kUsualKilohertz) * 1000 *
            tCountClock::kHertz};
}
constexpr u64 kMemorySamples = u64{1} << 27; // for each channel
constexpr u64 kSamplesBetweenLooks = 1000;   // at the computer's clock

std::vector<u32> findActiveChannels(const tGroupedKFields& settings) {
    std::vector<u32> active;
    for (u32 channel = 0; channel < settings.channels.size(); ++channel)
        if (settings.channels[channel].channelActive) active.push_back(channel);
    return active;
}

bool isTriggerPossible(const tGroupedKFields& settings) {
    const tGroupedTriggerRecord& trigger = settings.trigger;
    const u32 edge = settings.routing.referenceTriggerInputCondition;
    switch (trigger.triggerTypeCode) {
    case nTriggerType::kDigital: return edge == kRisingEdge || edge == kFallingEdge;
    case nTriggerType::kAnalog:
        return tTriggerSearch::hasMode(trigger.analogTriggerModeCode) &&
               trigger.triggerSourceCode < settings.channels.size();
    default:
        return trigger.triggerTypeCode == nTriggerType::kSoftware ||
               trigger.triggerTypeCode == nTriggerType::kImmediate;
    }
}

// The tap is high, or rises, when the condition is met.
tTap follow(tTerminals& terminals, const std::u16string& terminal, u32 condition, tStatus2& status) {
    tTap tap = terminals.follow(terminal);
    if (tap.source.empty()) raise(status, kUndefined);
    tap.isInverted ^= condition == kFallingEdge || condition == kLowLevel;
    return tap;
}

}

void tRecordAcquisition::check(const tSettings& settings, const tDigitizerOptions& options, tStatus2& status) {
    const tGroupedAcquisitionRecord& acquisition = settings.acquisition;
    const u64 length = u64{acquisition.preTriggerSamples} + acquisition.postTriggerSamples;
    const u32 startKind = settings.routing.triggerInputKind, condition = settings.routing.triggerInputCondition;
    if (settings.channels.empty() || settings.channels.size() > options.channelCount ||
        !std::ranges::all_of(settings.channels, tFrontEnd::hasRange, &tGroupedKChannelRecord::inputRangeCode) ||
        acquisition.timebaseDivisor == 0 || length == 0 || acquisition.recordsToAcquire == 0 ||
        acquisition.recordsToAcquire > kMemorySamples / length || startKind > nTriggerInput::kImmediate ||
        (startKind == nTriggerInput::kRouted && (condition < kRisingEdge || condition > kLowLevel)) ||
        !isTriggerPossible(settings))
        raise(status, kOutOfRange);
}

tRecordAcquisition::tRecordAcquisition(const tSettings& sent, const tSignalPath::tWords* processing,
                                       const tDigitizerOptions& boardOptions, const tFrontEndErrors& errors,
                                       tAnalogModel& inputs, tTerminals& signals, tStatus2& status)
    : settings(sent), options(boardOptions), clock(getBoardClock(sent.clocking)),
      activeChannels(findActiveChannels(sent)), initiateTime(signals.clock.getNow()),
      initiateCount(clock.getLastCount(initiateTime)), terminals(signals),
      frontEnd(sent, options.sampleBytes, clock, errors, inputs), path(frontEnd, options.sampleBytes, processing),
      components(path.getDecimation() != 0 && sent.acquisition.transferSampleBytes == 2 * options.sampleBytes ? 2 : 1),
      divisor(path.getDecimation() != 0 ? static_cast<u64>(path.getDecimation()) : sent.acquisition.timebaseDivisor),
      fraction(std::fmod(path.getDecimation(), 1.0)), search(settings.trigger, path, divisor), now(initiateCount) {
    const tGroupedRoutingRecord& routing = settings.routing;
    if (routing.triggerInputKind == nTriggerInput::kRouted)
        startTap = follow(terminals, u"StartTrigger", routing.triggerInputCondition, status);
    if (settings.trigger.triggerTypeCode == nTriggerType::kDigital)
        referenceTap = follow(terminals, u"ReferenceTrigger", routing.referenceTriggerInputCondition, status);
    frontEnd.followInputs(now);
}

u64 tRecordAcquisition::getCount(const tRecord& record, u64 position) const {
    return record.startCount + position * divisor +
           static_cast<u64>(std::ceil(static_cast<double>(position) * fraction));
}

u64 tRecordAcquisition::getPosition(const tRecord& record, u64 count) const {
    const u64 counts = count - record.startCount;
    if (fraction == 0) return (counts + divisor - 1) / divisor;
    auto position = static_cast<u64>(std::max(static_cast<double>(counts) / path.getDecimation() - 1, 0.0));
    while (getCount(record, position) < count) ++position;
    return position;
}

// The count of the first sample.
std::optional<u64> tRecordAcquisition::findStart(tBoardTime until) const {
    const tGroupedRoutingRecord& routing = settings.routing;
    if (routing.triggerInputKind == nTriggerInput::kSoftware) return softwareStart;
    if (routing.triggerInputKind == nTriggerInput::kImmediate || startTap.source == u"ImmediateStart" ||
        (routing.triggerInputCondition >= kHighLevel && terminals.isHigh(startTap, initiateTime)))
        return initiateCount + 1;
    const tBoardTime edge = terminals.findEdge(startTap, initiateTime);
    return edge <= until ? std::optional(clock.getNextCount(edge)) : std::nullopt;
}

void tRecordAcquisition::beginRecord(u64 startCount) {
    const signedSampleCount& delay = settings.acquisition.userTriggerDelay;
    const tRecord& record = records.emplace_back(tRecord{startCount});
    armCount = getCount(record, settings.acquisition.preTriggerSamples) + (delay.negative ? delay.magnitude : 0);
    search.restart(armCount);
}

std::optional<u64> tRecordAcquisition::findHardwareTrigger(u64 lastCount) {
    u64 count = kNever;
    switch (settings.trigger.triggerTypeCode) {
    case nTriggerType::kAnalog: return search.find(lastCount);
    case nTriggerType::kImmediate: count = armCount; break;
    case nTriggerType::kDigital:
        if (const tBoardTime edge = terminals.findEdge(referenceTap, clock.getTime(armCount)); edge != kNever)
            count = clock.getNextCount(edge);
        break;
    default: break;
    }
    return count <= lastCount ? std::optional(count) : std::nullopt;
}

// A software trigger that comes before the pretrigger samples are taken waits for them.
void tRecordAcquisition::waitForTrigger(tRecord& record) {
    if (now < armCount) return;
    const u64 software = softwareTrigger ? std::max(*softwareTrigger, armCount) : kNever;
    const std::optional<u64> hardware = findHardwareTrigger(std::min(now, software));
    if (!hardware && software > now) return;

    const tGroupedAcquisitionRecord& counts = settings.acquisition;
    const u64 triggerCount = hardware.value_or(software);
    const u64 trigger = getPosition(record, triggerCount + static_cast<u64>(counts.userTriggerDelay.get()));
    const u64 first = trigger - counts.preTriggerSamples;
    for (const u32 channel : activeChannels)
        if (!frontEnd.remembers(channel, getCount(record, first), triggerCount)) return giveUp();
    record.frames.resize((std::size_t{counts.preTriggerSamples} + counts.postTriggerSamples) * activeChannels.size() *
                         getSampleBytes());
    record.triggerCount = triggerCount;
    record.isSoftwareTriggered = !hardware;
    record.trigger = trigger;
    record.written = record.first = first;
    record.end = trigger + counts.postTriggerSamples;
    softwareTrigger.reset();
}

void tRecordAcquisition::writeSample(u32 channel, const tRecord& record, u64 position, u8* target) const {
    const u64 count = getCount(record, position);
    const double extra = static_cast<double>(position) * fraction;
    const std::array<i32, 2> codes = path.getDecimation() != 0 ? path.getPair(channel, count, std::ceil(extra) - extra)
                                                               : std::array{path.getCode(channel, count), 0};
    for (u32 component = 0; component < components; ++component)
        for (u32 i = 0; i < options.sampleBytes; ++i) *target++ = static_cast<u8>(codes[component] >> 8 * i);
}

// Before the trigger they are only counted: most of them will never be read.
void tRecordAcquisition::takeSamples(tRecord& record, tPace& pace) {
    const u64 taken = now < record.startCount ? 0 : getPosition(record, now + 1);
    if (!record.triggerCount) record.written = taken;
    if (!record.triggerCount) return;
    u8* target = record.frames.data() + (record.written - record.first) * activeChannels.size() * getSampleBytes();
    for (; record.written < std::min(taken, record.end); ++record.written) {
        if (record.written % kSamplesBetweenLooks == 0 &&
            pace.losesGround(clock.getTime(getCount(record, record.written))))
            return giveUp();
        for (const u32 channel : activeChannels) {
            writeSample(channel, record, record.written, target);
            target += getSampleBytes();
        }
    }
}

void tRecordAcquisition::advance(tBoardTime until) {
    if (!isRunning()) return;
    frontEnd.followInputs(now + 1);
    now = std::max(now, clock.getLastCount(until));
    if (records.empty()) {
        const std::optional<u64> start = findStart(until);
        if (!start) return;
        beginRecord(*start);
    }
    for (tPace pace;;) {
        tRecord& record = records.back();
        if (!record.triggerCount) waitForTrigger(record);
        takeSamples(record, pace);
        if (!record.isComplete() || isComplete()) return;
        beginRecord(std::max(getCount(record, record.end), *record.triggerCount + 1));
    }
}

void tRecordAcquisition::sendSoftwareTrigger(u32 kind, tStatus2& status) {
    if (isStopped) return;
    if (kind == nSoftwareTrigger::kStart && !softwareStart) softwareStart = now + 1;
    if (kind != nSoftwareTrigger::kReference) return;
    const bool hasTriggered = !records.empty() && records.back().triggerCount;
    if (settings.trigger.triggerTypeCode == nTriggerType::kImmediate ||
        (hasTriggered && !records.back().isSoftwareTriggered))
        return raise(status, kAlreadyTriggered);
    if (!hasTriggered && !softwareTrigger) softwareTrigger = now;
}

void tRecordAcquisition::changeProcessing(const tSignalPath::tWords& words) { path.change(words, now + 1); }

const u8* tRecordAcquisition::view(const tRecord& record, std::span<const u32> channels, u64 position) const {
    if (!record.triggerCount || position < record.first || !std::ranges::equal(channels, activeChannels))
        return nullptr;
    return record.frames.data() + (position - record.first) * channels.size() * getSampleBytes();
}

void tRecordAcquisition::copy(const tRecord& record, std::span<const u32> channels, u64 position, u64 count,
                              u8* target) const {
    const std::size_t bytes = getSampleBytes();
    for (std::size_t c = 0; c < channels.size(); ++c) {
        const auto slot =
            static_cast<std::size_t>(std::ranges::find(activeChannels, channels[c]) - activeChannels.begin());
        const u64 firstKept = record.triggerCount && slot < activeChannels.size() ? record.first : kNever;
        for (u64 i = 0; i < count; ++i) {
            u8* const sample = target + (i * channels.size() + c) * bytes;
            if (position + i < firstKept)
                writeSample(channels[c], record, position + i, sample);
            else
                std::copy_n(&record.frames[((position + i - firstKept) * activeChannels.size() + slot) * bytes], bytes,
                            sample);
        }
    }
}

}
