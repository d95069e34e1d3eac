#include "plugin/digitizer/runtime/software_triggers.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <span>

namespace nZVHSDR4QLR100 {
namespace {

template <class T> constexpr std::size_t kGroup = 16 / sizeof(T);

// The first index from `begin` on at which the condition holds, or `end`. Blocks without one are passed over by a loop
// that has no branch, which the compiler vectorizes.
template <class T> std::size_t findFirst(std::size_t begin, std::size_t end, auto holdsAt) {
    constexpr std::size_t kBlock = 16 * kGroup<T>;
    for (; begin + kBlock <= end; begin += kBlock) {
        T any = 0;
        for (std::size_t i = 0; i < kBlock; ++i) any |= holdsAt(begin + i) ? T{-1} : T{0};
        if (any) break;
    }
    while (begin < end && !holdsAt(begin)) ++begin;
    return begin;
}

template <class T> class tSoftTrigger : public iSoftTrigger {
  public:
    void configure(const tGroupedUSettings& settings, tStatus2& status) override {
        if (settings.triggerLevels.empty()) raise(status, kDigitizerFault);
        position = 0;
        skip = settings.acquisition.preTriggerSamples;
    }

    bool process(const void* samples, u32 count) final {
        const std::size_t skipped = std::min<u64>(skip - std::min(position, skip), count);
        const std::size_t found = skipped + detect({static_cast<const T*>(samples) + skipped, count - skipped});
        position += found;
        return found < count;
    }

    u64 getTriggerPosition() const final { return position; }

  private:
    // The index of the trigger, or the number of samples.
    virtual std::size_t detect(std::span<const T> samples) = 0;

    u64 position = 0, skip = 0;
};

template <class T> class tSoftwareEdgeTrigger final : public tSoftTrigger<T> {
  public:
    void configure(const tGroupedUSettings& settings, tStatus2& status) override {
        tSoftTrigger<T>::configure(settings, status);
        if (status.isFatal()) return;
        level = static_cast<T>(settings.triggerLevels[0]);
        isArmed = false;
    }

  private:
    // Behind the first group that ends below the level.
    std::optional<std::size_t> findArming(std::span<const T> samples) const {
        for (std::size_t end = kGroup<T>; end <= samples.size(); end += kGroup<T>)
            if (samples[end - 1] < level) return end;
        return !samples.empty() && samples.back() < level ? std::optional(samples.size()) : std::nullopt;
    }

    std::size_t detect(std::span<const T> samples) override {
        const std::optional<std::size_t> begin = isArmed ? 0 : findArming(samples);
        if (!begin) return samples.size();
        const std::size_t found = findFirst<T>(
            *begin, samples.size(), [data = samples.data(), limit = level](std::size_t i) { return data[i] > limit; });
        isArmed = found == samples.size();
        return found;
    }

    T level = 0;
    bool isArmed = false;
};

template <class T> class tSoftwareMaskTrigger final : public tSoftTrigger<T> {
  public:
    void configure(const tGroupedUSettings& settings, tStatus2& status) override {
        tSoftTrigger<T>::configure(settings, status);
        if (settings.triggerLowerLimits.size() < settings.triggerLevels.size()) raise(status, kDigitizerFault);
        if (status.isFatal()) return;
        bands.resize(settings.triggerLevels.size());
        for (std::size_t i = 0; i < bands.size(); ++i)
            bands[i] = {static_cast<T>(settings.triggerLowerLimits[i]), static_cast<T>(settings.triggerLevels[i])};
        const auto overlapWithFirst = [&](const tBand& band) {
            return i64{std::min(band.upper, bands[0].upper)} - std::max(band.lower, bands[0].lower);
        };
        probe = static_cast<std::size_t>(std::ranges::min_element(bands, {}, overlapWithFirst) - bands.begin());
    }

  private:
    struct tBand {
        T lower, upper;

        bool contains(T sample) const { return (sample > lower) & (sample < upper); }
    };

    std::size_t detect(std::span<const T> samples) override {
        if (bands.size() % kGroup<T> != 0 || bands.size() > samples.size()) return samples.size();
        const auto isCandidate = [data = samples.data(), probed = samples.data() + probe, first = bands[0],
                                  other = bands[probe]](std::size_t i) {
            const bool isFirstInside = first.contains(data[i]), isOtherInside = other.contains(probed[i]);
            return isFirstInside & isOtherInside; // no branch, so that the search is vectorized
        };
        const std::size_t end = samples.size() - bands.size() + 1;
        for (std::size_t i = 0; (i = findFirst<T>(i, end, isCandidate)) < end; ++i)
            if (std::equal(bands.begin(), bands.end(), &samples[i], std::mem_fn(&tBand::contains))) return i;
        return samples.size();
    }

    std::vector<tBand> bands;
    // The band that differs most from the first. A signal at rest is not within both, so it yields no candidates.
    std::size_t probe = 0;
};

template <class T> std::unique_ptr<iSoftTrigger> createFor(tUserModeSettings::tSoftwareTriggerKind word) {
    using tKind = tUserModeSettings::tSoftwareTriggerKind;
    const auto kind = static_cast<tKind>(static_cast<u32>(word));
    if (kind == tKind::edge) return std::make_unique<tSoftwareEdgeTrigger<T>>();
    if (kind == tKind::mask) return std::make_unique<tSoftwareMaskTrigger<T>>();
    return nullptr;
}

}

std::unique_ptr<iSoftTrigger> createSoftTrigger(const tGroupedUSettings& settings, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    const auto kind = settings.timing.softwareTriggerKind;
    std::unique_ptr<iSoftTrigger> trigger;
    switch (settings.timing.softwareTriggerDataType.code) {
    case tDataType::kI8: trigger = createFor<i8>(kind); break;
    case tDataType::kI16: trigger = createFor<i16>(kind); break;
    case tDataType::kI32: trigger = createFor<i32>(kind); break;
    default: break;
    }
    if (trigger)
        trigger->configure(settings, status);
    else
        raise(status, kDigitizerFault);
    return status.isFatal() ? nullptr : std::move(trigger);
}

}
