// Requests and allocations of a lab board's calibration fail once, one after the other. The error has to come back,
// each manager's constants have to be all old or all new, nothing may stay held or open, and the next try has to work.
// SWEEP_ALL in the environment takes the requests that only repeat, too.
#include "simulation/digitizer/digitizer.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/lab_board/calibration/calibrated_lab.h"

#include <set>

namespace {

using nSimulation::tRequest;
using enum tRequest::tReceiver;
using tRequests = const std::vector<tRequest>&;
using tPlaces = std::set<std::size_t>; // in a list of requests

constexpr tRequest kEndHold{driver, 6}, kStateCheck{driver, 34}, kReadScopeEEPROM{driver, 10002},
    kWriteScopeEEPROM{driver, 10003}, kInstrumentStart{instrument, 2}, kInputDetach{analogInputPhase, 4104},
    kScopeStop{digitizer, 269}, kScopeDetach{digitizerPhase, 4104};

tPlaces chooseAll(tRequests requests) {
    tPlaces places;
    while (places.size() < requests.size()) places.insert(places.size());
    return places;
}

// A request only repeats if it has followed the same request before. That is counted anew when the board's part is
// done, and when the scope's constants are written.
tPlaces skipRepeats(tRequests requests) {
    std::set<std::string> pairs;
    tPlaces places{0};
    for (std::size_t i = 1; i < requests.size(); ++i) {
        if (pairs.insert(requests[i - 1].toString() + requests[i].toString()).second) places.insert(i);
        if (requests[i] == kEndHold || requests[i] == kWriteScopeEEPROM) pairs.clear();
    }
    return places;
}

// The first check of the state, and the scope's reset, which comes before its EEPROM is read back at the very end.
tPlaces findAlwaysDropped(tRequests requests) {
    const std::size_t end = requests.size();
    tPlaces places{static_cast<std::size_t>(std::ranges::find(requests, kStateCheck) - requests.begin())};
    if (requests.back() == kReadScopeEEPROM) places.insert({end - 4, end - 3, end - 2});
    return places;
}

// The supply's task ends when its supplier is deleted, which has no status.
tPlaces findDroppedInSession(tRequests requests) {
    tPlaces places = findAlwaysDropped(requests);
    for (std::size_t i = 0; i < requests.size(); ++i)
        if (requests[i] == kInstrumentStart) places.insert({i + 1, i + 2, i + 3, i + 4, i + 5});
    return places;
}

// The board manager does not report how its EEPROM session and its hold end, nor the scope how it stops. A task
// detaches its primitives while its runtime is destroyed.
tPlaces findDroppedInSelfCalibration(tRequests requests) {
    tPlaces places = findAlwaysDropped(requests);
    bool isOfTask = false; // the calibration's own runtime has no routes
    for (std::size_t i = 0; i < requests.size(); ++i) {
        const tRequest& request = requests[i];
        if (request == kEndHold) places.insert({i - 4, i - 3, i - 2, i - 1, i});
        if (request.receiver == analogInput || request.receiver == router) isOfTask = request.receiver == router;
        if (request == kScopeStop || request == kScopeDetach || (request == kInputDetach && isOfTask)) places.insert(i);
    }
    return places;
}

class FailingLab : public CalibratedLab {
  protected:
    // Of the multifunction part without its dates and temperatures, of the instruments, and of the oscilloscope.
    std::vector<tBytes> getConstants() const {
        std::vector parts{getBytes(80, 400), getBytes(416, 736), getBytes(1536, 1856), getBytes(1856, 2048)};
        if (board->digitizerEEPROM)
            parts.emplace_back(board->digitizerEEPROM->bytes.begin(), board->digitizerEEPROM->bytes.end());
        return parts;
    }

    void runShortSession(tStatus2& outcome) {
        u32 token = open(outcome);
        calibrateTenVolts(outcome);
        calibrateSupply(1, outcome);
        if (token != 0) manager->closeExternalSession(kCommit, token, outcome);
    }

    // Of the chosen places it takes those that leave that remainder when they are divided by the number of shares.
    template <class Flow> void sweep(tPlaces choose(tRequests), tPlaces findDropped(tRequests), Flow flow,
                                     std::size_t remainder = 0, std::size_t shares = 1) {
        const tBytes factory = board->eeprom.bytes;
        const auto scopeFactory = board->digitizerEEPROM;
        const auto old = getConstants();
        const auto reset = [&] {
            board->eeprom.bytes = factory;
            if (scopeFactory) board->digitizerEEPROM->bytes = scopeFactory->bytes;
            board->clearRecords();
        };
        reset();
        ASSERT_EQ(codeOf(flow), 0);
        const std::vector<tRequest> requests = board->log.getRequests();
        const auto fresh = getConstants();
        ASSERT_NE(fresh, old);

        // The places ascend, so each run is also the next try of the request that failed before.
        const tPlaces dropped = findDropped(requests);
        for (const std::size_t i : getenv("SWEEP_ALL") ? chooseAll(requests) : choose(requests)) {
            if (i % shares != remainder) continue;
            SCOPED_TRACE(std::to_string(i) + " of " + std::to_string(requests.size()) + ", " + requests[i].toString());
            reset();
            board->log.failRequest(i, injected);
            const i32 code = codeOf(flow);
            ASSERT_GT(board->log.getRequests().size(), i);
            ASSERT_EQ(board->log.getRequests()[i], requests[i]);
            EXPECT_EQ(code, dropped.contains(i) ? 0 : injected);
            const auto now = getConstants();
            for (std::size_t part = 0; part < now.size(); ++part)
                EXPECT_TRUE(now[part] == fresh[part] || (code != 0 && now[part] == old[part])) << part;
            EXPECT_EQ(board->getHeldCount(), 0u);
            EXPECT_TRUE(isRouteConnected());
            u32 token = open(status);
            manager->closeExternalSession(kCommit, token, status);
            ASSERT_EQ(takeCode(), 0);
            EXPECT_EQ(getConstants(), now) << "nothing is left for a later commit";
        }
        reset();
        ASSERT_EQ(codeOf(flow), 0);
        EXPECT_EQ(getConstants(), fresh);
    }

    i32 injected = -4711;
};

TEST_F(FailingLab, ASession) {
    injected = -50150; // incomplete data give the same code, but do not keep other constants from being stored
    plugLab();
    sweep(chooseAll, findDroppedInSession, [&](tStatus2& outcome) { runShortSession(outcome); });
}

TEST_F(FailingLab, ASessionWithTheDigitizer) {
    plugLab(kLabWithDigitizer);
    sweep(chooseAll, findDroppedInSession, [&](tStatus2& outcome) { runShortSession(outcome); });
}

// The sweep is long, so its shares are tests of their own, which can run side by side.
constexpr std::size_t kShares = 4;
class FailingLabInShares : public FailingLab, public testing::WithParamInterface<std::size_t> {};
INSTANTIATE_TEST_SUITE_P(, FailingLabInShares, testing::Range<std::size_t>(0, kShares));

TEST_P(FailingLabInShares, ASelfCalibration) {
    plugLab(kLabWithDigitizer);
    board->digitizer->errors.ofRange = [](u32, u32 range, u32) {
        return nSimulation::tFrontEndErrors::tOfRange{1, 0.02 * nSimulation::tFrontEnd::getOffsetRange(range)};
    };
    const auto flow = [&](tStatus2& outcome) { manager->selfCalibrate(outcome); };
    sweep(skipRepeats, findDroppedInSelfCalibration, flow, GetParam(), kShares);
}

TEST_F(FailingLab, ASessionWithoutMemory) {
    plugLab();
    const tCalibrationContext steps[]{contextOf({{kPhysicalChannel, u"vpsPos"}, {kCalibrationOutput, 102.0}}),
                                      contextOf({{kPhysicalChannel, u"vpsPos"}, {kCalibrationReference, 1.5}})};
    sweepAllocations(
        [&](tStatus2& outcome) {
            u32 token = open(outcome);
            for (const tCalibrationContext& step : steps) collector->acquire(step, outcome);
            if (token != 0) manager->closeExternalSession(kDiscard, token, outcome);
        },
        [&](bool) {
            EXPECT_EQ(board->getHeldCount(), 0u);
            board->clearRecords();
        });
}

}
