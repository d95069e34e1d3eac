#include "simulation/analog_model.h"

#include "framework/attributes/catalogue/timing.h"
#include "simulation/factory_image.h"

#include <algorithm>
#include <cmath>

namespace nSimulation {

namespace nTerminal = nBoards::nTerminal;

tAnalogModel::tAnalogModel(const tDeviceDescriptor& product) : board(product), overrange(getOverrange(product)) {}

void tAnalogModel::drive(u32 terminal, tSignal signal) {
    catchUp();
    const std::lock_guard guard(lock);
    signals[terminal] = std::move(signal);
    wires.erase(terminal);
}

void tAnalogModel::connect(u32 output, u32 terminal) {
    catchUp();
    const std::lock_guard guard(lock);
    wires[terminal] = output;
}

void tAnalogModel::setErrors(const tAnalogErrors& wanted) {
    catchUp();
    const std::lock_guard guard(lock);
    errors = wanted;
}

double tAnalogModel::getVolts(u32 firstTerminal, u32 secondTerminal, tBoardTime time) {
    const std::lock_guard guard(lock);
    return _getVolts(firstTerminal, secondTerminal, time);
}

i32 tAnalogModel::convert(u32 firstTerminal, u32 secondTerminal, const tSIRange& range, tBoardTime time) {
    const std::lock_guard guard(lock);
    const double seen = errors.input(_getVolts(firstTerminal, secondTerminal, time));
    const double codes = std::ldexp(1.0, static_cast<int>(board.analogInput->bits));
    const double span = siValueToDouble(range.maximum) - siValueToDouble(range.minimum);
    return static_cast<i32>(std::clamp(std::round(seen * codes / (overrange * span)), -codes / 2, codes / 2 - 1));
}

double tAnalogModel::_getVolts(u32 firstTerminal, u32 secondTerminal, tBoardTime time) const {
    return _getVolts(firstTerminal, toSeconds(time)) - _getVolts(secondTerminal, toSeconds(time));
}

double tAnalogModel::_getVolts(u32 terminal, double time) const {
    if (terminal == nTerminal::reference) return kReference + errors.reference;
    if (terminal >= nTerminal::firstOutput && terminal < kFirstTriggerInput)
        return _getOutput(terminal - nTerminal::firstOutput);
    if (const auto wire = wires.find(terminal); wire != wires.end()) return _getOutput(wire->second);
    const auto signal = signals.find(terminal);
    return signal == signals.end() ? 0.0 : signal->second(time);
}

void tAnalogModel::setOutput(u32 output, u16 code) {
    catchUp();
    const std::lock_guard guard(lock);
    codes[output] = code;
}

double tAnalogModel::getOutput(u32 output) {
    const std::lock_guard guard(lock);
    return _getOutput(output);
}

double tAnalogModel::_getOutput(u32 output) const {
    const auto found = codes.find(output);
    if (found == codes.end() || !board.analogOutput) return 0.0;
    const nBoards::tAnalogOutput& outputs = *board.analogOutput;
    // Currents and outputs without a clock count from the lowest value, the others from the middle.
    const double code = outputs.isCurrent    ? found->second
                        : outputs.hasClock() ? static_cast<i16>(found->second)
                                             : found->second - 32768.0;
    return errors.outputs[output](code * (outputs.highest - outputs.lowest) / 65536.0);
}

}
