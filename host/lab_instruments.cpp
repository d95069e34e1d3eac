#include "host/lab_instruments.h"

#include <sstream>

namespace {

// Without the noise of the arithmetic, and never "-0".
double tidy(double value) { return std::round(value * 1e9) / 1e9 + 0.0; }

}

nSimulation::tInstrumentOutput* findInstrument(tSimulatedBoard& board, const nBoards::tChannel& output) {
    nSimulation::tLabInstruments* const instruments = board.getBoard().instruments.get();
    if (output.kind == nBoards::tChannelKind::functionGenerator) return &instruments->generator;
    if (output.kind != nBoards::tChannelKind::powerSupply) return nullptr;
    return &instruments->supplies[static_cast<const nBoards::tSupplyChannel&>(output).supervisorNumber];
}

std::string describeInstrument(tSimulatedBoard& board, const nBoards::tChannel& output) {
    std::ostringstream text;
    const auto& waveform = board.getBoard().instruments->generator.getWaveform();
    if (output.kind != nBoards::tChannelKind::functionGenerator || !waveform) {
        text << tidy(findInstrument(board, output)->getVolts(board.getBoard().getTime())) << " V";
        return text.str();
    }
    constexpr const char* kShapes[]{"a sine", "a triangle", "a square wave"};
    text << kShapes[waveform->functionType] << " of " << waveform->frequency << " Hz, amplitude "
         << tidy(waveform->amplitude) << " V, offset " << tidy(waveform->offset) << " V";
    if (waveform->functionType == nZVQLR100::tFGenFields::kSquare) text << ", duty cycle " << waveform->dutyCycle;
    return text.str();
}
