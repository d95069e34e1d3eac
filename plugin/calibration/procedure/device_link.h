#pragma once
// How the parts of a calibration procedure reach their device: each has a proxy and a driver client of its own.

#include "framework/calibration/calibration_storage.h"
#include "framework/calibration/info_provider.h"
#include "framework/runtime/driver.h"

#include <optional>

namespace nZVCALPR4QLR100 {

class tDeviceLink {
  public:
    // Gets the client and its info provider.
    void connect(const tDriverProxy& device, tStatus2& status);
    // Raises kNullPointer until `connect` has succeeded. Returns false on any error.
    bool check(tStatus2& status) const;

    // What the client answers for the interface; raises kWrongInterface and returns null when it has none.
    template <class T> T* query(std::string_view className, tStatus2& status) const {
        T* const answer = status.isFatal() ? nullptr : nZVMRL120::queryInterface<T>(*client, className, status);
        if (!answer) raise(status, kWrongInterface);
        return answer;
    }
    nZVCAL110::iCalibrationStorage* queryStorage(tStatus2& status) const {
        return query<nZVCAL110::iCalibrationStorage>("nZVCAL110::iCalibrationStorage", status);
    }

    const tDriverProxy& getProxy() const { return *proxy; }
    nZVCAL110::iCalibrationInfoProvider& getProvider() const { return *provider; }

  private:
    std::optional<tDriverProxy> proxy;
    tOwned<nZVMRL120::iDriverClient> client;
    nZVCAL110::iCalibrationInfoProvider* provider = nullptr;
};

// Makes "Dev1/ai0" of "ai0".
std::u16string makePhysicalChannelName(const tDriverProxy& device, std::u16string_view channel, tStatus2& status);

// Class names are ASCII, so the low byte of each unit is kept.
inline std::string narrowClassName(std::u16string_view name) { return {name.begin(), name.end()}; }

// An object of the class that an attribute of the context names; raises kUndefined when it names none.
template <class T> tOwned<T> createNamedBy(const tCalibrationContext& context, u32 id, tStatus2& status) {
    return createInstanceOf<T>(narrowClassName(context.getStringValue(id, status)), status);
}

}
