#include "simulation/timing/scheduler.h"

#include "framework/status/always.h"
#include "simulation/timing/pace.h"

#include <algorithm>
#include <utility>

namespace nSimulation {
namespace {

// The horizon moves after so many events, which bounds what signals have to keep.
constexpr int kTurns = 256;

// After half an event a run would go on with its samples out of place.
void act(iSubsystem& subsystem, tBoardTime when, tBoardTime until) try { subsystem.act(when, until); } catch (...) {
    subsystem.giveUp();
    throw;
}

}

void tScheduler::add(iSubsystem& subsystem, iSubsystem::tKind kind, const tBoardClock& board) {
    running.reserve(entries.size() + 1); // a catch-up needs no memory of its own
    entries.insert(std::ranges::upper_bound(entries, kind, {}, &tEntry::kind), {&subsystem, kind, &board});
}

void tScheduler::remove(const iSubsystem& subsystem) {
    std::erase_if(entries, [&](const tEntry& entry) { return entry.subsystem == &subsystem; });
}

void tScheduler::catchUp() {
    if (isCatchingUp) return;
    tStatus2 dropped;
    const tFinally done(dropped, [&](tStatus2&) {
        isCatchingUp = false;
        running.clear();
    });
    isCatchingUp = true;
    target = clock.getNow();
    for (const tEntry& entry : entries)
        if (entry.subsystem->isRunning()) running.push_back(entry);

    tPace pace;
    for (bool isTooSlow = false; takeTurns(isTooSlow); isTooSlow = pace.isTooSlow(reached)) {
        advance(reached);
        if (isTooSlow) endCostliest();
    }
    advance(reached = target);
}

// Gives false when no event is left. One at the target itself waits, since signals may still change at that moment.
bool tScheduler::takeTurns(bool measuresCost) {
    for (int turn = 0; turn < kTurns; ++turn) {
        tEntry* first = nullptr;
        tBoardTime when = target, until = target;
        // A digital input changes nothing and can look back, so nobody has to stop for its event.
        const auto stopFor = [&](const tEntry* other, tBoardTime time) {
            if (other && other->kind != iSubsystem::tKind::digitalInput) until = std::min(until, time);
        };
        for (tEntry& entry : running) {
            const tBoardTime next = entry.board->toComputer(entry.subsystem->getNextTime());
            if (next < when)
                stopFor(std::exchange(first, &entry), std::exchange(when, next));
            else
                stopFor(&entry, next);
        }
        if (!first) return false;
        reached = when;
        const u64 begin = measuresCost ? getClock().getCounter() : 0;
        act(*first->subsystem, first->board->fromComputer(when), first->board->fromComputer(until));
        if (measuresCost) first->cost += getClock().getCounter() - begin;
    }
    return true;
}

void tScheduler::advance(tBoardTime until) {
    for (const tEntry& entry : running)
        if (entry.subsystem->isRunning()) entry.subsystem->advance(entry.board->fromComputer(until));
    horizon = until;
}

void tScheduler::endCostliest() {
    std::ranges::max_element(running, {}, &tEntry::cost)->subsystem->giveUp();
    for (tEntry& entry : running) entry.cost = 0;
}

iSubsystem* tScheduler::findRunning(iSubsystem::tKind kind, const tBoardClock& board) const {
    for (const tEntry& entry : running)
        if (entry.kind == kind && entry.board == &board && entry.subsystem->isRunning()) return entry.subsystem;
    return nullptr;
}

}
