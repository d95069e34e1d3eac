// The mutation test: bytes from outside are damaged at random, and each input has to end in a result or an error code,
// without a crash, a hang, an exception or a huge allocation.
//
// MUTATION_SECONDS lets each test run that long, MUTATION_SEED sets the first seed. A failure prints its seed.
#pragma once

#include "tests/mutation/mutator.h"

#include <functional>

struct tMutationLimits {
    u32 usualInputs;
    std::size_t largestAllocation = 4 << 20; // bytes
};

// The function tries one input and gives its status code. Some inputs have to succeed, and some to be refused.
void runMutations(tMutationLimits limits, const std::function<i32(tMutator&)>& tryInput);

// Lets a fixture live for one input, so that a seed gives the same outcome whatever ran before it.
template <class Fixture> class tForOneInput : public Fixture {
    void TestBody() override {}
};
