#include "tests/mutation/mutation_run.h"

#include "tests/allocations.h"
#include "tests/environment_number.h"

#include <chrono>
#include <csignal>
#include <gtest/gtest.h>
#include <map>
#include <unistd.h>

// A sanitizer's report ends in a signal, so that the seed is printed.
extern "C" const char* __asan_default_options() { return "abort_on_error=1"; }
extern "C" const char* __ubsan_default_options() { return "abort_on_error=1:print_stacktrace=1"; }

namespace {

constexpr unsigned kSecondsOfAHang = 300;

char seedLine[32];

void printSeedAndEnd(int number) {
    [[maybe_unused]] const auto written = write(STDERR_FILENO, seedLine, std::char_traits<char>::length(seedLine));
    std::signal(number, SIG_DFL);
    std::raise(number);
}

// The signals that a sanitizer handles are left to it.
void catchFatalSignals() {
    for (const int number : {SIGABRT, SIGALRM, SIGBUS, SIGFPE, SIGSEGV}) {
        struct sigaction present {};
        sigaction(number, nullptr, &present);
        if (present.sa_handler == SIG_DFL) std::signal(number, printSeedAndEnd);
    }
}

}

void runMutations(tMutationLimits limits, const std::function<i32(tMutator&)>& tryInput) {
    using tClock = std::chrono::steady_clock;
    const u32 first = getEnvironmentNumber("MUTATION_SEED", 1), seconds = getEnvironmentNumber("MUTATION_SECONDS", 0);
    const auto end = tClock::now() + std::chrono::seconds(seconds);
    catchFatalSignals();

    std::map<i32, u32> outcomes;
    u32 inputs = 0;
    for (; seconds != 0 ? tClock::now() < end : inputs < limits.usualInputs; ++inputs) {
        std::snprintf(seedLine, sizeof seedLine, "MUTATION_SEED=%u\n", first + inputs);
        tMutator mutator(first + inputs);
        largestAllocation = 0;
        alarm(kSecondsOfAHang);
        EXPECT_NO_THROW(++outcomes[tryInput(mutator)]);
        alarm(0);
        EXPECT_LE(largestAllocation, limits.largestAllocation);
        if (testing::Test::HasFailure()) FAIL() << seedLine;
    }

    std::cout << inputs << " inputs, by code:";
    for (const auto& [code, count] : outcomes) std::cout << ' ' << code << " (" << count << ')';
    std::cout << '\n';
    EXPECT_TRUE(outcomes.contains(0) && outcomes.size() > 1);
}
