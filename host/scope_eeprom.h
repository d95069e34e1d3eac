#pragma once
// The form of the verb `eeprom` for a board's oscilloscope, whose EEPROM has named entries.

#include "framework/status/status.h"
#include "host/words.h"

// The words: PRODUCT [--store NAME=VALUE]...
void showScopeEEPROM(tWords words, tStatus2& status);
