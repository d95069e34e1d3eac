#pragma once
// A time or a duration in seconds as signed 64.64 fixed point: exact enough that a sum of a million sample intervals
// does not drift.

#include "framework/broker/fields.h"

struct tFixedTime {
    i64 seconds = 0;  // rounded down
    u64 fraction = 0; // in units of 2^-64 seconds

    template <class List> void external(List& list) { list(asWords(seconds), asWords(fraction)); }

    friend auto operator<=>(const tFixedTime&, const tFixedTime&) = default;
};
