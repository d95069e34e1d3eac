#include "framework/platform/instruction_set.h"

#include <algorithm>
#include <atomic>

namespace {

tInstructionSet askProcessor() {
#ifdef __x86_64__
    __builtin_cpu_init();
    if (__builtin_cpu_supports("avx512f") && __builtin_cpu_supports("avx512bw") && __builtin_cpu_supports("avx512dq") &&
        __builtin_cpu_supports("avx512vl"))
        return tInstructionSet::avx512;
    if (__builtin_cpu_supports("avx2")) return tInstructionSet::avx2;
#endif
    return tInstructionSet::baseline;
}

std::atomic<tInstructionSet> current = askProcessor();

}

tInstructionSet getInstructionSet() { return current.load(std::memory_order_relaxed); }

tInstructionSetLimit::tInstructionSetLimit(tInstructionSet best) : previous(current) {
    current = std::min(previous, best);
}

tInstructionSetLimit::~tInstructionSetLimit() { current = previous; }
