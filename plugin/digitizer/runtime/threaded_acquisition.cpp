#include "plugin/digitizer/runtime/threaded_acquisition.h"

#include "framework/status/catalogue/channels.h"

namespace nZVHSDR4QLR100 {

void tThreadedAcq::fetchRecords(const tWaveforms&, double, const tGroupedUSettings&, u32, std::span<u32>,
                                tStatus2& status) {
    raise(status, kAttributeNotSupported);
}

bool tThreadedAcq::hasEnded(tStatus2& status) const {
    const bool isIdle = thread.isIdle();
    thread.takeError(status);
    return isIdle;
}

void tThreadedAcq::getRecordsDone(const tGroupedUSettings&, u32& records, tStatus2& status) {
    records = hasEnded(status) && status.isNotFatal();
}

void tThreadedAcq::getAvailableSamples(const tGroupedUSettings& settings, double& samples, tStatus2& status) {
    samples = hasEnded(status) && status.isNotFatal() ? settings.ris.recordLength : 0;
}

void tThreadedAcq::isDone(i32& result, tStatus2& status) { result = hasEnded(status); }

bool tThreadedAcq::mayGoOn(tStatus2& status) const {
    if (kernel->isAborted()) raise(status, kAborted);
    return status.isNotFatal() && !thread.abortRequested();
}

tWaveformInfo tThreadedAcq::fetchChannel(u32 channel, u32 record, std::span<u8> target, u32 timeout, tStatus2& status) {
    tWaveformInfo info;
    channelRequest.entries.assign(1, {channel, 0, &info, target});
    channelRequest.lastRecord = record;
    channelRequest.firstChannel = channel;
    channelRequest.infosFilled = false;
    kernel->fetch(channelRequest, passSettings, timeout, *this, status);
    channelRequest.entries.clear();
    return info;
}

}
