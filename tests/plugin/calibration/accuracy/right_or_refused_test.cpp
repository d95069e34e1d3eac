// With errors from slight to absurd, a calibration either fails and stores nothing, or is right afterwards wherever
// neither a converter nor a DAC is at its end.

#include "plugin/boards/instrument_items.h"
#include "simulation/lab_board/nominal.h"
#include "tests/plugin/digitizer/calibration/calibrated_scope.h"
#include "tests/plugin/lab_board/calibration/calibrated_lab.h"

#include <random>

namespace {

using nSimulation::tLinearError;

// The offsets fall in equal ratios from 1, which is a whole range, to a thousandth. The gains, from 0.5 % to 50 % off,
// and all signs are drawn. A trial tells whether its calibration has succeeded; both outcomes have to occur.
template <class Trial> void tryErrors(u32 count, Trial trial) {
    // The count is the seed, so each run of a test draws the same errors and a failed trial can be
    // repeated.
    std::mt19937 random(count);
    const auto withSign = [&](double size) { return random() % 2 ? size : -size; };
    u32 successes = 0;
    for (u32 number = 0; number < count; ++number) {
        // The draw is scaled to a number from 0 to below 1. A draw of 0.5 gives 0.5 * 0.1 = 0.05,
        // so a gain of 1.05 or 0.95. The offset depends on the trial instead: of 30 trials, number
        // 0 gets 1 and number 15 gets 0.032, each with a drawn sign.
        const tLinearError error{1 + withSign(0.5 * std::pow(0.01, 0x1p-32 * static_cast<double>(random()))),
                                 withSign(std::pow(0.001, static_cast<double>(number) / count))};
        SCOPED_TRACE(testing::Message() << "trial " << number << ": gain " << error.gain << ", offset "
                                        << error.offset);
        successes += trial(number, error);
    }
    EXPECT_GT(successes, 0u);
    EXPECT_LT(successes, count);
}

// Turns an offset given as a part of a range into the unit of that range: 0.03 becomes 0.3 V at a
// limit of 10 V. The gain has no unit and stays.
tLinearError inRangeOf(double limit, tLinearError error) { return {error.gain, error.offset * limit}; }

// Tries one product, given by its ID, with an error in one place at a time.
class BoardRightOrRefused : public CalibratedBoard, public testing::WithParamInterface<u32> {
  protected:
    // Needs a calibration that has succeeded. It goes through the inputs in each range and then
    // through the first output.
    void expectRightValues() {
        // Half the number of codes, 32768 for 16 bits. Dividing by it turns an error in codes into
        // a part of the range.
        const double endCode = 1 << (product->analogInput->bits - 1);
        for (const tSIRange& range : product->analogInput->ranges)
            for (const double share : {-0.9, 0.0, 0.9})
                for (const bool isFiltered : {false, true}) {
                    // Of the products tried here, the filtered path is checked on this one alone.
                    if (isFiltered && GetParam() != kBest) continue;
                    const double limit = siValueToDouble(range.maximum),
                                 codes = getInputError(limit, share, isFiltered);
                    // getInputError leaves its voltage on the input, so this gives the raw code of
                    // the same voltage. Where that code is at an end the reading was cut off, no
                    // constant can bring it back, and the error isn't judged.
                    const i32 code = board->getAnalog().convert(0, nBoards::nTerminal::ground, range, 0, isFiltered);
                    if (std::abs(code) < endCode - 1) { EXPECT_LE(codes / endCode, 0.002) << limit << ' ' << share; }
                }
        for (const auto& limits : product->calibration->outputLimits)
            EXPECT_LE(getOutputError(0, siValueToDouble(limits.getRange().maximum)) / 32768, 0.002);
    }
};

TEST_P(BoardRightOrRefused, WhereverItsErrorLies) {
    tryErrors(30, [&](u32 number, tLinearError error) {
        plug({.productID = GetParam()});
        nSimulation::tAnalogErrors errors = getUsualErrors();
        // Moves on to the next range after five trials, since only one trial in five puts its
        // error into a range: trials 2, 7 and 12 take the ranges 0, 1 and 2.
        const std::size_t range = number / 5 % errors.ranges.size();
        switch (number % 5) {
        case 0: errors.input = inRangeOf(10, error); break;
        // This offset isn't scaled to a range. Trial 1 gets about 0.4 V, which is little in a 10 V
        // range but twice the limit of a 0.2 V range.
        case 1: errors.input.offset = error.offset / 2; break;
        case 2: errors.ranges[range] = inRangeOf(siValueToDouble(kCalibratedRanges[range].maximum), error); break;
        case 3: errors.outputs[0] = inRangeOf(10, error); break;
        case 4: errors.filterGain = error.gain; break;
        }
        board->getAnalog().setErrors(errors);
        // The whole EEPROM is kept, not just the constants, so a refused calibration may not leave
        // a new date either.
        const tBytes before = board->eeprom.bytes;
        tStatus2 outcome;
        // Every third trial runs a session. As 3 and 5 have no common factor, each of the five
        // places meets both kinds of calibration within 15 trials.
        number % 3 == 0 ? runSession(outcome) : manager->selfCalibrate(outcome);
        if (outcome.isFatal())
            EXPECT_EQ(board->eeprom.bytes, before);
        else
            expectRightValues();
        return outcome.isNotFatal();
    });
}

INSTANTIATE_TEST_SUITE_P(OfEachClass, BoardRightOrRefused, testing::Values(0x7171, 0x70AF, 0x70B8, 0x70AC));

// Runs the steps of an instrument within an external session, and compares the stored bytes if a
// step or the commit fails.
class LabRightOrRefused : public CalibratedLab {
  protected:
    // The session is cancelled after a refused step.
    template <class Steps> bool calibrate(Steps steps) {
        // Taken before the session opens, so that opening it counts as a change too.
        const tBytes before = getInstrumentBytes();
        tStatus2 outcome;
        u32 token = open(outcome);
        steps(outcome);
        // The outcome is judged after the close, so a commit that fails counts as a refusal like a
        // failed step.
        manager->closeExternalSession(outcome.isFatal() ? kDiscard : kCommit, token, outcome);
        if (outcome.isFatal()) { EXPECT_EQ(getInstrumentBytes(), before); }
        return outcome.isNotFatal();
    }

    // Works back from the wanted value to what the DAC would have to give, and from there to its
    // code. With a gain of 0.5 and an offset of 1, a wanted 3 needs (3 - 1) / 0.5 = 4. If the code
    // lies at or beyond an end of the DAC, the value is out of reach and isn't judged.
    static void expectWithinReach(double actual, double wanted, tLinearError error, nSimulation::tNominalLine dac,
                                  double tolerance) {
        const double code = dac.offset + dac.gain * (wanted - error.offset) / error.gain;
        if (code > 0 && code < nSimulation::kHighestInstrumentCode) { EXPECT_NEAR(actual, wanted, tolerance); }
    }
};

TEST_F(LabRightOrRefused, TheGenerator) {
    using namespace nSimulation;
    tryErrors(20, [&](u32 number, tLinearError error) {
        plugLab();
        auto& errors = lab().generator.errors;
        // The trial number picks one place in turn. The duty cycle is a fraction, so its offset is
        // scaled by 1, those of the others by 5 V.
        tLinearError* const places[]{&errors.dutyCycle, &errors.amplitude, &errors.offset, &errors.squareAmplitude,
                                     &errors.squareOffset};
        *places[number % 5] = inRangeOf(number % 5 == 0 ? 1 : 5, error);
        if (!calibrate([&](tStatus2& outcome) {
                acquire({{kPhysicalChannel, u"fgen"}, {kCalibrationItem, nInstrumentItem::kGenerator}}, outcome);
            }))
            return false;

        // In each of the three waves the amplitude and the size of the offset add up to 5 V.
        for (const bool isSquare : {false, true})
            for (const auto& [amplitude, offset, dutyCycle] : {std::array{0.5, -4.5, 0.1}, {5, 0, 0.5}, {2, 3, 0.9}}) {
                const tWaveform wave =
                    generate(isSquare ? tFunctionType::square : tFunctionType::sine, amplitude, offset, dutyCycle);
                expectWithinReach(wave.amplitude, amplitude, isSquare ? errors.squareAmplitude : errors.amplitude,
                                  kAmplitudeCodes, 0.125);
                expectWithinReach(wave.offset, offset, isSquare ? errors.squareOffset : errors.offset, kOffsetCodes,
                                  0.125);
                if (isSquare) expectWithinReach(wave.dutyCycle, dutyCycle, errors.dutyCycle, kDutyCycleCodes, 0.025);
            }
        return true;
    });
}

TEST_F(LabRightOrRefused, TheMultimeter) {
    tryErrors(20, [&](u32, tLinearError error) {
        plugLab();
        lab().multimeter.errors.common = error;
        if (!calibrate([&](tStatus2& outcome) { calibrateTenVolts(outcome); })) return false;
        // The error applies to parts of the 10 V range. With a gain of 1.2 and no offset, 9.9 V
        // would read as 1.19 ranges and is left out, while 5 V reads as 0.6 and has to be right.
        for (const double volts : {-9.9, -3.0, 0.0, 5.0, 9.9})
            if (std::abs(error(volts / 10)) < 1) { EXPECT_LE(getMultimeterError(volts), 0.02) << volts; }
        return true;
    });
}

class ScopeRightOrRefused : public CalibratedScope {
  protected:
    // The offsets count in the 2 V range, and are as large a part of the offset DAC's reach in the others.
    template <class Steps> bool calibrate(u32 number, tLinearError error, Steps steps) {
        // The two offsets differ in size and sign, so one correction can't serve for both. The
        // gain goes to the input in odd trials and to the slope of the offset DAC in even ones.
        setErrors({2 * error.offset, -error.offset}, number % 2 ? error.gain : 1.0);
        errors().offsetDacSlope = number % 2 ? 1.0 : error.gain;
        const auto before = bytes();
        createManager();
        steps();
        // A warning passes as a success, since errors have negative codes.
        const bool hasSucceeded = takeCode() >= 0;
        if (!hasSucceeded) { EXPECT_EQ(bytes(), before); }
        return hasSucceeded;
    }
    // Allows three of 256 codes, each taken a tenth larger: 0.026 V in the 2 V range. Both
    // channels are measured.
    void expectWithinThreeCodes(double volts, double range, double centre) {
        for (const u32 channel : {0, 1})
            EXPECT_NEAR(measure(channel, volts, range, centre), volts, 3 * 1.1 * range / 256)
                << range << " around " << centre;
        EXPECT_EQ(takeCode(), 0);
    }
};

// The gain error has next to no effect at 0 V, so this tells about the offsets. The session below
// is what has to get the gains right.
TEST_F(ScopeRightOrRefused, AtZeroAfterASelfCalibration) {
    tryErrors(16, [&](u32 number, tLinearError error) {
        if (!calibrate(number, error, [&] { manager->selfCalibrate(status); })) return false;
        for (const double range : kRanges) expectWithinThreeCodes(0, range, 0);
        return true;
    });
}

TEST_F(ScopeRightOrRefused, AcrossItsRangesAfterASession) {
    const auto runSession = [&] {
        openSession();
        manager->selfCalibrateInSession(token, status);
        adjustAllRanges();
        manager->selfCalibrateInSession(token, status);
        // The close gets a status of its own, so that it runs with a fresh one after a failed
        // step. The merge then brings an error of the commit back to where calibrate looks for it.
        tStatus2 closing;
        manager->closeExternalSession(status.isFatal() ? kCancel : kCommit, token, closing);
        status.merge(closing);
    };
    tryErrors(10, [&](u32 number, tLinearError error) {
        if (!calibrate(number, error, runSession)) return false;
        for (const double range : kRanges) {
            const double shift = range < 0.5 ? 0.045 : range < 5 ? 0.45 : 4.5; // as far as the offset DAC was tried
            // Away from the middle the voltage lies on the side towards zero: in the 2 V range, a
            // centre of 0.45 V and a part of -0.4 give -0.35 V.
            for (const auto& [centre, part] : {std::pair{0.0, -0.4}, {0, 0.4}, {-shift, 0.4}, {shift, -0.4}})
                expectWithinThreeCodes(centre + part * range, range, centre);
        }
        return true;
    });
}

}
