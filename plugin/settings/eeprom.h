#pragma once
// The calibration EEPROM, as a settings object.

#include "plugin/settings/fields/eeprom.h"

namespace nZVQLR100 {

class tEEPROMSettings final : public tSettings<tEEPROMSettings, tEEPROMFields> {};

}
