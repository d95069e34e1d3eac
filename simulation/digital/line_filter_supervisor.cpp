#include "simulation/digital/line_filter_supervisor.h"

#include "framework/runtime/control_operation.h"
#include "plugin/boards/name.h"
#include "simulation/supervisors/holds.h"
#include "simulation/supervisors/sent_settings.h"

#include <utility>

namespace nSimulation {
namespace {

using tEntry = nZVQLR100::tTarskLineFilterEntry;
using nZVQLR100::tLineFilterCode;

constexpr u32 kLineCounts[]{16, 8}; // by line kind

tBoardTime getWidth(u32 filterCode) {
    switch (filterCode) {
    case tLineFilterCode::k125Nanoseconds: return 125'000;
    case tLineFilterCode::k6425Nanoseconds: return 6'425'000;
    case tLineFilterCode::k2560Microseconds: return 2'560'000'000;
    default: return 0;
    }
}

bool isLegal(const tEntry& entry) {
    return entry.filterCode < tLineFilterCode::kCount && entry.lineKind < std::size(kLineCounts) &&
           entry.lineNumber < kLineCounts[entry.lineKind];
}

// A line with one of its settings, among the holds of the board.
u32 holdOf(const tEntry& line, u32 filterCode) {
    return tFirstHold::lineFilter | line.lineKind << 12 | line.lineNumber << 4 | filterCode;
}

void setFilter(tBoard& board, const tEntry& line, tBoardTime width) {
    using nBoards::tName;
    if (line.lineKind == tEntry::kTXF) return board.terminals.setFilter(tName(u"TXF", line.lineNumber), width);
    for (const char16_t* bus : {u"VRSB", u"PXI_Trig"}) board.terminals.setFilter(tName(bus, line.lineNumber), width);
}

}

tLineFilterSupervisor::~tLineFilterSupervisor() {
    tStatus2 dropped;
    if (!held.empty()) control(tControlOperation::kUncommit, nullptr, nullptr, dropped);
}

void tLineFilterSupervisor::setSettings(std::span<const u8> externalForm, tStatus2& status) {
    auto sent = readSettings<nZVQLR100::tTarskLineFilterFields>(externalForm, status);
    if (!std::ranges::all_of(sent.filterEntries, isLegal)) raise(status, kOutOfRange);
    if (status.isNotFatal()) settings = std::move(sent);
}

void tLineFilterSupervisor::control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                                    tStatus2& status) {
    const bool isCommit = request == tControlOperation::kCommit;
    if (!isCommit && request != tControlOperation::kUncommit) return;
    tBoard* const board = computer.findBoard(settings.identifier.device, status);
    if (!board) return;
    const std::lock_guard guard(board->lock);
    board->log.run({tRequest::tReceiver::lineFilter, request}, status, [&](tStatus2& own) {
        uncommit(*board);
        if (isCommit) commit(*board, own);
    });
}

void tLineFilterSupervisor::commit(tBoard& board, tStatus2& status) {
    for (const tEntry& entry : settings.filterEntries)
        for (u32 code = 0; code < tLineFilterCode::kCount; ++code)
            if (code != entry.filterCode && board.isTaken(holdOf(entry, code))) return raise(status, kWrongState);
    held = settings.filterEntries;
    for (const tEntry& entry : held) {
        const u32 hold = holdOf(entry, entry.filterCode);
        if (!board.isTaken(hold)) setFilter(board, entry, getWidth(entry.filterCode));
        board.take(this, hold);
    }
}

void tLineFilterSupervisor::uncommit(tBoard& board) {
    for (const tEntry& entry : held) board.giveBack(this, holdOf(entry, entry.filterCode));
    for (const tEntry& entry : std::exchange(held, {}))
        if (!board.isTaken(holdOf(entry, entry.filterCode))) setFilter(board, entry, 0);
}

}
