// Damaged EEPROM images of the scope, through bring-up, reads and a calibration. Most get valid checksums again, so
// that the damage reaches the code behind the checks.

#include "tests/mutation/mutation_run.h"
#include "tests/plugin/digitizer/calibration/calibrated_scope.h"

namespace {

class tDamagedScope : public tForOneInput<CalibratedScope> {
  public:
    explicit tDamagedScope(tMutator& source) : mutator(source) {}

    i32 run() {
        tDriverBroker::stopDevice(proxyOf(*board), status);
        setErrors({0.05, -0.03});
        damage();
        EXPECT_EQ(takeCode(), 0);
        tDriverBroker::startDevice(proxyOf(*board), status);
        endStep();
        for (const double range : kRanges) read(range);
        calibrate();
        read(mutator.pick(kRanges));
        manager.reset();
        EXPECT_EQ(board->getHeldCount(), 0u);
        return firstError;
    }

  private:
    // Every step runs, whatever the one before it gave.
    void endStep() {
        if (const i32 code = takeCode(); firstError == 0 && code < 0) firstError = code;
    }

    void damage() {
        const std::span<u8> image = bytes();
        mutator.overwrite(image);
        if (mutator.oneIn(2)) mutator.overwrite(image.subspan(80, 64)); // revisions, size of the memory, dates
        mutator.overwrite(image.subspan(175, 528), 4);                  // the coefficients
        if (mutator.oneIn(8)) return;
        // Any change makes a commit compute all checksums.
        store("ProductRevision;", static_cast<u64>(getStored("ProductRevision;")) ^ 1);
        withMap([&](iEepromMap& map) { return map.verifyChecksums(status), 0; });
    }

    void read(double range) {
        const u32 channel = mutator.oneIn(2);
        const double centre = mutator.oneIn(2) ? 0.0 : range / 4;
        measure(channel, range / 3, range, centre, mutator.oneIn(2));
        endStep();
    }

    void calibrate() {
        manager = std::make_unique<tLanvexCalibrationManager>();
        manager->setDriver(proxyOf(*board), status);
        endStep();
        for (const u32 area : {nZVCAL100::kOfSelfCalibration, nZVCAL100::kOfExternalCalibration}) {
            manager->getLastCalibrationDate(area, status);
            manager->getCalibrationDateFields(area, status);
            manager->getLastCalibrationTemperature(area, status);
            endStep();
        }
        manager->getCalibrationRecordValue(status);
        manager->setInformationText(manager->getInformationText(status), status);
        manager->logEepromMap(status);
        endStep();
        if (mutator.oneIn(2)) {
            manager->selfCalibrate(status);
        } else {
            openSession();
            for (const double volts : {-0.9, 0.9}) manager->calAdjustRange(token, kBoth, 2.0, apply(volts), status);
            manager->closeExternalSession(kCommit, token, status);
        }
        endStep();
    }

    tMutator& mutator;
    i32 firstError = 0;
};

TEST(Mutation, ScopeEeprom) {
    runMutations({.usualInputs = 8}, [](tMutator& mutator) { return tDamagedScope(mutator).run(); });
}

}
