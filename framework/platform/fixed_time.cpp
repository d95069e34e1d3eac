#include "framework/platform/fixed_time.h"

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

tFixedTime operator+(const tFixedTime& first, const tFixedTime& second) {
    return toTime(toNumber(first) + toNumber(second));
}

tFixedTime operator*(const tFixedTime& time, u32 count) { return toTime(toNumber(time) * count); }
