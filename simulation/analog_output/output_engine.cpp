#include "simulation/analog_output/output_engine.h"

#include "framework/status/always.h"
#include "framework/status/catalogue/transfer.h"

#include <cstring>
#include <utility>

namespace nSimulation {
namespace {

using nZVQLR100::tDACUpdateMode;

u16 getCode(const u8* scan, std::size_t place) {
    u16 code;
    std::memcpy(&code, scan + place * sizeof code, sizeof code);
    return code;
}

}

tOutputEngine::tOutputEngine(const tDeviceDescriptor& product, tTerminals& signals, tAnalogModel& voltages)
    : board(*product.analogOutput), terminals(signals), analog(voltages), dacs(product.outputCount) {
    analog.getNow = [this] { return terminals.clock.getNow(); };
    analog.letOutputsCatchUp = [this] { terminals.subsystems.letOthersCatchUp(); };
    terminals.subsystems.add(*this);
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
    tStatus2 dropped; // it is released, even when the last scans find no memory
    guarded(dropped, [&] { terminals.subsystems.catchUp(); });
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
    terminals.subsystems.catchUp();
    tUpdateClock clock(terminals, timing, terminals.clock.getNow());
    if (clock.hasOwnClock() && timing.divisor < board.smallestDivisor) return raise(status, kOutOfRange);
    run.emplace(std::move(clock), timing.totalScans, std::move(buffer), std::move(channels));
    scans = 0;
}

void tOutputEngine::stop(tOwner owner) {
    const std::lock_guard guard(lock);
    if (timingOwner != owner || !run) return;
    tStatus2 dropped; // it stops, even when the last scans find no memory
    guarded(dropped, [&] { terminals.subsystems.catchUp(); });
    finish(0);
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
    terminals.subsystems.catchUp();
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
    if (isSimultaneous) updateHeld(owner, terminals.clock.getNow());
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

void tOutputEngine::advance(tBoardTime until) {
    while (!run->isOver) {
        const tBoardTime when = run->clock.next(until);
        if (when == kNever) return;
        if (!run->buffer)
            updateHeld(timingOwner, when);
        else if (!takeScan(when))
            return finish(kSamplesLost);
        terminals.publish(kAOSampleClock, when);
        if (++scans == run->totalScans) finish(0);
    }
}

bool tOutputEngine::takeScan(tBoardTime when) {
    std::array<u8, 4 * sizeof(u16)> scan;
    if (run->buffer->read(1, [&](std::span<const u8> found) { std::ranges::copy(found, scan.begin()); }) == 0)
        return false;
    for (std::size_t i = 0; i < run->channels.size(); ++i)
        analog.updateOutput(run->channels[i], getCode(scan.data(), i), when, terminals.subsystems.doSeveralRun());
    return true;
}

void tOutputEngine::updateHeld(tOwner owner, tBoardTime when) {
    for (u32 channel = 0; channel < dacs.size(); ++channel)
        if (has(owner, channel) && dacs[channel].held)
            analog.updateOutput(channel, *std::exchange(dacs[channel].held, {}), when,
                                terminals.subsystems.doSeveralRun());
}

void tOutputEngine::finish(i32 failure) {
    if (!std::exchange(run->isOver, true) && run->buffer) run->buffer->finish(failure);
}

}
