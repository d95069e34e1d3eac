#include "plugin/digital/clocked/input_stream_builder.h"

REGISTER_CLASS(nZVQLX100, tCDIOInputStreamSettingsBuilder);

namespace nZVQLX100 {
namespace {

using nZVQLR100::tCDIOTransferMode;

constexpr tCDIOPrimitiveNames kNames{nPrimitives::kClockedInputFIFO, nPrimitives::kClockedInputInterruptTransfer,
                                     nPrimitives::kClockedInputImmediateTransfer,
                                     nPrimitives::kClockedInputDMATransfer};

constexpr i32 toFIFOCode(i32 condition) {
    switch (tInputDataTransferCondition{condition}) {
    case tInputDataTransferCondition::notEmpty: return 0;
    case tInputDataTransferCondition::halfFull: return 1;
    default: return -1;
    }
}

i32 getTransferMode(const tCDIOPlan& plan) {
    return plan.isFinite() ? tCDIOTransferMode::kFinite : tCDIOTransferMode::kContinuous;
}

u32 getTotalSamples(const tCDIOPlan& plan) { return plan.isFinite() ? plan.samplesPerChannel : 0; }

// 0 when it is not known, as in change detection.
tFixedTime getSampleInterval(const tCDIOPlan& plan) {
    const bool hasRate = plan.streamBuilderKind == tStreamBuilderKind::clocked && plan.sampleClockRate != 0.0;
    return hasRate ? tFixedTime::fromSeconds(1.0 / plan.sampleClockRate) : tFixedTime();
}

}

void tCDIOInputStreamSettingsBuilder::initialize(const nZVCDX100::tDigBuilderContext& parts, tStatus2& status) {
    guarded(status, [&] {
        _initialize(parts, &nBoards::tClockedDigital::input, kNames, status);
        if (status.isFatal()) return;
        _initializeManager(changeDetection, nZVQLR100::kChangeDetectionSupervisorClass, nPrimitives::kChangeDetection,
                           status);
        _initializeManager(extraLines, device->getSubdeviceSupervisorName(0, status), nZVCDR110::kImmedDigPrimName,
                           status);
        readers.initialize(parts, nZVCDX100::tDigDirection::input, status);
    });
}

void tCDIOInputStreamSettingsBuilder::compile(tStatus2& status) {
    guarded(status, [&] {
        if (!context) return raise(status, kInternal);
        u32 source = kNoPrimitive;
        if (plan->streamBuilderKind >= tStreamBuilderKind::bufferedChangeDetection)
            source = compileChangeDetection(status);
        else
            removeChangeDetection();
        if (plan->streamBuilderKind == tStreamBuilderKind::unbufferedChangeDetection)
            _keepOnly({});
        else if (status.isNotFatal())
            source = compileTransfer(status);
        context->group.setInputStreamID(source, status);
        context->controlProvider.add(*this, status);
    });
}

u32 tCDIOInputStreamSettingsBuilder::compileChangeDetection(tStatus2& status) {
    auto& fields = _resetFields(changeDetection);
    fields.withTransfer = plan->hasTransfer();
    if (fields.withTransfer) {
        readers.removeFromRuntime();
        if (plan->input.mechanism.value != tMechanism::interrupts) fields.dmaPrimitiveID = dma.getPrimitiveID();
    } else {
        fields.sourcePrimitiveID = readers.commit(context->tree, status);
        fields.sampleByteCount = context->tree.getByteCount();
    }
    fields.risingMask = plan->extraRisingLines;
    fields.fallingMask = plan->extraFallingLines;
    for (const auto& [port, subdevice] : context->tree.getSubdevices())
        for (const auto& [number, node] : subdevice.lines) {
            const auto* const line = castTo<tCDIOLineNode>(node.get(), status);
            if (line && line->watchesRising) fields.risingMask |= line->getMask();
            if (line && line->watchesFalling) fields.fallingMask |= line->getMask();
        }
    fields.streamWord = plan->linkedPulse;
    fields.finiteAcquisition = plan->isFinite();
    fields.sampleCount = plan->samplesPerChannel;
    changeDetection.commit(1, status);
    compileExtraLines(status);
    return plan->changeDetectionPrimitiveID = changeDetection.getPrimitiveID();
}

void tCDIOInputStreamSettingsBuilder::compileExtraLines(tStatus2& status) {
    const u32 mask = plan->extraRisingLines | plan->extraFallingLines;
    if (mask == 0) return extraLines.uncommit(status);
    extraLines.settings.lineMask = mask;
    extraLines.commit(status);
}

u32 tCDIOInputStreamSettingsBuilder::compileTransfer(tStatus2& status) {
    switch (plan->input.mechanism.value) {
    case tMechanism::dma:
    case tMechanism::usb: return compileDMA(status);
    case tMechanism::interrupts: return compileInterrupts(status);
    case tMechanism::immediate: return compileImmediate(status);
    }
    raise(status, kOutOfRange);
    return kNoPrimitive;
}

u32 tCDIOInputStreamSettingsBuilder::compileDMA(tStatus2& status) {
    _keepOnly(tMechanism::dma);
    checkTransferBlock(kInputTransferBlock, plan->inputBlockSize, plan->bufferSize, status);
    describeStream(status);
    _describeDMA(plan->input, plan->inputBlockSize).transferMode = getTransferMode(*plan);
    stream.getTransfer().words.push_back({nZVQLR100::tTransferWordID::kTotalScans, getTotalSamples(*plan)});
    stream.configure(status);
    dma.commit(1, status);
    commitFIFO(status);
    return stream.getStreamPrimitiveID();
}

u32 tCDIOInputStreamSettingsBuilder::compileInterrupts(tStatus2& status) {
    _keepOnly(tMechanism::interrupts);
    commitFIFO(status);
    describeStream(status);
    stream.configure(status);
    auto& fields = _describeInterrupts();
    fields.transferMode = getTransferMode(*plan);
    fields.sampleCount = getTotalSamples(*plan);
    fields.transferSize = fifo.settings.requestCondition == 0 ? 1 : (nBoards::kClockedDigitalFIFO + 1) / 2;
    interrupt.commit(status);
    return stream.getStreamPrimitiveID();
}

u32 tCDIOInputStreamSettingsBuilder::compileImmediate(tStatus2& status) {
    _keepOnly(tMechanism::immediate);
    _describeImmediate().sampleInterval = getSampleInterval(*plan);
    _resetFields(fifo);
    fifo.commit(status);
    immediate.commit(status);
    return immediate.getPrimitiveID();
}

void tCDIOInputStreamSettingsBuilder::describeStream(tStatus2& status) {
    auto& fields = _describeStream(status);
    fields.mayOverwrite = plan->overwriteAllowed;
    fields.scanInterval = getSampleInterval(*plan);
}

void tCDIOInputStreamSettingsBuilder::commitFIFO(tStatus2& status) {
    _resetFields(fifo).requestCondition = toFIFOCode(plan->input.condition.value);
    fifo.commit(status);
}

void tCDIOInputStreamSettingsBuilder::removeChangeDetection() {
    nZVCDX100::uncommitDroppingErrors(changeDetection, extraLines);
    readers.removeFromRuntime();
    if (plan) plan->changeDetectionPrimitiveID = kNoPrimitive;
}

void tCDIOInputStreamSettingsBuilder::removeAllSettingsFromRuntime() {
    removeChangeDetection();
    _keepOnly({});
}

bool tCDIOInputStreamSettingsBuilder::addTerminals(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) {
    _addTransferTerminal(tStreamFlavor::input, terminals, status);
    if (const auto& fields = changeDetection.settings; changeDetection.isCommitted() && !fields.withTransfer)
        terminals.add({{tEnvironmentID::kKernel}, fields.sampleByteCount, changeDetection.getPrimitiveID()}, status);
    return true;
}

u32 tCDIOInputStreamSettingsBuilder::_findPrimitive(tCDIOPart part) const {
    if (part == tCDIOPart::changeDetection) return _ifCommitted(changeDetection);
    return part == tCDIOPart::extraLines ? _ifCommitted(extraLines) : tCDIOInputPaths::_findPrimitive(part);
}

}
