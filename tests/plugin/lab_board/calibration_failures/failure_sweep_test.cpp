// Requests and allocations of a lab board's calibration fail once, one after the other. The error has to come back,
// each manager's constants have to be all old or all new, nothing may stay held or open, and the next try has to work.
#include "simulation/digitizer/digitizer.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/lab_board/calibration/calibrated_lab.h"

#include <set>

namespace {

using nSimulation::tRequest;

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

    // Fails the first and the last request of each kind, or of each receiver; SWEEP_ALL takes many more.
    template <class Flow> void sweep(bool takesEachKind, Flow flow) {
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

        std::map<std::pair<tReceiver, u32>, std::size_t> last;
        std::set<std::size_t> chosen;
        for (std::size_t i = 0; i < requests.size(); ++i) {
            const bool isFirst =
                last.insert_or_assign({requests[i].receiver, takesEachKind ? requests[i].number : 0}, i).second;
            if (isFirst || (getenv("SWEEP_ALL") && (takesEachKind || i % 23 == 0))) chosen.insert(i);
        }
        for (const auto& [kind, place] : last) chosen.insert(place);

        for (const std::size_t i : chosen) {
            SCOPED_TRACE(std::to_string(i) + " of " + std::to_string(requests.size()) + ", " + requests[i].toString());
            reset();
            board->log.failRequest(i, -4711);
            const i32 code = codeOf(flow);
            ASSERT_GT(board->log.getRequests().size(), i);
            const auto now = getConstants();
            if (code == 0) {
                EXPECT_TRUE(isDropped(requests[i], i + 4 >= requests.size()));
                EXPECT_EQ(now, fresh);
            } else {
                EXPECT_EQ(code, -4711);
            }
            for (std::size_t part = 0; part < now.size(); ++part)
                EXPECT_TRUE(now[part] == old[part] || now[part] == fresh[part]) << part;
            EXPECT_EQ(board->getHeldCount(), 0u);
            EXPECT_TRUE(isRouteConnected());
            u32 token = open(status);
            manager->closeExternalSession(kDiscard, token, status);
            ASSERT_EQ(takeCode(), 0);
        }
        reset();
        ASSERT_EQ(codeOf(flow), 0);
        EXPECT_EQ(getConstants(), fresh);
    }

    // The first check of the state, the end of a task that is destroyed, and the reset after the oscilloscope's
    // session.
    static bool isDropped(const tRequest& request, bool isAtTheEnd) {
        const auto [receiver, number] = request;
        if (receiver == tReceiver::driver)
            return number == 34 || (isAtTheEnd && (number == 19 || number == 11 || number == 1));
        if (receiver == tReceiver::instrument) return number == 3 || number == 4 || number == 4101;
        if (receiver == tReceiver::instrumentPhase || receiver == tReceiver::digitizerPhase) return number >= 4102;
        return request == tRequest{tReceiver::digitizer, 269};
    }
};

TEST_F(FailingLab, ASession) {
    plugLab();
    sweep(true, [&](tStatus2& outcome) { runShortSession(outcome); });
}

TEST_F(FailingLab, ASessionWithTheDigitizer) {
    plugLab(kLabWithDigitizer);
    sweep(true, [&](tStatus2& outcome) { runShortSession(outcome); });
}

TEST_F(FailingLab, ASelfCalibration) {
    plugLab(kLabWithDigitizer);
    board->digitizer->errors.ofRange = [](u32, u32 range, u32) {
        return nSimulation::tFrontEndErrors::tOfRange{1, 0.02 * nSimulation::tFrontEnd::getOffsetRange(range)};
    };
    sweep(false, [&](tStatus2& outcome) { manager->selfCalibrate(outcome); });
}

TEST_F(FailingLab, ASessionWithoutMemory) {
    plugLab();
    const tCalibrationContext steps[]{contextOf({{6389, u"vpsPos"}, {10758, 102.0}}),
                                      contextOf({{6389, u"vpsPos"}, {8960, 1.5}})};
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
