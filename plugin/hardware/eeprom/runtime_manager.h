#pragma once
// The calibration EEPROM of a board, as its user sees it. It is reached through a supervisor on the kernel side, in a
// session that lasts from open to close.

#include "framework/broker/registered.h"
#include "framework/calibration/calibration_storage.h"
#include "framework/devices/driver_requests.h"
#include "framework/devices/eeprom_layout.h"
#include "framework/devices/eeprom_requests.h"
#include "framework/runtime/driver_proxy.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/hardware/runtime/scoped_runtime.h"

namespace nZVQLR100 {

class tQIOEEPROMRuntimeManager : public tRegistered<tQIOEEPROMRuntimeManager, nZVCAL110::iCalibrationStorage> {
  public:
    ~tQIOEEPROMRuntimeManager() override;

    // Binds the manager to one device; call it once, before open.
    virtual void initialize(const tDriverProxy& device, tStatus2& status);

    // A manager that is open is closed first.
    void open(tStatus2& status) override;
    // Closes the session and its runtime, whatever fails on the way.
    void close(tStatus2& status) override;

    void setCalibrationArea(u32 area, tStatus2& status) override;
    u32 getCalibrationArea(tStatus2& status) override;
    u32 queryUnsupported(tStatus2& status) override;
    void beginReadAccess(tStatus2& status) override { send(nEEPROMRequest::kBeginRead, status); }
    void beginWriteAccess(tStatus2& status) override { send(nEEPROMRequest::kBeginWrite, status); }
    void endAccess(tStatus2& status) override;
    void commitStagedWrites(tStatus2& status) override { send(nEEPROMRequest::kCommit, status); }
    void sendRequest270(tStatus2& status) override { send(nEEPROMRequest::kDropStaged, status); }
    void copyExternalToSelfArea(tStatus2& status) override { send(nEEPROMRequest::kCopyExternalToSelf, status); }

    void writeValue(const tContext&, const nZVAVL100::iValue&, tStatus2& status) override {
        raise(status, kOutOfRange);
    }
    void stageValue(const tContext&, const nZVAVL100::iValue&, tStatus2& status) override {
        raise(status, kOutOfRange);
    }
    void readValue(const tContext&, nZVAVL100::iValue&, tStatus2& status) override { raise(status, kOutOfRange); }
    void readStagedValue(const tContext&, nZVAVL100::iValue&, tStatus2& status) override { raise(status, kOutOfRange); }

    // These write and read one value at a byte address, low byte first. The request says whether a write is immediate
    // or staged, and whether a read sees staged values.
    void writeAt(u32 request, u32 address, std::span<const u8> value, tStatus2& status);
    void readAt(u32 request, u32 address, std::span<u8> value, tStatus2& status);
    void writeByteRequest(u32 request, u32 address, u8 value, tStatus2& status);
    void writeWord(u32 request, u32 address, u16 value, tStatus2& status);
    u16 readWord(u32 request, u32 address, tStatus2& status);
    // Reads the bytes in the order in which they lie in the EEPROM.
    void readBytes(std::span<u8> target, u32 address, tStatus2& status);

    // A constant of the current area: the bits of an f32, or a degree.
    u32 readCoefficient(const tCoefficient& wanted, tStatus2& status);
    void stageCoefficient(const tCoefficient& wanted, u32 bits, tStatus2& status);

    // These access the texts of the device. A text is truncated to five characters.
    void writeStringItem(u32 item, std::u16string_view text, tStatus2& status);
    std::u16string readStringItem(u32 item, u32 longest, tStatus2& status);
    std::u16string readStringItemAlternate(u32 item, u32 longest, tStatus2& status);
    // Writes the information text.
    void writeStringBytes(std::u16string_view text, tStatus2& status);

    // The size of the EEPROM in bytes; all ones on an error.
    u32 readU32(tStatus2& status);

    // Sends a request to the EEPROM's supervisor; a missing block is null.
    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status);

    const tDeviceDescriptor* getDescriptor() const { return descriptor; }

  protected:
    // The device is known once the manager is initialised.
    const tDriverProxy& getDevice() const { return *device; }
    bool isOpen() const { return sessionOpen; }

    // This is called after a value was written by address, or read by address as it is committed.
    virtual void onAccess(u32 /*address*/, std::span<const u8> /*value*/, tStatus2&) {}

  private:
    void send(u32 request, tStatus2& status) { control(request, nullptr, nullptr, status); }
    void writeText(u32 request, std::optional<u32> item, std::u16string_view text, tStatus2& status);
    std::u16string readText(u32 request, u32 item, u32 longest, tStatus2& status);

    std::optional<tDriverProxy> device;
    const tDeviceDescriptor* descriptor = nullptr;
    std::optional<tScopedRuntime> runtime; // while open
    u32 primitiveID = kNoPrimitive;
    bool sessionOpen = false;
};

}
