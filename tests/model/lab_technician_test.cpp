// A technician calibrates the supplies, the multimeter and a shunt of a lab board. He sets his points in any order, now
// and then makes a mistake, and corrects it or forgets to. After the commit everything that he has measured reads
// right, or the commit has failed with a reason, and each instrument reads right or as before.
#include "plugin/boards/instrument_items.h"
#include "tests/model/task_model.h"
#include "tests/plugin/lab_board/calibration/calibrated_lab.h"

namespace {

using namespace nInstrumentItem;

class LabTechnician : public CalibratedLab {
  protected:
    u32 roll(u32 sides) { return static_cast<u32>((*random)() % sides); }
    bool isLucky(u32 sides) { return roll(sides) == 0; }

    // Four or five of the usual points, in any order.
    std::vector<double> choosePoints(std::vector<double> points) {
        std::ranges::shuffle(points, *random);
        points.resize(points.size() - roll(2));
        return points;
    }
    // Wrong by a digit, or by the sign.
    double misread(double value) { return isLucky(3) ? -value : value + (roll(2) ? 1 : -1) * (1.0 + roll(4)); }

    // What was done goes into the notes, and a refusal to the technician, who repeats the point.
    bool tryStep(const char* what, double value, tContextEntries entries) {
        tStatus2 outcome;
        acquire(entries, outcome);
        *notes += std::string(what) + std::to_string(value) + (outcome.isFatal() ? "! " : " ");
        EXPECT_TRUE(outcome.isNotFatal() || outcome.getCode() == -200157) << outcome.getCode();
        return outcome.isNotFatal();
    }

    void setOutput(double code) { tryStep("out ", code, {{kCalibrationOutput, code}}); }
    void stateReading(double volts) { tryStep("reads ", volts, {{kCalibrationReference, volts}}); }

    void calibrateSupply(u32 number) {
        setUp({{kPhysicalChannel, number == 0 ? u"vpsNeg" : u"vpsPos"}}, status);
        const auto getVolts = [&] { return lab().supplies[number].getVolts(0); };
        std::vector<double> codes = choosePoints({102, 307, 512, 717, 922});
        if (isLucky(3)) { // all readings at the end
            for (std::size_t i = roll(2) ? codes.size() : 0; i-- > 0;) codes.push_back(codes[i]); // and back again
            std::vector<double> readings;
            for (const double code : codes) {
                setOutput(code);
                readings.push_back(getVolts());
            }
            for (const double volts : readings) {
                if (isLucky(12)) stateReading(misread(volts)), hasBlundered = true;
                if (isLucky(20))
                    hasBlundered = true;
                else
                    stateReading(volts);
            }
            return;
        }
        for (const double code : codes) {
            setOutput(code);
            if (isLucky(8)) setOutput(code);
            if (isLucky(12)) {
                hasBlundered = true; // forgets the reading
                continue;
            }
            if (isLucky(4)) {
                stateReading(misread(getVolts()));
                if (roll(2)) setOutput(code);
            }
            stateReading(getVolts());
        }
        if (isLucky(3)) { // one more time
            setOutput(codes[0]);
            stateReading(getVolts());
        }
    }

    bool measureMultimeter(double applied, double stated) {
        board->getAnalog().drive(18, nSimulation::constant(applied));
        return tryStep("volts ", stated, {{kCalibrationReference, stated}});
    }
    void calibrateMultimeter() {
        setUp({{kPhysicalChannel, u"dmm"}, {kCalibrationItem, kRange10Volts}}, status);
        const std::vector<double> points = choosePoints({-9, -4.5, 0, 4.5, 9});
        std::vector<double> corrections;
        for (const double volts : points) {
            if (isLucky(5)) { // the leads are off, or the value is misstated; he notices it at once or in the end
                roll(2) ? measureMultimeter(0, volts) : measureMultimeter(volts, std::clamp(misread(volts), -9.0, 9.0));
                if (roll(2)) {
                    corrections.push_back(volts);
                    continue;
                }
            }
            if (!measureMultimeter(volts, volts)) corrections.push_back(volts);
        }
        for (const double volts : corrections)
            if (!measureMultimeter(volts, volts) && !measureMultimeter(volts, volts)) hasBlundered = true;
    }

    void calibrateShunt() {
        board->getAnalog().drive(27, nSimulation::constant(1.0));
        for (const double milliamperes : {isLucky(2) ? 40.0 : 4.0, 4.0})
            tryStep("shunt ", milliamperes,
                    {{kCalibrationItem, kShunt10Kilohms}, {kCalibrationReference, milliamperes}});
    }

    std::mt19937* random = nullptr;
    std::string* notes = nullptr;
    bool hasBlundered = false; // a mistake that he has not corrected
};

TEST_F(LabTechnician, StoresNothingWrong) {
    runSequences([&](std::mt19937& generator, std::string& calls) {
        random = &generator;
        notes = &calls;
        hasBlundered = false;
        plugLab();
        const double before[]{getSupplyError(0), getSupplyError(1), getMultimeterError(5.0)};
        u32 token = open(status);
        const bool measures[]{isLucky(2), isLucky(2), isLucky(2), isLucky(2)};
        for (const u32 supply : {0, 1})
            if (measures[supply]) calibrateSupply(supply);
        if (measures[2]) calibrateMultimeter();
        if (measures[3]) calibrateShunt();
        manager->closeExternalSession(kCommit, token, status);
        if (const i32 code = takeCode()) {
            EXPECT_TRUE(hasBlundered) << code;
            EXPECT_TRUE(code == -50150 || code == -200157) << code;
            const double after[]{getSupplyError(0), getSupplyError(1), getMultimeterError(5.0)};
            for (std::size_t i = 0; i < std::size(after); ++i)
                if (!measures[i] || after[i] > 0.02) { EXPECT_NEAR(after[i], before[i], 1e-6) << i; }
            return;
        }
        for (const u32 supply : {0, 1})
            if (measures[supply]) { EXPECT_LT(getSupplyError(supply), 0.02) << supply; }
        for (const double volts : {-9.0, 5.0})
            if (measures[2]) { EXPECT_LE(getMultimeterError(volts), 0.02) << volts; }
        if (measures[3]) { EXPECT_NEAR(getStored(1840), -0.25, 0.001); }
    });
}

}
