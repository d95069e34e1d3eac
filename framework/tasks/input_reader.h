#pragma once
// Reads the samples of a task as values in the units of its user. What samples mean can change while the task runs:
// each scan is scaled the way that was right when it was taken.

#include "framework/expressions/input_expression.h"
#include "framework/streaming/stream.h"
#include "framework/streaming/terminal.h"

namespace nZVMEL200 {

class tInputReader {
  public:
    // The stream and the channels live longer than the reader.
    tInputReader(nZVMSRL100::iInputStream& scans, const nZVMSEL200::tTerminal& source,
                 std::vector<nZVMSEL200::iInputProviderExpert*> inputs)
        : stream(scans), terminal(source), channels(std::move(inputs)), scalers(channels.size()) {}

    // To be called before the first read, and after each change of a channel, which holds from that scan of the run on.
    void update(u64 firstScan, tStatus2& status);
    // Before each start.
    void restart();

    // Gives the number of complete scans, each with one value for each channel. One that takes no part in the scans has
    // values that are not numbers.
    u32 read(u32 scans, u32 timeout, std::span<double> values, nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status);

  private:
    using tScalers = std::vector<std::shared_ptr<const nZVMSEL200::tInputScaler>>;
    struct tPast {
        u64 end; // the first scan that is no longer concerned
        tScalers scalers;
    };

    u32 readBlock(u32 scans, u32 timeout, double* values, nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status);
    void scale(const tScalers& used, std::span<const u8> records, double* values);

    nZVMSRL100::iInputStream& stream;
    const nZVMSEL200::tTerminal terminal;
    const std::vector<nZVMSEL200::iInputProviderExpert*> channels;
    tScalers scalers;        // null for a channel without samples
    std::vector<tPast> past; // for scans that were taken before a change and are not read yet, the oldest first
    std::vector<u8> raw;
    std::vector<double> column;
};

}
