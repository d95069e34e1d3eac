#include "plugin/digitizer/runtime/stream_supervisor.h"

#include "plugin/digitizer/runtime/mega_supervisor.h"

REGISTER_CLASS(nZVHSDR4QLR100, tStreamSupervisor);

namespace nZVHSDR4QLR100 {
namespace {

// Counts from here on, but for the highest one, ask for as many samples as the settings name.
constexpr u32 kFirstUnusedCount = 16'000'000, kWholeRecord = 0xFFFFFFFF;

}

void tStreamSupervisor::initialize(const iPrimitiveSettings& wanted, nZVORB100::tObject& owner, tStatus2& status) {
    runtime = &owner;
    setSettings(wanted, status);
}

void tStreamSupervisor::setSettings(const iPrimitiveSettings& wanted, tStatus2& status) {
    guarded(status, [&] {
        const auto* const sent = castTo<tStreamSettings>(&wanted);
        if (!sent) return raise(status, kWrongInterface);
        settings = sent->userSettings;
        megaSupervisorId = sent->megaSupervisorId;
        streamIndex = sent->streamIndex;
    });
}

void tStreamSupervisor::attach(tStatus2& status) {
    if (status.isFatal()) return;
    auto* const lookup = castTo<tRuntime>(runtime);
    auto* const found = lookup ? lookup->findPrimitive(megaSupervisorId) : nullptr;
    auto* const supervisor = found ? castTo<tMegaSupervisor>(found->getObject()) : nullptr;
    primitive = supervisor ? &supervisor->getPrimitive() : nullptr;
    if (!primitive) raise(status, kWrongInterface);
}

u32 tStreamSupervisor::read(u32 count, u32 timeout, std::span<u8> buffer, nZVMSRL100::iReadCallbacks*,
                            tStatus2& status) {
    tWaveformInfo info;
    return fetch(count, timeout, buffer, info, status);
}

u32 tStreamSupervisor::fetch(u32 count, u32 timeout, std::span<u8> buffer, tWaveformInfo& info, tStatus2& status) {
    if (!primitive) raise(status, kNullPointer);
    return guarded(status, [&] {
        tGroupedFetchRecord& fetch = settings.fetch;
        const auto most =
            static_cast<u32>(std::min<u64>(count, buffer.size() / fetch.readDataType.getSampleSize(status)));
        const bool setsCount = count < kFirstUnusedCount || count == kWholeRecord;
        for (u32* samples : {&fetch.fetchSampleCountA, &fetch.fetchSampleCountB})
            *samples = std::min(most, setsCount ? fetch.recordLength : *samples);
        primitive->setSettings(settings);

        primitive->fetch({&streamIndex, 1}, timeout == kWaitForever ? kWithoutTimeout : timeout / 1000.0, {&buffer, 1},
                         {&info, 1}, status);
        samplesRead += info.actualSamples;
        return info.actualSamples;
    });
}

u32 tStreamSupervisor::getBufferedCount(tStatus2& status) {
    u32 count = 0;
    if (primitive) primitive->getAvailableSampleCount(count, status);
    return count;
}

}
