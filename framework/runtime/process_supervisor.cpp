#include "framework/runtime/process_supervisor.h"

#include "framework/broker/byte_stream.h"
#include "framework/streaming/stream.h"

namespace nZVMRL110 {

using nZVMRL100::tPhase;

tProcessSupervisor::tProcessSupervisor(nZVORB100::tObject& runtime, std::string_view supervisorClass,
                                       std::string_view settingsClass, tStatus2& status)
    : owner(runtime), supervisor(createInstanceOf<iPrimitiveSupervisor>(supervisorClass, status)),
      settings(createInstanceOf<iPrimitiveSettings>(settingsClass, status)) {}

void tProcessSupervisor::setSettings(std::span<const u8> externalForm, tStatus2& status) {
    if (status.isFatal()) return;
    nZVORB100::tByteReader reader(externalForm);
    settings->readExternal(reader, status.plain());
    if (initialised) return supervisor->setSettings(*settings, status);
    supervisor->initialize(*settings, owner, status);
    initialised = status.isNotFatal();
}

nZVORB100::tObject* tProcessSupervisor::getStream() {
    if (auto* input = castTo<nZVMSRL100::iInputStreamPrimitiveSupervisor>(supervisor.get()))
        return &input->getInputStream();
    if (auto* output = castTo<nZVMSRL100::iOutputStreamPrimitiveSupervisor>(supervisor.get()))
        return &output->getOutputStream();
    return nullptr;
}

void tProcessSupervisor::enter(u32 phase, tStatus2& status) {
    switch (phase) {
    case tPhase::kAttach: return supervisor->attach(status);
    case tPhase::kReserve: return supervisor->reserve(status);
    case tPhase::kCommit: return supervisor->commit(status);
    case tPhase::kUncommit: return supervisor->uncommit(status);
    case tPhase::kUnreserve: return supervisor->unreserve(status);
    case tPhase::kDetach: return supervisor->detach(status);
    case tPhase::kUnwind: return supervisor->unwind(status);
    default: return raise(status, kOutOfRange);
    }
}

}
