#include "framework/tasks/input_reader.h"

#include <algorithm>
#include <limits>

namespace nZVMEL200 {

void tInputReader::update(tStatus2& status) {
    tScalers latest = scalers;
    bool hasChanged = false;
    for (std::size_t i = 0; i < channels.size() && status.isNotFatal(); ++i) {
        bool changed = scalers[i] == nullptr;
        const auto* expression = channels[i]->getInputExpression(changed, status);
        if (status.isFatal() || !changed) continue;
        latest[i] = expression ? expression->createScaler(layout, status) : nullptr;
        hasChanged = true;
    }
    if (status.isFatal() || !hasChanged) return;
    const u64 end = scansRead + stream.getCountBeforeChange();
    if (end > scansRead && (past.empty() || past.back().end < end)) past.push_back({end, std::move(scalers)});
    scalers = std::move(latest);
}

u32 tInputReader::read(u32 scans, u32 timeout, std::span<double> values, nZVMSRL100::iReadCallbacks* callbacks,
                       tStatus2& status) {
    if (status.isNotFatal() && u64(scans) * channels.size() > values.size()) raise(status, kOutOfRange);
    if (status.isFatal()) return 0;
    raw.resize(std::size_t(scans) * layout.bytes);
    const u32 count = stream.read(scans, timeout, raw, callbacks, status);
    for (u32 done = 0; done < count;) {
        while (!past.empty() && past.front().end <= scansRead) past.pop_front();
        const bool isOld = !past.empty();
        const u32 piece =
            isOld ? static_cast<u32>(std::min<u64>(count - done, past.front().end - scansRead)) : count - done;
        scale(isOld ? past.front().scalers : scalers,
              std::span(raw).subspan(std::size_t(done) * layout.bytes, std::size_t(piece) * layout.bytes),
              &values[done * channels.size()]);
        done += piece;
        scansRead += piece;
    }
    return count;
}

void tInputReader::scale(const tScalers& used, std::span<const u8> records, double* values) {
    column.resize(records.size() / layout.bytes);
    for (std::size_t channel = 0; channel < used.size(); ++channel) {
        if (used[channel])
            used[channel]->scale(records, column);
        else
            std::ranges::fill(column, std::numeric_limits<double>::quiet_NaN());
        for (std::size_t scan = 0; scan < column.size(); ++scan) values[scan * used.size() + channel] = column[scan];
    }
}

}
