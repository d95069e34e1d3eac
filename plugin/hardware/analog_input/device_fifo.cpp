#include "plugin/hardware/analog_input/device_fifo.h"

namespace nZVQLP100 {

using namespace nZVQLRLP100::nTarsk;

tAIDeviceFIFOPrimitive::tAIDeviceFIFOPrimitive(const nBoards::tAnalogInput& board, tTarsk& chip)
    : registers(chip), size(board.fifoBytes), bytesPerSample(board.sampleBytes) {
    registers.set<tAI_FIFO_Mode::tRequest>(0);
}

void tAIDeviceFIFOPrimitive::clear() { registers.write<tAI_FIFO_Control::tClear>(1); }

}
