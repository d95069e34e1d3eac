#include "simulation/analog_input/acquisition.h"

#include <cstring>
#include <utility>

#include "framework/status/catalogue/transfer.h"

namespace nSimulation {

tAcquisition::tAcquisition(tConverter& inputs, tTerminals& signals, tScanTiming timing,
                           std::shared_ptr<tScanBuffer> task, tBoardTime now)
    : converter(inputs), terminals(signals), clock(signals, std::move(timing), now), buffer(std::move(task)) {}

void tAcquisition::advance(tBoardTime now) {
    while (!isOver) {
        const auto moments = clock.next(now);
        if (clock.getStartTime() != kNever && !std::exchange(hasStarted, true))
            terminals.publish(kAIStartTrigger, clock.getStartTime());
        if (moments.empty()) {
            // The FIFO gets each sample when it is converted; a buffer gets whole scans.
            if (!buffer && !clock.getBegun().empty()) converter.scan(clock.getBegun());
            break;
        }
        terminals.publish(kAISampleClock, clock.getSampleTime());
        if (scans == 0 && buffer) {
            const double age = toSeconds(terminals.clock.getNow() - moments.front());
            buffer->setStartTime(getClock().getTime() + tFixedTime::fromSeconds(-age));
        }
        if (clock.takeTrigger() && buffer) {
            flush();
            buffer->onTrigger();
        }
        ++scans;
        if (!buffer) {
            converter.scan(moments);
            continue;
        }
        converter.convert(moments, codes);
        constexpr std::size_t batch = 4096;
        if (codes.size() >= batch) flush();
    }
    flush();
    if (clock.hasOverrun()) {
        converter.reportOverrun();
        finish(kADCOverrun);
    } else if (clock.isFinished()) {
        finish(0);
    }
}

void tAcquisition::finish(i32 failure) {
    if (buffer && !isOver) buffer->finish(failure);
    isOver = true;
}

void tAcquisition::flush() {
    if (codes.empty()) return;
    const std::size_t channels = converter.getSampleCount(), width = buffer->getBytesPerScan() / channels;
    const i32* code = codes.data();
    const u64 count = codes.size() / channels;
    const u64 written = buffer->write(count, [&](std::span<u8> place) {
        for (std::size_t i = 0; i + width <= place.size(); i += width) std::memcpy(&place[i], code++, width);
    });
    codes.clear();
    if (written != count) finish(kSamplesLost);
}

}
