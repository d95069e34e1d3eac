#include "plugin/hardware/analog_input/adc_primitive.h"

namespace nZVQLP100 {

using namespace nZVQLRLP100::nTarsk;

tAI_ADCPrimitive::tAI_ADCPrimitive(const nBoards::tAnalogInput& board, tTarsk& chip, tStatus2& status)
    : registers(chip) {
    if (board.needsReset) _reset(status);
}

void tAI_ADCPrimitive::acknowledgeOverrun() { registers.write<tInterrupt_A_Ack>(tInterrupt_A_Ack::kOverrun); }

void tAI_ADCPrimitive::_reset(tStatus2& status) {
    if (status.isFatal()) return;
    registers.write<tStatic_AI_Control::tEnable>(0, true);
    registers.write<tStatic_AI_Control::tEnable>(1, true);
    registers.getBus().synchronise(status);
    // The results of the first conversions are worth nothing.
    for (int conversion = 0; conversion < 3; ++conversion) registers.write<tAI_Command::tConvert>(1);
    registers.getBus().synchronise(status);
}

}
