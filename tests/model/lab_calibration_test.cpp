// Random sequences of what a user can do with the calibration manager of a lab board. An instrument gets new constants
// only by the commit of a session that has measured it, and the generator also by a self-calibration or a restore.
#include "plugin/boards/instrument_items.h"
#include "tests/model/task_model.h"
#include "tests/plugin/lab_board/calibration/calibrated_lab.h"

namespace {

class LabCalibrationModel : public CalibratedLab {
  protected:
    enum tInstrument : u32 { negativeSupply, positiveSupply, multimeter, generator, instruments };

    struct tExpected {
        u32 token = 0;
        int size = 1;                // of the errors; the other numbers are the size that constants were made for
        int external[instruments]{}; // only the generator has others in the self-calibration area
        int selfOfGenerator = 0;
        bool isMeasured[instruments]{}, hasAcquired = false;
    } expected;
    int longRunsLeft = 0; // the generator takes 1.4 million samples

    void measure(u32 instrument) {
        if (instrument == generator && longRunsLeft-- <= 0) return;
        if (instrument == generator)
            acquire({{kPhysicalChannel, u"fgen"}, {kCalibrationItem, nInstrumentItem::kGenerator}}, status);
        if (instrument == multimeter) calibrateTenVolts(status);
        if (instrument < multimeter) calibrateSupply(instrument, status);
        expected.isMeasured[instrument] = expected.hasAcquired = true;
    }

    // It has measured, but has no reference to pair the reading with.
    i32 failHalfWay() {
        acquire({{kPhysicalChannel, u"dmm"}, {kCalibrationItem, nInstrumentItem::kRange10Volts}}, status);
        expected.hasAcquired = true;
        return -50150;
    }

    i32 openSession(bool knowsPassword) {
        const bool wasOpen = expected.token != 0;
        manager->openExternalSession(knowsPassword ? u"SIM" : u"BAD", expected.token, status);
        if (!knowsPassword || wasOpen) return knowsPassword ? -224628 : -200110;
        std::ranges::fill(expected.isMeasured, false);
        expected.hasAcquired = false;
        return 0;
    }

    i32 closeSession(u32 action) {
        const bool wasOpen = expected.token != 0;
        manager->closeExternalSession(action, expected.token, status);
        if (!wasOpen || action != kCommit) return wasOpen ? 0 : -200112;
        for (u32 instrument = 0; instrument < instruments; ++instrument)
            if (expected.isMeasured[instrument]) expected.external[instrument] = expected.size;
        if (expected.hasAcquired) expected.selfOfGenerator = expected.external[generator];
        return 0;
    }

    i32 selfCalibrate() {
        if (!expected.token && longRunsLeft-- <= 0) return 0;
        manager->selfCalibrate(status);
        if (expected.token) return -224628;
        expected.selfOfGenerator = expected.size;
        return 0;
    }

    // Gives the code that the operation has to end with.
    i32 run(u32 operation, u32 choice) {
        if (operation <= 3) measure(choice % instruments);
        if (operation == 4) return failHalfWay();
        if (operation == 5 || operation == 6) return openSession(choice % 5 != 0);
        if (operation == 7 || operation == 8) return closeSession(choice % 3 == 0 ? kDiscard : kCommit);
        if (operation == 9) return selfCalibrate();
        if (operation == 10) {
            manager->restoreCalibration(status);
            expected.selfOfGenerator = expected.external[generator];
        }
        if (operation == 11 && !expected.token) setErrors(expected.size = -expected.size);
        if (operation == 12 && choice % 2 == 0) { // an open session ends with its manager
            replaceManager();
            expected.token = 0;
        }
        return 0;
    }

    void check() {
        for (const u32 supply : {negativeSupply, positiveSupply})
            EXPECT_EQ(getSupplyError(supply) < 0.01, expected.external[supply] == expected.size) << supply;
        EXPECT_EQ(getMultimeterError() < 0.005, expected.external[multimeter] == expected.size);
        EXPECT_EQ(getGeneratorError() < 0.03, expected.selfOfGenerator == expected.size);
        EXPECT_EQ(takeCode(), 0);
        EXPECT_EQ(board->getHeldCount() != 0, expected.token != 0);
        EXPECT_TRUE(isRouteConnected());
    }
};

TEST_F(LabCalibrationModel, StoresWhatTheCommittedSessionHasMeasured) {
    int sequencesLeft = 20;
    runSequences([&](std::mt19937& random, std::string& calls) {
        if (sequencesLeft-- <= 0) return;
        plugLab(random() % 2 ? kLab : kLabWithDigitizer);
        expected = {};
        longRunsLeft = sequencesLeft % 4 == 0 ? 3 : 0;
        for (int step = 0; step < 25 && !HasFailure(); ++step) {
            const u32 operation = random() % 13, choice = random() % 60;
            calls += std::to_string(operation) + '/' + std::to_string(choice) + ' ';
            const i32 code = run(operation, choice);
            dropRangeWarning();
            EXPECT_EQ(takeCode(), code);
            check();
        }
    });
}

}
