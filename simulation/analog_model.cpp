#include "simulation/analog_model.h"

#include "framework/attributes/catalogue/timing.h"
#include "framework/devices/eeprom_layout.h"
#include "simulation/eeprom/factory_image.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace nSimulation {

namespace nTerminal = nBoards::nTerminal;

namespace {

constexpr double kSenseOhms = 200.0; // at the loopback of a current output

// How many volts a terminal of the calibration PWM changes by between never on and always on.
double getPWMSlope(const tDeviceDescriptor& board, u32 terminal) {
    const std::string_view kind = board.calibration->boardCalibratorClass;
    const bool isBasic = kind == "nZVQLR100::tQLBasicBoardCalibrator";
    const bool isGood = kind == "nZVQLR100::tQLGoodBoardCalibrator";
    if (terminal == nTerminal::calibrationSource) return isBasic ? 10.0 : 20.0;
    if (terminal == nTerminal::middleCalibrationTap) return isBasic ? 0.0 : isGood ? 2.0 : 4.0;
    return isBasic || isGood ? 0.0 : 1.0;
}

// The amplifier of a range that has no constants is perfect.
tLinearError getRangeError(const tAnalogErrors& errors, const tSIRange& range) {
    for (std::size_t i = 0; i < errors.ranges.size(); ++i)
        if (const tSIValue& known = kCalibratedRanges[i].maximum;
            known.mantissa == range.maximum.mantissa && known.exponent == range.maximum.exponent)
            return errors.ranges[i];
    return {};
}

}

// With a raised-cosine weight, and at steps that have no simple ratio to any usual frequency.
double getMean(const tSignal& signal, double begin) {
    constexpr int points = 4096;
    double sum = 0;
    for (int i = 0; i < points; ++i)
        sum += (1 - std::cos(2 * std::numbers::pi * i / points)) * signal(begin + i * (std::numbers::e / 3 / points));
    return sum / points;
}

tAnalogModel::tAnalogModel(const tDeviceDescriptor& product) : board(product), overrange(getOverrange(product)) {}

void tAnalogModel::drive(u32 terminal, tSignal signal) {
    catchUp();
    const std::lock_guard guard(lock);
    signals[terminal] = std::move(signal);
    means.erase(terminal);
    wires.erase(terminal);
    ++revision;
}

void tAnalogModel::connect(u32 output, u32 terminal) {
    catchUp();
    const std::lock_guard guard(lock);
    wires[terminal] = output;
    isWired = true;
    ++revision;
}

tSignal tAnalogModel::getSignal(u32 terminal) {
    const std::lock_guard guard(lock);
    const auto signal = signals.find(terminal);
    return signal == signals.end() || wires.contains(terminal) ? constant(_getVolts(terminal, getNow()))
                                                               : signal->second;
}

void tAnalogModel::setErrors(const tAnalogErrors& wanted) {
    catchUp();
    const std::lock_guard guard(lock);
    errors = wanted;
}

void tAnalogModel::setTemperature(double degrees) {
    catchUp();
    const std::lock_guard guard(lock);
    temperature = degrees;
}

void tAnalogModel::setPWMDuty(std::optional<double> ratio) {
    catchUp();
    const std::lock_guard guard(lock);
    pwmDuty = ratio;
}

double tAnalogModel::getVolts(u32 firstTerminal, u32 secondTerminal, tBoardTime time, bool isACCoupled) {
    const std::lock_guard guard(lock);
    return _getVolts(firstTerminal, secondTerminal, time, isACCoupled);
}

i32 tAnalogModel::convert(u32 firstTerminal, u32 secondTerminal, const tSIRange& range, tBoardTime time,
                          bool isFiltered, bool isACCoupled) {
    const std::lock_guard guard(lock);
    const double volts = _getVolts(firstTerminal, secondTerminal, time, isACCoupled);
    const double amplified = getRangeError(errors, range)(errors.input(volts));
    const double codes = std::ldexp(1.0, static_cast<int>(board.analogInput->bits));
    const double span = siValueToDouble(range.maximum) - siValueToDouble(range.minimum);
    const double ideal = amplified * (isFiltered ? errors.filterGain : 1.0) * codes / (overrange * span);
    const double code = ideal + errors.square * ideal * std::clamp(2 * ideal / codes, -2.0, 2.0);
    return static_cast<i32>(std::clamp(std::round(code), -codes / 2, codes / 2 - 1));
}

double tAnalogModel::_getVolts(u32 firstTerminal, u32 secondTerminal, tBoardTime time, bool isACCoupled) {
    const double volts = _getVolts(firstTerminal, time) - _getVolts(secondTerminal, time);
    return isACCoupled ? volts - (_getMean(firstTerminal, time) - _getMean(secondTerminal, time)) : volts;
}

// What is not driven, such as a wired output, counts as constant.
double tAnalogModel::_getMean(u32 terminal, tBoardTime time) {
    const auto signal = signals.find(terminal);
    if (signal == signals.end() || wires.contains(terminal)) return _getVolts(terminal, time);
    const auto [mean, isNew] = means.try_emplace(terminal);
    if (isNew) mean->second = getMean(signal->second, toSeconds(time));
    return mean->second;
}

double tAnalogModel::_getVolts(u32 terminal, tBoardTime time) const {
    if (terminal == nTerminal::reference) return kReference + errors.reference;
    if (terminal >= nTerminal::firstOutput && terminal < kFirstTriggerInput)
        return _getOutput(terminal - nTerminal::firstOutput, time) *
               (board.analogOutput && board.analogOutput->isCurrent ? kSenseOhms : 1.0);
    if (terminal >= nTerminal::lowCalibrationTap && terminal <= nTerminal::calibrationSource && pwmDuty)
        return getPWMSlope(board, terminal) * (*pwmDuty - 0.5);
    if (const auto wire = wires.find(terminal); wire != wires.end()) return _getOutput(wire->second, time);
    const auto signal = signals.find(terminal);
    if (signal != signals.end()) return signal->second(toSeconds(time));
    return terminal == nTerminal::boardTemperature ? -(0.5 + 0.01 * temperature) : 0.0;
}

bool tAnalogModel::isDriven(u32 terminal) {
    const std::lock_guard guard(lock);
    return signals.contains(terminal) || wires.contains(terminal);
}

bool tAnalogModel::followsOutput(u32 terminal) {
    if (terminal >= nTerminal::firstOutput && terminal < kFirstTriggerInput) return true;
    if (!isWired) return false;
    const std::lock_guard guard(lock);
    return wires.contains(terminal);
}

void tAnalogModel::setOutput(u32 output, u16 code) {
    catchUp();
    updateOutput(output, code, getNow());
}

void tAnalogModel::updateOutput(u32 output, u16 code, tBoardTime when) {
    const std::lock_guard guard(lock);
    dacs[output].code = code;
    revision += !wires.empty();
    if (watcher) watcher(output, when, _getOutput(output, when));
}

void tAnalogModel::setUpOutput(u32 output, const tDACSetting& setting, bool isGrounded) {
    catchUp();
    const std::lock_guard guard(lock);
    tDAC& dac = dacs[output];
    dac.setting = setting;
    dac.isGrounded = isGrounded;
    revision += !wires.empty();
}

void tAnalogModel::groundReference(u32 output, bool isGrounded) {
    const std::lock_guard guard(lock);
    if (const auto found = dacs.find(output); found != dacs.end()) found->second.isGrounded = isGrounded;
    revision += !wires.empty();
}

void tAnalogModel::watchOutputs(tWatcher wanted) {
    const std::lock_guard guard(lock);
    watcher = std::move(wanted);
    hasWatcher = watcher != nullptr;
}

double tAnalogModel::getOutput(u32 output) {
    catchUp();
    const tBoardTime now = getNow();
    const std::lock_guard guard(lock);
    return _getOutput(output, now);
}

double tAnalogModel::_getOutput(u32 output, tBoardTime time) const {
    using nZVQLR100::tDACSource;
    const auto found = dacs.find(output);
    if (found == dacs.end() || !board.analogOutput || sourceDepth > board.outputCount) return 0.0;
    const auto getExternal = [this, time](i32 code) {
        if (code == tDACSource::kExternalPin) return 0.0; // no connector has it
        const u32 terminal = code >= tDACSource::kFirstOutput
                                 ? nTerminal::firstOutput + static_cast<u32>(code - tDACSource::kFirstOutput)
                                 : kFirstTriggerInput + static_cast<u32>(code - tDACSource::kFirstTriggerInput);
        ++sourceDepth;
        const double volts = _getVolts(terminal, time);
        --sourceDepth;
        return volts;
    };
    return errors.outputs[output](found->second.getOutput(*board.analogOutput, getExternal));
}

}
