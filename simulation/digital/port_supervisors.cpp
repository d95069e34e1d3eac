#include "simulation/digital/port_supervisors.h"

#include "framework/runtime/control_operation.h"
#include "framework/status/catalogue/transfer.h"

#include <cstring>

namespace nSimulation {

void tPortSupervisor::_reserve(tStatus2& status) {
    _getEngine().lines.claim(
        {this, getPort(), settings.lineMask, settings.isOutput ? settings.lineMask : 0, settings.tristateMask}, status);
}

void tPortSupervisor::_serve(u32 request, tFixedSizeControlParameterBlock*, tStatus2&) {
    if (request == tControlOperation::kCommit) _getEngine().lines.release(getPort(), settings.tristateMask);
}

template <bool isOutput> void tPortAccessSupervisor<isOutput>::_reserve(tStatus2& status) {
    const auto* const holder = this->template _find<tPortSupervisor>(settings.portPrimitiveID, status);
    if (!holder) return;
    const nZVCDR110::tImmedDigFields& held = holder->settings;
    const bool mayWrite = held.isOutput && held.mode == held.kOnDemand;
    if ((settings.lineMask & ~held.lineMask) != 0 || settings.bytes > sizeof(u32) || (isOutput && !mayWrite))
        raise(status, kOutOfRange);
    port = holder->getPort();
}

template <bool isOutput> void
tPortAccessSupervisor<isOutput>::access(typename tRecordSupervisor<isOutput>::tRecord record, tBoardTime time) const {
    tPortLines& lines = this->_getEngine().lines;
    u32 levels = 0;
    if constexpr (isOutput) {
        std::memcpy(&levels, record, settings.bytes);
        lines.write(port, settings.lineMask, levels, time);
    } else {
        levels = lines.look(port, settings.lineMask, time).levels;
        std::memcpy(record, &levels, settings.bytes);
    }
}

template <bool isOutput> void tSplittingCombiningSupervisor<isOutput>::_reserve(tStatus2& status) {
    parts.clear();
    for (const auto& part : settings.parts) parts.push_back(this->_findSource(part.primitiveID, part.bytes, status));
}

template <bool isOutput> u32 tSplittingCombiningSupervisor<isOutput>::getBytes() const {
    u32 bytes = 0;
    for (const auto& part : settings.parts) bytes += part.bytes;
    return bytes;
}

template <bool isOutput>
void tSplittingCombiningSupervisor<isOutput>::access(typename tRecordSupervisor<isOutput>::tRecord record,
                                                     tBoardTime time) const {
    for (const auto* part : parts) {
        part->access(record, time);
        record += part->getBytes();
    }
}

template <bool isOutput> u32 tPortStreamSupervisor<isOutput>::_accessNow(
    u32 count, std::span<std::remove_pointer_t<typename tRecordSupervisor<isOutput>::tRecord>> records,
    tStatus2& status) const {
    if (!source) raise(status, kWrongState);
    if (u64(count) * settings.bytes > records.size()) raise(status, kOutOfRange);
    if (status.isFatal()) return 0;
    tTerminals& terminals = this->_getEngine().terminals;
    const std::lock_guard guard(terminals.subsystems.lock);
    for (std::size_t i = 0; i < count; ++i) access(&records[i * settings.bytes], terminals.subsystems.catchUp());
    return count;
}

u32 tPortInputStreamSupervisor::read(u32 reads, u32, std::span<u8> buffer, nZVMSRL100::iReadCallbacks* callbacks,
                                     tStatus2& status) {
    const tFixedTime now = callbacks ? getClock().getTime() : tFixedTime();
    const u32 done = _accessNow(reads, buffer, status);
    position += done;
    if (!callbacks || done == 0) return done;
    callbacks->setTimestamp(now, status);
    callbacks->setSampleInterval({}, status);
    return done;
}

u32 tPortInputStreamSupervisor::getBufferedCount(tStatus2& status) {
    raise(status, kNeedsBuffer);
    return 0;
}

u32 tPortOutputStreamSupervisor::write(u32 writes, u32, std::span<const u8> values, tStatus2& status) {
    return _accessNow(writes, values, status);
}

template class tPortAccessSupervisor<false>;
template class tPortAccessSupervisor<true>;
template class tSplittingCombiningSupervisor<false>;
template class tSplittingCombiningSupervisor<true>;

}
