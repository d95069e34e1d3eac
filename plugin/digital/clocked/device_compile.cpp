// What becomes of a user's settings: the compile of tCDIODeviceExpert.

#include "plugin/digital/clocked/device_expert.h"
#include "plugin/digital/clocked/input_stream_builder.h"
#include "plugin/digital/clocked/output_stream_builder.h"
#include "plugin/digital/clocked/watched_lines.h"
#include "plugin/support/terminal_names.h"

namespace nZVQLX100 {
namespace {

using nTerminals::kChangeDetectionEvent, nTerminals::kDISampleClock, nTerminals::kDOSampleClock;

}

void tCDIODeviceExpert::compile(tStatus2& status) {
    guarded(status, [&] {
        if (!plan) return raise(status, kNullPointer);
        _beginCompile(status);
        if (status.isFatal()) return;
        controlProvider.add(*this, status);
        resetToRequestedValues(status);
        group->compile(status);
        _verifyOutputLines(status);
        if (status.isNotFatal()) compileTiming(readRequest(status), status);
        chooseStreamBuilder(status);
        _compileBuilders(status);
    });
}

void tCDIODeviceExpert::resetToRequestedValues(tStatus2& status) {
    *plan = {};
    for (auto* size : {&inputBufferSize, &outputBufferSize}) size->setActualValue(size->getRequestedValue());
    sampleClock->chooseSource(sampleClock->getSource().getRequestedValue());
    for (const u32 id : {kSampleClockDestinations, kChangeDetectionDestinations})
        if (auto* list = castToAttribute<tAttribute<tTexts>>(timingAttributes.getAttribute(id, status), status))
            list->setActualValue(list->getRequestedValue());
}

tCDIORequest tCDIODeviceExpert::readRequest(tStatus2& status) {
    const bool isOutput = group->isOutput();
    tCDIORequest request{.board = board,
                         .device = capabilities->getGUID(),
                         .isOutput = isOutput,
                         .timingType = timingType.getRequestedValue(),
                         .sampleMode = sampleMode.getRequestedValue(),
                         .samplesPerChannel = samplesPerChannel.getRequestedValue(),
                         .rate = getChoice(rate),
                         .clockSource = sampleClock->getSource().getRequestedValue(),
                         .inputBufferSize = getChoice(inputBufferSize),
                         .outputBufferSize = getChoice(outputBufferSize),
                         .inputBlockSize = inputBlockSize.getRequestedValue(),
                         .outputBlockSize = outputBlockSize.getRequestedValue(),
                         .overwriteMode = overwriteMode.getRequestedValue(),
                         .regenerationMode = regenerationMode.getRequestedValue(),
                         .waitMode = getChoice(isOutput ? writeWaitMode : readWaitMode),
                         .sleepTime = (isOutput ? writeSleepTime : readSleepTime).getRequestedValue()};
    if (request.timingType == tSampleTimingType::sampleClock)
        request.hasClockSource = !sampleClock->isSourceValid(status);
    for (const auto& [port, subdevice] : tree->getSubdevices()) {
        if (request.unclockedLine.empty() && !board->digital->isClocked(port))
            request.unclockedLine = subdevice.lines.begin()->second->caps.name;
        for (const auto& [number, line] : subdevice.lines) request.hasDrivenInput |= !isOutput && !line->isTristated;
    }
    return request;
}

void tCDIODeviceExpert::compileTiming(const tCDIORequest& request, tStatus2& status) {
    const bool detectsChanges = request.timingType == tSampleTimingType::changeDetection;
    if (detectsChanges) {
        plan->linkedPulse = linkedPulse.getRequestedValue();
        // An output task has no lists, whatever they held while it was an input.
        const tWatchedLines lists{risingLines.getRequestedValue(), fallingLines.getRequestedValue()};
        markWatchedLines(request.isOutput ? tWatchedLines() : lists, task->getHostName(), *capabilities, *tree, *plan,
                         status);
    }
    planTiming(request, *plan, status);
    if (!detectsChanges) changeEventExport.releaseRoute(status);
    if (plan->hasTransfer()) {
        checkSampleClock(request, status);
        routeSampleClock(request, status);
        planTransfer(request, *plan, status);
        if (status.isNotFatal()) setActualValues();
    } else {
        sampleClock->releaseRoute(status);
        sampleClockExport.releaseRoute(status);
    }
    if (detectsChanges)
        changeEventExport.setDestinationTerminal(kChangeDetectionEvent, tSignalModifiers::kNone, {}, status);
}

void tCDIODeviceExpert::routeSampleClock(const tCDIORequest& request, tStatus2& status) {
    const std::u16string_view clock = request.isOutput ? kDOSampleClock : kDISampleClock;
    const bool detectsChanges = request.timingType == tSampleTimingType::changeDetection;
    if (detectsChanges)
        sampleClock->routeToDestination(kChangeDetectionEvent, clock, tSignalModifiers::kNone, status);
    else
        sampleClock->routeFromSourceWithEdge(clock, status);
    sampleClockExport.setDestinationTerminal(
        clock, tSignalModifiers::kNone,
        detectsChanges ? std::u16string_view() : sampleClock->getExternalTerminal(status), status);
}

void tCDIODeviceExpert::setActualValues() {
    (group->isOutput() ? outputBufferSize : inputBufferSize).setActualValue(plan->bufferSize);
    for (nZVMEL200::tAttributeBase* verified : std::initializer_list<nZVMEL200::tAttributeBase*>{
             &timingType, &sampleMode, &samplesPerChannel, &inputBufferSize, &inputFIFOSize, &outputBufferSize,
             &outputFIFOSize, &regenerationMode, &overwriteMode, &rate, &inputBlockSize, &outputBlockSize})
        verified->markUnchanged();
}

void tCDIODeviceExpert::chooseStreamBuilder(tStatus2& status) {
    using nZVCDX100::iDigStreamBuilder;
    const tStreamBuilderKind kind = plan->streamBuilderKind;
    if (status.isFatal() || (kind == builderKind && group->isOutput() == isBuilderForOutput)) return;
    auto builder =
        kind == tStreamBuilderKind::onDemand
            ? _createStreamBuilder()
            : createInstanceOf<iDigStreamBuilder>(group->isOutput() ? tCDIOOutputStreamSettingsBuilder::staticGetClass()
                                                                    : tCDIOInputStreamSettingsBuilder::staticGetClass(),
                                                  status);
    if (builder) builder->initialize(_getBuilderContext(), status);
    if (status.isFatal()) return; // the old one stays, so that there is always one
    streamBuilder->removeAllSettingsFromRuntime();
    streamBuilder = std::move(builder);
    builderKind = kind;
    isBuilderForOutput = group->isOutput();
}

}
