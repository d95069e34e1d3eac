// What reaches a running task: a new update rate, and waiting for the next sample clock.

#include "framework/attributes/catalogue/timing.h"
#include "framework/runtime/task.h"
#include "framework/status/catalogue/timing.h"
#include "plugin/experts/timing/update_rate_committal_strategy.h"
#include "plugin/experts/timing/wait_for_next_sample_clock_expert.h"

#include <gtest/gtest.h>
#include <limits>

namespace nZVQLX100 {
namespace {

// Keeps the requests that it gets and gives a preset answer.
struct tAnsweringTask final : tTask {
    // The value is the first u32 of the input block, or 0 when the request came without one.
    struct tRequest {
        u32 primitive, kind, value;
        friend bool operator==(const tRequest&, const tRequest&) = default;
    };
    std::vector<tRequest> requests;
    // The answer goes into the output block. An outcome other than 0 is raised as a status code.
    u32 answer = 1;
    i32 outcome = 0;

    bool control(const tControlOperation& request, tFixedSizeControlParameterBlock* in,
                 tFixedSizeControlParameterBlock* out, tStatus2& status) override {
        // A fatal status on entry leaves no request behind, so an empty list means that nothing
        // reached the task.
        if (status.isFatal()) return false;
        requests.push_back({request.primitiveID, request.kind, in ? in->readU32(status) : 0});
        if (out) out->writeU32(answer, status);
        // Raised after the request is kept and the answer written, so a test can still see what
        // was sent when the task reports an error.
        if (outcome != 0) raise(status, outcome);
        return true;
    }
};

TEST(UpdateRate, ReachesTheTaskThatRuns) {
    // The rows build on each other, since a refused rate leaves the last accepted one in force:
    // 2e7 / 7 from the second row stays until the last. There, 1.0 would need a divisor of
    // 20000000; it is held at 1000000, which gives 20.0 and a warning. A rate of 2e7 would need a
    // divisor of 1, below the smallest one of 2, and is refused before anything is sent.
    const struct {
        double wanted;
        u32 answer;
        i32 outcome;
        i32 code;
        u32 sent; // 0 for nothing
        double rate;
        u32 divisor;
    } cases[]{
        {2000.0, 1, 0, 0, 10000, 2000.0, 10000},
        {3e6, 1, 0, 0, 7, 2e7 / 7, 7},
        {2e7 / 7, 1, 0, 0, 0, 2e7 / 7, 7},   // in force already
        {5000.0, 0, 0, 0, 4000, 2e7 / 7, 7}, // not taken
        {5000.0, 1, -88709, -88709, 4000, 2e7 / 7, 7},
        {2e7, 1, 0, -200490, 0, 2e7 / 7, 7},
        {std::numeric_limits<double>::quiet_NaN(), 1, 0, -200490, 0, 2e7 / 7, 7},
        {1.0, 1, 0, 200027, 1000000, 20.0, 1000000},
    };
    tAnsweringTask task;
    tAttribute<double> rate{kSampleClockRate}, timebaseRate{kTimebaseRate};
    tAttribute<u32> divisor{kSampleClockDivisor};
    tStatus2 status;
    rate.setDefaultValue(1000.0, status);
    timebaseRate.setDefaultValue(2e7, status);
    // Fits the other two defaults: 2e7 / 20000 is the rate of 1000.0 that the strategy starts
    // from.
    divisor.setDefaultValue(20000, status);
    tUpdateRateCommittalStrategy strategy(task, {5, 262}, timebaseRate, divisor, 1000.0, 2, 1000000, status);
    // From here on, setting the rate goes through the strategy and so to the task. The defaults
    // above were set before that.
    rate.setCommittalStrategy(&strategy);

    for (const auto& expected : cases) {
        task.answer = expected.answer;
        task.outcome = expected.outcome;
        // Without this, a request of the row before would be counted again.
        task.requests.clear();
        tStatus2 outcome;
        rate.setValue(tAttributeState::byUser, expected.wanted, outcome);
        EXPECT_EQ(outcome.getCode(), expected.code) << expected.wanted;
        // The attribute holds the rate that the divisor really gives, not the wanted one: 3e6
        // reads back as 2e7 / 7.
        EXPECT_EQ(rate.getActualValue(), expected.rate) << expected.wanted;
        EXPECT_EQ(divisor.getActualValue(), expected.divisor) << expected.wanted;
        // Stops the test when the count is wrong, because the next line reads the first request.
        ASSERT_EQ(task.requests.size(), expected.sent != 0 ? 1u : 0u) << expected.wanted;
        if (expected.sent != 0) { EXPECT_EQ(task.requests[0], (tAnsweringTask::tRequest{5, 262, expected.sent})); }
    }
}

TEST(WaitForNextSampleClock, SendsATimeoutOnlyWhenTheTaskDoesNotKnowIt) {
    // Kind 401 carries a timeout and 400 does without one, so the order of the rows matters. The
    // timeout of 10.0 is sent again after kTimedOut, but not after the warning, which counts as
    // accepting it. The error kMissedSampleClock in the fourth row does not undo that, and the
    // fifth still sends 400. A changed timeout needs 401 again.
    const struct {
        double timeout;
        i32 outcome, code;
        bool isLate;
        u32 kind, value; // 0 when nothing is sent
    } cases[]{
        {-10.0, 0, -200453, false, 0, 0},
        {10.0, kTimedOut, -200475, false, 401, 10000},
        {10.0, kMissedSampleClockWarning, 209802, true, 401, 10000}, // the first one was not accepted
        {10.0, kMissedSampleClock, -209802, true, 400, 0},
        {10.0, 0, 0, false, 400, 0},
        {-1.0, 0, 0, false, 401, 0xFFFFFFFF},
    };
    tAnsweringTask task;
    tWaitForNextSampleClockExpert expert(task);
    expert.setPrimitive(7);
    for (const auto& expected : cases) {
        task.outcome = expected.outcome;
        task.requests.clear();
        tStatus2 outcome;
        // A missed sample clock makes the result true whether the task reports it as a warning or
        // as an error. A plain timeout does not.
        EXPECT_EQ(expert.waitForNextSampleClock(expected.timeout, outcome), expected.isLate);
        EXPECT_EQ(outcome.getCode(), expected.code) << expected.timeout;
        if (expected.kind == 0) {
            EXPECT_TRUE(task.requests.empty());
        } else {
            EXPECT_EQ(task.requests.at(0), (tAnsweringTask::tRequest{7, expected.kind, expected.value}));
        }
    }
    // The last row had -1.0 accepted, so the same timeout would now go out as 400 if the expert
    // did not forget it along with the old primitive.
    expert.setPrimitive(8);
    tStatus2 status;
    expert.waitForNextSampleClock(-1.0, status);
    EXPECT_EQ(task.requests.back().kind, 401u) << "another primitive does not know the timeout yet";
}

TEST(WaitForNextSampleClock, RoundsATimeoutUpToMilliseconds) {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    // A part of a millisecond counts as a whole one: 0.0005 s becomes 1. The value 0xFFFFFFFF
    // means waiting without end, for -1.0 and infinity. So 4294967.294 s is the longest finite
    // timeout, and 4294967.295 s, which would give that same number, is refused. Refused values,
    // NaN among them, yield 0 and an error.
    const struct {
        double seconds;
        u32 milliseconds;
        i32 code;
    } cases[]{{10.0, 10000, 0},
              {0.0, 0, 0},
              {0.0005, 1, 0},
              {-1.0, 0xFFFFFFFF, 0},
              {infinity, 0xFFFFFFFF, 0},
              {4294967.294, 4294967294, 0},
              {4294967.295, 0, -200453},
              {-2.0, 0, -200453},
              {std::numeric_limits<double>::quiet_NaN(), 0, -200453}};
    for (const auto& expected : cases) {
        tStatus2 outcome;
        EXPECT_EQ(convertTimeout(expected.seconds, outcome), expected.milliseconds) << expected.seconds;
        EXPECT_EQ(outcome.getCode(), expected.code) << expected.seconds;
    }
}

}
}
