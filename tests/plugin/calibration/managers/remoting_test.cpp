// A board of another computer is calibrated on that computer.

#include "framework/devices/eeprom_requests.h"
#include "plugin/calibration/managers/remoting.h"
#include "plugin/hardware/runtime/scoped_runtime.h"
#include "plugin/settings/service.h"
#include "tests/plugin/calibration/calibrated_board.h"

namespace {

using namespace nZVQLR100;
using namespace nRemoteCalibration;
using tBlock = tFixedSizeControlParameterBlock;

// These tests drive a calibration manager whose board sits in a second simulated computer, "rack",
// and check that the work happens there. The fixture plugs a board of the same product into each
// computer, so a request that strays to the local one shows in its log. Most calls go through the
// manager. send goes past it and hands a raw request to the supervisor on "rack", which allows
// requests and blocks that the manager would not produce.
class Remoting : public CalibratedBoard {
  protected:
    void SetUp() override { plug({.productID = kGood}, &other, "rack"); }

    // Opening the supervisor and running the request share one status, so the returned code can
    // come from either step. A result of 0 means that both succeeded.
    i32 send(u32 request, tBlock* in, tBlock* out, const char* managerClass = "nZVQLR100::tDCalCalibrationManager",
             u32 productID = kGood) {
        tRemotingCalibrationManagerSettings settings;
        settings.fields() = {productID, board->getGUID(), managerClass};
        tStatus2 outcome;
        callRemoteSupervisor("rack", settings, nRemoteCalibration::kSupervisorClass, outcome,
                             [&](tScopedRuntime& runtime, u32 id) { runtime.control(id, request, in, out, outcome); });
        return outcome.getCode();
    }

    // As a member it exists before SetUp runs, which plugs the tested board into it.
    nSimulation::tComputer other{"rack"};
    const nSimulation::tBoard& here = computer.plug({.productID = kGood});
};

TEST_F(Remoting, ForwardsWhatNeedsNoPassword) {
    const auto getConstants = [&] {
        return other.configuration.getProperty(board->getGUID(), kCalibrationCapability, kCalibrationConstants, status);
    };
    const tBytes factory = getConstants();
    // A value other than the 25.0 that the board reports elsewhere in these tests, so the
    // temperature read back must stem from this calibration.
    board->getAnalog().setTemperature(30.0);
    EXPECT_TRUE(manager->isSelfCalibrationSupported(status));
    EXPECT_FALSE(nZVCAL110::findDataCollector(*manager, status)) << "adjustments are made at the device's own host";
    manager->selfCalibrate(status);
    EXPECT_NE(getConstants(), factory);
    EXPECT_NEAR(manager->getLastCalibrationTemperature(kSelf, status), 30.0, 0.1);
    EXPECT_EQ(manager->getLastCalibrationDate(kExternal, status), (tFixedTime{3'782'844'800, 0}));
    manager->setInformationText(u"räck", status);
    EXPECT_EQ(manager->getInformationText(status), u"räck");
    EXPECT_EQ(manager->getInformationTextMaximumLength(status), 5u);
    EXPECT_EQ(manager->getCalibrationRecordValue(status), 12u);
    // The manager's own restoreCalibration is refused below, so the request is sent directly.
    EXPECT_EQ(send(kRestore, nullptr, nullptr), 0);
    EXPECT_EQ(getConstants(), factory);

    // With the log emptied here, an empty log afterwards proves that the four calls were turned
    // down before reaching the board. The local board's log is not cleared, so it covers the whole
    // test.
    board->clearRecords();
    u32 token = 0;
    tStatus2 refused[4];
    open(refused[0]);
    manager->closeExternalSession(kCommit, token, refused[1]);
    manager->changePassword(u"SIM", u"new", refused[2]);
    manager->restoreCalibration(refused[3]);
    for (const tStatus2& outcome : refused) EXPECT_EQ(outcome.getCode(), -50256);
    EXPECT_TRUE(board->log.getRequests().empty() && here.log.getRequests().empty());
    EXPECT_EQ(board->getHeldCount(), 0u);
}

TEST_F(Remoting, WorksAgainAfterAnyFailure) {
    manager->getLastCalibrationTemperature(kSelf, status);
    // The count is taken once, because the log grows inside the loop. failRequest counts from the
    // next request on: after a read of three requests, i runs 2, 1, 0.
    for (std::size_t i = board->log.getRequests().size(); i-- > 0;) {
        tStatus2 outcome;
        board->log.failRequest(i, -4711);
        EXPECT_EQ(manager->getLastCalibrationTemperature(kSelf, outcome), -1.0) << i;
        EXPECT_EQ(outcome.getCode(), -4711);
        EXPECT_EQ(board->getHeldCount(), 0u);
        // The next read must succeed without a new manager, whichever request failed before it.
        EXPECT_EQ(manager->getLastCalibrationTemperature(kSelf, status), 25.0);
    }
}

TEST_F(Remoting, SizesNoAnswerByAnAbsurdLength) {
    // An answer takes two bytes per character plus 8: 2 * 65,535 + 8 = 131,078. In 32 bits the
    // same sum for 0xFFFFFFFF would wrap to 6, so the length has to be limited first.
    for (const auto& [longest, bytes] : {std::pair{65'535u, 131'078u}, {65'536, 0}, {0x10000000, 0}, {0xFFFFFFFF, 0}}) {
        tStatus2 outcome;
        EXPECT_EQ(nRemoteCalibration::getTextAnswerSize(longest, outcome), bytes);
        EXPECT_EQ(outcome.getCode(), bytes == 0 ? -50003 : 0);
    }
}

TEST_F(Remoting, DoesNotTrustItsPeer) {
    EXPECT_EQ(send(kSelfCalibrate, nullptr, nullptr, "nZVQLR100::tSimulatedCalibrationManager"), -89000);
    EXPECT_EQ(send(kSelfCalibrate, nullptr, nullptr, "nZVQLR100::tHarlo2CalibrationManager", 0x73A6), -89000);
    // Two bytes cannot hold a 32-bit length, and longText announces 0xFFFFFFFF characters with
    // none following.
    tBlock tooSmall(2), longText = tBlock::fromFields(u32{0xFFFFFFFF}), area = tBlock::fromFields(kSelf), date(16);
    EXPECT_EQ(send(504, nullptr, nullptr), -50256);
    EXPECT_EQ(send(kGetDate, nullptr, &date), -50004);
    EXPECT_EQ(send(kGetText, nullptr, nullptr), -50004);
    EXPECT_EQ(send(kGetTextLength, nullptr, &tooSmall), -50150);
    EXPECT_EQ(send(kSetText, &longText, nullptr), -50150);
    EXPECT_EQ(count(tReceiver::eeprom, nEEPROMRequest::kOpenSession), 0u);

    EXPECT_EQ(send(kGetDate, &area, &date), 0);
    // The seconds travel as two words, upper half first. They fit in 32 bits here, so the first
    // word is 0.
    for (const u32 word : {0u, 3'782'844'800u, 0u, 0u}) EXPECT_EQ(date.readU32(status), word);
}

}
