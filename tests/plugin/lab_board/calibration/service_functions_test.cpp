// The exported EEPROM functions on a lab board, which has a storage of its own and an internal route.
#include "plugin/public/zvqlru_service.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/calibration/memory/recording_kernel.h"
#include "tests/plugin/lab_board/calibration/calibrated_lab.h"

namespace {

using LabServiceFunctions = CalibratedLab;

// Both arrays are at file scope because the lambdas in the table capture nothing, which lets them
// convert to plain function pointers.
constexpr u8 kBytes[]{0xDE, 0xAD};
u8 target[2];

// Requests in brackets find the route open. After a commit, the storage reads the EEPROM for the configuration store.
const struct {
    i32 (*call)();
    // The requests between the common start "19 11 1 " and the common end "4 ", which the test
    // adds itself.
    const char* requests;
    // How many of kBytes end up in the EEPROM from address 1200 on; 0 for the two reads, so their
    // expected image stays the factory one.
    std::size_t written;
} kFunctions[]{{[] { return readEEPROM("Dev1", 1200, target); }, "261 268 263 ", 0},
               {[] { return readEEPROM_MultiByte("Dev1", 1200, target, 2); }, "261 268 263 ", 0},
               {[] { return writeEEPROM("Dev1", 1200, kBytes[0]); }, "(5) (12) (262) (264) (263) (13) (6) ", 1},
               {[] { return setEEPROM("Dev1", 1200, kBytes); }, "5 12 262 265 269 263 13 6 276 268 ", 1},
               {[] { return writeEEPROM_MultiByte("Dev1", 1200, kBytes, 2); },
                "(5) (12) (262) (265) (265) (269) (263) (13) (6) 276 268 ", 2}};

// Each function first runs undisturbed, which gives the expected order of requests and their
// number. Then it runs once for each of those requests with that request failing, and once more
// right after to show that the failure left nothing behind.
TEST_F(LabServiceFunctions, KeepTheirOrderAndConnectTheRouteAfterEachFailure) {
    tRecordingKernel kernel(computer);
    plugLab();
    std::string seen;
    kernel.onRequest = [&](u32 request, tStatus2&) {
        const std::string number = std::to_string(request);
        // A run of 276 counts as one entry, so the expected text does not depend on the number of
        // coefficients.
        if (request == 276 && seen.ends_with("276 ")) return; // once for each coefficient
        if (request < 4096) seen += isRouteConnected() ? number + ' ' : '(' + number + ") ";
    };
    const tBytes factory = board->eeprom.bytes;
    for (const auto& [call, requests, written] : kFunctions) {
        SCOPED_TRACE(requests);
        // The image after success. For setEEPROM that is the factory image with 0xDE at 1200, and
        // for the multi-byte write also 0xAD at 1201.
        tBytes changed = factory;
        std::copy_n(kBytes, written, changed.begin() + 1200);
        seen.clear();
        board->clearRecords();
        ASSERT_EQ(call(), 0);
        EXPECT_EQ(seen, std::string("19 11 1 ") + requests + "4 ");

        // The size is taken once, before the calls in the loop add to the log. The index is
        // unsigned, so the test decrements it after comparing: three requests give 2, 1, 0.
        for (std::size_t i = board->log.getRequests().size(); i-- > 0;) {
            board->eeprom.bytes = factory;
            board->log.failRequest(i, -4711);
            EXPECT_EQ(call(), -4711) << i;
            EXPECT_TRUE(isRouteConnected()) << i;
            EXPECT_EQ(board->getHeldCount(), 0u) << i;
            // A write of two bytes may not stop halfway: 0xDE without 0xAD matches neither image.
            EXPECT_TRUE(board->eeprom.bytes == factory || board->eeprom.bytes == changed) << i;
            EXPECT_EQ(call(), 0) << i;
            EXPECT_EQ(board->eeprom.bytes, changed) << i;
        }
    }
    // The hook refers to locals of this test, so the client, which belongs to the fixture, is
    // released while they still exist.
    client.reset();
}

// The constants are moved back and forth as raw bytes, and the supply's error shows which set the
// next task uses: above 0.1 with the factory bytes, below 0.01 with the calibrated ones.
TEST_F(LabServiceFunctions, CommittedConstantsReachTheNextTask) {
    plugLab(kLabWithDigitizer);
    const tBytes factory = getInstrumentBytes();
    u32 token = open(status);
    calibrateSupply(1, status);
    manager->closeExternalSession(kCommit, token, status);
    tBytes calibrated(512);
    EXPECT_EQ(readEEPROM_MultiByte("Dev1", 1536, calibrated.data(), 512), 0);

    EXPECT_EQ(writeEEPROM_MultiByte("Dev1", 1536, factory.data(), 512), 0);
    EXPECT_GT(getSupplyError(1), 0.1);
    // 512 bytes from 1536 end at 2047, from 1537 at 2048. The comparison below shows that the
    // bytes that would still fit are not written either.
    EXPECT_EQ(writeEEPROM_MultiByte("Dev1", 1537, calibrated.data(), 512), -50003); // past the last byte
    EXPECT_EQ(getInstrumentBytes(), factory);
    EXPECT_EQ(writeEEPROM_MultiByte("Dev1", 1536, calibrated.data(), 512), 0);
    EXPECT_LT(getSupplyError(1), 0.01);
}

TEST_F(LabServiceFunctions, GiveAnErrorOrWorkWithoutMemory) {
    plugLab();
    // The function returns a bare code, which is wrapped in a status because the sweep judges each
    // run by one.
    sweepAllocations([](tStatus2& outcome) { outcome = tStatus2(writeEEPROM_MultiByte("Dev1", 1200, kBytes, 2)); },
                     [&](bool hasSucceeded) {
                         EXPECT_EQ(board->getHeldCount(), 0u);
                         EXPECT_TRUE(isRouteConnected() || !hasSucceeded); // connecting takes memory
                         board->clearRecords();
                     });
}

}
