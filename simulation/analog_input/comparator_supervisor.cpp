#include "simulation/analog_input/comparator_supervisor.h"

#include "framework/runtime/control_operation.h"
#include "simulation/supervisors/sent_settings.h"

namespace nSimulation {

tComparatorSupervisor::~tComparatorSupervisor() {
    tStatus2 dropped;
    if (isCommitted) control(tControlOperation::kUncommit, nullptr, nullptr, dropped);
}

void tComparatorSupervisor::setSettings(std::span<const u8> externalForm, tStatus2& status) {
    const auto sent = readSettings<nZVQLR100::tAnalogTriggerFields>(externalForm, status);
    if (status.isNotFatal()) settings = sent;
}

void tComparatorSupervisor::control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                                    tStatus2& status) {
    const bool isCommit = request == tControlOperation::kCommit;
    if (!isCommit && request != tControlOperation::kUncommit) return;
    tBoard* board = computer.findBoard(settings.identifier.device, status);
    if (!board) return;
    const std::lock_guard guard(board->lock);
    board->log.run({tRequest::tReceiver::comparator, request}, status, [&](tStatus2& own) {
        if (board->comparator && !isCommitted) { // another task has it
            if (isCommit) raise(own, kWrongState);
            return;
        }
        board->comparator = isCommit ? std::optional(settings) : std::nullopt;
        isCommitted = isCommit;
        if (board->analogInput) board->analogInput->setComparator(board->comparator);
    });
}

}
