#pragma once
// A time or a duration in seconds as signed 64.64 fixed point: exact enough that a sum of a million sample intervals
// does not drift.

#include "framework/broker/fields.h"

struct tFixedTime {
    i64 seconds = 0;  // rounded down
    u64 fraction = 0; // in units of 2^-64 seconds

    static tFixedTime fromNanoseconds(u64 nanoseconds);
    // The time is truncated to 2^-64 seconds. A value that is too large, infinite or NaN becomes the longest time of
    // that sign.
    static tFixedTime fromSeconds(double seconds);
    double toSeconds() const { return static_cast<double>(seconds) + static_cast<double>(fraction) * 0x1p-64; }

    template <class List> void external(List& list) { list(asWords(seconds), asWords(fraction)); }

    // These operations are exact.
    friend tFixedTime operator+(const tFixedTime& first, const tFixedTime& second);
    friend tFixedTime operator-(const tFixedTime& first, const tFixedTime& second);
    friend tFixedTime operator*(const tFixedTime& time, u64 count);
    friend auto operator<=>(const tFixedTime&, const tFixedTime&) = default;
};
