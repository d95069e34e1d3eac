#include "plugin/digitizer/runtime/converters.h"

#include "framework/platform/instruction_set.h"
#include "framework/status/guard.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <limits>
#include <vector>

namespace nZVHSDR4QLR100 {
namespace {

template <std::size_t n> constexpr std::integral_constant<std::size_t, n> kStride;
template <class T> constexpr u32 kBits = 8 * sizeof(T);
template <class T> using tTwiceAsWide =
    std::conditional_t<sizeof(T) == 1, u16, std::conditional_t<sizeof(T) == 2, u32, u64>>;

template <class T> T load(const u8* bytes, std::size_t index) {
    T value;
    std::memcpy(&value, bytes + index * sizeof(T), sizeof(T));
    return value;
}

template <class T> void store(u8* bytes, std::size_t index, T value) {
    std::memcpy(bytes + index * sizeof(T), &value, sizeof(T));
}

// The loop of all conversions into one waveform. With constant strides the compiler vectorizes it.
template <class Source, class Target>
[[gnu::always_inline]] inline void convertEach(const u8* __restrict source, auto sourceStride, u8* __restrict target,
                                               auto targetStride, std::size_t count, auto rule) {
    for (std::size_t i = 0; i < count; ++i)
        store<Target>(target, i * targetStride,
                      rule(load<Source>(source, i * sourceStride), load<Target>(target, i * targetStride), i));
}

// The same for both components of a pair, which reads the source only once.
template <class Source, class Target> [[gnu::always_inline]] inline void
splitEach(const u8* __restrict source, u8* __restrict first, u8* __restrict second, std::size_t count, auto convert) {
    for (std::size_t i = 0; i < count; ++i) {
        store<Target>(first, i, convert(load<Source>(source, 2 * i)));
        store<Target>(second, i, convert(load<Source>(source, 2 * i + 1)));
    }
}

// Calls the body with a value of the source's and of the target's element type, which are known by their widths.
void withTypes(u32 sourceWidth, u32 targetWidth, tStatus2& status, auto body) {
    const auto withTarget = [&](auto source) {
        switch (targetWidth) {
        case 1: return body(source, i8{});
        case 2: return body(source, i16{});
        case 4: return body(source, i32{});
        case 8: return body(source, double{});
        default: return raise(status, kDigitizerFault);
        }
    };
    switch (sourceWidth) {
    case 1: return withTarget(i8{});
    case 2: return withTarget(i16{});
    case 4: return withTarget(i32{});
    default: return raise(status, kDigitizerFault);
    }
}

// The widths of elements in bytes. withTypes refuses 0.
u32 widthOfReal(tDataType type) { return type.isComplex() ? 0 : type.code; }
u32 widthOfComponent(tDataType type) { return type.isComplex() ? 1u << (type.code - tDataType::kComplexI8) : 0; }
u32 widthOfWholeSample(tDataType type) { return type.isComplex() ? 2 * widthOfComponent(type) : type.code; }
u32 widthOfPairComponent(tDataType type) { return type.code == tDataType::kComplexI32 ? 0 : widthOfComponent(type); }

// Whether a buffer has all of these elements.
template <class T> bool holds(std::span<const u8> bytes, u64 start, u64 stride, u64 count) {
    return count == 0 || start + (count - 1) * stride < bytes.size() / sizeof(T);
}

template <class Source, class Target> auto signExtending(tScaling scaling, u32 bits) {
    if constexpr (std::is_floating_point_v<Target>)
        return [scaling](Source value) { return value * scaling.gain + scaling.offset; };
    else if constexpr (sizeof(Target) >= sizeof(Source))
        return [](Source value) { return static_cast<Target>(value); };
    else
        return [shift = std::max(bits, kBits<Target>) - kBits<Target>](Source value) {
            return static_cast<Target>(value >> shift);
        };
}

template <class Source, class Target> auto leftJustifying(tScaling scaling) {
    if constexpr (std::is_floating_point_v<Target> || sizeof(Target) <= sizeof(Source))
        return signExtending<Source, Target>(scaling, kBits<Source>);
    else
        return [](Source value) { return static_cast<Target>(value << (kBits<Target> - kBits<Source>)); };
}

template <class Source, class Target> void pick(std::span<const u8> source, u64 start, std::size_t stride, u64 count,
                                                std::span<u8> target, auto convert, tStatus2& status) {
    if (!holds<Source>(source, start, stride, count) || !holds<Target>(target, 0, 1, count))
        return raise(status, kDigitizerFault);
    if (count == 0) return;
    const u8* const from = source.data() + start * sizeof(Source);
    u8* const to = target.data();
    const auto rule = [convert](auto value, Target, std::size_t) { return convert(static_cast<Source>(value)); };
    if (stride == 1) {
        runVectorized([=] { convertEach<Source, Target>(from, kStride<1>, to, kStride<1>, count, rule); });
    } else if (stride == 2 && std::endian::native == std::endian::little) {
        // Compilers vectorize taking the low half of an integer better than skipping an element. The last element may
        // end the buffer, and is read alone.
        const u64 last = count - 1;
        runVectorized([=] { convertEach<tTwiceAsWide<Source>, Target>(from, kStride<1>, to, kStride<1>, last, rule); });
        store<Target>(to, last, convert(load<Source>(from, 2 * last)));
    } else {
        convertEach<Source, Target>(from, stride, to, kStride<1>, count, rule);
    }
}

bool require(bool condition, tStatus2& status, std::source_location where = std::source_location::current()) {
    if (!condition) raise(status, kDigitizerFault, where);
    return status.isNotFatal();
}

template <class T> T addWrapping(T sum, T value) {
    if constexpr (std::is_floating_point_v<T>)
        return sum + value;
    else
        return static_cast<T>(static_cast<u32>(sum) + static_cast<u32>(value));
}

// One factor for each element from `start` on: whole turns through the bins, and enough of them for vector loops.
template <class Target>
std::vector<double> makeFactors(std::span<const u32> hits, u32 start, double gain, u32 fullScale) {
    constexpr std::size_t kShortest = 128;
    std::vector<double> factors((kShortest + hits.size() - 1) / hits.size() * hits.size());
    for (std::size_t i = 0; i < hits.size(); ++i) {
        const u32 count = hits[(start + i) % hits.size()];
        if constexpr (std::is_floating_point_v<Target>)
            factors[i] = count == 0 ? std::numeric_limits<double>::quiet_NaN() : gain / count;
        else
            factors[i] = count == 0 ? 0 : std::ldexp(1.0, kBits<Target> - 1) / (count * (fullScale + 1.0));
    }
    for (std::size_t i = hits.size(); i < factors.size(); ++i) factors[i] = factors[i - hits.size()];
    return factors;
}

}

u32 interleaveNormalSignExt(tScaling scaling, tSourceSamples source, u32 bits, tSelection selection,
                            tTargetSamples target, tStatus2& status) {
    if (!require(source.bytes.data() && target.bytes.data(), status)) return 0;
    if (!require(bits <= 8 * source.type.getSampleSize(status), status)) return 0;
    withTypes(widthOfWholeSample(source.type), widthOfReal(target.type), status, [&]<class S, class T>(S, T) {
        pick<S, T>(source.bytes, selection.start, selection.stride, selection.count, target.bytes,
                   signExtending<S, T>(scaling, bits), status);
    });
    return selection.count;
}

u32 interleaveNormalLeftJustify(tScaling scaling, tSourceSamples source, tSelection selection, tTargetSamples target,
                                tStatus2& status) {
    if (!require(target.bytes.data() && (source.bytes.data() || selection.count == 0), status)) return 0;
    const bool hasPairs = source.type.isComplex();
    withTypes(hasPairs ? widthOfPairComponent(source.type) : widthOfReal(source.type),
              hasPairs ? widthOfComponent(target.type) : widthOfReal(target.type), status, [&]<class S, class T>(S, T) {
                  pick<S, T>(source.bytes, selection.start, selection.stride, u64{selection.count} * (hasPairs ? 2 : 1),
                             target.bytes, leftJustifying<S, T>(scaling), status);
              });
    return selection.count;
}

double convertRightToLeftJustify(tTargetSamples samples, u32 bits, std::size_t count, tStatus2& status) {
    double scale = 1;
    if (!require(samples.bytes.data() != nullptr, status)) return scale;
    withTypes(widthOfReal(samples.type), 1, status, [&]<class T>(T, auto) {
        if (!require(holds<T>(samples.bytes, 0, 1, count), status) || bits == 0 || bits >= kBits<T>) return;
        const int shift = static_cast<int>(kBits<T> - bits);
        u8* const bytes = samples.bytes.data();
        for (std::size_t i = 0; i < count; ++i) store(bytes, i, static_cast<T>(load<T>(bytes, i) << shift));
        scale = std::ldexp(1.0, -shift);
    });
    return scale;
}

u32 deinterleaveTwoWfmSignExt(tScaling scaling, tSourceSamples source, u32 count, tTargetSamples first,
                              std::span<u8> second, tStatus2& status) {
    if (!require(source.bytes.data() && first.bytes.data() && second.data(), status)) return 0;
    if (!require(first.type.getNumComponents(status) == 1 && source.type.getNumComponents(status) == 2, status))
        return 0;
    withTypes(widthOfPairComponent(source.type), widthOfReal(first.type), status, [&]<class S, class T>(S, T) {
        if (require(holds<S>(source.bytes, 1, 2, count) && holds<T>(first.bytes, 0, 1, count) &&
                        holds<T>(second, 0, 1, count),
                    status))
            runVectorized([=] {
                splitEach<S, T>(source.bytes.data(), first.bytes.data(), second.data(), count,
                                leftJustifying<S, T>(scaling));
            });
    });
    return count;
}

u32 interleaveAndSumSignExt(tScaling scaling, tSourceSamples source, u32 bits, u32 count, tTargetSamples target,
                            u32 targetStride, tStatus2& status) {
    if (!require(source.bytes.data() && target.bytes.data(), status)) return 0;
    if (!require(bits <= 8 * source.type.getSampleSize(status), status)) return 0;
    withTypes(widthOfWholeSample(source.type), widthOfReal(target.type), status, [&]<class S, class T>(S, T) {
        if (!require(holds<S>(source.bytes, 0, 1, count) && holds<T>(target.bytes, 0, targetStride, count), status))
            return;
        convertEach<S, T>(source.bytes.data(), kStride<1>, target.bytes.data(), std::size_t{targetStride}, count,
                          [convert = signExtending<S, T>(scaling, bits)](S value, T sum, std::size_t) {
                              return addWrapping<T>(sum, convert(value));
                          });
    });
    return count * targetStride;
}

u32 divideByArrayCorrectly(tScaling scaling, tSourceSamples sums, u32 start, u32 count, std::span<const u32> hits,
                           u32 fullScale, tTargetSamples target, tStatus2& status) {
    if (!require(sums.bytes.data() && target.bytes.data() && !hits.empty(), status)) return 0;
    const auto divide = [&]<class S, class T>(S, T) {
        if (!require(holds<S>(sums.bytes, start, 1, count) && holds<T>(target.bytes, 0, 1, count), status)) return;
        const std::vector<double> factors = makeFactors<T>(hits, start, scaling.gain, fullScale);
        const double offset = scaling.offset;
        const auto average = [=, factor = factors.data()](S sum, T, std::size_t i) {
            if constexpr (std::is_floating_point_v<T>)
                return sum * factor[i] + offset;
            else
                return static_cast<T>(static_cast<i64>(sum * factor[i])); // neither operand exceeds 2^31
        };
        for (std::size_t done = 0; done < count; done += factors.size())
            runVectorized([=, size = std::min(factors.size(), count - done)] {
                convertEach<S, T>(&sums.bytes[(start + done) * sizeof(S)], kStride<1>, &target.bytes[done * sizeof(T)],
                                  kStride<1>, size, average);
            });
    };
    return guarded(status, [&] {
        withTypes(widthOfWholeSample(sums.type), widthOfReal(target.type), status, divide);
        return count;
    });
}

}
