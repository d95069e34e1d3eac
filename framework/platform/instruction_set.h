#pragma once
// Runs a loop with the widest vectors that the processor has. The loop is compiled once for each instruction set, and
// gives the same bits with all of them, since the build lets the compiler neither reorder nor fuse arithmetic.

enum class tInstructionSet { baseline, avx2, avx512 };

// The best one that the processor has, unless it is limited. The processor also has all before it.
tInstructionSet getInstructionSet();

// Keeps the process from using a better instruction set than the given one for as long as this lives.
class tInstructionSetLimit {
  public:
    explicit tInstructionSetLimit(tInstructionSet best);
    ~tInstructionSetLimit();
    tInstructionSetLimit(const tInstructionSetLimit&) = delete;
    tInstructionSetLimit& operator=(const tInstructionSetLimit&) = delete;

  private:
    tInstructionSet previous;
};

// `flatten` inlines the loop and all that it calls, so that they are compiled for the instruction set of the function.
namespace nVectorized {

[[gnu::flatten, gnu::noinline]] void runBaseline(auto loop) { loop(); }
#ifdef __x86_64__
[[gnu::flatten, gnu::target("avx2")]] void runAvx2(auto loop) { loop(); }
[[gnu::flatten, gnu::target("avx512f,avx512bw,avx512dq,avx512vl")]] void runAvx512(auto loop) { loop(); }
#endif

}

void runVectorized(auto loop) {
#ifdef __x86_64__
    switch (getInstructionSet()) {
    case tInstructionSet::avx512: return nVectorized::runAvx512(loop);
    case tInstructionSet::avx2: return nVectorized::runAvx2(loop);
    case tInstructionSet::baseline: break;
    }
#endif
    nVectorized::runBaseline(loop);
}
