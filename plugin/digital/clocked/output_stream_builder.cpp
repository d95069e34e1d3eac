#include "plugin/digital/clocked/output_stream_builder.h"

#include "framework/status/catalogue/output.h"

REGISTER_CLASS(nZVQLX100, tCDIOOutputStreamSettingsBuilder);

namespace nZVQLX100 {
namespace {

using nZVQLR100::tCDIOTransferMode, nZVQLR100::tTransferLayout, nZVQLR100::tTransferWordID;

constexpr tCDIOPrimitiveNames kNames{nPrimitives::kClockedOutputFIFO, nPrimitives::kClockedOutputInterruptTransfer,
                                     nPrimitives::kClockedOutputImmediateTransfer,
                                     nPrimitives::kClockedOutputDMATransfer};

constexpr u32 kFIFO = nBoards::kClockedDigitalFIFO, kHalfFIFO = (kFIFO + 1) / 2;

// When the FIFO asks for more.
struct tFIFORequest {
    i32 code;
    u32 fill;         // samples
    u32 transferSize; // of an interrupt
};

constexpr tFIFORequest toFIFORequest(i32 condition) {
    switch (tOutputDataTransferCondition{condition}) {
    case tOutputDataTransferCondition::halfEmpty: return {1, kHalfFIFO, kHalfFIFO};
    case tOutputDataTransferCondition::notFull: return {2, kFIFO, 1};
    default: return {-1, 0, kHalfFIFO};
    }
}

i32 getTransferMode(const tCDIOPlan& plan) {
    if (plan.isFinite()) return tCDIOTransferMode::kFinite;
    return plan.onboardMemoryOnly && plan.regenerationAllowed ? tCDIOTransferMode::kOnboardRegeneration
                                                              : tCDIOTransferMode::kContinuous;
}

}

void tCDIOOutputStreamSettingsBuilder::initialize(const nZVCDX100::tDigBuilderContext& parts, tStatus2& status) {
    guarded(status, [&] {
        _initialize(parts, &nBoards::tClockedDigital::output, kNames, status);
        readBack.initialize(parts, nZVCDX100::tDigDirection::input, status);
    });
}

void tCDIOOutputStreamSettingsBuilder::compile(tStatus2& status) {
    guarded(status, [&] {
        if (!context) return raise(status, kInternal);
        switch (plan->output.mechanism.value) {
        case tMechanism::dma:
        case tMechanism::usb: compileDMA(status); break;
        case tMechanism::interrupts: compileInterrupts(status); break;
        case tMechanism::immediate: compileImmediate(status); break;
        }
        context->controlProvider.add(*this, status);
    });
}

void tCDIOOutputStreamSettingsBuilder::compileDMA(tStatus2& status) {
    _keepOnly(tMechanism::dma);
    checkTransferBlock(kOutputTransferBlock, plan->outputBlockSize, plan->bufferSize, status);
    auto& buffered = describeStream(status);
    buffered.totalScans = plan->onboardMemoryOnly ? plan->bufferSize : plan->isFinite() ? plan->samplesPerChannel : 0;
    buffered.scansPerSecond = plan->sampleClockRate;

    auto& fields = _describeDMA(plan->output, plan->outputBlockSize);
    auto& [configuration, words] = stream.getTransfer();
    configuration.push_back({tTransferLayout::kDigitalOutputOption, tTransferLayout::kDigitalOutputValue});
    words.insert(words.end(),
                 {{tTransferWordID::kTransfersEarly, 1}, {tTransferWordID::kOnboardBytes, sampleBytes * kFIFO}});
    stream.configure(status);

    const tFIFORequest request = toFIFORequest(plan->output.condition.value);
    fields.transferMode = getTransferMode(*plan);
    if (fields.transferMode != tCDIOTransferMode::kContinuous) {
        fields.sampleCount = plan->isFinite() ? plan->samplesPerChannel : buffered.bufferScans;
        fields.fifoFill = request.fill;
    }
    dma.commit(1, status);
    _resetFields(fifo).requestCondition = request.code;
    fifo.commit(status);
    connectChannels(stream.getStreamPrimitiveID(), status);
}

void tCDIOOutputStreamSettingsBuilder::compileInterrupts(tStatus2& status) {
    _keepOnly(tMechanism::interrupts);
    const tFIFORequest request = toFIFORequest(plan->output.condition.value);
    _resetFields(fifo).requestCondition = request.code;
    fifo.commit(status);
    auto& buffered = describeStream(status);
    buffered.fifoRequestBytes =
        sampleBytes * (plan->onboardOnlyFinite ? static_cast<u32>(plan->onboardOnlySamples) : request.fill);
    stream.configure(status);

    auto& fields = _describeInterrupts();
    fields.transferMode = getTransferMode(*plan);
    fields.transferSize = request.transferSize;
    fields.sampleCount = plan->isFinite() ? plan->samplesPerChannel : std::numeric_limits<u32>::max();
    fields.fifoFill = std::min(request.fill, fields.sampleCount);
    if (fields.transferMode == tCDIOTransferMode::kOnboardRegeneration) {
        if (!board->clockedDigital->hasOnboardRegeneration) raise(status, kOnboardNeedsRegeneration);
        fields.fifoFill = buffered.bufferScans;
    }
    interrupt.commit(status);
    connectChannels(stream.getStreamPrimitiveID(), status);
}

void tCDIOOutputStreamSettingsBuilder::compileImmediate(tStatus2& status) {
    _keepOnly(tMechanism::immediate);
    _describeImmediate();
    _resetFields(fifo).fifoOption = 0;
    fifo.commit(status);
    immediate.commit(status);
    connectChannels(immediate.getPrimitiveID(), status);
}

nZVLMSRL100::tBufferOutputStreamUserModeFields& tCDIOOutputStreamSettingsBuilder::describeStream(tStatus2& status) {
    auto& fields = _describeStream(status);
    fields.mayRegenerate = plan->regenerationAllowed;
    fields.onlyOnboardMemory = plan->onboardMemoryOnly;
    return fields;
}

void tCDIOOutputStreamSettingsBuilder::connectChannels(u32 primitive, tStatus2& status) {
    context->group.setOutputStreamID(primitive, status);
    context->group.setInputStreamID(readBack.commit(context->tree, status), status);
}

void tCDIOOutputStreamSettingsBuilder::removeAllSettingsFromRuntime() {
    readBack.removeFromRuntime();
    _keepOnly({});
}

bool tCDIOOutputStreamSettingsBuilder::addTerminals(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) {
    _addTransferTerminal(tStreamFlavor::output, terminals, status);
    readBack.addTerminal(terminals, status);
    return true;
}

}
