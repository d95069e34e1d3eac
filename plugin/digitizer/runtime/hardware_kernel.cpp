#include "plugin/digitizer/runtime/hardware_kernel.h"

#include "framework/status/catalogue/digitizer_runtime.h"

#include <algorithm>

namespace nZVHSDR4QLR100 {

namespace nRequest = nDigitizerRequest;

void tHardware::setDevicePrimitives(iDevicePrimitive* first, iDevicePrimitive* second, tStatus2& status) {
    if (!first) raise(status, kNoDevicePrimitive);
    if (status.isFatal()) return;
    primary = first;
    secondary = second;
}

void tHardware::send(iDevicePrimitive* receiver, u32 request, tBlock* in, tBlock* out, tStatus2& status) {
    if (!receiver) raise(status, kDigitizerFault);
    if (status.isNotFatal()) receiver->control(request, in, out, status);
}

void tHardware::checkSecondary(tStatus2& status) {
    if (secondary) send(secondary, nRequest::kQuery, nullptr, nullptr, status);
}

void tHardware::commit(tStatus2& status) { send(primary, nRequest::kCommit, nullptr, nullptr, status); }
void tHardware::stop(tStatus2& status) { send(primary, nRequest::kStop, nullptr, nullptr, status); }
void tHardware::uncommit(tStatus2& status) { send(primary, nRequest::kUncommit, nullptr, nullptr, status); }

void tHardware::initiate(const tGroupedUSettings& settings, tStatus2& status) {
    if (status.isFatal()) return;
    lastRecordIndex = 0;
    const auto reply = ask<tInitiateReply>(primary, nRequest::kInitiate, u8{}, status);
    std::ranges::fill(positions, tReadPosition{~u64{}, 0});
    const std::lock_guard guard(startLock);
    startTimestamp = {reply.timestampSeconds, reply.timestampFraction};
    startOffset = static_cast<double>(reply.startCount) * settings.timing.boardClockPeriod;
}

tFixedTime tHardware::getStartTimestamp() {
    const std::lock_guard guard(startLock);
    return startTimestamp;
}

double tHardware::getStartOffset() {
    const std::lock_guard guard(startLock);
    return startOffset;
}

void tHardware::sendSoftwareTrigger(u32 kind, tStatus2& status) {
    if (kind >= nSoftwareTrigger::kKindCount) raise(status, kDigitizerFault);
    ask<u8>(primary, nRequest::kSoftwareTrigger, kind, status);
    if (secondary) ask<u8>(secondary, nRequest::kSoftwareTrigger, kind, status);
}

tHardware::tReadPosition& tHardware::getEntry(u32 channel) {
    if (channel >= positions.size()) positions.resize(std::size_t{channel} + 1);
    return positions[channel];
}

u64 tHardware::getFetchPosition(u32 channel, u64 record, bool update, tStatus2& status) {
    if (status.isFatal()) return 0;
    tReadPosition& entry = getEntry(channel);
    if (update && entry.record != record) entry = {record, 0};
    return entry.position;
}

void tHardware::storePosition(const tFetchRequest& request, u64 position) {
    for (const tFetchEntry& entry : std::span(request.entries).first(request.channelCount))
        getEntry(entry.channel) = {request.lastRecord, position};
}

tFetchStateBlock tHardware::query(const tFetchStateBlock& question, tStatus2& status) {
    const auto reply = ask<tFetchStateBlock>(primary, nRequest::kQuery, question, status);
    checkSecondary(status);
    return reply;
}

tFetchStateBlock tHardware::queryAcquisition(tStatus2& status) {
    const tFetchStateBlock reply = query({.record = lastRecordIndex, .kind = nQueryKind::kAcquisition}, status);
    if (status.isNotFatal()) lastRecordIndex = reply.recordsAcquired == 0 ? 0 : reply.recordsAcquired - 1;
    return reply;
}

void tHardware::getAcquisitionStatus(i32& result, tStatus2& status) {
    using namespace nAcquisitionState;
    const u32 state = queryAcquisition(status).acquisitionState;
    if (state < kIdle || state > kLast) raise(status, kDigitizerFault);
    if (status.isNotFatal()) result = state == kEndedAbnormally ? -1 : state == kIdle || state == kDone;
}

void tHardware::getRecordsDone(const tGroupedUSettings&, u32& records, tStatus2& status) {
    const u64 acquired = queryAcquisition(status).recordsAcquired;
    if (status.isNotFatal()) records = static_cast<u32>(acquired);
}

void tHardware::getAvailableSamples(const tGroupedUSettings& settings, double& samples, tStatus2& status) {
    const tGroupedFetchRecord& fetch = settings.fetch;
    u32 channel = 0; // the last enabled one
    for (u32 i = 0; i < settings.channels.size(); ++i)
        if (settings.channels[i].channelEnabled) channel = i;
    const tReadPosition entry = getEntry(channel);
    const tFetchStateBlock reply = query({.channel = channel,
                                          .sampleBytes = fetch.rawDataType.getSampleSize(status),
                                          .record = fetch.firstRecord,
                                          .kind = fetch.relativeToCode,
                                          .isOffsetNegative = fetch.fetchOffset.negative,
                                          .offset = fetch.fetchOffset.magnitude,
                                          .position = entry.record == fetch.firstRecord ? entry.position : 0},
                                         status);
    const u64 written = reply.samplesWritten, first = reply.firstPosition;
    if (status.isNotFatal()) samples = written > first ? static_cast<double>(written - first) : 0;
}

void tHardware::getRecordTimeOffset(u32 record, const tGroupedUSettings& settings, double& seconds, tStatus2& status) {
    const tFetchStateBlock reply = query({.record = record, .kind = nQueryKind::kTimeOffset}, status);
    if (reply.recordInfo == 0) raise(status, kNoRecordTimeOffset);
    if (status.isFatal()) return;
    seconds = (static_cast<double>(reply.firstSampleTime) - static_cast<double>(reply.triggerTime)) *
              settings.timing.boardClockPeriod;
}

void tHardware::getRecordInfo(u32 record, u32& info, tStatus2& status) {
    const u32 answer = query({.record = record, .kind = nQueryKind::kRecordInfo}, status).recordInfo;
    if (answer == 0) raise(status, kNoRecordInfo);
    if (status.isNotFatal()) info = answer;
}

tRecordBufferSize tHardware::getRecordBufferSize(tStatus2& status) {
    const u32 bytes =
        ask<u32>(primary, nRequest::kGetRecordBuffer, tFetchStateBlock{.kind = nQueryKind::kRecordInfo}, status);
    return {status.isNotFatal(), bytes};
}

void tHardware::readWriteU32(bool isWrite, u32 a, u32 b, u32& value, tStatus2& status) {
    const u32 answer =
        ask<u32>(primary, isWrite ? nRequest::kWriteU32 : nRequest::kReadU32, tU32Access{isWrite, a, b, value}, status);
    if (!isWrite && status.isNotFatal()) value = answer;
}

void tHardware::readWriteU64(bool isWrite, u64& value, const std::array<u32, 6>& selectors, tStatus2& status) {
    const auto [a, b, c, d, e, f] = selectors;
    const u64 answer = ask<u64>(primary, isWrite ? nRequest::kWriteU64 : nRequest::kReadU64,
                                tU64Access{isWrite, value, {a, b, c, d, e, f}}, status);
    if (!isWrite && status.isNotFatal()) value = answer;
}

void tHardware::readBytes(u32 a, u32 b, u32 c, std::span<u8> data, tStatus2& status) {
    tBlock in(sizeof(tBytesAccess)), out(1 + data.size());
    writePacked(in, tBytesAccess{a, false, b, static_cast<u32>(data.size()), c}, status);
    send(primary, nRequest::kReadBytes, &in, &out, status);
    out.readU8(status);
    out.readBytes(data, status);
}

void tHardware::writeBytes(u32 a, u32 b, u32 c, std::span<const u8> data, tStatus2& status) {
    tBlock in(sizeof(tBytesAccess) + data.size()), out(1 + data.size());
    writePacked(in, tBytesAccess{a, true, b, static_cast<u32>(data.size()), c}, status);
    in.writeBytes(data, status);
    send(primary, nRequest::kWriteBytes, &in, &out, status);
}

void tHardware::sendCommand(tDeviceCommand command, tStatus2& status) {
    ask<u8>(primary, nRequest::kSendCommand, command, status);
}

void tHardware::readBuffer(tDeviceCommand what, std::span<u8> data, tStatus2& status) {
    const u64 address =
        ask<u64>(primary, nRequest::kReadBuffer, tBufferRequest{what, static_cast<u32>(data.size())}, status);
    if (address != 0) std::copy_n(reinterpret_cast<const u8*>(address), data.size(), data.begin());
}

void tHardware::getDeviceValue(u32& value, tStatus2& status) {
    const u32 answer = ask<u32>(primary, nRequest::kGetDeviceValue, u8{}, status);
    if (status.isNotFatal()) value = answer;
}

}
