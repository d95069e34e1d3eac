#pragma once
// The reader gives the samples of a task as values in the units of its user, each channel from the stream that its data
// specification names. What samples mean can change while the task runs: each scan is scaled the way that was right
// when it was taken.

#include "framework/expressions/input_expression.h"
#include "framework/streaming/stream.h"
#include "framework/streaming/terminal.h"
#include "framework/tasks/sample_form.h"

#include <optional>

namespace nZVMEL200 {

class tInputReader {
  public:
    struct tInput {
        nZVMSRL100::iInputStream* stream;
        nZVMSEL200::tTerminal terminal;
    };

    // There is at least one input. The streams and the channels live longer than the reader.
    tInputReader(std::vector<tInput> offered, std::vector<nZVMSEL200::iInputProviderExpert*> providers,
                 tSampleForm wanted)
        : form(wanted), inputs(std::move(offered)), channels(std::move(providers)), sourceIndexes(channels.size()),
          scalers(channels.size()) {}

    // The task calls this before the first read, and after each change of a channel, which holds from that scan on.
    void update(u64 firstScan, tStatus2& status);
    // Several streams go together only when each is that of one channel. If they do not, this gives the first channel
    // whose stream is not that of channel 0.
    std::optional<std::size_t> findConflictingChannel() const;
    // The task calls this before each start.
    void restart();

    // The result is the number of complete scans, each with one value for each channel. A channel without samples has
    // values that are not numbers. What one stream has delivered beyond the others is kept for the next read.
    u32 read(u32 scans, u32 timeout, std::span<double> values, nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status);

  private:
    // A source is a stream that channels are read from.
    struct tSource {
        nZVMSRL100::iInputStream* stream;
        nZVMSEL200::tRecordLayout layout;
        bool isBuffered, isOfOneChannel;
        std::vector<u8> raw = {};
        u32 taken = 0; // records in `raw` that the caller has not got yet
    };
    using tScalers = std::vector<std::shared_ptr<const nZVMSEL200::tInputScaler>>;
    struct tPast {
        u64 end; // the first scan that is no longer concerned
        tScalers scalers;
    };

    std::size_t useSource(const nZVMSEL200::tInputDataSpecification* samples);
    u32 readBlock(u32 scans, u32 timeout, double* values, nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status);
    u32 takeFromAll(u32 scans, u32 timeout, nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status);
    static void take(tSource& source, u32 scans, u32 timeout, nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status);
    void scale(const tScalers& used, u32 first, u32 end, double* values) const;

    const tSampleForm form;
    const std::vector<tInput> inputs;
    const std::vector<nZVMSEL200::iInputProviderExpert*> channels;
    std::vector<tSource> sources;
    std::vector<std::size_t> sourceIndexes; // for each channel
    tScalers scalers;                       // null for a channel without samples
    std::vector<tPast> past; // for scans that were taken before a change and are not read yet, the oldest first
    bool hasOtherFormat = false;
};

}
