#pragma once
// The calibration procedures of the lab boards' instruments.

namespace nBoards {

struct tCalibrationProcedure;

// The oscilloscope with a digitizer has a calibration manager of its own, and so no part in the second one.
extern const tCalibrationProcedure kLabProcedure, kLabProcedureWithDigitizer;

}
