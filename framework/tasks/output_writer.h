#pragma once
// Writes values in the units of the user as the samples of a task, to one stream or to several.

#include "framework/expressions/output_expression.h"
#include "framework/streaming/stream.h"
#include "framework/streaming/terminal.h"
#include "framework/tasks/sample_form.h"

#include <vector>

namespace nZVLMSL100 {
class tScanBuffer;
}

namespace nZVMEL200 {

class tOutputWriter {
  public:
    // The stream lives longer than the writer.
    void addTerminal(const nZVMSEL200::tTerminal& terminal, nZVMSRL100::iOutputStream& stream);
    // The next one of a scan, after all terminals. -50003 when none of them takes its samples.
    void addChannel(nZVMSEL200::iOutputProviderExpert& channel, tSampleForm form, tStatus2& status);

    // Whole scans, each with one value for each channel; gives how many were written. Nothing is sent when a value is
    // refused.
    u32 write(std::span<const double> values, u32 timeout, tStatus2& status);
    void waitUntilDone(u32 timeout, tStatus2& status);

    // Takes a waveform from the writer of one commit to that of the next. Null when the task has no buffer.
    using tBuffer = std::shared_ptr<nZVLMSL100::tScanBuffer>;
    tBuffer shareBuffer() const;
    void adoptBuffer(tBuffer earlier);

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

    std::vector<tTarget> targets;
    std::vector<tChannel> channels;
};

}
