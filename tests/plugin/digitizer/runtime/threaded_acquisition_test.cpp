// What the acquisition types with a thread have in common: changing between them, failures, and their end.

#include "tests/allocation_sweep.h"
#include "tests/plugin/digitizer/runtime/threaded_scope.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <random>
#include <thread>

namespace {

using namespace nDigitizerRequest;

// 0 to 2 are the thread modes of random-interleaved sampling.
constexpr u32 kSoftware = 3, kPlain = 4;

void select(tThreadedScope& scope, u32 kind) {
    if (kind < kSoftware) return scope.selectRis(kind);
    if (kind == kSoftware) return scope.selectSoftwareTrigger();
    scope.selectPlain();
    scope.driveBySample([](i64 sample) { return sample >= 100; });
}

// A pass that does not end by itself.
void startWithoutSignal(tThreadedScope& scope, u32 kind) {
    select(scope, kind);
    scope.drive(0, nSimulation::constant(0));
    scope.start();
}

bool acquire(tThreadedScope& scope, u32 kind) {
    scope.commit();
    scope.stop();
    select(scope, kind);
    scope.start();
    return kind < kSoftware ? scope.fetchesTheFineSine() : scope.fetchesTheStep();
}

std::array<double, 3> askProgress(tThreadedScope& scope) {
    i32 isDone = 0;
    u32 records = 0;
    double samples = 0;
    scope.getPrimitive().isDone(isDone, scope.status);
    scope.getPrimitive().getRecordsDone(records, scope.status);
    scope.getPrimitive().getAvailableSamples(samples, scope.status);
    return {1.0 * isDone, 1.0 * records, samples};
}

TEST(ThreadedAcquisition, TheTypesFollowEachOtherInAnyOrder) {
    tVirtualClock clock;
    tThreadedScope scope;
    std::mt19937 random(1);
    for (int step = 0; step < 40; ++step) {
        const auto before = static_cast<u32>(random() % kPlain), kind = static_cast<u32>(random() % (kPlain + 1));
        SCOPED_TRACE(testing::Message() << "step " << step << ": " << before << ", then " << kind);
        startWithoutSignal(scope, before);
        ASSERT_EQ(askProgress(scope), (std::array<double, 3>{0, 0, 0}));
        if (step % 2) startWithoutSignal(scope, kind); // takes over from a running pass
        ASSERT_TRUE(acquire(scope, kind));
        if (kind != kPlain) {
            ASSERT_EQ(askProgress(scope), (std::array<double, 3>{1, 1, 1.0 * scope.u.ris.recordLength}));
        }
        ASSERT_EQ(scope.takeCode(), 0);
    }
}

TEST(ThreadedAcquisition, ASoftwareTriggerAroundRisHasNoRecord) {
    tVirtualClock clock;
    tThreadedScope scope;
    ASSERT_TRUE(acquire(scope, 0));
    startWithoutSignal(scope, 1); // it takes over from a running pass of its inner type
    while (!scope.digitizer.isAcquiring()) std::this_thread::yield();
    scope.selectSoftwareTrigger();
    scope.u.timing.acquisitionType = tUserModeSettings::tAcqType::randomInterleaved;
    scope.start();
    scope.fetch({0}, 10, -1);
    EXPECT_EQ(scope.takeCode(), -213402) << "nor does it give the last one";
    scope.u.timing.word68 = 0;
    scope.start();
    EXPECT_EQ(scope.takeCode(), -223403);
}

TEST(ThreadedAcquisition, EveryRequestMayFail) {
    tVirtualClock clock;
    for (const u32 kind : {0u, 1u, kSoftware}) {
        // Polls of the same record only repeat each other.
        for (std::size_t index = 0;; index += index < 60 ? 1 : 7) {
            SCOPED_TRACE(testing::Message() << "kind " << kind << ", request " << index);
            tThreadedScope scope;
            select(scope, kind);
            scope.u.ris.hitsPerBin = 1;
            scope.ship();
            scope.board.log.clear();
            scope.board.log.failRequest(index, -12345);
            scope.start();
            kind < kSoftware ? scope.fetchesTheFineSine() : scope.fetchesTheStep();
            const auto requests = scope.board.log.getRequests();
            if (index >= requests.size()) {
                scope.board.log.failRequest(0, 0);
                break;
            }
            ASSERT_EQ(scope.takeCode(), -12345) << requests[index].toString();
            // Before the pass come the settings and the commit; after a search comes the caller's own fetch.
            const bool isOfThePass = index > 1 && (kind < kSoftware || index + 1 < requests.size());
            if (isOfThePass) { EXPECT_EQ(requests.back().number, kStop); }
            EXPECT_EQ(scope.runtime->getDeviceAccesses().getCount(), 0);
            ASSERT_TRUE(acquire(scope, kind));
        }
    }
}

// Only allocations of the caller's thread fail, which in mode 0 are those of the pass too.
TEST(ThreadedAcquisition, EveryAllocationMayFail) {
    tVirtualClock clock;
    for (const u32 kind : {0u, 1u, kSoftware}) {
        SCOPED_TRACE(testing::Message() << "kind " << kind);
        tThreadedScope scope;
        select(scope, kind);
        scope.u.ris.binCount = scope.u.ris.hitsPerBin = 1;
        scope.u.fetch.fetchSampleCountA = scope.u.fetch.fetchSampleCountB = 20;
        scope.u.fetch.readDataType = tDataType(tDataType::kI8);
        scope.drive(1, nSimulation::constant(0.55));
        scope.commit();
        iMegaPrimitive& primitive = scope.getPrimitive();
        primitive.setSettings(scope.u);
        const u32 channel = 1;
        tFetched<i8> fetched(1, 20);
        sweepAllocations(
            [&](tStatus2& status) {
                scope.startTime = scope.board.getTime();
                scope.runtime->control(scope.kMega, tControlOperation::kStart, nullptr, nullptr, status);
                primitive.fetch({&channel, 1}, -1, fetched.targets, fetched.infos, status);
            },
            [&](bool hasSucceeded) {
                EXPECT_TRUE(!hasSucceeded || fetched.samples[0] == std::vector<i8>(20, 64));
                std::ranges::fill(fetched.samples[0], 0);
                scope.stop();
                EXPECT_FALSE(scope.digitizer.isAcquiring());
                EXPECT_EQ(scope.runtime->getDeviceAccesses().getCount(), 0);
                scope.board.log.clear();
            });
    }
}

std::size_t countThreads() {
    return static_cast<std::size_t>(std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}));
}

// On the real clock, and so slowly that a wait for the next samples would take seconds.
TEST(ThreadedAcquisition, TheRuntimeCanGoDuringAPass) {
    std::thread([] {}).join(); // a sanitizer starts a thread of its own with the first one
    const std::size_t threads = countThreads();
    for (const u32 kind : {0u, 1u, 2u, kSoftware}) {
        tThreadedScope scope;
        select(scope, kind);
        scope.k.acquisition.timebaseDivisor = 100'000'000;
        scope.start();
        while (kind != 0 && scope.countRequests(kind == kSoftware ? kFetchData : kQuery) == 0)
            std::this_thread::yield();
        const u64 before = getClock().getCounter();
        scope.runtime.reset();
        EXPECT_LT(getClock().getCounter() - before, 5'000'000'000u) << "no timeout was waited for";
        EXPECT_FALSE(scope.digitizer.isAcquiring());
        EXPECT_EQ(scope.board.getHeldCount(), 0u);
        // The system lists a thread a little longer than it can be joined.
        for (int i = 0; i < 1000 && countThreads() > threads; ++i) getClock().sleep(1'000'000);
        EXPECT_LE(countThreads(), threads) << kind;
    }
}

}
