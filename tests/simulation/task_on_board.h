#pragma once
// A task on a simulated board, whose control operations run where a framework would run them.

#include "framework/runtime/task.h"
#include "framework/tasks/control_sequence.h"
#include "simulation/computer.h"

using tOperations = nZVMEL200::tControlOperations;

struct tTaskOnBoard {
    explicit tTaskOnBoard(u32 productID) : board(computer.plug({.productID = productID})) {}

    void run(const tOperations& operations, tStatus2& status) {
        if (!runtime) runtime = tRuntime::create("", status);
        task.apply(*runtime, status);
        for (const auto& operation : operations.list) task.control(operation, nullptr, nullptr, status);
    }

    // What the terminal of the board gets, as "TXF0" or "!TXF0"; a dash when it gets nothing.
    std::u16string signalAt(const std::u16string& terminal) const {
        const auto* connection = board.router.find(terminal);
        if (!connection) return u"-";
        return (connection->signalModifiers == tSignalModifiers::kInverted ? u"!" : u"") + connection->source.name;
    }

    nSimulation::tComputer computer;
    nSimulation::tBoard& board;
    std::unique_ptr<tRuntime> runtime;
    tTask task;
};
