// Damaged EEPROM images of main boards and lab boards, through bring-up, reads, writes and a calibration. These images
// have no checksums.

#include "plugin/boards/instrument_items.h"
#include "tests/mutation/mutation_run.h"
#include "tests/plugin/lab_board/calibration/calibrated_lab.h"

namespace {

class tDamagedBoard : public tForOneInput<CalibratedLab> {
  public:
    explicit tDamagedBoard(tMutator& source) : mutator(source) {}

    i32 runMainBoard() {
        bringUp(mutator.pick(std::array{kBasic, kGood, kBest, kUSB}));
        const auto transfer = [&] {
            for (const double limit : {10.0, 5.0, 1.0, 0.2}) read("ai0", limit);
            for (const char* output : {"ao0", "ao1"}) write(output, -10.0, 10.0);
        };
        transfer();
        calibrate([&] { adjust(product->calibration->highestReference, status); });
        transfer();
        return finish();
    }

    i32 runLabBoard() {
        bringUp(mutator.pick(std::array{kLab, kLabWithDigitizer}));
        const auto transfer = [&] {
            for (const char* input : {"ai0", "dmm"}) read(input, 10.0);
            for (const auto type : {tUsageTypeAI::acVoltage, tUsageTypeAI::current, tUsageTypeAI::resistance})
                read("dmm", mutator.pick(std::array{0.1, 2.0}), type);
            write("ao0", -10.0, 10.0);
            write("vpsPos", 0.0, 12.0);
            write("vpsNeg", -12.0, 0.0);
            generate();
        };
        transfer();
        calibrate([&] {
            if (mutator.oneIn(3)) return calibrateTenVolts(status);
            if (mutator.oneIn(2)) return calibrateSupply(mutator.oneIn(2), status);
            setUp({{kPhysicalChannel, u"fgen"}, {kCalibrationItem, nInstrumentItem::kGenerator}}, status);
            acquire({}, status);
        });
        transfer();
        return finish();
    }

  private:
    // Every step runs, whatever the one before it gave.
    void endStep() {
        if (const i32 code = takeCode(); firstError == 0 && code < 0) firstError = code;
    }
    i32 finish() {
        client.reset();
        tDriverBroker::stopDevice(*device, status);
        EXPECT_EQ(board->getHeldCount(), 0u);
        return firstError;
    }

    void bringUp(u32 productID) {
        board = &computer.plug({.productID = productID});
        product = findDeviceDescriptor(productID, status);
        device.emplace(board->getGUID());
        product->isLabBoard() ? setInputError({}) : board->getAnalog().setErrors(getUsualErrors());

        const std::span<u8> image = board->eeprom.bytes;
        mutator.overwrite(image);
        if (mutator.oneIn(4)) mutator.overwrite(image.first(32), 2); // the header
        if (mutator.oneIn(2)) mutator.overwrite(image.subspan(board->eeprom.layout.selfBase, 336));
        if (product->isLabBoard()) mutator.overwrite(image.subspan(1536, 512), 4); // the instruments
        board->eeprom.readLayout();
        tDriverBroker::startDevice(*device, status);
        endStep();
    }

    void read(const std::string& channel, double limit, tUsageTypeAI type = tUsageTypeAI::voltage) {
        tMeasurementTask task;
        task.addChannel(nameOf(channel), u"input", status);
        task.set(kMeasurementType, u"input", type, status);
        task.set(kMinimum, u"input", type == tUsageTypeAI::voltage ? -limit : 0.0, status);
        task.set(kMaximum, u"input", limit, status);
        if (type == tUsageTypeAI::resistance) {
            task.set(kExcitationSource, u"input", tExcitationSource::internal, status);
            task.set(kExcitationValue, u"input", 1e-3, status);
        }
        task.start(status);
        double value = 0.0;
        task.read(1, 1000, {&value, 1}, nullptr, status);
        endStep();
    }
    void write(const std::string& channel, double lowest, double highest) {
        tMeasurementTask task;
        task.addChannel(nameOf(channel), u"output", status);
        task.set(kOutputMinimum, u"output", lowest, status);
        task.set(kOutputMaximum, u"output", highest, status);
        for (const double value : {lowest / 2, highest / 2}) task.write({&value, 1}, 1000, status);
        endStep();
    }
    void generate() {
        tMeasurementTask task;
        task.addChannel(nameOf("fgen"), u"output", status);
        task.set(kGeneratorFunction, u"output", mutator.oneIn(2) ? tFunctionType::sine : tFunctionType::square, status);
        task.set(kGeneratorFrequency, u"output", 1000.0, status);
        task.set(kGeneratorAmplitude, u"output", 3.0, status);
        task.set(kGeneratorOffset, u"output", -1.5, status);
        task.start(status);
        endStep();
    }

    // A self-calibration, or a session. Measuring takes most of the time, so many sessions go without these steps.
    template <class Steps> void calibrate(Steps steps) {
        client = tDriverBroker::createDriverClient(*device, status);
        if (client)
            manager = castTo<nZVCAL100::iCalibrationManagerBroker>(client.get())->createCalibrationManager(status);
        if (manager) collector = nZVCAL110::findDataCollector(*manager, status);
        endStep();
        if (!collector) return;
        for (const u32 area : {kSelf, kExternal}) {
            manager->getLastCalibrationDate(area, status);
            manager->getLastCalibrationTemperature(area, status);
        }
        manager->setInformationText(manager->getInformationText(status), status);
        endStep();
        if (mutator.oneIn(4)) manager->restoreCalibration(status);
        endStep();
        if (mutator.oneIn(8)) {
            manager->selfCalibrate(status);
        } else {
            u32 token = open(status);
            if (mutator.oneIn(4)) steps();
            manager->closeExternalSession(kCommit, token, status);
        }
        endStep();
    }

    tMutator& mutator;
    i32 firstError = 0;
};

TEST(Mutation, MainBoardEeprom) {
    runMutations({.usualInputs = 12}, [](tMutator& mutator) { return tDamagedBoard(mutator).runMainBoard(); });
}

TEST(Mutation, LabBoardEeprom) {
    runMutations({.usualInputs = 12}, [](tMutator& mutator) { return tDamagedBoard(mutator).runLabBoard(); });
}

}
