#include "plugin/hardware/analog_input/immediate_supervisor.h"

#include "framework/broker/instance.h"
#include "framework/platform/clock.h"
#include "framework/runtime/control_operation.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/transfer.h"
#include "plugin/hardware/device/device_id.h"

namespace nZVQLR100 {

using namespace nZVQLP100;
using nZVMRL100::tPhase;

template <class Primitive> tBaseAIImmediateTransferSupervisor<Primitive>::tBaseAIImmediateTransferSupervisor() {
    tracker.handle(tControlOperation::kCommit);
    tracker.handle(tControlOperation::kUncommit);
}

template <class Primitive>
void tBaseAIImmediateTransferSupervisor<Primitive>::initialize(const iPrimitiveSettings& wanted, nZVORB100::tObject&,
                                                               tStatus2& status) {
    setSettings(wanted, status);
    tracker.onRequest(tPhase::kInitialize, status);
}

template <class Primitive>
void tBaseAIImmediateTransferSupervisor<Primitive>::setSettings(const iPrimitiveSettings& wanted, tStatus2& status) {
    const auto* own = castTo<tAIImmediateTransferSettings>(&wanted, status);
    guarded(status, [&] { settings = *own; });
}

template <class Primitive> void tBaseAIImmediateTransferSupervisor<Primitive>::reserve(tStatus2& status) {
    if (status.isFatal()) return;
    const std::lock_guard guard(changing);
    primitive = guarded(status, [&] { return _reservePrimitive(status); });
    tracker.onRequest(tPhase::kReserve, status);
}

template <class Primitive> void tBaseAIImmediateTransferSupervisor<Primitive>::unreserve(tStatus2& status) {
    const std::lock_guard guard(changing);
    primitive = nullptr;
    _unreservePrimitive(status);
    tracker.onRequest(tPhase::kUnreserve, status);
}

template <class Primitive>
void tBaseAIImmediateTransferSupervisor<Primitive>::control(u32 request, tFixedSizeControlParameterBlock*,
                                                            tFixedSizeControlParameterBlock*, tStatus2& status) {
    const std::lock_guard guard(changing);
    if (status.isNotFatal() && !primitive) raise(status, kNullPointer);
    if (status.isNotFatal() && !tracker.handlesRequest(request)) raise(status, kInternal);
    const bool isStart = request == tControlOperation::kCommit;
    if (status.isNotFatal() && isStart && _isStarted()) raise(status, kWrongState);
    if (status.isFatal()) return;
    timed.reset();
    guarded(status, [&] { isStart ? _start(status) : _stop(status); });
    tracker.onRequest(request, status);
}

template <class Primitive> void tBaseAIImmediateTransferSupervisor<Primitive>::abort(tStatus2&) {
    const std::lock_guard guard(changing);
    if (_isStarted()) primitive->abort(); // others may work with the same primitive
}

template <class Primitive> void tBaseAIImmediateTransferSupervisor<Primitive>::unwind(tStatus2& status) {
    unwindSupervisorState(tracker, *this, status);
    tracker.onRequest(tPhase::kUnwind, status);
}

template <class Primitive>
u32 tBaseAIImmediateTransferSupervisor<Primitive>::read(u32 reads, u32 timeout, std::span<u8> buffer,
                                                        nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status) {
    if (status.isNotFatal() && !_isStarted()) raise(status, primitive ? kInternal : kNullPointer);
    if (status.isFatal()) return 0;

    // Scans on demand, or on a clock whose rate is not known, have no interval: each read then takes the time anew.
    const tFixedTime interval = settings.softwareTimed ? tFixedTime() : settings.sampleInterval;
    const bool setsTime = !timed || (callbacks && interval == tFixedTime());
    const tFixedTime now = setsTime ? getClock().getTime() : tFixedTime();
    u32 bytes = 0;
    const u32 count = guarded(
        status, [&] { return primitive->read(buffer, reads, bytes, timeout, tTimerTimeUnit::milliseconds, status); });
    if (count == 0) return 0;

    const u64 scan = primitive->getPosition() - count; // the first of this read; others may have been passed over
    // A read on a clock may have waited for its scans, and for more. The first is counted back from the last one.
    const bool endTells = !settings.softwareTimed && (count == 1 || interval != tFixedTime());
    if (setsTime)
        timed = {.number = scan, .time = endTells ? primitive->getLastTime() - interval * (u64(count) - 1) : now};
    if (!callbacks) return count;
    always(status,
           [&](tStatus2& own) { callbacks->setTimestamp(timed->time + interval * (scan - timed->number), own); });
    always(status, [&](tStatus2& own) { callbacks->setSampleInterval(interval, own); });
    return count;
}

template <class Primitive> void tBaseAIImmediateTransferSupervisor<Primitive>::restart() {
    const std::lock_guard guard(changing);
    if (_isStarted()) primitive->commit();
    timed.reset();
}

template <class Primitive> u32 tBaseAIImmediateTransferSupervisor<Primitive>::getBufferedCount(tStatus2& status) {
    raise(status, kNeedsBuffer);
    return 0;
}

template <class Primitive>
Primitive* tBaseAIImmediateTransferSupervisor<Primitive>::_reservePrimitive(tStatus2& status) {
    raise(status, kInternal);
    return nullptr;
}
template <class Primitive> void tBaseAIImmediateTransferSupervisor<Primitive>::_unreservePrimitive(tStatus2& status) {
    raise(status, kInternal);
}
template <class Primitive> void tBaseAIImmediateTransferSupervisor<Primitive>::_start(tStatus2& status) {
    raise(status, kInternal);
}
template <class Primitive> void tBaseAIImmediateTransferSupervisor<Primitive>::_stop(tStatus2& status) {
    raise(status, kInternal);
}

template class tBaseAIImmediateTransferSupervisor<tAIImmediateTransferPrimitive>;
template class tBaseAIImmediateTransferSupervisor<tAIImmediateDMATransferPrimitive>;

tAIImmediateTransferPrimitive* tAIImmediateTransferSupervisor::_reservePrimitive(tStatus2& status) {
    const auto& guid = settings.identifier.device;
    device = acquireDevice(getDeviceID(guid, status), guid, status);
    if (device && device->getAnalogInput()) return &device->getAnalogInput()->getTransfer();
    device.reset();
    raise(status, kNullPointer);
    return nullptr;
}

void tAIImmediateTransferSupervisor::_unreservePrimitive(tStatus2&) {
    run.reset();
    device.reset();
}

void tAIImmediateTransferSupervisor::_start(tStatus2& status) { run = device->getAnalogInput()->start(status); }
void tAIImmediateTransferSupervisor::_stop(tStatus2&) { run.reset(); }

tAIImmediateDMATransferPrimitive* tAIImmediateDMATransferSupervisor::_reservePrimitive(tStatus2&) {
    ring = std::make_unique<tAIImmediateDMATransferPrimitive>(settings.identifier.device, settings.bytesPerScan);
    return ring.get();
}

void tAIImmediateDMATransferSupervisor::_unreservePrimitive(tStatus2&) { ring.reset(); }
void tAIImmediateDMATransferSupervisor::_start(tStatus2& status) { ring->start(status); }
void tAIImmediateDMATransferSupervisor::_stop(tStatus2& status) { ring->stop(status); }

REGISTER_CLASS(nZVQLR100, tAIImmediateTransferSupervisor);
REGISTER_CLASS(nZVQLR100, tAIImmediateDMATransferSupervisor);
REGISTER_CLASS_AS("nZVQLR100::tBaseAIImmediateTransferSupervisor<nZVQIOP::tBaseAIImmediateTransferPrimitive>",
                  tBaseAIImmediateTransferSupervisor<tAIImmediateTransferPrimitive>);
REGISTER_CLASS_AS("nZVQLR100::tBaseAIImmediateTransferSupervisor<nZVQIOP::tBaseAIImmediateDMATransferPrimitive>",
                  tBaseAIImmediateTransferSupervisor<tAIImmediateDMATransferPrimitive>);

}
