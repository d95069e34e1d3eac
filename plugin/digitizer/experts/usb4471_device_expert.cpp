#include "plugin/digitizer/experts/usb4471_device_expert.h"

#include "framework/routing/terminal_utilities.h"
#include "framework/runtime/driver_broker.h"
#include "framework/status/catalogue/digitizer_experts.h"
#include "plugin/experts/routes/route_specifier_strategy.h"
#include "plugin/support/format_text.h"

REGISTER_CLASS(nZVHSDE4QLR100, tUSB4471DeviceExpert);

namespace nZVHSDE4QLR100 {

using namespace nZVHSDR4QLR100;

constexpr const char* kStreamSupervisorClass = "nZVQLR100::tHarlo2LanvexStreamSupervisor";

void tUSB4471DeviceExpert::initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr device, tStatus2& status) {
    if (state != tState::constructed) raise(status, kAlreadyInitialized);
    if (!device) raise(status, kNoConfigurationObject);
    if (status.isFatal()) return;
    task = nZVQLX100::castToPrimitiveSettingsManager(&owner, status);
    guarded(status, [&] { openDevice(device, status); });
    state = status.isFatal() ? tState::failed : tState::open;
}

void tUSB4471DeviceExpert::openDevice(const IwqsObjectEZPtr& device, tStatus2& status) {
    deviceGUID = device.getDeviceGUID(status);
    terminals = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities(task->getHostName());
    productID = device.getU32Property(tDeviceProperty::kProductNumber, status);
    u.settings.setIdentityAndChannelCount(deviceGUID, kChannelsOfDevice, status);
    k.settings.setChannelCount(kChannelsOfDevice, status);
    isWithoutHardware = device.getU32Property(tDeviceProperty::kIsWithoutHardware, status) != 0;
    if (!isWithoutHardware) openDriverClient(status);
    openEepromMap(status);
    if (status.isFatal()) return;

    configuration.emplace(
        tDigitizerBinding{*task, deviceGUID, *terminals, *eepromMap, k.settings, u.settings, isWithoutHardware},
        describeDigitizer(), status);
    if (status.isFatal()) return;
    tAttributes& attributes = configuration->attributes;
    attributes.capabilities.compareTerminalNamesDirectly = isWithoutHardware;
    createPrimitives(status);
    attributes.triggerDacCommit.bind({k.getPrimitiveID(), task, isWithoutHardware});
    attributes.phaseDacRetrieval.bind({k.getPrimitiveID(), task, isWithoutHardware});
    setModelDefaults(status);
    attributes.setDefault(kDeviceDescription, toUtf16(describeDevice(status)), status);
    configuration->wire(wireScope, status);
    ospAspect.build(*task,
                    {.object = device,
                     .guid = deviceGUID,
                     .environment = {tEnvironmentID::kKernel},
                     .hasProcessing = attributes.capabilities.ospCapabilityWord.value_or(0) != 0,
                     .isBypassed = isWithoutHardware,
                     .statedPresence = 0},
                    *configuration, status);
    u.settings.ospPrimitiveId = ospAspect.getOspPrimitiveId();
}

void tUSB4471DeviceExpert::openDriverClient(tStatus2& status) {
    driverClient = tDriverBroker::createDriverClient(tDriverProxy(deviceGUID, task->getHostName()), status);
    if (!driverClient) return;
    usbDriverClient =
        nZVMRL120::queryInterface<iUSB4471DriverClient>(*driverClient, "nZVHSDR4QLR100::iUSB4471DriverClient", status);
    if (!usbDriverClient) raise(status, kWrongInterface);
}

void tUSB4471DeviceExpert::openEepromMap(tStatus2& status) {
    if (status.isFatal()) return;
    eepromProxy.emplace(usbDriverClient ? usbDriverClient->getDriverProxy() : nullptr);
    eepromMap = createEepromMap(status);
    if (!eepromMap) return raise(status, kDigitizerInternal);
    eepromMap->attachEeprom(&*eepromProxy, status);
    eepromMap->finishDefinition(status);
    eepromMap->read(status);
    if (isWithoutHardware) eepromMap->resetAllToDefaults(status);
}

void tUSB4471DeviceExpert::createPrimitives(tStatus2& status) {
    const tAttributes& attributes = configuration->attributes;
    const tDigitizerCapabilities& capabilities = attributes.capabilities;
    const tEnvironmentID process{tEnvironmentID::kProcess};
    k.initialize(*task, {tEnvironmentID::kKernel}, readCapability(capabilities.supervisorClassName, status),
                 {deviceGUID, readCapability(capabilities.primitiveClassName, status), 0}, status);
    u.initialize(*task, process, readCapability(capabilities.megaSupervisorClassName, status), status);
    u.settings.configurationPrimitiveId = k.getPrimitiveID();

    const u32 sampleBits = attributes[kSampleSize].getValue(status);
    const u32 statedBytes = (isWithoutHardware && sampleBits <= 8 ? 16 : sampleBits) / 8;
    for (tChannel& channel : channels) {
        channel.stream.initialize(*task, process, kStreamSupervisorClass, status);
        channel.stream.settings.megaSupervisorId = u.getPrimitiveID();
        channel.terminal = {process, statedBytes, channel.stream.getPrimitiveID(), tStreamFlavor::bufferInput};
    }
}

void tUSB4471DeviceExpert::setModelDefaults(tStatus2& status) {
    const tDeviceLimits limits = initializeDeviceLimits(status);
    if (status.isFatal()) return;
    tAttributes& attributes = configuration->attributes;
    attributes.setDefault(kDigitizerResolution, limits.resolutionBits, status);
    attributes.setDefault(kSampleSize, limits.rawSampleBits, status);
    for (const auto rate : {kOnboardTimebaseRate, kSampleClockRate, kTimebaseRate, kReferenceAuxValue})
        attributes.setDefault(rate, limits.maxSampleRate, status);
    attributes.capabilities.maxTimebaseRate = limits.maxSampleRate;
}

std::string tUSB4471DeviceExpert::describeDevice(tStatus2& status) const {
    if (isWithoutHardware) return "Simulated Device";
    const u32 memoryBytes = eepromMap->getOnboardMemorySize(status);
    if (status.isFatal()) return {};
    tStatus2 dropped; // what cannot be read shows as 0, and is no reason not to measure
    std::string text = format("Product code=0x%X;", eepromMap->getU16Value("ProductCode;", dropped));
    text += format("product revision=%d;", eepromMap->getU8Value("ProductRevision;", dropped));
    text += format("total memory bytes=%d;", static_cast<i32>(memoryBytes));
    text += format("product serial=x%08X;", eepromMap->getU32Value("ProductSerialNumber;", dropped));
    text += format("calibration map=%d;", eepromMap->getU16Value("EEPROMMapRevision;", dropped));
    text += usbDriverClient->getCarrierDescription(dropped) + ';';
    return text + "firmware version=" + usbDriverClient->getFirmwareVersion(dropped).toString() + ';';
}

std::unique_ptr<iEepromMap> tUSB4471DeviceExpert::createEepromMap(tStatus2& status) {
    raise(status, kUndefined);
    return nullptr;
}

tUSB4471DeviceExpert::tDeviceLimits tUSB4471DeviceExpert::initializeDeviceLimits(tStatus2& status) {
    raise(status, kUndefined);
    return {};
}

}
