// The storage of a board, made by name, and the calibration PWM.

#include "framework/calibration/calibration_context.h"
#include "framework/tasks/measurement_task.h"
#include "plugin/calibration/runtime/pwm_runtime_manager.h"
#include "plugin/hardware/eeprom/calibration_values.h"
#include "tests/plugin/calibration/memory/recording_kernel.h"
#include "tests/plugin/module/machine.h"

namespace {

using namespace nZVQLR100;
using namespace nEEPROMRequest;

class Storage : public Machine {
  protected:
    void open(tQIOEEPROMRuntimeManager& manager) {
        manager.initialize(proxyOf(board), status);
        manager.open(status);
    }
    tOwned<tQIOEEPROMRuntimeManager> open() {
        auto made = createInstanceOf<tQIOEEPROMRuntimeManager>("nZVQLR100::tQIOEEPROMRuntimeManager", status);
        open(*made);
        return made;
    }
    // Errors gathered in the shared status fail the test here; calls that are meant to fail use a
    // status of their own.
    void TearDown() override { EXPECT_EQ(status.getCode(), 0); }

    tStatus2 status;
    nSimulation::tBoard& board = computer.plug({.productID = 0x70AF});
};

TEST_F(Storage, ShowsWhatWasStagedAfterTheCommitAndInItsAreaOnly) {
    tRecordingKernel kernel(computer);
    const auto storage = open();
    const tCoefficient offset{tCoefficient::kOffset, tCoefficient::kInput, 0, {{-200, -3}, {200, -3}}, 0};
    // Selects the area first, as the four reads go to whichever area is current, and leaves it
    // selected.
    const auto read = [&](u32 area) {
        storage->setCalibrationArea(area, status);
        return std::tuple(readCalibrationWord(*storage, offset, status), readCalibrationByte(*storage, 1, 0, 2, status),
                          readCalibrationDate(*storage, status),
                          readCalibrationItemF32(*storage, kCalibrationTemperature, status));
    };
    const std::tuple factory(0.0f, u8{3}, u64{3'782'844'800}, 25.0f);

    storage->setCalibrationArea(kExternalCalibration, status);
    sendCalibrationItemF32(*storage, kStageItem, kReferenceVoltage, 1.0f, status);
    // Drops what was staged before it: the 1.0 for the reference voltage is not committed, and 5.0
    // is read back below.
    storage->sendRequest270(status);
    writeCalibrationByte(*storage, 0, offset.range, 2, 1, status);
    writeCalibrationWord(*storage, offset, -0.5f, status);
    // Low bytes first: 38FFFFFF is -200, FDFF is -3, C8000000 is 200 and 000000BF is the float
    // -0.5.
    EXPECT_EQ(kernel.blocks[274], withoutBlanks("04000000 01000000 00000000 38FFFFFF FDFF 0100 C8000000 FDFF 0100 "
                                                "00000000 04000000 000000BF"));
    // The date needs 64 bits, as 5,000,000,000 is above 4,294,967,295.
    sendCalibrationItem64(*storage, kStageItem, 5'000'000'000, status);
    sendCalibrationItemF32(*storage, kStageItem, kCalibrationTemperature, 31.5f, status);
    EXPECT_EQ(read(kExternalCalibration), factory);
    storage->commitStagedWrites(status);
    EXPECT_EQ(read(kExternalCalibration), std::tuple(-0.5f, 1, 5'000'000'000, 31.5f));
    EXPECT_EQ(readCalibrationItemF32(*storage, kReferenceVoltage, status), 5.0f);
    EXPECT_EQ(read(kSelfCalibration), factory);

    // Goes straight into the self-calibration area, which the last read left selected; no commit
    // is needed.
    sendCalibrationItem64(*storage, kWriteItem, 7, status);
    EXPECT_EQ(readCalibrationDate(*storage, status), 7u);
}

TEST_F(Storage, KeepsATextAndKnowsItsSize) {
    tRecordingKernel kernel(computer);
    const auto storage = open();
    storage->writeStringBytes(u"ab", status);
    // The size of 6 counts a, b and the closing zero at two bytes each.
    EXPECT_EQ(kernel.blocks[282], withoutBlanks("06000000 6100 6200 0000 00000000"));
    EXPECT_EQ(storage->readStringItemAlternate(kInformationText, 5, status), u"ab");
    EXPECT_EQ(board.log.getRequests().back().number, 284u);
    EXPECT_EQ(storage->readU32(status), 1024u);

    tValue value(1.0f);
    // One status per call, so an error from one cannot hide the next and none reaches TearDown.
    tStatus2 refused[4];
    storage->writeValue({}, value, refused[0]);
    storage->stageValue({}, value, refused[1]);
    storage->readValue({}, value, refused[2]);
    storage->readStagedValue({}, value, refused[3]);
    for (const tStatus2& outcome : refused) EXPECT_EQ(outcome.getCode(), -50003);
    tStatus2 unsupported;
    storage->queryUnsupported(unsupported);
    EXPECT_EQ(unsupported.getCode(), -50150);
}

TEST_F(Storage, CallsTheAccessHookAfterWritesAndCommittedReads) {
    struct tWatching final : tQIOEEPROMRuntimeManager {
        // Notes the address and then the bytes of each access, in one flat list.
        void onAccess(u32 address, std::span<const u8> value, tStatus2&) override {
            seen.push_back(address);
            seen.insert(seen.end(), value.begin(), value.end());
        }
        std::vector<u32> seen;
    } storage;
    open(storage);
    storage.writeByteRequest(kStage, 900, 7, status);
    storage.readWord(kReadStaged, 900, status);
    storage.readWord(kRead, 0, status);
    // The staged write gives 900 and 7, the staged read nothing, and the committed word at 0 is
    // 0x70AF, low byte first.
    EXPECT_EQ(storage.seen, (std::vector<u32>{900, 7, 0, 0xAF, 0x70}));
}

using CalibrationPWM = Storage;

TEST_F(CalibrationPWM, DrivesItsTerminalWhileTheManagerLives) {
    tDriverBroker::startDevice(proxyOf(board), status);
    const auto measure = [&] {
        tMeasurementTask task;
        task.addChannel(u"Dev1/_ai0_vs_calSrcHi", u"source", status);
        task.start(status);
        // Starts from a value that no expectation holds, so a read that delivers nothing is
        // noticed.
        double volts = 1.0;
        task.read(1, 1000, {&volts, 1}, nullptr, status);
        return volts;
    };
    {
        tCalPWMRuntimeManager pwm(proxyOf(board));
        pwm.createRuntime(status);
        pwm.writeControl(77139401, status);
        EXPECT_NEAR(measure(), -4.998, 0.0005);
        // Making the runtime again stops the output until the control is written once more.
        pwm.createRuntime(status);
        EXPECT_EQ(measure(), 0.0);
        // Leaves the output running, so the 0.0 after the block is due to the manager's
        // destructor.
        pwm.writeControl(77139401, status);
    }
    EXPECT_EQ(measure(), 0.0);
    EXPECT_EQ(board.getHeldCount(), 0u);
}

}
