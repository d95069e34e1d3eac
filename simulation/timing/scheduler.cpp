#include "simulation/timing/scheduler.h"

#include "framework/status/always.h"
#include "simulation/timing/pace.h"

#include <algorithm>
#include <utility>

namespace nSimulation {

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
        totalCost.reset();
        running.clear();
    });
    isCatchingUp = true;
    target = clock.getNow();
    for (const tEntry& entry : entries)
        if (entry.subsystem->isRunning()) running.push_back(entry);

    tPace pace;
    while (takeTurns()) {
        advance(reached);
        if (pace.losesGround(reached)) endCostliest();
        if (pace.isLate()) endThoseWithLosses();
    }
    advance(reached = target);
}

// The cost of what a subsystem lets others do is theirs.
template <class Work> void tScheduler::run(tEntry& entry, Work work) try {
    if (!totalCost) return work(*entry.subsystem);
    const u64 begin = getClock().getCounter(), totalBefore = *totalCost;
    work(*entry.subsystem);
    const u64 cost = getClock().getCounter() - begin - (*totalCost - totalBefore);
    entry.cost += cost;
    *totalCost += cost;
} catch (...) {
    entry.subsystem->breakOff();
    throw;
}

// Gives false when no event is left. One at the target itself waits, since signals may still change at that moment.
bool tScheduler::takeTurns() {
    for (int turn = 0; turn < kEventsBetweenAdvances; ++turn) {
        tEntry* first = nullptr;
        tBoardTime when = target, until = target;
        const auto stopFor = [&](const tEntry* other, tBoardTime time) {
            if (other && time < until && other->subsystem->stopsOthers()) until = time;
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
        const tBoardClock& board = *first->board;
        run(*first, [&](iSubsystem& subsystem) { subsystem.act(board.fromComputer(when), board.fromComputer(until)); });
    }
    return true;
}

void tScheduler::advance(tBoardTime until) {
    for (tEntry& entry : running)
        if (entry.subsystem->isRunning())
            run(entry, [&](iSubsystem& subsystem) { subsystem.advance(entry.board->fromComputer(until)); });
    horizon = until;
}

// It measures the next turns. They may show that the work which has held up the catch-up is over.
void tScheduler::endCostliest() {
    for (tEntry& entry : running) entry.cost = 0;
    totalCost = 0;
    const tBoardTime begin = reached;
    const bool goesOn = takeTurns();
    advance(reached);
    const bool isStillCostly = *std::exchange(totalCost, {}) * kNanosecond * kModestShare > reached - begin;
    if (goesOn && isStillCostly) std::ranges::max_element(running, {}, &tEntry::cost)->subsystem->giveUp();
}

void tScheduler::endThoseWithLosses() {
    for (const tEntry& entry : running)
        if (entry.subsystem->isRunning() && entry.subsystem->hasLostSamples()) entry.subsystem->giveUp();
}

iSubsystem* tScheduler::findRunning(iSubsystem::tKind kind, const tBoardClock& board) const {
    for (const tEntry& entry : running)
        if (entry.kind == kind && entry.board == &board && entry.subsystem->isRunning()) return entry.subsystem;
    return nullptr;
}

}
