// The lab board's EEPROM manager, against the simulated EEPROM.
#include "plugin/boards/instrument_items.h"
#include "plugin/hardware/eeprom/calibration_values.h"
#include "tests/plugin/lab_board/instruments/lab_fixture.h"

namespace {

using namespace nZVQLR100;
using nZVQLP100::getHarlo2HeaderItemForContext;
using tBytes = std::vector<u8>;

// Opens the storage on the running board before each test. Tests then write through it and look at
// the raw EEPROM bytes, at the requests, or at the gain that a new task gets.
class LabStorage : public LabFixture {
  protected:
    LabStorage() {
        storage->initialize(proxyOf(*board), status);
        storage->open(status);
    }

    tBytes getBytes(u32 address, u32 count) const {
        return {&board->eeprom.bytes[address], &board->eeprom.bytes[address] + count};
    }
    // The updater reads the instruments' half of the EEPROM with one request.
    std::ptrdiff_t countUpdates() const { return std::ranges::count(getRequests(tReceiver::eeprom), 268u); }
    // Goes through a new task each time, so it shows the constants that tasks are given at that
    // moment, which can differ from those in the EEPROM. Entry 0 of the coefficients is the
    // offset, entry 1 the gain.
    double getGainOfNewTask() {
        tMeasurementTask task;
        add(task, u"vpsPos", status);
        task.verify(status);
        return task.get(kOutputCoefficients, u"vpsPos", status).at(1);
    }
    // Makes a context in which only the presence of the ids counts, as the entries have no value.
    static tCalibrationContext holding(std::initializer_list<u32> ids) {
        tStatus2 outcome;
        tCalibrationContext context;
        for (const u32 id : ids) context.setEntry(id, nullptr, outcome);
        return context;
    }

    // Optional so that a test can destroy it with reset() and see what its end does.
    std::optional<tStorage> storage{std::in_place};
    const tCalibrationContext gain = constant(u"Dev1/vpsPos", nInstrumentItem::kSupplyVoltage, kGain);
};

TEST_F(LabStorage, StagesCommitsAndUpdatesTheConstantsOfTasks) {
    const tBytes before = board->eeprom.bytes;
    tValue<float> committed, staged;
    // A staged value shows only through readStagedValue(); the committed one and the bytes stay as
    // they were.
    storage->stageValue(gain, tValue(1.0f), status);
    storage->readValue(gain, committed, status);
    storage->readStagedValue(gain, staged, status);
    EXPECT_EQ(std::pair(committed.get(), staged.get()), std::pair(0.0125f, 1.0f));
    EXPECT_EQ(board->eeprom.bytes, before);

    storage->commitStagedWrites(status);
    // 1.0f is 0x3F800000, stored with the high byte first.
    EXPECT_EQ(getBytes(1828, 4), (tBytes{0x3F, 0x80, 0, 0}));
    // The EEPROM has the new gain by now, but tasks keep the old one until the storage closes.
    EXPECT_EQ(getGainOfNewTask(), 0.0125f);
    board->log.clear();
    storage->close(status);
    // Opened again and destroyed without a write in between. That must not update a second time,
    // so the count stays at 1.
    storage->open(status);
    storage.reset();
    EXPECT_EQ(countUpdates(), 1);
    EXPECT_EQ(getGainOfNewTask(), 1.0);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(LabStorage, KeepsAFailedUpdatePending) {
    storage->writeValue(gain, tValue(2.0f), status);
    // Makes the first request after this fail, which is one made by close().
    board->log.failRequest(0, kInjected);
    EXPECT_EQ(CODE_OF(storage->close(own)), kInjected);
    EXPECT_EQ(board->getHeldCount(), 0u);
    EXPECT_EQ(getGainOfNewTask(), 0.0125f);
    // The destructor makes up for the failed update, so the next task sees the new gain.
    storage.reset();
    EXPECT_EQ(getGainOfNewTask(), 2.0);
    EXPECT_EQ(board->getHeldCount(), 0u);
}

TEST_F(LabStorage, TakesTheWidthFromTheValue) {
    tValue<u16> word;
    tValue<u8> byte;
    tValue<double> tooWide;
    // The word is written first and the byte then replaces its low half, so 0x1234 becomes 0x1256.
    // A double is refused in both directions.
    storage->writeValue(gain, tValue<u16>(0x1234), status);
    storage->writeValue(gain, tValue<u8>(0x56), status);
    storage->readValue(gain, word, status);
    storage->readValue(gain, byte, status);
    EXPECT_EQ(std::pair(word.get(), byte.get()), (std::pair<u16, u8>(0x1256, 0x56)));
    EXPECT_EQ(CODE_OF(storage->readValue(gain, tooWide, own)), -50004);
    EXPECT_EQ(CODE_OF(storage->writeValue(gain, tooWide, own)), -50004);
    EXPECT_EQ(CODE_OF(tStorage().readValue(gain, word, own)), -50004) << "before it is initialised";
}

TEST_F(LabStorage, WritesDateAndTemperatureAndReadsTexts) {
    // The kind of calibration decides which item is found, and the extra entry does not disturb
    // that. A context for an instrument constant has no header item.
    EXPECT_EQ(getHarlo2HeaderItemForContext(holding({kExternalCalibrationDate, kOnboardReferenceVoltage})), 14687u);
    EXPECT_EQ(getHarlo2HeaderItemForContext(holding({kSelfCalibrationTemperature, kOnboardReferenceVoltage})), 14689u);
    EXPECT_EQ(getHarlo2HeaderItemForContext(gain), std::nullopt);

    // Dates are kept in whole seconds, so the 0.75 rounds up to 3,900,000,001. The date is written
    // at once, while the temperature is only staged and reads 25 until the commit.
    storage->writeValue(holding({kSelfCalibrationDate}), tValue(3.9e9 + 0.75), status);
    storage->stageValue(holding({kExternalCalibrationTemperature}), tValue(31.5), status);
    EXPECT_EQ(readCalibrationDate(*storage, status), 3'900'000'001u);
    EXPECT_EQ(readCalibrationItemF32(*storage, kCalibrationTemperature, status), 25.0f);
    storage->commitStagedWrites(status);
    EXPECT_EQ(readCalibrationItemF32(*storage, kCalibrationTemperature, status), 31.5f);

    tValue<tText> text;
    tCalibrationContext information;
    information.setValue(kInformationItem, kVendorText, status);
    storage->readValue(information, text, status);
    EXPECT_EQ(toUtf8(text.get()), "SIM");
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_EQ(CODE_OF(storage->writeValue(information, text, own)), -50256);
    // A known item asked for as the wrong type gives -50256, while an item that is not supported
    // gives -50003.
    EXPECT_EQ(CODE_OF(storage->readValue(holding({kSelfCalibrationDate}), text, own)), -50256);
    EXPECT_EQ(CODE_OF(storage->writeValue(holding({kOption12374}), tValue(1.0), own)), -50003);
    information.setValue(kInformationItem, kInformationText, status);
    EXPECT_EQ(CODE_OF(storage->readValue(information, text, own)), -50003);
}

TEST_F(LabStorage, MergesContexts) {
    tCalibrationContext additions;
    additions.setValue(kCalibrationItem, 2, status);
    additions.setValue(kCalibrationReference, 7.0, status);
    const tCalibrationContext merged = gain.mergedWith(additions, status);
    // Two entries come from the additions and two were in gain, which keeps its coefficient kind.
    EXPECT_EQ(merged.getEntries().size(), 4u);
    EXPECT_TRUE(merged.includes(additions, status));
    EXPECT_EQ(merged.getValue(kCoefficientKind, status), kGain);
}

TEST_F(LabStorage, RestoresTheExternalConstantsOrNone) {
    // Makes both self areas differ from their external ones, so that a copy can be told from no
    // copy.
    std::fill_n(&board->eeprom.bytes[1856], 192, 0x11);
    board->eeprom.bytes[100] ^= 0xFF; // of the multifunction part
    storage->setCalibrationArea(kExternalCalibration, status);
    // Fails the restore at its start, in the middle and late. The commit that follows must find
    // nothing staged, or the area would end up part old and part new.
    for (const std::size_t failing : {0, 1, 100, 193}) {
        board->log.failRequest(failing, kInjected);
        EXPECT_EQ(CODE_OF(storage->restoreCalibrationArea(own)), kInjected);
        storage->commitStagedWrites(status);
        EXPECT_EQ(getBytes(1856, 192), tBytes(192, 0x11)) << failing;
    }
    // Copies both parts: 192 bytes from 1536 to 1856, and 336 bytes from 400 to 64, which also
    // repairs the flipped byte 100.
    storage->copyExternalToSelfArea(status);
    EXPECT_EQ(getBytes(1856, 192), getBytes(1536, 192));
    EXPECT_EQ(getBytes(64, 336), getBytes(400, 336));
    EXPECT_EQ(storage->getCalibrationArea(status), 14694u);
    EXPECT_EQ(status.getCode(), 0);
}

using LabBringUp = LabFixture;

TEST_F(LabBringUp, MigratesTheScopeOffsetsWhateverFailedBefore) {
    const tDriverProxy device = proxyOf(*board);
    // The migration runs while the device starts, so the device has to be stopped before the old
    // contents are put in place.
    tDriverBroker::stopDevice(device, status);
    tBytes& bytes = board->eeprom.bytes;
    // Puts back revision 12 with the first byte of two floats missing in the self area, 320 bytes
    // above their external counterparts. 0x3F at 1592 begins 0x3F000000, which is 0.5f.
    const auto makeOld = [&] {
        bytes[4] = 12;
        bytes[1592] = 0x3F, bytes[1912] = 0; // 0.5 V
        bytes[1600] = 0x3E, bytes[1920] = 0;
    };
    makeOld();
    board->log.clear();
    tDriverBroker::startDevice(device, status);
    // The requests of one undisturbed start set the bound of the loop below, so that each of them
    // fails once.
    const std::size_t count = board->log.getRequests().size();

    tMeasurementTask task;
    add(task, u"scopeCh0", status);
    task.start(status);
    // The migrated offset must reach a task's reading as 0.5 V.
    EXPECT_NEAR(readOne(task, status), 0.5, 1e-3);
    task.uncommit(status);

    u32 unreported = 0;
    for (std::size_t failing = 0; failing < count; ++failing) {
        tDriverBroker::stopDevice(device, status);
        makeOld();
        board->log.failRequest(failing, kInjected);
        const i32 code = CODE_OF(tDriverBroker::startDevice(device, own));
        unreported += code != kInjected;
        EXPECT_EQ(board->getHeldCount(), 0u);
        // A second start has to finish the job without the old contents being put back. If the
        // first start reported success, the migration must already be complete.
        if (code != 0) tDriverBroker::startDevice(device, status);
        ASSERT_EQ(std::tuple(bytes[4], bytes[1912], bytes[1920], status.getCode()), std::tuple(13, 0x3F, 0x3E, 0))
            << failing;
    }
    EXPECT_EQ(unreported, 4u) << "only the closing after the constants are published may fail unnoticed";

    board->log.clear();
    updateScopeCalibration(device, *findDeviceDescriptor(0x73A6, status), status);
    EXPECT_EQ(std::ranges::count(getRequests(tReceiver::eeprom), 262u), 0) << "revision 13 is left alone";
}

TEST_F(LabBringUp, StorageSurvivesEachFailure) {
    sweepRequests(100, [&](tStatus2& outcome) {
        tStorage storage;
        storage.initialize(proxyOf(*board), outcome);
        // session and writing are named so that they live to the end of the round. They are
        // destroyed in reverse order, the write access before the session and both before the
        // storage.
        const auto session = openStorage(storage, outcome);
        const auto writing = accessStorage(storage, tAccess::writing, outcome);
        storage.stageValue(constant(u"fgen", nInstrumentItem::kAmplitude, kGain), tValue(160.0f), outcome);
        storage.commitStagedWrites(outcome);
    });
}

TEST_F(LabBringUp, ChecksTheStateWord) {
    const tDriverProxy device = proxyOf(*board);
    EXPECT_EQ(CODE_OF(checkHarlo2DeviceState(&device, own)), 0);
    EXPECT_EQ(CODE_OF(checkHarlo2DeviceState(nullptr, own)), -50150);
    // The device is the same as in the first call, so only the changed answer can cause this
    // error.
    board->setAnswer(34, 1);
    EXPECT_EQ(CODE_OF(checkHarlo2DeviceState(&device, own)), -201269);
}

}
