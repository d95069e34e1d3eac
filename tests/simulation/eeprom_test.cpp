// The calibration EEPROM of a simulated board, through the manager that everybody uses.

#include "plugin/hardware/eeprom/runtime_manager.h"
#include "simulation/computer.h"

#include <bit>
#include <gtest/gtest.h>

namespace {

using namespace nSimulation;
using nZVQLR100::tQIOEEPROMRuntimeManager;

class EEPROM : public testing::Test {
  protected:
    void openBoard(tBoardOptions options) {
        board = &computer.plug(std::move(options));
        reopen();
    }
    void reopen() {
        manager = std::make_unique<tQIOEEPROMRuntimeManager>();
        manager->initialize(tDriverProxy(board->getGUID()), status);
        manager->open(status);
        ASSERT_EQ(status.getCode(), 0);
    }

    tComputer computer;
    tBoard* board = nullptr;
    std::unique_ptr<tQIOEEPROMRuntimeManager> manager;
    tStatus2 status;
};

TEST_F(EEPROM, ChangesNothingBeforeTheCommit) {
    openBoard({.productID = 0x70AF});
    manager->writeWord(nEEPROMRequest::kStage, 0, 0, status);
    EXPECT_EQ(manager->readWord(nEEPROMRequest::kReadStaged, 0, status), 0);
    EXPECT_EQ(manager->readWord(nEEPROMRequest::kRead, 0, status), 0x70AF);
    manager->close(status);
    EXPECT_EQ(board->getHoldCount(), 0u);

    reopen();
    EXPECT_EQ(manager->readWord(nEEPROMRequest::kReadStaged, 0, status), 0x70AF) << "gone with its session";
    manager->writeWord(nEEPROMRequest::kStage, 0, 0x1234, status);
    manager->commitStagedWrites(status);
    reopen();
    EXPECT_EQ(manager->readWord(nEEPROMRequest::kRead, 0, status), 0x1234);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(EEPROM, KeepsFiveCharactersOfAText) {
    openBoard({.productID = 0x70AF});
    const std::pair<std::u16string, std::u16string> cases[] = {{u"AB", u"AB"}, {u"ABCDEFG", u"ABCDE"}, {u"", u""}};
    for (const auto& [written, kept] : cases) {
        manager->writeStringItem(kVendorText, written, status);
        EXPECT_EQ(manager->readStringItem(kVendorText, 5, status), kept);
    }
    EXPECT_EQ(manager->readStringItem(kCalibrationPassword, 5, status), u"SIM") << "it lies right before";
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(EEPROM, LaysFourBytesTheOtherWayRound) {
    openBoard({.productID = 0x70AF});
    auto block = tFixedSizeControlParameterBlock::fromFields(u32{900}, u32{4}, u32{0x11223344});
    manager->control(nEEPROMRequest::kWrite, &block, nullptr, status);
    u8 raw[4]{};
    manager->readBytes(raw, 900, status);
    EXPECT_EQ(std::to_array(raw), (std::array<u8, 4>{0x11, 0x22, 0x33, 0x44}));

    manager->writeByteRequest(nEEPROMRequest::kWrite, 901, 0x55, status);
    manager->readBytes(raw, 900, status);
    EXPECT_EQ(std::to_array(raw), (std::array<u8, 4>{0x11, 0x55, 0x33, 0x44})) << "a single byte changes no other";
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(EEPROM, RefusesWhatItDoesNotHave) {
    openBoard({.productID = 0x70AF});
    const std::pair<const char*, std::function<void(tStatus2&)>> cases[] = {
        {"area", [&](tStatus2& own) { manager->setCalibrationArea(14695, own); }},
        {"address", [&](tStatus2& own) { manager->readWord(nEEPROMRequest::kRead, 0xFFFFFFFF, own); }},
        {"channel",
         [&](tStatus2& own) {
             manager->readCoefficient({5, 2, 4, {}, 1}, own);
         }},
        {"text", [&](tStatus2& own) { manager->readStringItem(kSelfCalibration, 5, own); }},
        {"request", [&](tStatus2& own) { manager->control(999, nullptr, nullptr, own); }},
    };
    for (const auto& [what, refused] : cases) {
        tStatus2 own;
        refused(own);
        EXPECT_EQ(own.getCode(), kOutOfRange) << what;
    }
}

TEST_F(EEPROM, ComesFromTheFactoryWithConstantsThatCalibrationAccepts) {
    for (const auto& product : nBoards::getDeviceDescriptors()) {
        if (!product.hasEEPROM()) continue;
        openBoard({.productID = product.productID});
        const auto read = [&](u32 coefficient, u32 kind, const tSIRange& range) {
            return std::bit_cast<float>(manager->readCoefficient({coefficient, kind, 0, range, 0}, status));
        };
        for (const u32 area : {kSelfCalibration, kExternalCalibration}) {
            manager->setCalibrationArea(area, status);
            for (const auto& limits : product.calibration->inputLimits) {
                EXPECT_TRUE(limits.gain.accept(read(tCoefficient::kGain, 1, limits.range))) << product.productID;
                EXPECT_TRUE(limits.offset.accept(read(tCoefficient::kOffset, 1, limits.range))) << product.productID;
            }
            for (const auto& limits : product.calibration->outputLimits) {
                const tSIRange range = limits.getRange();
                EXPECT_TRUE(limits.gain.accept(read(tCoefficient::kGain, 2, range))) << product.productID;
                EXPECT_TRUE(limits.offset.accept(read(tCoefficient::kOffset, 2, range))) << product.productID;
            }
        }
        EXPECT_EQ(status.getCode(), 0);
    }
}

}
