// What supervisors share: taking several things as one, and finding back from wherever they stand.

#include "framework/runtime/passive_supervisor.h"
#include "plugin/support/reserver.h"
#include "plugin/support/state_tracker.h"

#include <gtest/gtest.h>
#include <string>

namespace {

using nZVMRTB100::iReserver;
using nZVMRTB100::tMultiReserver;
using nZVMRTB100::unwindSupervisorState;

class tNotedReserver final : public iReserver {
  public:
    tNotedReserver(char letter, i32 reserveCode, i32 unreserveCode, std::string& calls)
        : name(letter), onReserve(reserveCode), onUnreserve(unreserveCode), log(calls) {}
    void reserve(tStatus2& status) override { note('+', onReserve, status); }
    void unreserve(tStatus2& status) override { note('-', onUnreserve, status); }

  private:
    void note(char sign, i32 code, tStatus2& status) {
        log += {sign, name};
        if (code != 0) raise(status, code);
    }
    char name;
    i32 onReserve, onUnreserve;
    std::string& log;
};

TEST(MultiReserver, ReservesAllOrNoneAndGivesBackAll) {
    std::string calls;
    tNotedReserver a('a', 0, 2, calls), b('b', 0, 0, calls), c('c', -7, -1, calls), d('d', 0, 0, calls);
    tMultiReserver failing;
    for (auto* child : {&a, &b, &c, &d}) failing.addReserver(*child);
    tStatus2 status;
    failing.reserve(status);
    EXPECT_EQ(calls, "+a+b+c-b-a");
    EXPECT_EQ(status.getCode(), -7);

    calls.clear();
    tMultiReserver all;
    for (auto* child : {&a, &b, &c}) all.addReserver(*child);
    tStatus2 old(5);
    all.unreserve(old);
    EXPECT_EQ(calls, "-c-b-a");
    EXPECT_EQ(old.getCode(), -1);
    all.unreserve(old);
    EXPECT_EQ(calls, "-c-b-a-c-b-a") << "an error must not keep anything reserved";
}

TEST(StateTracker, FollowsPhasesAndRequests) {
    struct tCase {
        std::vector<u32> handled, requests;
        u32 failing;
        tSupervisorState state;
    };
    using enum tSupervisorState;
    const tCase cases[] = {
        {{}, {4096, 4097, 4098, 4099}, 0, committed},
        {{}, {4096, 4097, 4098}, 4098, attached},       // a way forward counts only when it succeeded
        {{}, {4096, 4097, 4098, 4103}, 4103, attached}, // a way back always
        {{}, {4098, 4105}, 0, reserved},
        {{}, {2, 4105}, 0, committed},
        {{1, 4100}, {2, 3}, 0, prepared},
        {{4}, {2, 3}, 0, started},
        {{}, {2, 3}, 0, committed},
        {{1}, {4100, 4101}, 0, started},
        {{2, 3}, {4100, 4101}, 0, committed},
        {{1}, {1, 4}, 0, committed},
        {{1}, {1, 99}, 0, started},
    };
    for (const tCase& test : cases) {
        tSupStateTracker tracker;
        for (const u32 request : test.handled) tracker.handle(request);
        for (const u32 request : test.requests) tracker.onRequest(request, tStatus2(request == test.failing ? -1 : 0));
        EXPECT_EQ(tracker.getState(), test.state) << "case " << &test - cases;
    }
}

// Knows only requests; the last one fails.
class tNotedSupervisor final
    : public tPassiveSupervisor<nZVORB100::tInterface<tNotedSupervisor, iPrimitiveSupervisor>> {
  public:
    void initialize(const nZVMRL100::iPrimitiveSettings&, nZVORB100::tObject&, tStatus2&) override {}
    void setSettings(const nZVMRL100::iPrimitiveSettings&, tStatus2&) override {}
    void control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                 tStatus2& status) override {
        requests.push_back(request);
        raise(status, -static_cast<i32>(request));
    }

    std::vector<u32> requests;
};

TEST(StateTracker, TakesBackWhatIsInEffectAndHandled) {
    const std::pair<u32, std::vector<u32>> cases[] = {{4099, {}}, {1, {4}}, {4100, {4101, 4}}, {2, {3, 4101, 4}}};
    for (const auto& [last, expected] : cases) {
        tSupStateTracker tracker;
        for (const u32 request : {3u, 4101u, 4u}) tracker.handle(request);
        tracker.onRequest(last, tStatus2());
        tNotedSupervisor supervisor;
        tStatus2 status;
        unwindSupervisorState(tracker, supervisor, status);
        EXPECT_EQ(supervisor.requests, expected);
        EXPECT_EQ(status.getCode(), expected.empty() ? 0 : -static_cast<i32>(expected.front()));
    }
    tSupStateTracker onlyStops;
    onlyStops.handle(4);
    onlyStops.onRequest(2, tStatus2());
    tNotedSupervisor supervisor;
    tStatus2 status;
    unwindSupervisorState(onlyStops, supervisor, status);
    EXPECT_EQ(supervisor.requests, std::vector<u32>{4});
}

}
