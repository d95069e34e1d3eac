#pragma once
// The writer turns values in the units of the user into the samples of a task, for one stream or for several.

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
    // Channels are added after all terminals, in the order of a scan. One that no terminal takes raises kOutOfRange.
    void addChannel(nZVMSEL200::iOutputProviderExpert& channel, tSampleForm form, tStatus2& status);

    // The values are whole scans, each with one value for each channel, and the result is how many were written.
    // Nothing is sent when a value is refused.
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
