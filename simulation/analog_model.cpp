#include "simulation/analog_model.h"

#include "framework/attributes/catalogue/timing.h"
#include "framework/devices/eeprom_layout.h"
#include "simulation/eeprom/factory_image.h"

#include <algorithm>
#include <cmath>
#include <cstring>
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

struct tMean {
    u16 code;
    u64 count;
};

// Of the codes at that place of all scans. Those of a bipolar DAC may be in two's complement.
tMean findMean(const tScanBuffer& scans, std::size_t place, const tDAC& dac) {
    const bool isSigned = dac.setting && dac.setting->isBipolar && !dac.setting->isOffsetBinary;
    const u16 middle = isSigned ? 0x8000 : 0;
    u64 sum = 0, count = 0;
    scans.view([&](std::span<const u8> held) {
        for (std::size_t i = place * sizeof(u16); i < held.size(); i += scans.getBytesPerScan(), ++count) {
            u16 code;
            std::memcpy(&code, &held[i], sizeof code);
            sum += code ^ middle;
        }
    });
    const auto mean = static_cast<u16>((sum + count / 2) / std::max<u64>(count, 1));
    return {static_cast<u16>(mean ^ middle), count};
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
    signals[terminal] = {std::move(signal), getNow()};
    wires.erase(terminal);
    ++revision;
}

void tAnalogModel::connect(u32 output, u32 terminal) {
    catchUp();
    const std::lock_guard guard(lock);
    const bool isNew = memories.try_emplace(output, getNow(), dacs[output]).second;
    // A waveform that plays already is known from now on.
    if (const auto waveform = waveforms.find(output); isNew && waveform != waveforms.end())
        waveform->second.begin = getNow();
    wires[terminal] = output;
    isWired = true;
    ++revision;
}

tSignal tAnalogModel::getSignal(u32 terminal) {
    const std::lock_guard guard(lock);
    const auto signal = signals.find(terminal);
    return signal == signals.end() ? constant(_getVolts(terminal, getNow())) : signal->second.volts;
}

std::optional<u32> tAnalogModel::findWiredOutput(u32 terminal) {
    const std::lock_guard guard(lock);
    const auto wire = wires.find(terminal);
    return wire == wires.end() ? std::nullopt : std::optional(wire->second);
}

double tAnalogModel::getPastVolts(u32 output, tBoardTime time, bool isACCoupled) {
    const std::lock_guard guard(lock);
    return _getOutput(output, time) - (isACCoupled ? _getMeanOfOutput(output, time) : 0.0);
}

bool tAnalogModel::remembers(u32 output, tBoardTime time, tBoardTime lookedAtFrom) {
    const std::lock_guard guard(lock);
    return memories.at(output).reaches(time, lookedAtFrom);
}

std::optional<tBoardTime> tAnalogModel::getWaveformBegin(u32 output) {
    const std::lock_guard guard(lock);
    const auto waveform = waveforms.find(output);
    if (waveform == waveforms.end()) return {};
    return memories.at(output).getWaveformBegin().value_or(waveform->second.begin);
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

double tAnalogModel::_getMean(u32 terminal, tBoardTime time) {
    if (const auto wire = wires.find(terminal); wire != wires.end()) return _getMeanOfOutput(wire->second, time);
    const auto found = signals.find(terminal);
    if (found == signals.end()) return _getVolts(terminal, time); // a constant
    auto& [signal, begin, mean] = found->second;
    if (!mean) mean = getMean(signal, toSeconds(begin));
    return *mean;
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
    if (signal != signals.end()) return signal->second.volts(toSeconds(time));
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

void tAnalogModel::updateOutput(u32 output, std::span<const tUpdate> updates) {
    const std::lock_guard guard(lock);
    tDAC& dac = dacs[output];
    const auto memory = memories.find(output);
    for (const auto& [when, code] : updates) {
        dac.code = code;
        if (memory != memories.end()) memory->second.update(when, code, _findMeanCode(output, when));
        if (watcher) watcher(output, when, _getOutput(output, dac, when));
    }
}

void tAnalogModel::beginWaveform(u32 output, tBoardTime when, std::shared_ptr<const tScanBuffer> scans,
                                 std::size_t place) {
    const std::lock_guard guard(lock);
    waveforms.insert_or_assign(output, tWaveform{when, std::move(scans), place});
}

void tAnalogModel::endWaveform(u32 output, tBoardTime when) {
    const std::lock_guard guard(lock);
    waveforms.erase(output);
    if (const auto memory = memories.find(output); memory != memories.end()) memory->second.endWaveform(when);
}

// It changes when the user has written new scans. He may do so all the time, and to look through a large buffer takes
// long: the next look comes after a microsecond for each scan at the earliest.
std::optional<u16> tAnalogModel::_findMeanCode(u32 output, tBoardTime when) {
    const auto found = waveforms.find(output);
    if (found == waveforms.end()) return {};
    tWaveform& waveform = found->second;
    if (const u64 written = waveform.scans->getWritten(); written != waveform.written && when >= waveform.nextMean) {
        const auto [code, count] = findMean(*waveform.scans, waveform.place, dacs[output]);
        waveform.mean = code;
        waveform.written = written;
        waveform.nextMean = when + count * 1000 * kNanosecond;
    }
    return waveform.mean;
}

void tAnalogModel::setUpOutput(u32 output, const tDACSetting& setting, bool isGrounded) {
    catchUp();
    const std::lock_guard guard(lock);
    tDAC& dac = dacs[output];
    dac.setting = setting;
    dac.isGrounded = isGrounded;
    if (const auto memory = memories.find(output); memory != memories.end()) memory->second.setUp(getNow(), dac);
}

void tAnalogModel::groundReference(u32 output, bool isGrounded) {
    const std::lock_guard guard(lock);
    const auto found = dacs.find(output);
    if (found == dacs.end() || found->second.isGrounded == isGrounded) return;
    found->second.isGrounded = isGrounded;
    if (const auto memory = memories.find(output); memory != memories.end())
        memory->second.setUp(getNow(), found->second);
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
    if (const auto memory = memories.find(output); memory != memories.end())
        return _getOutput(output, memory->second.find(time).dac, time);
    const auto present = dacs.find(output);
    return present == dacs.end() ? 0.0 : _getOutput(output, present->second, time);
}

double tAnalogModel::_getMeanOfOutput(u32 output, tBoardTime time) const {
    tOutputMemory::tState state = memories.at(output).find(time);
    if (state.mean) state.dac.code = state.mean;
    return _getOutput(output, state.dac, time);
}

double tAnalogModel::_getOutput(u32 output, const tDAC& dac, tBoardTime time) const {
    using nZVQLR100::tDACSource;
    if (!board.analogOutput || sourceDepth > board.outputCount) return 0.0;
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
    return errors.outputs[output](dac.getOutput(*board.analogOutput, getExternal));
}

}
