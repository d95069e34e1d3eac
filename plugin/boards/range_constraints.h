#pragma once
// Which ranges of an analog input are left in a given configuration: rules take ranges away, one after the other.

#include "framework/types.h"

#include <bitset>
#include <optional>
#include <span>

namespace nBoards {

// A set of ranges: bit n stands for entry n in the list of ranges.
using tRangeSet = std::bitset<32>;

struct tRangeConstraint {
    u32 range;
    bool keepsIt = false; // true: removes all other ranges; false: removes this range
    // What the configuration has to be. What is not given matches any.
    std::optional<u32> firstTerminal = {}, secondTerminal = {}, wiring = {}, measurement = {}, bridge = {};
    std::optional<u64> key = {};
};

// The configuration of a front end. The default values stand for no particular front end.
struct tAIFrontEndIntervalConstraintAlgorithm {
    u32 firstTerminal, secondTerminal;
    u32 wiring = 5, measurement = 42, bridge = 4;
    u64 key = 0;

    constexpr bool matches(const tRangeConstraint& rule) const {
        const auto fits = [](const auto& wanted, auto is) { return !wanted || *wanted == is; };
        return fits(rule.firstTerminal, firstTerminal) && fits(rule.secondTerminal, secondTerminal) &&
               fits(rule.wiring, wiring) && fits(rule.measurement, measurement) && fits(rule.bridge, bridge) &&
               fits(rule.key, key);
    }

    tRangeSet compute(std::size_t rangeCount, std::span<const tRangeConstraint> rules) const {
        tRangeSet left = tRangeSet((1ull << rangeCount) - 1);
        for (const tRangeConstraint& rule : rules)
            if (matches(rule)) {
                const tRangeSet named = tRangeSet(1ull << rule.range);
                left &= rule.keepsIt ? named : ~named;
            }
        return left;
    }
};

}
