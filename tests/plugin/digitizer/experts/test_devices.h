/*
 * Plugs a simulated board into a computer and changes its configuration so that test classes
 * describe its channels. plugTestDevice() stores the description under the GUID of the board; the
 * supplier, which is found by its class name, looks it up there and names the experts for the
 * channels. A product other than the one with the digitizer also gets the test driver client. The
 * map and the behaviour of the client are static, as these objects are created by name and can't
 * be handed anything by a test.
 */
#pragma once
// Devices whose channels name experts that no product names. Each has "scopeCh0", "scopeCh1" and "TemperatureSensor":
//
//   tBoard& board = plugTestDevice(computer, {.productID = 0x7314}, status);
//   task.addChannel(u"Dev1/scopeCh0", u"a", status);

#include "framework/broker/registered.h"
#include "framework/devices/physical_channel.h"
#include "framework/runtime/driver_broker.h"
#include "framework/runtime/usb4471_driver_client.h"
#include "plugin/boards/device_descriptor.h"
#include "simulation/computer.h"
#include "simulation/digitizer/digitizer.h"
#include "simulation/digitizer/macro_supervisor.h"

struct tTestDevice {
    // Another product ID makes plugTestDevice() choose the test driver client.
    u32 productID = nSimulation::kProductWithDigitizer;
    bool withoutHardware = false;
    std::string scopeExpert = "nZVHSDE4QLR100::tLanvexDeviceExpert";
    std::string temperatureExpert = "nZVHSDE4QLR100::tGavrikTemperatureSensorDeviceExpert";
};

class tTestChannelSupplier final : public tRegistered<tTestChannelSupplier, nZVMHWCF100::iPhysicalChannelSupplier> {
  public:
    // Entries stay after a test; plugging in a device with the same GUID replaces its entry.
    static inline std::map<nZVORB100::tGUID, tTestDevice> devices;

    void supplyPhysicalChannels(const nZVORB100::tGUID& device,
                                std::vector<nZVMHWCF100::tPhysicalChannelInfo>& channels,
                                const nZVMHWCF100::tMHWConfiguration&, tStatus2&) override {
        // Throws if the device was not plugged in by plugTestDevice(), which fills the map.
        const tTestDevice& test = devices.at(device);
        for (const std::u16string_view name : {u"scopeCh0", u"scopeCh1", u"TemperatureSensor"}) {
            auto& channel = channels.emplace_back();
            channel.device = device;
            channel.name = name;
            // The prefix decides: both scope channels share one expert, and the sensor gets the
            // other.
            channel.expertClass = name.starts_with(u"scope") ? test.scopeExpert : test.temperatureExpert;
        }
    }
};

// The driver client of a digitizer that is not in the table of boards.
class tTestDriverClient final
    : public tRegistered<tTestDriverClient, nZVMRL120::iDriverClient, nZVHSDR4QLR100::iUSB4471DriverClient> {
  public:
    enum class tBehaviour { sound, hasNoCarrier, failsToDescribe };
    // Keeps its value from test to test, so a test that changes it has to set it back to sound.
    static inline tBehaviour behaviour = tBehaviour::sound;

    void initialize(const tDriverProxy& device, tStatus2&) override { proxy = device; }
    void checkDeviceIdentity(tStatus2&) override {}
    void resetDevice(tStatus2&) override {}
    // Returns the object itself whatever class is asked for; a null pointer stands for a device
    // without a carrier.
    tObject* queryInterface(const nZVORB100::tClass&, tStatus2&) override {
        return behaviour == tBehaviour::hasNoCarrier ? nullptr : this;
    }

    // Needs initialize() first, since an empty optional must not be dereferenced.
    const tDriverProxy* getDriverProxy() const override { return &*proxy; }
    tSSVersion getFirmwareVersion(tStatus2& status) const override { return {status.isFatal() ? 0u : 0x0120C003u}; }
    std::string getCarrierDescription(tStatus2& status) const override {
        // The raised error makes the status fatal, so the next line returns the empty text for it
        // as well as for an error from before.
        if (behaviour == tBehaviour::failsToDescribe) raise(status, kNoDevice);
        return status.isFatal() ? "" : "carrier=7";
    }

  private:
    std::optional<tDriverProxy> proxy;
};

// The names have to match the strings that plugTestDevice() enters, or the classes are not found.
// As inline variables they exist once, however many sources include this header.
inline const nZVORB100::tRegistration<tTestChannelSupplier> testChannelSupplier("tTestChannelSupplier");
inline const nZVORB100::tRegistration<tTestDriverClient> testDriverClient("tTestDriverClient");

// It has the terminals of the lab board. The digitizer needs no bring-up.
inline nSimulation::tBoard& plugTestDevice(nSimulation::tComputer& computer, const tTestDevice& device,
                                           tStatus2& status) {
    nSimulation::tBoardOptions options{.productID = device.productID, .withoutHardware = device.withoutHardware};
    // Has to be set before the options are moved into plug().
    if (device.productID != nSimulation::kProductWithDigitizer) options.driver.client = "tTestDriverClient";
    nSimulation::tBoard& board = computer.plug(std::move(options));
    if (!device.withoutHardware) nSimulation::addDigitizer(board);

    // The board just plugged in is the last device of the configuration. Its entry is copied,
    // changed and handed back.
    tConfiguredDevice configured = computer.configuration.getDevices().back();
    configured.channelSupplierClass = "tTestChannelSupplier";
    configured.channelMapperClass.clear();
    // The topography is that of the product with the digitizer, whatever the product ID, so an ID
    // without a descriptor works too.
    configured.topographyClass = findDeviceDescriptor(nSimulation::kProductWithDigitizer, status)->getTopographyClass();
    computer.configuration.addDevice(std::move(configured));
    // The GUID is known once the board is plugged in, and the entry has to be there before
    // channels are requested.
    tTestChannelSupplier::devices[board.getGUID()] = device;
    return board;
}
