#pragma once
// The pairs of requests that enclose work on an EEPROM. The first is sent at once; the second when the scope is left,
// whatever has failed by then, the first included.
//
//   const auto hold = holdDevice(device, status);
//   const auto access = accessEEPROM(device, status);
//   const auto writing = accessStorage(storage, tAccess::writing, status);

#include "framework/calibration/calibration_storage.h"
#include "framework/devices/driver_requests.h"
#include "framework/runtime/driver_proxy.h"
#include "framework/status/always.h"

namespace nZVQLR100 {

// With `isDue` false neither request is sent.
inline auto bracketDriver(const tDriverProxy& device, u32 begin, u32 end, bool isDue, tStatus2& status) {
    if (isDue) device.control(begin, nullptr, nullptr, status);
    return tFinally(status, [&device, end, isDue](tStatus2& own) {
        if (isDue) device.control(end, nullptr, nullptr, own);
    });
}
inline auto holdDevice(const tDriverProxy& device, tStatus2& status, bool isDue = true) {
    return bracketDriver(device, nDriverRequest::kBeginHold, nDriverRequest::kEndHold, isDue, status);
}
inline auto accessEEPROM(const tDriverProxy& device, tStatus2& status, bool isDue = true) {
    return bracketDriver(device, nDriverRequest::kBeginEEPROMAccess, nDriverRequest::kEndEEPROMAccess, isDue, status);
}

inline auto openStorage(nZVCAL110::iCalibrationStorage& storage, tStatus2& status) {
    storage.open(status);
    return tFinally(status, [&storage](tStatus2& own) { storage.close(own); });
}

enum class tAccess { reading, writing };

inline auto accessStorage(nZVCAL110::iCalibrationStorage& storage, tAccess access, tStatus2& status) {
    access == tAccess::reading ? storage.beginReadAccess(status) : storage.beginWriteAccess(status);
    return tFinally(status, [&storage](tStatus2& own) { storage.endAccess(own); });
}

}
