#pragma once
// Writes values in the units of the user as the samples of a task, to one stream or to several.

#include "framework/expressions/output_expression.h"
#include "framework/streaming/scan_buffer.h"
#include "framework/streaming/stream.h"
#include "framework/streaming/terminal.h"
#include "framework/tasks/sample_form.h"

#include <vector>

namespace nZVLMSRL100 {
class tBufferOutputStreamUserModeSupervisor;
}

namespace nZVMEL200 {

class tOutputWriter {
  public:
    explicit tOutputWriter(bool hasSampleClock) : hasClock(hasSampleClock) {}

    // The stream lives longer than the writer.
    void addTerminal(const nZVMSEL200::tTerminal& terminal, nZVMSRL100::iOutputStream& stream);
    // The next one of a scan, after all terminals. Raises kOutOfRange when none of them takes its samples.
    void addChannel(nZVMSEL200::iOutputProviderExpert& channel, tSampleForm form, tStatus2& status);

    // Whole scans, each with one value for each channel; gives how many were written. Nothing is sent when a value is
    // refused.
    u32 write(std::span<const double> values, u32 timeout, tStatus2& status);
    void waitUntilDone(u32 timeout, tStatus2& status);

    bool isClocked() const { return hasClock; }
    bool isBuffered() const { return buffered != nullptr; }

    // These take a waveform from the writer of one commit to that of the next, which refuses it unless it has the same
    // kind of buffer.
    tWrittenBuffer shareBuffer() const;
    bool adoptBuffer(tWrittenBuffer earlier);

  private:
    struct tTarget {
        nZVMSEL200::tRecordLayout layout;
        nZVMSRL100::iOutputStream* stream;
        std::vector<u8> records;
    };
    struct tChannel {
        std::unique_ptr<const nZVMSEL200::tOutputScaler> scaler;
        std::size_t target;
    };

    const bool hasClock;
    nZVLMSRL100::tBufferOutputStreamUserModeSupervisor* buffered = nullptr; // the only target, if it has a buffer
    std::vector<tTarget> targets;
    std::vector<tChannel> channels;
};

}
