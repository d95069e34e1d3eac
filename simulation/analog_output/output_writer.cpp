#include "simulation/analog_output/output_writer.h"

#include "framework/attributes/catalogue/transfer.h"
#include "framework/platform/timeout.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/status/report.h"

namespace nSimulation {
namespace {

// Gives false after the timeout, in milliseconds, and with kAborted after an abort.
template <class IsDone> bool poll(const tOutputTask& task, u32 timeout, IsDone isDone, tStatus2& status) {
    if (isDone()) return true;
    constexpr u64 pollInterval = 10'000; // nanoseconds
    const tTimeout limit(timeout, tTimerTimeUnit::milliseconds, status);
    while (!limit.isExpired(status)) {
        if (task.isAborted) {
            raise(status, kAborted);
            break;
        }
        getClock().sleep(pollInterval);
        if (isDone()) return true;
    }
    return false;
}

}

tOutputEngine* tAOWriter::getEngine(tStatus2& status) const {
    if (!task.board) raise(status, kUndefined);
    return status.isFatal() ? nullptr : task.board->analogOutput.get();
}

u32 tAOWriter::write(u32 writes, u32 timeout, std::span<const u8> values, tStatus2& status) {
    channels.clear();
    for (const u32 primitive : dacPrimitives) {
        const auto found = task.dacs.find(primitive);
        if (found == task.dacs.end())
            raise(status, kUndefined);
        else
            channels.insert(channels.end(), found->second.begin(), found->second.end());
    }
    const std::size_t bytes = channels.size() * sizeof(u16);
    if (writes * bytes > values.size()) raise(status, kOutOfRange);
    tOutputEngine* const engine = getEngine(status);
    if (!engine) return 0;

    u32 done = 0;
    const auto isDone = [&] {
        while (done < writes && engine->write(&task, channels, &values[done * bytes], isSimultaneous, status))
            if (++done < writes && !engine->hasStarted(&task) && engine->holdsScan(&task))
                raise(status, kNeedsBuffer, about(kOutputBufferSize));
        return done == writes || status.isFatal();
    };
    if (!poll(task, timeout, isDone, status)) raise(status, kReadTimedOut);
    return done;
}

u32 tAOWriter::getBufferedCount(tStatus2& status) {
    tOutputEngine* const engine = getEngine(status);
    return engine && engine->holdsScan(&task);
}

void tAOWriter::waitUntilDone(u32 timeout, tStatus2& status) {
    if (!poll(
            task, timeout, [&] { return getBufferedCount(status) == 0; }, status))
        raise(status, kTimedOut);
}

}
