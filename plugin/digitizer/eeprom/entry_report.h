#pragma once
// How a failure names the EEPROM entry that it is about.

#include "framework/status/catalogue/digitizer_eeprom.h"
#include "framework/status/report.h"

namespace nZVHSDR4QLR100 {

inline tReport aboutEntry(std::string_view name) { return tReport().add(tReportKey::conflictingValue, toUtf16(name)); }

}
