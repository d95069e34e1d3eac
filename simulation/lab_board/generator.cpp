#include "simulation/lab_board/generator.h"

#include "simulation/lab_board/nominal.h"

#include <numbers>

namespace nSimulation {
namespace {

using nZVQLR100::tFGenFields;

constexpr u32 kTerminal = 20; // "_ai20"
constexpr double kHertzPerCode = 50e6 / (1 << 28);

double toValue(u16 code, const tNominalLine& line) { return (code - line.offset) / line.gain; }

}

double tWaveform::operator()(double seconds) const {
    const double phase = seconds * frequency - std::floor(seconds * frequency);
    switch (functionType) {
    case tFGenFields::kSine: return offset + amplitude * std::sin(2 * std::numbers::pi * phase);
    case tFGenFields::kTriangle: return offset + amplitude * (4 * std::abs(std::fmod(phase + 0.75, 1.0) - 0.5) - 1);
    default: return offset + (phase < dutyCycle ? amplitude : -amplitude);
    }
}

tGenerator::tGenerator(tAnalogModel* inputs) : tInstrumentOutput(inputs, kTerminal) {}

void tGenerator::setUp(const tFGenFields& sent, tStatus2& status) {
    if (std::max({sent.amplitude, sent.offset, sent.dutyCycle}) > kHighestInstrumentCode || sent.frequency >> 28 != 0 ||
        sent.functionType > tFGenFields::kSquare || sent.modulationType >= tFGenFields::kModulationTypes)
        return raise(status, kOutOfRange);
    settings = sent;
}

void tGenerator::start(double seconds) {
    const bool isSquare = settings.functionType == tFGenFields::kSquare;
    const tWaveform shape{
        .functionType = settings.functionType,
        .frequency = settings.frequency * kHertzPerCode,
        .amplitude = std::abs(
            (isSquare ? errors.squareAmplitude : errors.amplitude)(toValue(settings.amplitude, kAmplitudeCodes))),
        .offset = (isSquare ? errors.squareOffset : errors.offset)(toValue(settings.offset, kOffsetCodes)),
        .dutyCycle = std::clamp(errors.dutyCycle(toValue(settings.dutyCycle, kDutyCycleCodes)), 0.0, 1.0)};
    putOut([=](double time) { return shape(time - seconds); });
    waveform = shape;
}

void tGenerator::stop() {
    waveform.reset();
    putOut(constant(0.0));
}

}
