#pragma once
// What `calibrate` does with the generator, the multimeter and the supplies of a lab board.

#include "framework/calibration/calibration_manager.h"
#include "framework/runtime/driver.h"
#include "host/probe.h"
#include "host/simulated_board.h"

void setInstrumentErrors(tSimulatedBoard& simulated);

// Only an external calibration concerns the multimeter and the supplies.
std::vector<tProbe> makeInstrumentProbes(tSimulatedBoard& simulated, bool isExternal);

// One session, as a technician with a calibrator and a reference meter would run it.
void calibrateInstruments(nZVMRL120::iDriverClient& client, nZVCAL110::iCalibrationManager& manager,
                          tSimulatedBoard& simulated, tStatus2& status);
