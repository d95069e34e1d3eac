#include "simulation/analog_input/acquisition.h"

#include "framework/status/catalogue/transfer.h"

#include <cstring>
#include <utility>

namespace nSimulation {
namespace {

constexpr u64 kScansBetweenSkips = 256; // so that looking ahead costs a short catch-up next to nothing

}

tAcquisition::tAcquisition(tConverter& inputs, tTerminals& signals, const tScanTiming& timing,
                           std::shared_ptr<tScanBuffer> task, tBoardTime now)
    : converter(inputs), subsystems(signals.subsystems), startTrigger(signals.getSource(kAIStartTrigger)),
      sampleClock(signals.getSource(kAISampleClock)), convertClock(signals.getSource(kAIConvertClock)),
      clock(timing, now), buffer(std::move(task)) {}

void tAcquisition::act(tBoardTime when, tBoardTime until) {
    using enum tScanClock::tEvent;
    switch (clock.take(when, until)) {
    case none: return;
    case start: return startTrigger.passOnPulse(when);
    case triggeredSample:
        flush();
        if (buffer) buffer->onTrigger();
        [[fallthrough]];
    case sample: return sampleClock.passOnPulse(when);
    case conversion: return convert(when);
    case lastConversion: convert(when); return completeScan(until);
    }
}

// The FIFO gets each sample when it is converted; a buffer gets whole scans.
void tAcquisition::convert(tBoardTime when) {
    if (buffer && !std::exchange(hasConverted, true)) buffer->setStartTime(subsystems.clock.toTimestamp(when));
    converter.convertNext(when, buffer ? &codes : nullptr);
    convertClock.passOnPulse(when);
}

void tAcquisition::completeScan(tBoardTime until) {
    ++scans;
    completeCodes = codes.size();
    if (clock.hasOverrun()) {
        converter.reportOverrun();
        finish(kADCOverrun);
    } else if (clock.isFinished()) {
        finish(0);
    } else if (sampleClock.hasDestinations() || convertClock.hasDestinations()) {
        flush(); // an overflow stops the clocks, which others see
    } else if (buffer && scans % kScansBetweenSkips == 0) {
        skipOverwrittenScans(until);
    }
}

// After a long pause only the last scans fit into the buffer. The others are left out.
void tAcquisition::skipOverwrittenScans(tBoardTime until) {
    flush();
    const u64 skipped = buffer->skipOverwritten(clock.countComingScans(subsystems.getTarget(), until));
    if (skipped == 0) return;
    clock.skip(skipped);
    scans += skipped;
}

bool tAcquisition::hasLostSamples() const { return buffer ? buffer->hasLostScans() : converter.getState().hasOverflow; }

void tAcquisition::finish(i32 failure) {
    flush();
    if (end) return;
    end = failure;
    if (buffer) buffer->finish(failure);
}

void tAcquisition::flush() {
    if (completeCodes == 0) return;
    const std::size_t channels = converter.getSampleCount(), width = buffer->getBytesPerScan() / channels;
    const i32* code = codes.data();
    const u64 count = completeCodes / channels;
    const u64 written = buffer->write(count, [&](std::span<u8> place) {
        for (std::size_t i = 0; i + width <= place.size(); i += width) std::memcpy(&place[i], code++, width);
    });
    codes.erase(codes.begin(), codes.begin() + std::ptrdiff_t(std::exchange(completeCodes, 0)));
    if (written != count) finish(kSamplesLost);
}

}
