#include "framework/tasks/output_writer.h"

#include "framework/status/report.h"
#include "framework/streaming/buffer_stream.h"

#include <algorithm>

namespace nZVMEL200 {

void tOutputWriter::addTerminal(const nZVMSEL200::tTerminal& terminal, nZVMSRL100::iOutputStream& stream) {
    targets.push_back({{terminal.primitiveID, terminal.rawDataWidth}, &stream, std::vector<u8>(terminal.rawDataWidth)});
    buffered = castTo<nZVLMSRL100::tBufferOutputStreamUserModeSupervisor>(&stream);
}

void tOutputWriter::addChannel(nZVMSEL200::iOutputProviderExpert& channel, tSampleForm form, tStatus2& status) {
    u32 count = 0;
    const iOutputExpression* expression = channel.getScaledOutputExpression(count, status);
    if (status.isFatal()) return;
    if (expression && form == tSampleForm::codes) expression = expression->getDataSpecification();
    if (!expression || count != 1) return raise(status, kNullPointer);
    const auto target =
        std::ranges::find(targets, expression->getPrimitive(), [](const tTarget& one) { return one.layout.primitive; });
    if (target == targets.end()) return raise(status, kOutOfRange);
    channels.push_back(
        {expression->createScaler(target->layout, status), static_cast<std::size_t>(target - targets.begin())});
}

u32 tOutputWriter::write(std::span<const double> values, u32 timeout, tStatus2& status) {
    const std::size_t width = channels.size();
    const auto scans = static_cast<u32>(width == 1 ? values.size() : values.size() / width);
    if (scans * width != values.size())
        raise(status, kOutOfRange, tReport().refused(u64(values.size())).add(tReportKey::channelCount, u64(width)));
    if (status.isFatal() || scans == 0) return 0;

    for (tTarget& target : targets) target.records.assign(std::size_t(scans) * target.layout.bytes, 0);
    for (std::size_t i = 0; i < width; ++i) {
        channels[i].scaler->scale({&values[i], scans, width}, targets[channels[i].target].records.data(), status);
        if (status.isFatal()) return 0;
    }
    if (targets.size() == 1) return targets[0].stream->write(scans, timeout, targets[0].records, status);

    // Several terminals take each scan in turn.
    for (u32 scan = 0; scan < scans; ++scan)
        for (const tTarget& target : targets) {
            const std::size_t bytes = target.layout.bytes;
            const u32 done = target.stream->write(1, timeout, {&target.records[scan * bytes], bytes}, status);
            if (done == 0 || status.isFatal()) return scan;
        }
    return scans;
}

void tOutputWriter::waitUntilDone(u32 timeout, tStatus2& status) {
    for (const tTarget& target : targets)
        if (status.isNotFatal()) target.stream->waitUntilDone(timeout, status);
}

tWrittenBuffer tOutputWriter::shareBuffer() const { return buffered ? buffered->shareBuffer() : tWrittenBuffer(); }

bool tOutputWriter::adoptBuffer(tWrittenBuffer earlier) {
    return buffered && buffered->adoptBuffer(std::move(earlier));
}

}
