// Runs the benchmarks, and ends with the table of the goals whose benchmarks have run.

#include "benchmarks/goals.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <optional>
#include <ostream>
#include <unistd.h>

namespace {

// Version 1.8 of the library has renamed the member that tells it.
template <class Run> bool hasFailed(const Run& run) {
    if constexpr (requires { run.error_occurred; })
        return run.error_occurred;
    else
        return run.skipped != 0;
}

class tGoalReporter final : public benchmark::ConsoleReporter {
  public:
    tGoalReporter() : ConsoleReporter(isatty(STDOUT_FILENO) ? OO_Color : OO_None) {}

    bool hasFailure() const { return failed; }

  private:
    struct tResult {
        double seconds; // of processor time for one iteration; the least of all repetitions
        double heapKB;
    };

    void ReportRuns(const std::vector<Run>& runs) override {
        ConsoleReporter::ReportRuns(runs);
        for (const Run& run : runs) {
            failed = failed || hasFailed(run);
            if (hasFailed(run) || run.run_type != Run::RT_Iteration) continue;
            const std::string& arguments = run.run_name.args;
            const auto heap = run.counters.find("heapKB");
            const tResult result{run.cpu_accumulated_time / static_cast<double>(run.iterations),
                                 heap == run.counters.end() ? 0.0 : heap->second.value};
            const std::string name = run.run_name.function_name + (arguments.empty() ? "" : "/" + arguments);
            double& best = results.try_emplace(name, result).first->second.seconds;
            best = std::min(best, result.seconds);
        }
    }

    std::optional<double> getRatio(const tGoal& goal) const {
        const auto measured = results.find(goal.benchmark), baseline = results.find(goal.baseline);
        if (measured == results.end()) return {};
        if (goal.baseline == std::string_view(kOneMillisecond)) return measured->second.seconds * 1e3;
        if (goal.baseline == std::string_view(kOneKilobyte)) return measured->second.heapKB;
        if (baseline == results.end()) return {};
        return measured->second.seconds / baseline->second.seconds;
    }

    void Finalize() override {
        GetOutputStream().flush();
        std::printf("\n%-50s %-42s %8s %7s\n", "goal", "baseline", "ratio", "limit");
        std::size_t met = 0, missed = 0;
        for (const tGoal& goal : getGoals()) {
            const std::optional<double> ratio = getRatio(goal);
            if (!ratio) continue;
            const bool isMet = *ratio <= goal.limit;
            ++(isMet ? met : missed);
            std::printf("%-50s %-42s %8.3g %7.3g  %s\n", goal.what, goal.baseline, *ratio, goal.limit,
                        isMet ? "met" : "MISSED");
        }
        std::printf("%zu met, %zu missed, %zu not measured\n", met, missed, getGoals().size() - met - missed);
    }

    std::map<std::string, tResult> results; // by the benchmark's name and arguments
    bool failed = false;
};

}

int main(int count, char** words) {
    benchmark::Initialize(&count, words);
    if (benchmark::ReportUnrecognizedArguments(count, words)) return 1;
    tGoalReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    benchmark::Shutdown();
    return reporter.hasFailure() ? 1 : 0;
}
