#include "plugin/settings/cartridge.h"

REGISTER_CLASS(nZVQLR100, tBROVOCartridgeMiscSettings);
REGISTER_CLASS(nZVQLR100, tBROVOCartridgeProcessorSettings);
REGISTER_CLASS(nZVQLR100, tBROVOCartridgeSPISettings);
REGISTER_CLASS(nZVQLR100, tTEDSSettings);
