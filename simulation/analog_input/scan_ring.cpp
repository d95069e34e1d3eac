#include "simulation/analog_input/scan_ring.h"

#include "framework/platform/event.h"
#include "framework/status/catalogue/transfer.h"

#include <algorithm>
#include <cstring>

namespace nSimulation {

using nZVQLR100::tAIRing;

tScanRing::tScanRing(const nZVQLR100::tAIImmediateTransferFields& task, u32 channels)
    : bytesPerScan(task.bytesPerScan), sampleBytes(bytesPerScan / std::max(1u, channels)) {
    const u32 words = (bytesPerScan + 3) / 4;
    record.resize(words);
    memory.assign(kHeadWords + kRecords * words, tAIRing::kEmpty);
    getHead() = {.readsNewest = task.waitForNextSampleClock,
                 .usesEvent = 1, // a reader that only looks would not get the board to do anything
                 .checksLateReads = task.wfnscFlag,
                 .lateReadLimit = task.wfnscCount,
                 .lateReadIsWarning = task.wfnscOption,
                 .records = kRecords,
                 .wordsPerRecord = words};
}

void tScanRing::fill(tConverter& converter) {
    tAIRing& head = getHead();

    for (u32 place = 0; place < bytesPerScan; place += sampleBytes) {
        const u32 sample = converter.takeSample();
        std::memcpy(reinterpret_cast<u8*>(record.data()) + place, &sample, sampleBytes);
    }
    u32* const words = &memory[kHeadWords + next * head.wordsPerRecord];
    std::atomic_ref last(words[head.wordsPerRecord - 1]);
    if (!head.hasFailed && last.load(std::memory_order_acquire) == tAIRing::kEmpty) {
        std::copy(record.begin(), record.end() - 1, words);
        last.store(record.back(), std::memory_order_release); // by which a reader sees that the record is complete
        next = (next + 1) % head.records;
        tEvent::signal(event);
    } else {
        finish(kSamplesLost);
    }
}

void tScanRing::finish(i32 code) {
    tAIRing& head = getHead();
    if (head.hasFailed) return;
    head.failure = code;
    std::atomic_ref(head.hasFailed).store(1, std::memory_order_release);
    tEvent::signal(event);
}

void tScanRing::clear() {
    std::fill(memory.begin() + kHeadWords, memory.end(), tAIRing::kEmpty);
    tAIRing& head = getHead();
    head.hasFailed = head.lateReads = next = 0;
}

}
