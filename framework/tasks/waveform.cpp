#include "framework/tasks/waveform.h"

#include "framework/status/guard.h"
#include "framework/status/report.h"

#include <utility>

namespace nZVMEL200 {
namespace {

std::u16string describe(tWaveform::tLoss loss) {
    using enum tWaveform::tLoss;
    switch (loss) {
    case change: return u"a channel, or a setting other than timing and triggers, was changed";
    case uncommit: return u"the task was uncommitted";
    case reset: return u"the device was reset";
    case failure: return u"a commit or a start failed";
    case otherBuffer: return u"the size or the use of the buffer changed";
    case noBuffer: return u"the timing of a task without a buffer was changed";
    }
    return {};
}

}

// Without a buffer, scans wait on the board until the start, and the run uses them up.
void tWaveform::afterWrite(const tOutputWriter& writer, bool isRunning) {
    const bool waits = writer.isBuffered() || (writer.isClocked() && !isRunning);
    state.store(waits ? tState::written : tState::none, std::memory_order_relaxed);
}

void tWaveform::afterStart(const tOutputWriter& writer) {
    if (isWritten() && !writer.isBuffered()) state = tState::none;
}

void tWaveform::checkStart(const tOutputWriter& writer, tStatus2& status) const {
    if (state != tState::dropped || !writer.isClocked()) return;
    guarded(status, [&] {
        raise(
            status, kWrongState,
            because(u"The written waveform was dropped when " + describe(loss) + u"; write it again before the start"));
    });
}

void tWaveform::setAside(const tOutputWriter& writer) {
    if (state != tState::written) return;
    aside = writer.shareBuffer();
    if (!aside.scans) drop(tLoss::noBuffer);
}

void tWaveform::restore(tOutputWriter& writer) {
    if (aside.scans && !writer.adoptBuffer(std::exchange(aside, {}))) drop(tLoss::otherBuffer);
}

void tWaveform::drop(tLoss cause) {
    if (state != tState::written) return;
    state = tState::dropped;
    loss = cause;
    aside = {};
}

}
