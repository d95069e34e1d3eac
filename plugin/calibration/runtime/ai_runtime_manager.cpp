/*
 * Runs finite analog input acquisitions for calibration directly on the driver's primitives.
 * Settings objects describe the front end, timing, converter, FIFO, streams and transfer; they are
 * added to one runtime and refer to each other by primitive ID. The constructor fills in defaults
 * and builds the runtime, configure fits it to a scan and a list of channels, and acquire or
 * readChannelMeans then runs it and reads the samples. The size set by configure is shared by the
 * timing, the stream and the buffer, so it has to come before a read. A released runtime is built
 * again by the next configure.
 */
#include "plugin/calibration/runtime/ai_runtime_manager.h"

#include "framework/devices/driver_requests.h"
#include "framework/platform/host_name.h"
#include "framework/runtime/control_operation.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/calibration_runtime.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/values/si_text.h"
#include "plugin/settings/fields/transfer_words.h"
#include "plugin/support/primitive_names.h"

#include <utility>

namespace nZVQLR100 {
namespace {

constexpr u32 kKernel = tEnvironmentID::kKernel;
constexpr u32 kReadTimeout = 3000; // milliseconds

// A failed lookup is not reported; callers see only the ID that comes back.
u32 idOf(const iPrimitiveSettings& settings) {
    tStatus2 unused;
    return settings.getRuntimePrimitiveID(unused);
}

}

tAIRuntimeManager::tAIRuntimeManager(tDriverProxy driver, const tDeviceDescriptor& product,
                                     const nBoards::tInputSupervisors& classes, tStatus2& status)
    : device(std::move(driver)), board(product), supervisors(classes) {
    samples.width = board.analogInput->sampleBytes;
    // Must precede the next call, which adds the settings to the runtime with the identifiers and
    // widths set here.
    setDefaultSettings();
    reservePrimitivesAndCreateRuntime(status);
}

void tAIRuntimeManager::setDefaultSettings() {
    const auto named = [&](std::string_view name, i32 number = 0) {
        return tGeneralIdentifier(device.getDeviceGUID(), std::string(name), number);
    };
    frontEnd.identifier = named(nPrimitives::kAIFrontEnd);
    timing.identifier = named(nPrimitives::kAITimingController);
    adc.identifier = named(nPrimitives::kAIConverter);
    fifo.identifier = named(nPrimitives::kAIFIFO);
    subsystem.identifier = named(nPrimitives::kAISubsystem);
    interrupts.identifier = named(nPrimitives::kAIInterruptTransfer);
    dma.identifier = named(nPrimitives::kAIDMATransfer);
    // The endpoint is told apart by its number, which the board supplies; the other names use the
    // default number 0.
    dma.endpointIdentifier = named(nPrimitives::kEndpointManager, board.getInputEndpoint());
    dma.sampleWidth = board.analogInput->sampleBytes;

    // The divisor and the number of samples are still open here; setAcquisitionSize fills them in
    // for each scan.
    timing.configuration = {.timingMode = tAITimingMode::kBySampleClock,
                            .convertDelay = 2,
                            .convertDivisor = 20,
                            .startDelay = 500,
                            .acquisitionSize = tAIAcquisitionSize::kFinite};
    timing.wordBlockFlag = 1; // the two words are fixed values of the timing controller
    timing.wordBlock.words[2] = 1;
    timing.wordBlock.words[7] = 19;
    // Has to agree with the transfer primitive that addPrimitives adds, so both ask usesDMA.
    subsystem.transferMechanism = usesDMA() ? tAITransferCode::kDMA : tAITransferCode::kInterrupts;
    // A starting size for one channel, which configure replaces.
    stream.bufferScans = 1000;
    stream.bytesPerScan = board.analogInput->sampleBytes;
}

void tAIRuntimeManager::reservePrimitivesAndCreateRuntime(tStatus2& status) {
    // An existing runtime is kept, so configure can call this each time at no cost.
    if (runtime) return;
    guarded(status, [&] {
        runtime.emplace(device.getHostName(), status);
        addPrimitives(status);
        // Comes after addPrimitives, because the dispatcher needs the ID that the stream gets
        // there.
        if (!isLocalHost(device.getHostName())) addNetworkProxy(status);
        runtime->commit(status);
    });
    // A runtime that is only partly built is discarded. The next call then starts afresh instead
    // of taking it for a finished one.
    if (status.isFatal()) runtime.reset();
}

void tAIRuntimeManager::addPrimitives(tStatus2& status) {
    runtime->add(frontEnd, supervisors.scanningFrontEnd, kKernel, status);
    runtime->add(timing, supervisors.timingController, kKernel, status);
    runtime->add(adc, supervisors.adc, kKernel, status);
    // Both transfer settings get the ID of the FIFO, although only one of them is added below.
    interrupts.fifoPrimitiveID = dma.fifoPrimitiveID = runtime->add(fifo, supervisors.fifo, kKernel, status);
    runtime->add(subsystem, supervisors.subsystem, kKernel, status);

    // The stream is added before the kernel stream but must already name it, so the ID is
    // allocated by hand. An ID that the settings still hold from an earlier call is kept.
    if (idOf(kernelStream) == kNoPrimitive)
        kernelStream.setRuntimePrimitiveID(tRuntime::allocatePrimitiveID(status), status);
    stream.kernelPrimitiveID = interrupts.bufferPrimitiveID = dma.dmaValue1 = idOf(kernelStream);
    // On the local host, samples are read from this stream directly; for a remote device
    // addNetworkProxy puts the proxy's ID here instead.
    readPrimitiveID = dma.dmaValue2 = runtime->add(stream, stream.kSupervisorClass, tEnvironmentID::kProcess, status);
    runtime->add(kernelStream, kernelStream.kSupervisorClass, kKernel, status);
    if (usesDMA())
        runtime->add(dma, supervisors.dmaTransfer, kKernel, status);
    else
        runtime->add(interrupts, supervisors.interruptTransfer, kKernel, status);
}

// The ID of the stream makes the name unique, also among several managers of one device.
void tAIRuntimeManager::addNetworkProxy(tStatus2& status) {
    dispatcher.dispatcherName =
        "nZVESR100::tAIRuntimeManager::" + device.getDeviceGUID().toString() + "::" + std::to_string(idOf(stream));
    dispatcher.hostName = device.getHostName();
    dispatcher.sampleBytes = board.analogInput->sampleBytes;
    // Both ends need the same name, host and sample size, so the proxy copies them from the
    // dispatcher. The served ID set next is the dispatcher's link to the stream.
    proxy.fields() = dispatcher.fields();
    dispatcher.servedPrimitiveID = idOf(stream);
    runtime->add(dispatcher, nZVMSRL100::kStreamDispatcherClass, tEnvironmentID::kProcess, status);
    // From here on acquire reads through the proxy, while runAndRead still starts and stops the
    // stream itself.
    readPrimitiveID = runtime->add(proxy, nZVMSRL100::kInputStreamProxyClass, getNetworkProxyEnvironment(), status);
}

void tAIRuntimeManager::stopAndReleaseRuntime(tStatus2& status) {
    // After an earlier error the runtime is left as it is.
    if (status.isFatal() || !runtime) return;
    runtime->close(status);
    // Dropped even when closing it reports an error.
    runtime.reset();
}

void tAIRuntimeManager::configure(const tCalibrationScan& scan, std::span<const u32> channels, tStatus2& status) {
    reservePrimitivesAndCreateRuntime(status);
    // The list takes four bytes for each channel, and that size must fit in 32 bits. This also
    // makes the later cast of the channel count exact.
    if (!std::in_range<u32>(channels.size() * sizeof(u32))) raise(status, kDoesNotFit);
    guarded(status, [&] {
        // The list is rebuilt for each scan. Its entries share the range, terminals and filter,
        // and differ only in terminalOption.
        frontEnd.scanList.entries.clear();
        for (const u32 channel : channels)
            frontEnd.scanList.entries.push_back({.lastEntry = 1,
                                                 .scanWord = scan.scanWord,
                                                 .range = scan.range,
                                                 .secondTerminal = static_cast<i32>(scan.negative),
                                                 .firstTerminal = static_cast<i32>(scan.positive),
                                                 .terminalOption = channel,
                                                 .filterIndex = scan.filterIndex,
                                                 .excitation = {},
                                                 .words = {}});
        runtime->update(frontEnd, status);
        samples.channels = static_cast<u32>(channels.size());
        setAcquisitionSize(scan, samples.channels, status);
        // A range of -10 to 10 gives signed samples, one of 0 to 10 unsigned ones.
        samples.isSigned = siValueIsNegative(scan.range.minimum, status);
        // Two bytes, four channels and 1000 samples per channel take 8000 bytes. Starting with
        // size_t keeps the product from being computed in 32 bits.
        buffer.resize(std::size_t{samples.width} * samples.channels * scan.samplesPerChannel);
    });
}

void tAIRuntimeManager::setAcquisitionSize(const tCalibrationScan& scan, u32 channels, tStatus2& status) {
    const u32 sampleBytes = board.analogInput->sampleBytes;
    timing.configuration.sampleDivisor = scan.sampleDivisor;
    // The hardware acquires as many samples per channel as the stream is asked to deliver. acquire
    // and acquireAll measure a complete read by this number.
    stream.bufferScans = timing.configuration.posttriggerSamples = scan.samplesPerChannel;
    stream.bytesPerScan = sampleBytes * channels;
    // Only the primitives of the transfer in use are updated, as the other one was not added to
    // the runtime.
    if (usesDMA()) {
        kernelStream.configuration = {{tTransferLayout::kFIFOWordBytes, sampleBytes},
                                      {tTransferLayout::kAlignment, 4},
                                      {tTransferLayout::kScanBytes, stream.bytesPerScan}};
        if (!board.isPlugIn())
            kernelStream.words = {{tTransferWordID::kUSBFixed58, 255}, {tTransferWordID::kUSBSampleBytes, sampleBytes}};
        runtime->update(kernelStream, status);
        runtime->update(dma, status);
    } else {
        runtime->update(interrupts, status);
    }
    runtime->update(timing, status);
    // The stream was added to the process environment, so its update has to name it.
    runtime->update(stream, status, tEnvironmentID::kProcess);
}

// Returns the number of scans read, which is 0 after an error that comes before the read.
u32 tAIRuntimeManager::acquire(std::span<u8> target, tStatus2& status) {
    if (!runtime) raise(status, kNoRuntime);
    if (status.isFatal()) return 0;
    // configure only updates the settings, so they are committed before each run.
    runtime->commit(status);
    auto* const input = runtime->getStream<nZVMSRL100::iInputStream>(readPrimitiveID, status);
    const u32 count = input ? runAndRead(*input, target, status) : 0;
    // The warning is dropped only when every scan has arrived; after a short read it stays for the
    // caller.
    if (count == stream.bufferScans && status.getCode() == kStreamReadWarning) status.clear();
    return count;
}

u32 tAIRuntimeManager::runAndRead(nZVMSRL100::iInputStream& input, std::span<u8> target, tStatus2& status) {
    using tDo = tControlOperation;
    // Without DMA, or on a plug-in board, this is kNoPrimitive. send then skips the two bulk
    // steps, which still count as done.
    const u32 bulk = usesDMA() && !board.isPlugIn() ? idOf(dma) : kNoPrimitive;
    // The order matters: the stream runs and the transfer is prepared before the subsystem starts,
    // so that the first samples have somewhere to go.
    const struct {
        u32 primitiveID, request, undo;
    } steps[]{{bulk, tDo::kCommit, tDo::kUncommit},
              {idOf(subsystem), tDo::kCommit, tDo::kUncommit},
              {idOf(stream), tDo::kCommit, tDo::kUncommit},
              {idOf(stream), tDo::kStart, tDo::kStop},
              {idOf(subsystem), tDo::kPrepareStart, tDo::kFinishStop},
              {bulk, tDo::kPrepareStart, tDo::kFinishStop},
              {idOf(subsystem), tDo::kStart, tDo::kStop}};
    const auto send = [&](u32 primitiveID, u32 request, tStatus2& outcome) {
        if (primitiveID != kNoPrimitive) runtime->send(primitiveID, request, outcome);
    };

    // Counts the steps that succeeded, so that exactly those are undone, last first. If the fourth
    // fails, done is 3 and the stream, the subsystem and the bulk transfer are uncommitted. Each
    // undo request is sent even after an error, so that one failure does not leave the others
    // undone.
    std::size_t done = 0;
    for (const auto& step : steps) {
        send(step.primitiveID, step.request, status);
        done += status.isNotFatal();
    }
    const u32 count =
        guarded(status, [&] { return input.read(stream.bufferScans, kReadTimeout, target, nullptr, status); });
    // Looks at the code that the read left, before the undo steps can add outcomes of their own.
    reportLostSamples(status);
    while (done-- > 0) always(status, [&](tStatus2& own) { send(steps[done].primitiveID, steps[done].undo, own); });
    return count;
}

void tAIRuntimeManager::reportLostSamples(tStatus2& status) const {
    if (status.getCode() != kSamplesLost && status.getCode() != kStreamReadFailed) return;
    // The general code has to go first, since the query and the new error need a status without
    // one.
    status.clear();
    guarded(status, [&] {
        const bool isSlow =
            !board.isPlugIn() && device.query(nDriverRequest::kGetBusSpeed, status) != nDriverRequest::kHighSpeed;
        raise(status, isSlow ? kCalibrationBusTooSlow : kCalibrationOverflow);
    });
}

// The bytes are a view of the shared buffer, so they hold only until the next acquire into it or
// the next configure. After an error the view is empty.
tRawSamples tAIRuntimeManager::acquireAll(i32 wrongCount, tStatus2& status) {
    if (acquire(buffer, status) != stream.bufferScans) raise(status, wrongCount);
    samples.bytes = status.isFatal() ? std::span<const u8>() : buffer;
    return samples;
}

void tAIRuntimeManager::readChannelMeans(std::span<double> means, tStatus2& status) {
    // Checked before anything is acquired: room for three means with four channels raises the
    // error and leaves the target untouched. If the acquisition itself fails, the means are set to
    // 0.0.
    if (means.size() < samples.channels) raise(status, kOutOfRange);
    if (status.isFatal()) return;
    const tRawSamples acquired = acquireAll(kWrongSampleCount, status);
    for (u32 channel = 0; channel < acquired.channels; ++channel)
        means[channel] = status.isFatal() ? 0.0 : acquired.getMean(channel);
}

void tAIRuntimeManager::sendADCControl(tStatus2& status) {
    constexpr u32 request = 4102;
    // Unlike configure, this does not build a missing runtime.
    if (!runtime) return raise(status, kUndefined);
    runtime->send(idOf(adc), request, status);
}

}
