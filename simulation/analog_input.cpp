#include "simulation/analog_input.h"

#include "framework/platform/event.h"

#include <cstring>

namespace nSimulation {

using namespace nZVQLR100;

namespace {

template <class Block> Block take(std::span<const u8> bytes, tStatus2& status) {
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

std::shared_ptr<tAITask> tAnalogInput::getTask(u32 runtimeID) {
    const std::lock_guard guard(lock);
    std::erase_if(tasks, [](const auto& known) { return known.second.expired(); });
    auto task = tasks[runtimeID].lock();
    if (!task) tasks[runtimeID] = task = std::make_shared<tAITask>();
    return task;
}

void tAnalogInput::start(tAITask& task, tStatus2& status) {
    const std::lock_guard guard(lock);
    if (status.isFatal()) return;
    if (running) return raise(status, kWrongState);
    running = &task;
    converter.clear();
    converter.clearOverrun();
    program();
}

void tAnalogInput::stop(tAITask& task) {
    const std::lock_guard guard(lock);
    if (&task != running) return;
    running = nullptr;
    converter.onScan(nullptr);
}

void tAnalogInput::program() { converter.setScanList(running->frontEnd.scanList.entries); }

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
    if (request != 1) return raise(status, kOutOfRange);
    const tAITimingConfiguration& timing = running->timing.configuration;
    give(tAITimingAnswer{timing.timingMode, timing.acquisitionSize, timing.posttriggerSamples}, out, status);
}

void tAnalogInput::answerTransfer(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status) {
    const tAIImmediateTransferFields& task = running->transfer;
    switch (request) {
    case 1: return give(tAITransferCountAnswer{.readSizes = 1}, out, status);
    case 2: {
        struct {
            tAITransferAnswer behaviour;
            u32 readSize;
        } all{{task.softwareTimed, task.wfnscFlag, task.wfnscCount, task.wfnscOption, task.waitForNextSampleClock,
               task.readWaitMode, task.fixed8, task.fixed9},
              task.bytesPerScan / sampleBytes};
        return give(all, out, status);
    }
    case 3:
        converter.onScan([event = take<tAITransferEvent>(in, status).event] { tEvent::signal(event); });
        return give(tAITransferEventAnswer(), out, status);
    default: return raise(status, kOutOfRange);
    }
}

void tAnalogInput::answerRing(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status) {
    switch (request) {
    case 1:
        if (!running) return raise(status, kInternal);
        ring = std::make_shared<tScanRing>(running->transfer, sampleBytes);
        converter.onScan([this, target = ring] { target->fill(converter); });
        return give(tAIRingAnswer{.address = ring->getAddress(), .token = 1}, out, status);
    case 2:
        if (!ring || take<tAIRingReturn>(in, status).address != ring->getAddress()) return raise(status, kOutOfRange);
        converter.onScan(nullptr);
        ring.reset();
        return give(tAIRingAcknowledge(), out, status);
    case 3:
        if (!ring) return raise(status, kOutOfRange);
        ring->setEvent(take<tAIRingEvent>(in, status).event);
        return give(tAIRingAcknowledge(), out, status);
    default: return raise(status, kOutOfRange);
    }
}

}
