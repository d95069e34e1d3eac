#include "plugin/calibration/runtime/raw_samples.h"

#include <cstring>

namespace nZVQLR100 {
namespace {

// Hands each code of the channel to the function, and gives their number.
template <class Code, class Use> double visitAs(const tRawSamples& samples, u32 channel, Use& use) {
    const std::size_t scanBytes = sizeof(Code) * samples.channels, scans = samples.bytes.size() / scanBytes;
    for (std::size_t scan = 0; scan < scans; ++scan) {
        Code code;
        std::memcpy(&code, samples.bytes.data() + scan * scanBytes + channel * sizeof code, sizeof code);
        use(code);
    }
    return static_cast<double>(scans);
}

template <class Use> double visit(const tRawSamples& samples, u32 channel, Use use) {
    if (samples.width == 2)
        return samples.isSigned ? visitAs<i16>(samples, channel, use) : visitAs<u16>(samples, channel, use);
    return samples.isSigned ? visitAs<i32>(samples, channel, use) : visitAs<u32>(samples, channel, use);
}

}

double tRawSamples::getMean(u32 channel) const {
    i64 sum = 0;
    const double count = visit(*this, channel, [&](i64 code) { sum += code; });
    return static_cast<double>(sum) / count;
}

// The mean of a polynomial is the same polynomial of the means of the powers.
double tRawSamples::getMean(const tCubic& polynomial, u32 channel) const {
    i64 sum = 0;
    double squares = 0.0, cubes = 0.0;
    const double count = visit(*this, channel, [&](auto code) {
        const double x = code, square = x * x;
        sum += code;
        squares += square;
        cubes += square * x;
    });
    return polynomial[0] +
           (polynomial[1] * static_cast<double>(sum) + polynomial[2] * squares + polynomial[3] * cubes) / count;
}

bool tRawSamples::isClipped(u32 bits, u32 channel) const {
    const i64 codes = i64{1} << bits, lowest = isSigned ? -codes / 2 : 0, highest = lowest + codes - 1;
    bool hasEndCode = false;
    visit(*this, channel, [&](i64 code) { hasEndCode |= code <= lowest || code >= highest; });
    return hasEndCode;
}

}
