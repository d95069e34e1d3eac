#pragma once
// The constants and items of a calibration, as requests to an open storage. They belong to its current area. What is
// read is what has been committed.

#include "plugin/hardware/eeprom/runtime_manager.h"

namespace nZVQLR100 {

// Both stage their value: the first a constant, the second the degree of a polynomial of the analog input.
void writeCalibrationWord(tQIOEEPROMRuntimeManager& storage, const tCoefficient& constant, float value,
                          tStatus2& status);
void writeCalibrationByte(tQIOEEPROMRuntimeManager& storage, u32 group, const tSIRange& range, u32 set, u8 degree,
                          tStatus2& status);
float readCalibrationWord(tQIOEEPROMRuntimeManager& storage, const tCoefficient& constant, tStatus2& status);
u8 readCalibrationByte(tQIOEEPROMRuntimeManager& storage, u32 kind, u32 group, u32 set, tStatus2& status);

// The request says whether the item is written at once or staged.
void sendCalibrationItem64(tQIOEEPROMRuntimeManager& storage, u32 request, u64 date, tStatus2& status);
void sendCalibrationItemF32(tQIOEEPROMRuntimeManager& storage, u32 request, u32 item, float value, tStatus2& status);
u64 readCalibrationDate(tQIOEEPROMRuntimeManager& storage, tStatus2& status);
float readCalibrationItemF32(tQIOEEPROMRuntimeManager& storage, u32 item, tStatus2& status);

}
