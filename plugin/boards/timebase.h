#pragma once
// The clocks that time a board's tasks. There are two sets of them: with and without a reference clock.

#include "framework/types.h"

#include <span>
#include <string_view>

namespace nBoards {

inline constexpr u32 kTimebaseDivisors[]{1, 200};
inline constexpr std::u16string_view kTimebaseNames[]{u"20MHzTimebase", u"100kHzTimebase"};
inline constexpr double kReferenceClockRates[]{1e7, 2e7};
inline constexpr std::u16string_view kReferenceClockSelectors[]{u"10MHzRefClockRate", u"20MHzRefClockRate"};

struct tTimebase {
    double frequency = 2e7; // Hz
    std::span<const u32> divisors = kTimebaseDivisors;
    std::span<const std::u16string_view> names = kTimebaseNames; // of the divided clocks
    std::string_view subExpertClass = "nZVQLX100::tFixedFreqTimebaseSubExpert";
    double referenceClock = 0.0; // Hz; 0 when the board can't be locked to one
    std::span<const double> referenceClockRates;
    std::span<const std::u16string_view> referenceClockSelectors;
};

inline constexpr tTimebase kPlainTimebase;
inline constexpr tTimebase kTimebaseWithReference{.referenceClock = 1e7,
                                                  .referenceClockRates = kReferenceClockRates,
                                                  .referenceClockSelectors = kReferenceClockSelectors};

}
