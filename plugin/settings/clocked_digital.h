#pragma once
// Clocked digital input and output, as settings objects.

#include "plugin/settings/fields/clocked_digital.h"

namespace nZVQLR100 {

class tCDI_FIFOSettings final : public tSettings<tCDI_FIFOSettings, tCDIO_FIFOFields> {};
class tCDO_FIFOSettings final : public tSettings<tCDO_FIFOSettings, tCDIO_FIFOFields> {};
class tCDIImmediateTransferSettings final
    : public tSettings<tCDIImmediateTransferSettings, tCDIImmediateTransferFields> {};
class tCDOImmediateTransferSettings final
    : public tSettings<tCDOImmediateTransferSettings, tCDOImmediateTransferFields> {};
class tCDIInterruptTransferSettings final
    : public tSettings<tCDIInterruptTransferSettings, tCDIInterruptTransferFields> {};
class tCDOInterruptTransferSettings final
    : public tSettings<tCDOInterruptTransferSettings, tCDOInterruptTransferFields> {};
class tCDI_DMATransferSettings final : public tSettings<tCDI_DMATransferSettings, tCDI_DMATransferFields> {};
class tCDO_DMATransferSettings final : public tSettings<tCDO_DMATransferSettings, tCDO_DMATransferFields> {};

}
