#pragma once
// The calibration EEPROM of a board, as its user sees it. It is reached through a supervisor on the kernel side, in a
// session that lasts from open to close.

#include "framework/calibration/calibration_storage.h"
#include "framework/devices/driver_requests.h"
#include "framework/devices/eeprom_layout.h"
#include "framework/devices/eeprom_requests.h"
#include "framework/runtime/driver_proxy.h"
#include "framework/runtime/runtime.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/settings/eeprom.h"

namespace nZVQLR100 {

class tQIOEEPROMRuntimeManager : public tRegistered<tQIOEEPROMRuntimeManager, nZVCAL110::iCalibrationStorage> {
  public:
    ~tQIOEEPROMRuntimeManager() override;

    // Binds the manager to one device; call it once, before open.
    virtual void initialize(const tDriverProxy& device, tStatus2& status);

    // A manager that is open is closed first.
    void open(tStatus2& status) override;
    // Closes all of it, whatever fails on the way.
    void close(tStatus2& status) override;

    void setCalibrationArea(u32 area, tStatus2& status) override;
    u32 getCalibrationArea(tStatus2& status) override;
    void beginReadAccess(tStatus2& status) override { send(nEEPROMRequest::kBeginRead, status); }
    void beginWriteAccess(tStatus2& status) override { send(nEEPROMRequest::kBeginWrite, status); }
    void endAccess(tStatus2& status) override;
    void commitStagedWrites(tStatus2& status) override { send(nEEPROMRequest::kCommit, status); }
    void copyExternalToSelfArea(tStatus2& status) override { send(nEEPROMRequest::kCopyExternalToSelf, status); }

    // At a byte address; the request says whether at once or staged, committed or staged.
    void writeByteRequest(u32 request, u32 address, u8 value, tStatus2& status);
    void writeWord(u32 request, u32 address, u16 value, tStatus2& status);
    u16 readWord(u32 request, u32 address, tStatus2& status);
    void readBytes(std::span<u8> target, u32 address, tStatus2& status);

    // A constant of the current area: the bits of an f32, or a degree.
    u32 readCoefficient(const tCoefficient& wanted, tStatus2& status);

    // Texts of the device, of which at most five characters are kept. A longer one loses the others.
    void writeStringItem(u32 item, std::u16string_view text, tStatus2& status);
    std::u16string readStringItem(u32 item, u32 longest, tStatus2& status);

    // A request of the supervisor's own; a missing block is null.
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status);

    const tDeviceDescriptor* getDescriptor() const { return descriptor; }

  private:
    void send(u32 request, tStatus2& status) { control(request, nullptr, nullptr, status); }
    void createRuntime(tStatus2& status);

    std::optional<tDriverProxy> device;
    const tDeviceDescriptor* descriptor = nullptr;
    tEEPROMSettings settings;
    std::unique_ptr<tRuntime> runtime; // while open
    u32 primitiveID = kNoPrimitive;
    bool sessionOpen = false;
};

}
