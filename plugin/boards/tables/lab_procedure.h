#pragma once
// The calibration procedures of the lab boards' instruments.

namespace nBoards {

struct tCalibrationProcedure;

// The oscilloscope with a digitizer has a calibration manager of its own, so the second procedure leaves it out.
extern const tCalibrationProcedure kLabProcedure, kLabProcedureWithDigitizer;

}
