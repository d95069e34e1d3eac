#pragma once
// A task follows what its user has written to a clocked output from one commit to the next. A start either puts this
// waveform out, or fails and says why it is gone.

#include "framework/tasks/output_writer.h"

#include <atomic>

namespace nZVMEL200 {

class tWaveform {
  public:
    enum class tLoss { change, uncommit, reset, failure, otherBuffer, noBuffer };

    bool isWritten() const { return state == tState::written; }

    void afterWrite(const tOutputWriter& writer, bool isRunning);
    void afterStart(const tOutputWriter& writer);
    // This raises kWrongState when a clocked output has lost its waveform, and has not been written to since.
    void checkStart(const tOutputWriter& writer, tStatus2& status) const;

    // The first call comes before a writer goes, the second one when the next commit has made a new one.
    void setAside(const tOutputWriter& writer);
    void restore(tOutputWriter& writer);
    void drop(tLoss cause);

  private:
    enum class tState { none, written, dropped };

    std::atomic<tState> state = tState::none; // one thread may write while another one starts the task
    tLoss loss = tLoss::change;               // once it is dropped
    tWrittenBuffer aside;
};

}
