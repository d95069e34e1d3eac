#include "framework/platform/fixed_time.h"

#include <cmath>
#include <limits>

__extension__ using u128 = unsigned __int128;

namespace {

u128 toNumber(const tFixedTime& time) {
    return static_cast<u128>(static_cast<u64>(time.seconds)) << 64 | time.fraction;
}
tFixedTime toTime(u128 number) { return {static_cast<i64>(number >> 64), static_cast<u64>(number)}; }

}

tFixedTime tFixedTime::fromNanoseconds(u64 nanoseconds) {
    return toTime((static_cast<u128>(nanoseconds) << 64) / 1'000'000'000);
}

tFixedTime tFixedTime::fromSeconds(double seconds) {
    const bool isNegative = std::signbit(seconds);
    if (!(std::fabs(seconds) < 0x1p63))
        return isNegative ? tFixedTime{std::numeric_limits<i64>::min(), 0}
                          : tFixedTime{std::numeric_limits<i64>::max(), std::numeric_limits<u64>::max()};
    const double whole = std::floor(std::fabs(seconds));
    const u128 magnitude =
        static_cast<u128>(static_cast<u64>(whole)) << 64 | static_cast<u64>((std::fabs(seconds) - whole) * 0x1p64);
    return toTime(isNegative ? -magnitude : magnitude);
}

tFixedTime operator+(const tFixedTime& first, const tFixedTime& second) {
    return toTime(toNumber(first) + toNumber(second));
}

tFixedTime operator-(const tFixedTime& first, const tFixedTime& second) {
    return toTime(toNumber(first) - toNumber(second));
}

tFixedTime operator*(const tFixedTime& time, u64 count) { return toTime(toNumber(time) * count); }
