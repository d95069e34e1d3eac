#pragma once
// The one channel of a function generator: from waveform, frequency, amplitude, offset and duty cycle to its codes.

#include "framework/attributes/catalogue/lab_board.h"
#include "plugin/boards/lab_instruments.h"
#include "plugin/lab_board/instrument/output_channel_expert.h"
#include "plugin/settings/fields/lab_board.h"

namespace nZVQLX100 {

class tFGENChannelExpert final : public tRegisteredDerived<tFGENChannelExpert, tInstrumentOutputChannelExpert> {
  public:
    // Finds the highest frequency of the waveform.
    void analyzeChannel(tStatus2& status) override;
    // A raw code that the user has set wins over the physical value, which then follows from it.
    void computeGeneratorCodes(nZVQLR100::tFGenFields& codes, tStatus2& status);

  private:
    struct tQuantity {
        tAttribute<double> value;
        tAttribute<u32> code;
    };

    void _setUp(tStatus2& status) override;
    // No value is written to this channel, so none is scaled: kUndefined.
    double _scaleTowardsChild(double, u32, u32, u32*, tStatus2& status) override { return refuseScaling(status); }
    double _scaleTowardsParent(double, u32, u32, u32*, tStatus2& status) override { return refuseScaling(status); }
    static double refuseScaling(tStatus2& status);

    // A fixed code, if there is one, replaces the calibrated one.
    static u16 computeCode(tQuantity& quantity, const nBoards::tGeneratorDAC& dac, std::span<const double> coefficients,
                           std::optional<u32> fixedCode, tStatus2& status);
    u32 computeTuningWord(tStatus2& status);
    // Raises kValueNotAllowed for a waveform that passes a limit. Limits that the user has not set hold nothing back.
    void checkLimits(tStatus2& status);

    f64k highestFrequency;
    tQuantity amplitude{tAttribute<double>(kGeneratorAmplitude), tAttribute<u32>(kGeneratorAmplitudeCode)};
    tQuantity offset{tAttribute<double>(kGeneratorOffset), tAttribute<u32>(kGeneratorOffsetCode)};
    tQuantity dutyCycle{tAttribute<double>(kGeneratorDutyCycle), tAttribute<u32>(kGeneratorDutyCycleCode)};
    tAttribute<double> frequency{kGeneratorFrequency};
    tAttributeEnum<tFunctionType> function{kGeneratorFunction};
    tAttributeEnum<tModulationType> modulation{kGeneratorModulation};
};

}
