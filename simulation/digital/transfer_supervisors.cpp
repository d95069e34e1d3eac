#include "simulation/digital/transfer_supervisors.h"

#include "framework/runtime/control_operation.h"
#include "plugin/settings/fields/transfer_words.h"
#include "simulation/digital/port_supervisors.h"
#include "simulation/supervisors/stream_supervisor.h"

namespace nSimulation {

using namespace nZVQLR100;

template <class Fields, bool isOutput> void tTransferSupervisor<Fields, isOutput>::_reserve(tStatus2& status) {
    using nZVCDR110::tImmedDigFields;
    constexpr u32 mode = isOutput ? tImmedDigFields::kClockedOutput : tImmedDigFields::kClockedInput;
    _forEach<tPortSupervisor>([&](const tPortSupervisor& port) {
        if (port.getPort() == 0 && port.settings.mode == mode) lineMask = port.settings.lineMask;
    });
    bool hasFIFO = false;
    _forEach<tDigitalFIFOSupervisor<isOutput>>([&](const auto&) { hasFIFO = true; });
    if constexpr (requires { settings.fifoPrimitiveID; })
        _find<tDigitalFIFOSupervisor<isOutput>>(settings.fifoPrimitiveID, status);
    if (lineMask == 0 || !hasFIFO) return raise(status, kUndefined);

    if constexpr (isImmediate) {
        if (settings.fifoSize != nBoards::kClockedDigitalFIFO) return raise(status, kOutOfRange);
        fifo = std::make_shared<tScanBuffer>(settings.fifoSize, _getEngine().lines.getByteCount(0));
        const tFIFOWait wait{task->computer, isAborted};
        if constexpr (isOutput)
            stream.emplace(wait, fifo, settings.fifoSize);
        else
            stream.emplace(wait, fifo, settings.sampleInterval);
    }
}

template <class Fields, bool isOutput>
void tTransferSupervisor<Fields, isOutput>::_serve(u32 request, tFixedSizeControlParameterBlock*, tStatus2& status) {
    if (request == tControlOperation::kStart) start(status);
    if (request == tControlOperation::kStop) stop();
}

template <class Fields, bool isOutput> void tTransferSupervisor<Fields, isOutput>::start(tStatus2& status) {
    tClockedProgram program{isOutput, lineMask, fifo, getTotalSamples(status), isOutput && isImmediate};
    if constexpr (requires { settings.dmaValue1; }) program.buffer = tSharedScanBuffer::find(settings.dmaValue1);
    if constexpr (requires { settings.bufferPrimitiveID; })
        program.buffer = tSharedScanBuffer::find(settings.bufferPrimitiveID);
    tDigitalEngine& engine = _getEngine();
    const tNode& clock = engine.terminals.getDestination(isOutput ? u"do/SampleClock" : u"di/SampleClock");
    if (!clock.getSource() || !program.buffer || program.buffer->getBytesPerScan() != engine.lines.getByteCount(0))
        raise(status, kUndefined);
    if (status.isFatal()) return;
    transfer.emplace(engine, std::move(program), clock.getSignal());
    if constexpr (isOutput && isImmediate) stream->isRunning = true;
}

template <class Fields, bool isOutput> void tTransferSupervisor<Fields, isOutput>::stop() {
    transfer.reset();
    if constexpr (isOutput && isImmediate) {
        stream->isRunning = false;
        fifo->clear();
    }
}

template <class Fields, bool isOutput>
u64 tTransferSupervisor<Fields, isOutput>::getTotalSamples(tStatus2& status) const {
    if constexpr (isImmediate) {
        return settings.finiteAcquisition ? settings.sampleCount : 0;
    } else if (settings.transferMode != tCDIOTransferMode::kFinite) {
        return 0;
    } else if constexpr (requires { settings.sampleCount; }) {
        return settings.sampleCount;
    } else {
        const auto total = findTransferWord(settings.dmaValue1, tTransferWordID::kTotalScans);
        if (!total) raise(status, kUndefined);
        return total.value_or(0);
    }
}

template class tTransferSupervisor<tCDI_DMATransferFields, false>;
template class tTransferSupervisor<tCDIInterruptTransferFields, false>;
template class tTransferSupervisor<tCDIImmediateTransferFields, false>;
template class tTransferSupervisor<tCDO_DMATransferFields, true>;
template class tTransferSupervisor<tCDOInterruptTransferFields, true>;
template class tTransferSupervisor<tCDOImmediateTransferFields, true>;

}
