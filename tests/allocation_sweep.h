// Runs a flow again and again, with each of its allocations failing once in turn:
//
//   sweepAllocations([&](tStatus2& status) { ... the flow, which keeps its results ... },
//                    [&](bool hasSucceeded) { ... the results are right, nothing stays held ... });
//
// Every case has to give kOutOfMemory or succeed, to leak nothing, and to let the next try work.
#pragma once

#include "framework/status/status.h"
#include "tests/allocations.h"

#include <gtest/gtest.h>

// The flow must not allocate outside the calls that it tests. Where allocations only repeat, a stride samples them.
// Gives the number of allocations, rounded up to the stride.
template <class Flow, class Check> std::size_t sweepAllocations(Flow flow, Check check, std::size_t stride = 1) {
    const auto succeed = [&] {
        tStatus2 status;
        flow(status);
        EXPECT_GE(status.getCode(), 0) << "without a failure";
        check(true);
    };
    succeed(); // what is created on first use is there from now on
    for (std::size_t index = 0; !testing::Test::HasFailure(); index += stride) {
        SCOPED_TRACE("allocation " + std::to_string(index));
        const std::ptrdiff_t before = getLiveAllocations();
        {
            tStatus2 status;
            {
                const tFailingAllocation failure(index);
                flow(status);
                if (!failure.hasHappened()) return index;
            }
            if (status.isFatal()) {
                EXPECT_EQ(status.getCode(), -50352) << status.getSourceFile() << ':' << status.getLine();
            }
            check(status.isNotFatal());
        }
        succeed();
        EXPECT_LE(getLiveAllocations(), before) << "leaked";
    }
    return 0;
}
