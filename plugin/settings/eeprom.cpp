#include "plugin/settings/eeprom.h"

REGISTER_CLASS(nZVQLR100, tEEPROMSettings);
