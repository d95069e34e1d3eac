#pragma once
// The lab board's instruments, as settings objects.

#include "plugin/settings/fields/lab_board.h"

namespace nZVQLR100 {

class tVPSTransferSettings final : public tSettings<tVPSTransferSettings, tVPSTransferFields> {};
class tVPSSettings final : public tSettings<tVPSSettings, tVPSFields> {};
class tDMMSettings final : public tSettings<tDMMSettings, tDMMFields> {};
class tFGenSettings final : public tSettings<tFGenSettings, tFGenFields> {};

}
