#pragma once
// The first bring-up of a board whose EEPROM is blank.

#include "plugin/hardware/eeprom/runtime_manager.h"

namespace nZVQLR100 {

bool isEEPROMInitialized(tQIOEEPROMRuntimeManager& storage, tStatus2& status);

// Writes header, password and maker. A failure leaves the EEPROM blank, so that the next bring-up tries again.
void initializeEEPROM(tQIOEEPROMRuntimeManager& storage, tStatus2& status);

}
