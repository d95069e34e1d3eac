// The input stream of one channel of the lab board's oscilloscope. The times of its samples count from the start of the
// run, for which the device tells the time of day and the count of its clock.

#include "plugin/digitizer/runtime/stream_supervisor.h"

#include "framework/attributes/catalogue/digitizer_fetch.h"
#include "framework/runtime/control_operation.h"
#include "framework/status/always.h"
#include "framework/status/report.h"
#include "framework/streaming/buffer_input_stream.h"

#include <cmath>
#include <optional>

namespace nZVQLR100 {

using nZVMSRL100::tReadOrigin;

class tHarlo2LanvexStreamSupervisor final
    : public tRegisteredDerived<tHarlo2LanvexStreamSupervisor, nZVHSDR4QLR100::tStreamSupervisor,
                                nZVMSRL100::iBufferInputStream> {
  public:
    void attach(tStatus2& status) override {
        hasStarted = false;
        tStreamSupervisor::attach(status);
    }

    void control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                 tStatus2& status) override {
        if (request != tControlOperation::kStart || status.isFatal()) return;
        hasStarted = true;
        timeOrigin.reset();
        restart();
    }

    using tStreamSupervisor::getPosition, tStreamSupervisor::read;

    // Only from the current position on.
    u32 read(u64 count, tReadOrigin relativeTo, i64 offset, u32 timeout, std::span<u8> buffer,
             nZVMSRL100::iReadCallbacks* callbacks, tStatus2& status) override {
        if (count == 0 && getWaiting(status) == 0) return 0;
        guarded(status, [&] { checkStart(relativeTo, offset, status); });
        if (count > std::numeric_limits<u32>::max()) raise(status, kDoesNotFit);
        if (isGenerated() && !hasStarted) raise(status, kWrongState);
        if (status.isFatal()) return 0;

        const u64 position = getPosition();
        nZVHSDR4QLR100::tWaveformInfo info;
        const u32 samples = fetch(static_cast<u32>(std::min(count, getUnread())), timeout, buffer, info, status);
        if (!timeOrigin && samples > 0 && status.isNotFatal()) setTimeOrigin(position, info, status);
        if (!callbacks || !timeOrigin) return samples;
        always(status, [&](tStatus2& own) { callbacks->setTimestamp(*timeOrigin + getPeriod() * position, own); });
        always(status, [&](tStatus2& own) { callbacks->setSampleInterval(getPeriod(), own); });
        return samples;
    }

    u32 getBufferedCount(tStatus2& status) override { return primitive ? static_cast<u32>(getWaiting(status)) : 0; }

    // These two count once the record is complete, and are 0 before.
    u64 getPosition(tReadOrigin relativeTo, i64 offset, tStatus2& status) override {
        if (!primitive) raise(status, kNullPointer);
        checkOrigin(relativeTo, status);
        const u64 total = getTotalSamples(status);
        const u64 waiting = total == 0 ? 0 : getWaiting(status);
        return total == 0 || status.isFatal() ? 0 : total + static_cast<u64>(offset) - waiting;
    }
    u64 getTotalSamples(tStatus2& status) override {
        if (!primitive) raise(status, kNullPointer);
        if (status.isFatal()) return 0;
        i32 done = 0;
        primitive->isDone(done, status);
        if (done != 0 && done != 1) raise(status, kDigitizerFault);
        return done == 1 && status.isNotFatal() ? settings.fetch.recordLength : 0;
    }

    i64 getAvailableFrom(tReadOrigin relativeTo, i64 offset, tStatus2& status) override {
        if (!primitive) return 0;
        checkOrigin(relativeTo, status);
        const u32 behind = relativeTo == tReadOrigin::firstPretriggerSample ? settings.fetch.recordLength : 0;
        const auto available = static_cast<u32>(getWaiting(status));
        return status.isFatal() ? 0 : i64{static_cast<i32>(static_cast<u32>(offset) - behind)} + available;
    }

  private:
    static void checkOrigin(tReadOrigin relativeTo, tStatus2& status) {
        if (relativeTo != tReadOrigin::currentReadPosition && relativeTo != tReadOrigin::firstPretriggerSample)
            raise(status, kOutOfRange);
    }

    static void checkStart(tReadOrigin relativeTo, i64 offset, tStatus2& status) {
        using enum tReadRelativeTo;
        constexpr tReadRelativeTo kByOrigin[]{firstSample, currentReadPosition, referenceTrigger, firstPretriggerSample,
                                              mostRecentSample};
        if (relativeTo > tReadOrigin::mostRecentSample) return raise(status, kOutOfRange);
        if (const tReadRelativeTo wanted = kByOrigin[static_cast<u32>(relativeTo)]; wanted != currentReadPosition)
            raise(status, kValueNotAllowed,
                  about(kFetchRelativeTo).refused(wanted).add(tReportKey::allowedValues, currentReadPosition));
        if (offset != 0) raise(status, kValueNotAllowed, about(kFetchOffset).refused(offset).allowed<i64>({0}));
    }

    // A device without hardware generates samples at any time: also before the start, and after the record's end.
    bool isGenerated() const { return settings.timing.simulated != 0; }

    // What is left of a record that is generated. A board itself knows what is left.
    u64 getUnread() {
        if (!isGenerated()) return std::numeric_limits<u64>::max();
        const u64 length = settings.fetch.recordLength;
        return length - std::min(getPosition(), length);
    }

    u64 getWaiting(tStatus2& status) {
        if (!primitive) raise(status, kNullPointer);
        double samples = 0;
        guarded(status, [&] {
            // The primitive counts for the last channel that is enabled, which need not be this one.
            settingsOfQuery = settings;
            for (u32 index = streamIndex + 1; index < settings.channels.size(); ++index)
                settingsOfQuery.channels[index].channelEnabled = 0;
            primitive->setSettings(settingsOfQuery);
            primitive->getAvailableSamples(samples, status);
        });
        return samples > 0 ? std::min(static_cast<u64>(std::floor(samples + 0.5)), getUnread()) : 0;
    }

    tFixedTime getPeriod() const { return tFixedTime::fromSeconds(settings.fetch.samplePeriod); }

    // From the time of the sample at that position.
    void setTimeOrigin(u64 position, const nZVHSDR4QLR100::tWaveformInfo& first, tStatus2& status) {
        const double sinceStart = first.absoluteInitialX - primitive->getStartOffset(status);
        timeOrigin =
            primitive->getStartTimestamp(status) + tFixedTime::fromSeconds(sinceStart) - getPeriod() * position;
    }

    nZVHSDR4QLR100::tGroupedUSettings settingsOfQuery;
    bool hasStarted = false;              // since it was attached
    std::optional<tFixedTime> timeOrigin; // of the first sample of this run
};

}

REGISTER_CLASS(nZVQLR100, tHarlo2LanvexStreamSupervisor);
