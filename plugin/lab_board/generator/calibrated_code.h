#pragma once
// The code with which a DAC of the generator puts out a value.

#include "plugin/boards/lab_instruments.h"
#include "plugin/lab_board/storage/coefficient_pair.h"

namespace nZVQLX100 {

// Halves are rounded away from zero, and the code stops at the ends of the DAC. Warns with kConstantReplaced when the
// DAC does not reach an end of its range.
u32 calibratedCode(double value, const nBoards::tGeneratorDAC& dac, const tCoefficientPair& toCode, tStatus2& status);

}
