#include "simulation/analog_output/output_engine.h"

#include "framework/status/catalogue/transfer.h"
#include "simulation/timing/take_scans.h"

#include <cstring>
#include <utility>

namespace nSimulation {
namespace {

using nZVQLR100::tDACUpdateMode;

// A digitizer looks at what a wired output has put out when the subsystems advance.
constexpr u64 kMostAtOnce = tOutputMemory::kReach / tScheduler::kEventsBetweenAdvances;

u16 getCode(const u8* scan, std::size_t place) {
    u16 code;
    std::memcpy(&code, scan + place * sizeof code, sizeof code);
    return code;
}

}

tOutputEngine::tOutputEngine(const tDeviceDescriptor& product, tTerminals& signals, tAnalogModel& voltages)
    : board(*product.analogOutput), terminals(signals), startTrigger(signals.getSource(kAOStartTrigger)),
      sampleClock(signals.getSource(kAOSampleClock)), analog(voltages), dacs(product.outputCount) {
    terminals.subsystems.add(*this, tKind::analogOutput);
}

void tOutputEngine::takeDAC(tOwner owner, const nZVQLR100::tDACSetup& setup, bool isOffsetBinary, tStatus2& status) {
    const std::lock_guard guard(lock);
    if (status.isFatal()) return;
    const tDACSetting setting{setup.polarity != 0, isOffsetBinary, setup.referenceCode, setup.offsetCode};
    if (setup.channel >= dacs.size() || !isSupported(board, setting)) return raise(status, kOutOfRange);
    tChannel& dac = dacs[setup.channel];
    if (dac.owner && dac.owner != owner) return raise(status, kWrongState);
    analog.setUpOutput(setup.channel, setting, std::ranges::count(grounding, owner) != 0);
    dac = {owner, setup.updateMode};
}

void tOutputEngine::giveBackDAC(tOwner owner, u32 channel) {
    const std::lock_guard guard(lock);
    if (!has(owner, channel)) return;
    stop(owner);
    dacs[channel] = {};
    analog.groundReference(channel, false);
}

void tOutputEngine::takeTiming(tOwner owner, tStatus2& status) {
    const std::lock_guard guard(lock);
    if (!board.hasClock()) raise(status, kOutOfRange);
    if (timingOwner && timingOwner != owner) raise(status, kWrongState);
    if (status.isNotFatal()) timingOwner = owner;
}

void tOutputEngine::giveBackTiming(tOwner owner) {
    const std::lock_guard guard(lock);
    stop(owner);
    if (timingOwner == owner) timingOwner = nullptr;
}

std::size_t tOutputEngine::getHeldCount() {
    const std::lock_guard guard(lock);
    const auto taken = std::ranges::count_if(dacs, [](const tChannel& dac) { return dac.owner != nullptr; });
    return static_cast<std::size_t>(taken) + grounding.size() + (timingOwner != nullptr);
}

void tOutputEngine::groundReference(tOwner owner, bool isGrounded) {
    const std::lock_guard guard(lock);
    if (isGrounded) terminals.subsystems.catchUp();
    std::erase(grounding, owner);
    if (isGrounded) grounding.push_back(owner);
    terminals.subsystems.catchUpOrStopShort();
    for (u32 channel = 0; channel < dacs.size(); ++channel)
        if (has(owner, channel)) analog.groundReference(channel, isGrounded);
}

void tOutputEngine::start(tOwner owner, const tUpdateTiming& timing, std::shared_ptr<tScanBuffer> buffer,
                          std::vector<u32> channels, tStatus2& status) {
    const std::lock_guard guard(lock);
    const auto isFed = [&](u32 channel) {
        return has(owner, channel) && dacs[channel].updateMode == tDACUpdateMode::kFromFIFO;
    };
    if (timingOwner != owner) raise(status, kUndefined);
    if (buffer && (buffer->getBytesPerScan() != channels.size() * sizeof(u16) || !std::ranges::all_of(channels, isFed)))
        raise(status, kUndefined);
    if (status.isFatal()) return;
    const tSampleTiming programmed{.clock = findClock(terminals, kAOSampleClock, u"ao/SampleClockTimebase"),
                                   .divisor = timing.divisor,
                                   .startDelay = std::max(1u, timing.startDelay),
                                   .startTrigger = findTrigger(terminals, kAOStartTrigger),
                                   .pauseTrigger = findPauseTrigger(terminals, u"ao/PauseTrigger")};
    if (programmed.clock.isDivided && timing.divisor < board.smallestDivisor) return raise(status, kOutOfRange);
    const tBoardTime now = terminals.subsystems.catchUp();
    run.emplace(tSampleClock(programmed, now), timing.totalScans, std::move(buffer), std::move(channels));
    run->clock.start(now);
    for (std::size_t i = 0; run->buffer && i < run->channels.size(); ++i)
        analog.beginWaveform(run->channels[i], now, run->buffer, i);
    scans = 0;
}

void tOutputEngine::stop(tOwner owner) {
    const std::lock_guard guard(lock);
    if (timingOwner != owner || !run) return;
    finish(0, terminals.subsystems.catchUpOrStopShort());
    run.reset();
    for (tChannel& dac : dacs)
        if (dac.owner == owner) dac.held.reset();
}

bool tOutputEngine::setDivisor(tOwner owner, u32 divisor) {
    const std::lock_guard guard(lock);
    if (divisor < board.smallestDivisor) return false;
    terminals.subsystems.catchUp();
    if (timingOwner == owner && run) run->clock.setDivisor(divisor);
    return true;
}

u64 tOutputEngine::getScanCount() {
    const std::lock_guard guard(lock);
    terminals.subsystems.catchUp();
    return scans;
}

bool tOutputEngine::write(tOwner owner, std::span<const u32> channels, const u8* codes, bool isSimultaneous,
                          tStatus2& status) {
    const std::lock_guard guard(lock);
    const tBoardTime now = terminals.subsystems.catchUp();
    if (hasStarted(owner) && run->end == kSamplesLost) raise(status, kSamplesLost);
    for (const u32 channel : channels) {
        if (!has(owner, channel) || dacs[channel].updateMode == tDACUpdateMode::kFromFIFO)
            raise(status, kUndefined);
        else if (dacs[channel].updateMode == tDACUpdateMode::kHeld && timingOwner != owner)
            raise(status, kUndefined);
    }
    if (status.isFatal() || (hasStarted(owner) && holdsScan(owner))) return false;

    for (std::size_t i = 0; i < channels.size(); ++i) {
        if (dacs[channels[i]].updateMode == tDACUpdateMode::kHeld)
            dacs[channels[i]].held = getCode(codes, i);
        else
            analog.setOutput(channels[i], getCode(codes, i));
    }
    if (isSimultaneous) updateHeld(owner, now);
    return true;
}

bool tOutputEngine::hasStarted(tOwner owner) {
    const std::lock_guard guard(lock);
    return timingOwner == owner && run;
}

bool tOutputEngine::holdsScan(tOwner owner) {
    const std::lock_guard guard(lock);
    terminals.subsystems.catchUp();
    return std::ranges::any_of(dacs, [&](const tChannel& dac) { return dac.owner == owner && dac.held; });
}

// Updates that nobody can tell apart are taken together, so an output that is left alone costs nothing. Instruments
// that are wired to it can look back at the last ones, and a digitizer at all of them.
void tOutputEngine::act(tBoardTime when, tBoardTime until) {
    const tSampleClock clock = run->clock;
    const bool hasWires = analog.hasWires();
    bool recordsEach = hasWires;
    u64 further = 0;
    if (clock.hasStarted() && !analog.isWatched() && !sampleClock.hasDestinations()) {
        further = clock.countFurtherPeriods(until);
        if (run->totalScans != 0) further = std::min(further, run->totalScans - scans - 1);
        if (hasWires && further > tOutputMemory::kReach && !terminals.subsystems.findRunning(tKind::digitizer)) {
            recordsEach = false;
            further -= tOutputMemory::kReach;
        } else if (hasWires) {
            further = std::min(further, kMostAtOnce - 1);
        }
        when = clock.findFurtherSample(further);
    }
    const tSampleClock::tEvent event = run->clock.take(when, until);
    if (event == tSampleClock::tEvent::start) startTrigger.passOnPulse(when);
    if (event != tSampleClock::tEvent::sample) return;

    const u64 done = recordsEach ? updateEach(1 + further, clock) : update(1 + further, when);
    scans += done;
    if (done <= further) return finish(kSamplesLost, when);
    sampleClock.passOnPulse(when);
    if (scans == run->totalScans) finish(0, when);
}

void tOutputEngine::giveUp() { finish(kSamplesLost, terminals.subsystems.catchUp()); }

// Gives how many of the updates had a scan.
u64 tOutputEngine::update(u64 count, tBoardTime when) {
    if (!run->buffer) {
        updateHeld(timingOwner, when);
        return count;
    }
    std::array<u8, 4 * sizeof(u16)> scan;
    const u64 done = takeScans(*run->buffer, count, scan);
    for (std::size_t i = 0; done != 0 && i < run->channels.size(); ++i)
        analog.updateOutput(run->channels[i], getCode(scan.data(), i), when);
    return done;
}

// The clock stands before the first of these updates.
u64 tOutputEngine::updateEach(u64 count, const tSampleClock& clock) {
    if (!run->buffer) return update(count, clock.getNextTime());
    u64 done = 0;
    return run->buffer->read(count, [&](std::span<const u8> scans) {
        const std::size_t width = run->buffer->getBytesPerScan(), found = scans.size() / width;
        for (std::size_t i = 0; i < run->channels.size(); ++i) {
            std::array<tAnalogModel::tUpdate, kMostAtOnce> updates;
            for (std::size_t scan = 0; scan < found; ++scan)
                updates[scan] = {clock.findFurtherSample(done + scan), getCode(&scans[scan * width], i)};
            analog.updateOutput(run->channels[i], std::span(updates).first(found));
        }
        done += found;
    });
}

void tOutputEngine::updateHeld(tOwner owner, tBoardTime when) {
    for (u32 channel = 0; channel < dacs.size(); ++channel)
        if (has(owner, channel) && dacs[channel].held)
            analog.updateOutput(channel, *std::exchange(dacs[channel].held, {}), when);
}

void tOutputEngine::finish(i32 failure, tBoardTime when) {
    if (run->end) return;
    run->end = failure;
    for (const u32 channel : run->channels) analog.endWaveform(channel, when);
    if (run->buffer) run->buffer->finish(failure);
}

}
