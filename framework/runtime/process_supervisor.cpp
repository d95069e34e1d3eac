#include "framework/runtime/process_supervisor.h"

#include "framework/broker/byte_stream.h"

namespace nZVMRL110 {

using nZVMRL100::tPhase;

tProcessSupervisor::tProcessSupervisor(nZVORB100::tObject& runtime, std::string_view supervisorClass,
                                       std::string_view settingsClass, tStatus2& status)
    : owner(runtime), supervisor(createInstanceOf<iPrimitiveSupervisor>(supervisorClass, status)),
      settingsType(nZVORB100::findClass(settingsClass, status)) {}

void tProcessSupervisor::setSettings(std::span<const u8> externalForm, tStatus2& status) {
    // a new object each time, since some lists add what they read to what they hold
    const auto settings = createInstanceOf<iPrimitiveSettings>(settingsType, status);
    if (status.isFatal()) return;
    nZVORB100::tByteReader reader(externalForm);
    settings->readExternal(reader, status.plain());
    if (status.isFatal()) return;
    if (initialised) return supervisor->setSettings(*settings, status);
    supervisor->initialize(*settings, owner, status);
    initialised = status.isNotFatal();
}

void tProcessSupervisor::enter(u32 phase, tStatus2& status) {
    switch (phase) {
    case tPhase::kAttach: return supervisor->attach(status);
    case tPhase::kReserve: return supervisor->reserve(status);
    case tPhase::kCommit: return supervisor->commit(status);
    case tPhase::kUncommit: return supervisor->uncommit(status);
    case tPhase::kUnreserve: return supervisor->unreserve(status);
    case tPhase::kDetach: return supervisor->detach(status);
    default: return raise(status, kOutOfRange);
    }
}

}
