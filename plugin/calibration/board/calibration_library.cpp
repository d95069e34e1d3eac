/*
 * Turns readings of known signals into calibration constants, which it writes to storage and, for
 * the gain and offset of each input range, also keeps in memory. Linearity comes first, because
 * later measurements correct their mean with its table. The onboard reference then gives one range
 * its gain, steps of the PWM carry that gain over to other ranges, and the outputs are fitted to
 * what the calibrated inputs read. The order of calls matters, since a step may use constants that
 * an earlier one left in memory.
 */
#include "plugin/calibration/board/calibration_library.h"

#include "framework/platform/clock.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/devices.h"
#include "framework/status/report.h"
#include "plugin/calibration/limit_checks.h"
#include "plugin/calibration/runtime/ai_runtime_manager.h"
#include "plugin/calibration/runtime/ao_runtime_manager.h"
#include "plugin/calibration/runtime/pwm_runtime_manager.h"
#include "plugin/hardware/eeprom/calibration_values.h"
#include "plugin/settings/fields/ao_codes.h"

#include <cmath>

namespace nZVQLR100 {
namespace {

namespace nTerminal = nBoards::nTerminal;
using nTerminal::calibrationSource, nTerminal::ground;

// All input constants are stored under group 0, so a second group would be left without any.
static_assert(kInputGroups == 1);
constexpr u32 kGroup = 0;

// Microseconds for the filter behind the PWM: to follow a change of the whole duty, and the fixed wait with a margin.
constexpr double kSettlingTime = 30000.0, kFixedWait = 50000.0;

// Denser towards the ends. Counts of samples are whole periods of the PWM, so that its ripple cancels.
constexpr tLinearityPoints kLinearityDuties{3.45,  6.19,  9.02,  11.94, 14.95, 18.05, 21.24, 24.52, 27.89, 31.35,
                                            34.90, 38.54, 42.27, 46.09, 50.00, 53.91, 57.73, 61.46, 65.10, 68.65,
                                            72.11, 75.48, 78.76, 81.95, 85.05, 88.06, 90.98, 93.81, 96.55};
constexpr double kLinearityHertz = 8500, kReferenceHertz = 11200, kMidScaleHertz = 30000;
constexpr u32 kReferenceSamples = 3571, kZeroSamples = 5000, kLoopbackSamples = 20000, kTemperatureSamples = 1000;
constexpr i32 kFittedOutputPoints = 5;

// After a fatal error there is nothing to settle for, so a failed calibration runs to its end
// without these delays.
void wait(double microseconds, const tStatus2& status) {
    if (status.isNotFatal()) waitFor(static_cast<u64>(microseconds), tTimerTimeUnit::microseconds);
}

// Only the first failure is reported, since a fatal status is left as it is. The text joins the
// range's label and the suffix, such as "_gain", to tell which constant was refused.
void require(bool isAccepted, i32 code, u32 channel, const tSIRange& range, const char* what, tStatus2& status) {
    if (isAccepted || status.isFatal()) return;
    raise(status, code,
          tReport()
              .add(tReportKey::channelName, channel)
              .add(tReportKey::conflictingValue, toUtf16(rangeLabel(range) + what)));
}

}

// Callers should calculate with the ratio in the returned setting, not with the percentage they
// asked for.
tPWMSetting tDCalSWCalibrationLib::setPWMDuty(double dutyPercent, double hertz, bool waitsFixedTime, tStatus2& status) {
    const tPWMSetting setting = getPWMSetting(hertz, dutyPercent);
    hardware.pwm.writeControl(setting.word, status);
    // The shorter wait grows with the change of duty: from 3.45 % to 6.19 % it is about 0.0274 *
    // 30000 = 822 microseconds. Before the first setting the old duty is unknown, so a change of
    // the whole duty is assumed.
    wait(waitsFixedTime ? kFixedWait : kSettlingTime * (pwmRatio ? std::fabs(*pwmRatio - setting.ratio) : 1.0), status);
    pwmRatio = setting.ratio;
    return setting;
}

void tDCalSWCalibrationLib::switchPWMOff(tStatus2& status) {
    hardware.pwm.writeControl(0, status);
    wait(kFixedWait, status);
}

// For readings whose value is thrown away, where clipping does no harm, and as the common part of
// the checked acquisition.
tRawSamples tDCalSWCalibrationLib::acquireUnchecked(u32 positive, u32 negative, const tSIRange& range, u32 samples,
                                                    bool isFiltered, tStatus2& status) {
    hardware.input.configureSingleChannel({positive, negative, range, sampleDivisor, samples, isFiltered}, kGroup,
                                          status);
    return hardware.input.acquireAll(kWrongSampleCount, status);
}

// Clipped samples would still have a plausible mean, only a wrong one, so they end the calibration
// instead of going into a constant.
tRawSamples tDCalSWCalibrationLib::acquire(u32 positive, u32 negative, const tSIRange& range, u32 samples,
                                           bool isFiltered, tStatus2& status) {
    const tRawSamples reading = acquireUnchecked(positive, negative, range, samples, isFiltered, status);
    if (reading.isClipped(hardware.board.analogInput->bits))
        raise(
            status, kUnexpectedCalibrationData,
            because(
                u"The calibration has failed, since the board is so far off that a reading lies beyond its input range")
                .between(siValueToDouble(range.minimum), siValueToDouble(range.maximum)));
    return reading;
}

// Gives the mean in codes with the linearity corrected, not in volts. The path's table must have
// been filled by calibrateLinearity, and a mean that the table can't convert is an error.
double tDCalSWCalibrationLib::measure(u32 positive, u32 negative, const tSIRange& range, u32 samples,
                                      const tSignalPath& path, tStatus2& status) {
    const auto codes =
        applyLinearityTable(path.table, acquire(positive, negative, range, samples, path.isFiltered, status).getMean());
    if (!codes) raise(status, kUnexpectedCalibrationData);
    return codes.value_or(0.0);
}

// Measures the difference between two duties that lie evenly around 50 %, such as 90 % and 10 %,
// so that a constant offset cancels. The result pairs the change in codes with the change in
// ratio, here about 0.8.
tDCalSWCalibrationLib::tStepReading tDCalSWCalibrationLib::measureStep(const tPlanStep& step, const tSignalPath& path,
                                                                       const tSIRange* previous, tStatus2& status) {
    const double highRatio = setPWMDuty(step.pwm.highDuty, step.pwm.hertz, true, status).ratio;
    // This reading is discarded; it only takes the input through the range used before, at the new
    // tap.
    if (previous) acquireUnchecked(step.tap, ground, *previous, step.pwm.samples, path.isFiltered, status);
    const double high = measure(step.tap, ground, step.inputRange, step.pwm.samples, path, status);
    const double lowRatio = setPWMDuty(100 - step.pwm.highDuty, step.pwm.hertz, true, status).ratio;
    // This measurement has to follow the change to the low duty, while the high one was taken
    // before it.
    return {high - measure(step.tap, ground, step.inputRange, step.pwm.samples, path, status), highRatio - lowRatio};
}

// Both sides of the input are grounded, so the result is the code that stands for zero volts in
// this range.
double tDCalSWCalibrationLib::measureZero(const tSIRange& range, u32 samples, const tSignalPath& path,
                                          tStatus2& status) {
    setPWMDuty(50, kMidScaleHertz, true, status);
    return measure(ground, ground, range, samples, path, status);
}

// Sweeps the duty and compares the codes read with a straight line. The table made from this
// corrects the measurements of this calibration, and the polynomial fitted to the same points is
// what gets stored.
void tDCalSWCalibrationLib::calibrateLinearity(tSignalPath& path, const tSIRange& range, tStatus2& status) {
    auto& [measured, ideal] = path.table;
    tLinearityPoints ratios;
    for (std::size_t i = 0; i < kLinearityPoints; ++i) {
        const tPWMSetting pwm = setPWMDuty(kLinearityDuties[i], kLinearityHertz, false, status);
        ratios[i] = pwm.ratio;
        measured[i] = acquire(calibrationSource, ground, range, pwm.period, path.isFiltered, status).getMean();
    }
    // Without a full sweep there is nothing to fit, so the polynomial and the storage stay as they
    // were.
    if (status.isFatal()) return;
    // The ideal codes lie on the best line through the measured ones, so the table takes out the
    // curvature and leaves gain and offset to the later steps.
    std::ranges::transform(ratios, ideal.begin(), fitLine(ratios, measured));
    path.polynomial = fitPolynomial(measured, ideal, nBoards::kPolynomialDegree);
    writeCalibrationByte(hardware.storage, kGroup, range, path.getSet(), nBoards::kPolynomialDegree, status);
    storePolynomial(path, range, status);
}

double tDCalSWCalibrationLib::readReferenceVoltage(tStatus2& status) {
    return readCalibrationItemF32(hardware.storage, kReferenceVoltage, status);
}

// Scales the known external voltage by the ratio of two readings, so no gain is needed yet. If 5 V
// externally reads 16000 codes and the reference 16010, the reference has 5 / 16000 * 16010 =
// 5.003125 V.
double tDCalSWCalibrationLib::measureReferenceVoltage(double externalVolts, const tSignalPath& path,
                                                      const tSIRange& range, tStatus2& status) {
    constexpr u32 firstInput = 0, ninthInput = 8;
    const auto measureAbove = [&](u32 terminal, u32 base) {
        // Source and base are both read against the PWM's level, which drops out in the
        // subtraction; the duty must not change in between.
        const double upper = measure(terminal, calibrationSource, range, kReferenceSamples, path, status);
        return upper - measure(base, calibrationSource, range, kReferenceSamples, path, status);
    };
    setPWMDuty(50, kReferenceHertz, true, status);
    const double own = measureAbove(nTerminal::reference, ground);
    // With eight inputs the first one has a return terminal of its own; otherwise input 8 is its
    // negative side.
    const double external =
        measureAbove(firstInput, hardware.board.inputCount == 8 ? nTerminal::firstInputReturn : ninthInput);
    // A zero here would be divided by below.
    if (external == 0.0) raise(status, kUnexpectedCalibrationData);
    return status.isFatal() ? 0.0 : externalVolts / external * own;
}

// The gain is volts per code: a 5 V reference that reads 16000 codes above ground gives 0.0003125.
// The zero is measured last, because that changes the PWM's frequency.
void tDCalSWCalibrationLib::calibrateReferenceRange(double referenceVolts, const tSignalPath& path,
                                                    const tSIRange& range, tStatus2& status) {
    setPWMDuty(50, kReferenceHertz, true, status);
    const double reference = measure(nTerminal::reference, calibrationSource, range, kReferenceSamples, path, status);
    const double base = measure(ground, calibrationSource, range, kReferenceSamples, path, status);
    storeRangeGainOffset(referenceVolts / (reference - base), measureZero(range, kZeroSamples, path, status), range,
                         status);
}

// Finds the volts at the tap per unit of ratio, using a range that already has its gain. With
// 25600 codes for a ratio of 0.8 and a gain of 0.0003125, the slope is 32000 * 0.0003125 = 10 V.
double tDCalSWCalibrationLib::measurePWMStepSlope(const tPlanStep& step, const tSignalPath& path,
                                                  const tSIRange& previous, tStatus2& status) {
    const auto [codes, ratio] = measureStep(step, path, &previous, status);
    return codes / ratio * getConstants(step.inputRange, status).gain;
}

// The reverse of measurePWMStepSlope: the volts of the step are known from the slope, and the gain
// follows. A slope of 1 V, a ratio of 0.8 and 25600 codes give 0.00003125 V per code.
void tDCalSWCalibrationLib::calibrateRangeFromPWMStep(double slope, const tPlanStep& step, const tSignalPath& path,
                                                      tStatus2& status) {
    const auto [codes, ratio] = measureStep(step, path, nullptr, status);
    const double zero = measureZero(step.inputRange, step.pwm.zeroSamples, path, status);
    storeRangeGainOffset(ratio * slope / codes, zero, step.inputRange, status);
}

// A range has one gain and offset for both paths, so this path's polynomial must absorb the
// difference. The range needs its constants before this is called.
void tDCalSWCalibrationLib::rescaleLinearity(tSignalPath& path, double slope, const tPlanStep& step, tStatus2& status) {
    const auto [codes, ratio] = measureStep(step, path, nullptr, status);
    const double zero = measureZero(step.inputRange, step.pwm.zeroSamples, path, status);
    const tGainOffset wanted = getConstants(step.inputRange, status);
    // Expected codes per unit of ratio over measured ones: a slope of 10 V and a gain of 0.0003125
    // ask for 32000, so a reading of 31250 gives a scale of 1.024.
    const double scale = slope / wanted.gain / (codes / ratio);
    for (double& term : path.polynomial) term *= scale;
    path.polynomial[0] += (wanted.offset / -wanted.gain - zero) * scale;
    // no limit is checked on this path, so a dead one would go unnoticed
    if (!std::ranges::all_of(path.polynomial, [](double term) { return std::isfinite(term); }))
        raise(status, kUnexpectedCalibrationData);
    storePolynomial(path, step.inputRange, status);
}

// Entries stand in the order of kCalibratedRanges. The reference is to the stored entry, so
// assigning to it changes what later steps read.
tGainOffset& tDCalSWCalibrationLib::getConstants(const tSIRange& range, tStatus2& status) {
    for (std::size_t i = 0; i < constants.size(); ++i)
        if (siRangesEqual(kCalibratedRanges[i], range, status)) return constants[i];
    raise(status, kUnexpectedCalibrationData);
    // Only there to return something: callers must look at the status before they write through
    // the reference.
    return constants[0];
}

void tDCalSWCalibrationLib::storeRangeGainOffset(double gain, double zeroCodes, const tSIRange& range,
                                                 tStatus2& status) {
    tGainOffset& line = getConstants(range, status);
    if (status.isFatal()) return;
    // The offset makes the zero code come out as 0 V: 12 codes at a gain of 0.0003125 need
    // -0.00375 V.
    line = {gain, -zeroCodes * gain};
    require(checkAIGainOffset(line.offset, range, tRangeConstant::offset, hardware.board, status),
            kInputConstantOutOfLimits, kGroup, range, "_offset", status);
    require(checkAIGainOffset(line.gain, range, tRangeConstant::gain, hardware.board, status),
            kInputConstantOutOfLimits, kGroup, range, "_gain", status);
    storeGainOffset(line, tCoefficient::kInput, kGroup, range, status);
}

void tDCalSWCalibrationLib::storeGainOffset(const tGainOffset& line, u32 kind, u32 channel, const tSIRange& range,
                                            tStatus2& status) {
    // The calculation stays in double precision, and the values are narrowed only for storage.
    for (const auto& [which, value] : {std::pair{tCoefficient::kGain, line.gain}, {tCoefficient::kOffset, line.offset}})
        writeCalibrationWord(hardware.storage, {which, kind, channel, range, 0}, static_cast<float>(value), status);
}

// The identifiers count down from kConstant as the power rises, and getSet keeps the polynomials
// of the two paths apart.
void tDCalSWCalibrationLib::storePolynomial(const tSignalPath& path, const tSIRange& range, tStatus2& status) {
    for (u32 power = 0; power < path.polynomial.size(); ++power)
        writeCalibrationWord(hardware.storage,
                             {tCoefficient::kConstant - power, tCoefficient::kInput, kGroup, range, path.getSet()},
                             static_cast<float>(path.polynomial[power]), status);
}

// Puts out evenly spaced codes, reads them back through the input and fits a line. The input range
// that matches the output range must have its constants by now.
void tDCalSWCalibrationLib::calibrateAOChannel(u32 channel, const nBoards::tOutputRangeLimits& limits, i32 firstCode,
                                               i32 lastCode, const tSignalPath& path, tStatus2& status) {
    if (!hardware.outputs || channel >= kOutputBlocks) raise(status, kUnexpectedCalibrationData);
    const tSIRange range = limits.getRange();
    const tGainOffset toVolts = getConstants(range, status);
    if (status.isFatal()) return;
    // Joins linearity and gain into one polynomial from raw codes to volts. The gain multiplies
    // every term, but the offset belongs to the constant one alone.
    tCubic loopback = path.polynomial;
    for (double& term : loopback) term *= toVolts.gain;
    loopback[0] += toVolts.offset;

    const tDeviceDescriptor& board = hardware.board;
    const nBoards::tAnalogOutput& outputs = *board.analogOutput;
    // The range's reference must equal one of kDACReferences. Its code both configures the output
    // and selects the limits checked below.
    const i32 referenceCode = std::ranges::find(kDACReferences, limits.reference, &tDACVoltage::volts)->code;
    // An output that can do both polarities is calibrated as bipolar.
    const u32 polarity = outputs.isUnipolar && !outputs.isBipolar ? kUnipolarOutput : kBipolarOutput;
    hardware.outputs->configure(
        {.channel = channel, .polarity = static_cast<i32>(polarity), .referenceCode = referenceCode}, false, status);
    if (status.isFatal()) return; // the output may belong to a task, so it is not parked either
    const u32 terminal = nTerminal::firstOutput + channel;
    const auto putOut = [&](i32 point) {
        // From 0 to 65535 the step is 13107, so the fitted points are 0 to 52428 and the sixth is
        // 65535. The division drops a remainder, so with other limits the sixth may fall short of
        // the last code. Negative codes keep their two's complement bits in the cast.
        const i32 code = firstCode + point * ((lastCode - firstCode) / kFittedOutputPoints);
        hardware.outputs->writeCode(channel, static_cast<u16>(code), status);
        return code;
    };
    std::array<double, kFittedOutputPoints> codes, values;
    for (i32 i = 0; i < kFittedOutputPoints; ++i) {
        codes[i] = putOut(i);
        const tRawSamples samples =
            acquire(terminal, nTerminal::outputGround, range, kLoopbackSamples, path.isFiltered, status);
        // For a current output the voltage read is converted to the current, so the line is fitted
        // in the unit of the output.
        values[i] = samples.getMean(loopback) * (outputs.isCurrent ? board.calibration->currentSenseFactor : 1.0);
    }
    putOut(kFittedOutputPoints); // the last point is not used, so it may be clipped
    acquireUnchecked(terminal, nTerminal::outputGround, range, kLoopbackSamples, path.isFiltered, status);
    // Also after a failure: nothing connected to the output is left at the end of its range.
    constexpr u16 nearZeroInOffsetBinary = 32700;
    // In offset binary code 0 is the bottom of the range and the middle is 32768, hence the
    // separate value.
    const u16 parked = outputs.dacKind == nBoards::tDACKind::offsetBinary ? nearZeroInOffsetBinary : 0;
    always(status, [&](tStatus2& own) { hardware.outputs->writeCode(channel, parked, own); });

    // Fitted from value to code, since an output needs the code for a wanted value. The gain is
    // therefore in codes per unit, about 3276.8 per volt for 20 V over 65536 codes.
    const tGainOffset line = fitLine(values, codes);
    const auto index = static_cast<u32>(referenceCode);
    const auto check = [&](bool isAccepted, const char* what) {
        require(isAccepted, kOutputConstantOutOfLimits, channel, range, what, status);
    };
    check(checkAOGainOffset(line.gain, index, tRangeConstant::gain, board, status), "_gain");
    check(checkAOGainOffset(line.offset, index, tRangeConstant::offset, board, status), "_offset");
    // This test takes gain, offset and polarity together, after each constant has been checked
    // alone.
    check(checkAOClipping(line.gain, line.offset, index, polarity, board, status), "_clipping");
    storeGainOffset(line, tCoefficient::kOutput, channel, range, status);
}

// Converts with the gain and offset held in memory for the 10 V range, so that range must be
// calibrated first. The mean is used without the linearity correction.
float tDCalSWCalibrationLib::measureBoardTemperature(tStatus2& status) {
    const double codes =
        acquire(nTerminal::boardTemperature, ground, nBoards::k10V, kTemperatureSamples, false, status).getMean();
    const double volts = getConstants(nBoards::k10V, status)(codes);
    return status.isFatal() ? 0.0f : static_cast<float>(toDegreesCelsius(-volts));
}

}
