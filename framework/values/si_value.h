#pragma once
// Engineering values as tables of hardware hold them: a whole number, a power of ten and a unit, such as 200 mV.

#include "framework/broker/fields.h"
#include "framework/status/status.h"

// What a unit tag stands for.
constexpr u16 kVolts = 1, kAmperes = 2, kOhms = 5, kVoltsPerVolt = 0xFFFE;

struct tSIValue {
    i32 mantissa = 0;
    i16 exponent = 0;
    u16 unit = kVolts;

    template <class List> void external(List& list) { list(mantissa, exponent, asSigned(unit)); }
};

// A value that only counts for one kind of use, such as voltage excitation.
struct tSIValueOfKind {
    u32 kind = 0;
    tSIValue value;

    template <class List> void external(List& list) { list(asSigned(kind), value); }
};

// Only the powers of ten with a prefix, from femto to mega, scale; any other leaves the mantissa as it is.
double siValueToDouble(const tSIValue& value);

// Brings both values to the lower of their exponents. Raises kUndefined and changes nothing when the units differ, when
// the exponents are not whole prefixes apart, or when a mantissa would not fit any more.
void alignSIExponents(tSIValue& first, tSIValue& second, tStatus2& status);

// Values of different kinds or units differ; those that cannot be aligned give kUndefined and false.
bool scaledValuesEqual(const tSIValueOfKind& first, const tSIValueOfKind& second, tStatus2& status);
