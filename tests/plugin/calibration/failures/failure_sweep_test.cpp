// Requests and allocations of a calibration fail once, one after the other. The error has to come back, each area has
// to be all old or all new, nothing may stay held or running, and the next try has to work.

#include "plugin/calibration/board/calibration_helpers.h"
#include "plugin/hardware/eeprom/runtime_manager.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/calibration/calibrated_board.h"

#include <set>

namespace {

using nSimulation::tRequest;

class FailingCalibration : public CalibratedBoard, public testing::WithParamInterface<std::tuple<u32, bool>> {
  protected:
    i32 calibrate() {
        return codeOf([&](tStatus2& outcome) { isSession ? runSession(outcome) : manager->selfCalibrate(outcome); });
    }
    // Without the date.
    tBytes getConstants(u32 area) const {
        tBytes bytes = getArea(area);
        bytes.erase(bytes.begin(), bytes.begin() + 8);
        return bytes;
    }

    const bool isSession = std::get<1>(GetParam());
};

// Each kind of request fails at its first place, and those of driver and EEPROM at their last one too. A session
// measures as a self-calibration does, so there one failure of each other receiver stands for all. SWEEP_ALL takes
// every request.
std::set<std::size_t> sample(const std::vector<tRequest>& requests, bool isSession) {
    std::set<std::size_t> chosen;
    std::map<std::pair<tRequest::tReceiver, u32>, std::size_t> last;
    for (std::size_t i = 0; i < requests.size(); ++i) {
        const auto [receiver, number] = requests[i];
        const bool isOfManager = receiver == tRequest::tReceiver::driver || receiver == tRequest::tReceiver::eeprom;
        const auto [place, isFirst] = last.try_emplace({receiver, isSession && !isOfManager ? 0 : number}, i);
        if (isOfManager) place->second = i;
        if (isFirst || getenv("SWEEP_ALL")) chosen.insert(i);
    }
    for (const auto& [kind, place] : last) chosen.insert(place);
    return chosen;
}

TEST_P(FailingCalibration, LeavesNothingHalfDone) {
    plug({.productID = std::get<0>(GetParam())});
    const tBytes factory = board->eeprom.bytes, old = getConstants(kSelf);
    ASSERT_EQ(calibrate(), 0);
    const std::vector<tRequest> requests = board->log.getRequests();
    const tBytes fresh = getConstants(kSelf);
    const std::size_t closing = requests.size() - 5; // of the storage: four requests; and the end of the hold

    for (const std::size_t i : sample(requests, isSession)) {
        SCOPED_TRACE(std::to_string(i) + ", " + requests[i].toString());
        board->eeprom.bytes = factory;
        board->clearRecords();
        board->log.failRequest(i, -4711);
        EXPECT_EQ(calibrate(), !isSession && i >= closing ? 0 : -4711);
        ASSERT_EQ(board->log.getRequests().at(i), requests[i]);
        for (const u32 area : {kSelf, kExternal}) EXPECT_TRUE(getConstants(area) == old || getConstants(area) == fresh);
        EXPECT_EQ(board->getAnalog().getVolts(274, 257, 0), 0.0);
        EXPECT_EQ(board->getHeldCount(), 0u);
        getInputError(5.0, 0.5);

        // Elsewhere the next case is the next try: it has to get beyond this request.
        if (i % 8 != 0 && i + 1 != requests.size() && !getenv("SWEEP_ALL")) continue;
        ASSERT_EQ(calibrate(), 0);
        EXPECT_EQ(getConstants(kSelf), fresh);
    }
}

TEST_P(FailingCalibration, GivesAnErrorOrWorksWithoutMemory) {
    plug({.productID = std::get<0>(GetParam())});
    const tBytes factory = board->eeprom.bytes, old = getConstants(kSelf);
    ASSERT_EQ(calibrate(), 0);
    const tBytes fresh = getConstants(kSelf);
    sweepAllocations([&](tStatus2& outcome) { isSession ? runSession(outcome) : manager->selfCalibrate(outcome); },
                     [&](bool hasSucceeded) {
                         EXPECT_TRUE(getConstants(kSelf) == fresh || (!hasSucceeded && getConstants(kSelf) == old));
                         EXPECT_TRUE(getConstants(kExternal) == old || (isSession && getConstants(kExternal) == fresh));
                         EXPECT_EQ(board->getAnalog().getVolts(274, 257, 0), 0.0);
                         EXPECT_EQ(board->getHeldCount(), 0u);
                         board->eeprom.bytes = factory;
                         board->clearRecords();
                     },
                     getenv("SWEEP_ALL") ? 1 : 199);
}

INSTANTIATE_TEST_SUITE_P(Boards, FailingCalibration,
                         testing::Combine(testing::Values(0x7171u, 0x7270u), testing::Bool()));

using WithoutMemory = CalibratedBoard;

TEST_F(WithoutMemory, TheRuntimesOfACalibrationGiveAnErrorOrWork) {
    using namespace nZVQLR100;
    for (const u32 productID : {kGood, kUSB}) {
        plug({.productID = productID});
        tQIOEEPROMRuntimeManager storage;
        sweepAllocations(
            [&](tStatus2& outcome) {
                const auto helpers = tCalibrationHelpers::create(*device, *product, storage, outcome);
                const auto outputs =
                    guarded(outcome, [&] { return createAORuntimeManager(*device, *product, outcome); });
                if (!outputs) return;
                for (const u32 channel : {0u, 1u, 0u}) outputs->configure({.channel = channel}, false, outcome);
                outputs->writeCode(1, 100, outcome);
            },
            [&](bool) {
                EXPECT_EQ(board->getHeldCount(), 0u);
                board->clearRecords();
            });
    }
}

TEST_F(WithoutMemory, ASessionAndTheTemperatureGiveAnErrorOrWork) {
    plug({.productID = kGood});
    auto* const source = nZVMRL120::queryInterface<nZVCAL100::iCalibrationTemperature>(
        *client, "nZVCAL100::iCalibrationTemperature", status);
    sweepAllocations(
        [&](tStatus2& outcome) {
            u32 token = open(outcome);
            manager->setInformationText(u"text", outcome);
            manager->closeExternalSession(kCommit, token, outcome);
            source->getTemperature(outcome);
        },
        [&](bool) {
            EXPECT_EQ(board->getHeldCount(), 0u);
            board->clearRecords();
        });
}

}
