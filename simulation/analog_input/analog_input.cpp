#include "simulation/analog_input/analog_input.h"

#include "framework/platform/event.h"
#include "framework/status/catalogue/transfer.h"

#include <cstring>
#include <utility>

namespace nSimulation {

using namespace nZVQLR100;

namespace {

template <class Block> Block receive(std::span<const u8> bytes, tStatus2& status) {
    Block block{};
    if (bytes.size() == sizeof block)
        std::memcpy(&block, bytes.data(), sizeof block);
    else
        raise(status, kOutOfRange);
    return block;
}

template <class Block> void give(const Block& block, std::span<u8> bytes, tStatus2& status) {
    if (bytes.size() == sizeof block)
        std::memcpy(bytes.data(), &block, sizeof block);
    else
        raise(status, kOutOfRange);
}

}

struct tAnalogInput::tListener final : nZVMRL100::iKernelListener {
    tListener(tAnalogInput& board, std::string_view asked) : input(board), primitive(asked) {}
    void answer(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status) override {
        input.answer(primitive, request, in, out, status);
    }

    tAnalogInput& input;
    const std::string_view primitive;
};

std::unique_ptr<nZVMRL100::iKernelListener> tAnalogInput::listen(std::string_view primitive) {
    return std::make_unique<tListener>(*this, primitive);
}

tAnalogInput::tAnalogInput(const tDeviceDescriptor& board, tTerminals& signals)
    : converter(board, signals.clock), terminals(signals) {
    converter.catchUp = converter.analog.catchUp = [this] { catchUp(); };
    converter.analog.getNow = [this] { return terminals.clock.getNow(); };
    terminals.subsystems.add(*this, tKind::analogInput);
}

std::shared_ptr<tAITask> tAnalogInput::getTask(u32 runtimeID) {
    const std::lock_guard guard(lock);
    std::erase_if(tasks, [](const auto& known) { return known.second.expired(); });
    auto task = tasks[runtimeID].lock();
    if (!task) tasks[runtimeID] = task = std::make_shared<tAITask>();
    return task;
}

void tAnalogInput::take(tAITask& task, tStatus2& status) {
    const std::lock_guard guard(lock);
    checkFree(status);
    if (status.isFatal()) return;
    // Settings that were sent name their primitive.
    const auto isMissing = [](const auto&... settings) { return (settings.identifier.name.empty() || ...); };
    if (isMissing(task.frontEnd, task.timing, task.adc, task.fifo)) return raise(status, kUndefined);
    program(task);
    running = &task;
    converter.clear();
    converter.clearOverrun();
}

void tAnalogInput::checkFree(tStatus2& status) {
    const std::lock_guard guard(lock);
    if (running) raise(status, kWrongState);
}

void tAnalogInput::giveBack(tAITask& task) {
    stop(task);
    const std::lock_guard guard(lock);
    if (&task != running) return;
    acquisition.reset();
    running = nullptr;
    converter.onScan(nullptr);
}

void tAnalogInput::program(const tAITask& task) {
    converter.setScanList(task.frontEnd.scanList.entries, std::max(1u, task.timing.configuration.groupingPeriod));
}

void tAnalogInput::arm(tAITask& task, tStatus2& status) {
    const std::lock_guard guard(lock);
    if (status.isFatal() || &task != running) return;
    acquisition.reset();
    const tBoardTime now = catchUp();
    task.scansBeforeChange = 0;
    converter.clear();
    converter.clearOverrun();
    if (ring) ring->clear();
    compare(now);
    if (task.timing.configuration.timingMode != tAITimingMode::kBySampleClock) return;
    const auto buffer = findBuffer(task, status);
    if (status.isFatal()) return;
    acquisition.emplace(converter, terminals,
                        getScanTiming(task.timing.configuration, terminals, converter.getConversionCount()), buffer,
                        now);
    if (!task.subsystem.sampleClockStart) acquisition->start(now);
}

void tAnalogInput::start(tAITask& task) {
    const std::lock_guard guard(lock);
    if (&task == running && acquisition) acquisition->start(catchUp());
}

void tAnalogInput::stop(tAITask& task) {
    const std::lock_guard guard(lock);
    if (&task != running || !acquisition) return;
    terminals.subsystems.catchUpOrStopShort();
    acquisition->finish(0);
    endRing();
    tEvent::signal(samplesArrived); // a read that waits in another thread ends
}

void tAnalogInput::act(tBoardTime when, tBoardTime until) {
    acquisition->act(when, until);
    endRing();
}

void tAnalogInput::giveUp() {
    if (!isRunning()) return;
    converter.reportOverflow();
    acquisition->finish(kSamplesLost);
    endRing();
}

void tAnalogInput::endRing() {
    if (const auto end = acquisition->getEnd(); end && ring) ring->finish(*end == 0 ? kReadBeyondEnd : *end);
}

u32 tAnalogInput::getScanCount() {
    const std::lock_guard guard(lock);
    return acquisition ? static_cast<u32>(acquisition->getScanCount()) : 0;
}

bool tAnalogInput::isOver() {
    const std::lock_guard guard(lock);
    return acquisition && acquisition->getEnd();
}

std::shared_ptr<tScanBuffer> tAnalogInput::findBuffer(const tAITask& task, tStatus2& status) {
    const i32 mechanism = task.subsystem.transferMechanism;
    if (mechanism != tAITransferCode::kInterrupts && mechanism != tAITransferCode::kDMA) return nullptr;
    auto buffer = tSharedScanBuffer::find(
        mechanism == tAITransferCode::kDMA ? task.dmaTransfer.dmaValue1 : task.interruptTransfer.bufferPrimitiveID);
    const u32 channels = converter.getSampleCount();
    const u32 width = buffer && channels != 0 ? buffer->getBytesPerScan() / channels : 0;
    if (width < sizeof(u16) || width > sizeof(u32)) raise(status, kUndefined);
    return buffer;
}

void tAnalogInput::changeEntry(tAITask& task, u32 request, tFixedSizeControlParameterBlock& change, tStatus2& status) {
    const std::lock_guard guard(lock);
    const tBoardTime now = catchUp();
    auto& entries = task.frontEnd.scanList.entries;
    const u32 index = change.readU32(status);
    if (status.isNotFatal() && index >= entries.size()) raise(status, kOutOfRange);
    if (status.isFatal()) return;
    tAIScanListEntry entry = entries[index];
    if (request == kChangeRange) {
        for (tSIValue* end : {&entry.range.minimum, &entry.range.maximum}) {
            end->mantissa = change.readI32(status);
            end->exponent = change.readI16(status);
            end->unit = static_cast<u16>(change.readI16(status));
        }
    } else {
        entry.firstTerminal = change.readI32(status);
        entry.secondTerminal = change.readI32(status);
    }
    if (status.isFatal()) return;
    tAITask changed = task; // a request that fails changes nothing
    changed.frontEnd.scanList.entries[index] = entry;
    if (&task == running) program(changed);
    entries[index] = entry;
    // A trigger follows its channel to another input. Another range leaves its levels as they are, in volts.
    if (request == kChangeTerminals && &task == running && comparator &&
        trigger->sourceSelector == tComparatorSource::kChannel && trigger->channelIndex == index)
        comparator->watch(static_cast<u32>(entry.firstTerminal), static_cast<u32>(entry.secondTerminal), now);
    if (&task == running && acquisition)
        task.scansBeforeChange = acquisition->getScanCount() + converter.isInsideScan();
}

void tAnalogInput::setComparator(const std::optional<tAnalogTriggerFields>& wanted) {
    const std::lock_guard guard(lock);
    const tBoardTime now = wanted ? catchUp() : terminals.subsystems.catchUpOrStopShort();
    trigger = wanted;
    compare(now);
}

// A channel as the source is one of the task that has the converter. A comparator that stays the same goes on, since
// the past counts for a hysteresis.
void tAnalogInput::compare(tBoardTime now) {
    if (!trigger) return comparator.reset();
    tAIScanListEntry channel;
    if (running && trigger->channelIndex < running->frontEnd.scanList.entries.size())
        channel = running->frontEnd.scanList.entries[trigger->channelIndex];
    const tComparison wanted = getComparison(*trigger, channel);
    if (comparator && comparator->getComparison() == wanted) return;
    comparator.emplace(terminals, converter.analog, wanted, now,
                       [this] { return isRunning() && acquisition->needsTriggers(); });
}

// Readers on demand get the next scan when its time has come, even if the board is not accessed until then.
void tAnalogInput::serve(u64 event) {
    samplesArrived = event;
    tEvent::onWait(event, [this] {
        const std::lock_guard guard(lock);
        const tBoardTime now = catchUp();
        constexpr u64 pollInterval = 100'000; // nanoseconds
        if (!isRunning() || !acquisition->runsOnOwnTimebase()) return pollInterval;
        return (acquisition->getNextTime() - now) / kNanosecond + 1;
    });
}

void tAnalogInput::answer(std::string_view primitive, u32 request, std::span<const u8> in, std::span<u8> out,
                          tStatus2& status) {
    const std::lock_guard guard(lock);
    if (status.isFatal()) return;
    if (primitive == kDMATransferListener) return answerRing(request, in, out, status);
    if (!running) return raise(status, kInternal);
    if (primitive == kTimingListener) return answerTiming(request, out, status);
    answerTransfer(request, in, out, status);
}

void tAnalogInput::answerTiming(u32 request, std::span<u8> out, tStatus2& status) {
    if (request != tAITimingRequest::kGetTiming) return raise(status, kOutOfRange);
    const tAITimingConfiguration& timing = running->timing.configuration;
    give(tAITimingAnswer{timing.timingMode, timing.acquisitionSize, timing.posttriggerSamples}, out, status);
}

void tAnalogInput::answerTransfer(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status) {
    const tAIImmediateTransferFields& task = running->transfer;
    switch (request) {
    case tAITransferRequest::kCountReadSizes: return give(tAITransferCountAnswer{.readSizes = 1}, out, status);
    case tAITransferRequest::kGetBehaviour: {
        struct {
            tAITransferAnswer behaviour;
            u32 readSize;
        } all{{task.softwareTimed, task.wfnscFlag, task.wfnscCount, task.wfnscOption, task.waitForNextSampleClock,
               task.readWaitMode, task.fixed8, task.fixed9},
              converter.getSampleCount()};
        return give(all, out, status);
    }
    case tAITransferRequest::kSetEvent: {
        const u64 event = receive<tAITransferEvent>(in, status).event;
        converter.onScan([event] { tEvent::signal(event); });
        serve(event);
        return give(tAITransferEventAnswer(), out, status);
    }
    case tAITransferRequest::kIsOver: return give(tAITransferEndAnswer{isOver()}, out, status);
    default: return raise(status, kOutOfRange);
    }
}

void tAnalogInput::answerRing(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status) {
    switch (request) {
    case tAIRingRequest::kAttach:
        if (!running) return raise(status, kInternal);
        ring = std::make_shared<tScanRing>(running->transfer, converter.getSampleCount());
        converter.onScan([this, target = ring] { target->fill(converter); });
        return give(tAIRingAnswer{.address = ring->getAddress(), .token = 1}, out, status);
    case tAIRingRequest::kDetach:
        if (!ring || receive<tAIRingReturn>(in, status).address != ring->getAddress())
            return raise(status, kOutOfRange);
        converter.onScan(nullptr);
        ring.reset();
        return give(tAIRingAcknowledge(), out, status);
    case tAIRingRequest::kSetEvent: {
        if (!ring) return raise(status, kOutOfRange);
        const u64 event = receive<tAIRingEvent>(in, status).event;
        ring->setEvent(event);
        serve(event);
        return give(tAIRingAcknowledge(), out, status);
    }
    default: return raise(status, kOutOfRange);
    }
}

}
