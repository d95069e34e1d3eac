#include "plugin/digitizer/experts/temperature_device_experts.h"

#include "framework/status/catalogue/digitizer_experts.h"
#include "framework/status/catalogue/digitizer_graph.h"

REGISTER_CLASS(nZVHSDE4QLR100, tGavrikTemperatureSensorDeviceExpert);
REGISTER_CLASS(nZVHSDE4QLR100, tUSBTemperatureSensorDeviceExpert);

namespace nZVHSDE4QLR100 {

constexpr u32 kSampleBytes = 4;

auto tGavrikTemperatureSensorDeviceExpert::getSensors() const -> std::span<const tSensor> {
    constexpr std::string_view kSupervisor = "nZVGPL4QLR100::tGeneralInputStreamPrimitiveSupervisor";
    // clang-format off
    static constexpr tSensor kSensors[]{
        {0, 1, "nZVDSS100::tWZTTemperatureSensorQXMCore",      kSupervisor, 1.0},
        {2, 2, "nZVDSS100::tWZTTemperatureSensorKRVLM183",     kSupervisor, 1.0},
        {3, 3, "nZVDSS100::tWZTTemperatureSensorThessel0Core", kSupervisor, 1.0},
        {4, 4, "nZVDSS100::tWZTTemperatureSensorThessel1Core", kSupervisor, 1.0}};
    // clang-format on
    return kSensors;
}

auto tUSBTemperatureSensorDeviceExpert::getSensors() const -> std::span<const tSensor> {
    static constexpr tSensor kSensors[]{
        {0, 0, "nZVHSDR100::tUSBTemperatureSensor", "nZVHSDR100::tTemperatureSensorSupervisor", 255.0 / 1024}};
    return kSensors;
}

void tGavrikTemperatureSensorDeviceExpert::initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr device,
                                                      tStatus2& status) {
    if (state != tState::constructed) raise(status, kAlreadyInitialized);
    if (!device) raise(status, kNoConfigurationObject);
    if (status.isFatal()) return;
    task = &owner;
    guarded(status, [&] { open(device, status); });
    state = status.isFatal() ? tState::failed : tState::open;
}

void tGavrikTemperatureSensorDeviceExpert::open(const IwqsObjectEZPtr& device, tStatus2& status) {
    const nZVORB100::tGUID guid = device.getDeviceGUID(status);
    const tEnvironmentID kernel{tEnvironmentID::kKernel};
    for (const tSensor& sensor : getSensors())
        primitives.emplace_back(sensor).baggage.initialize(*task, kernel, sensor.supervisorClass,
                                                           {guid, std::string(sensor.primitiveClass), 0}, status);
    terminal = {kernel, kSampleBytes, primitives.front().baggage.getPrimitiveID(), tStreamFlavor::input};

    for (auto* attribute : getAttributes()) attribute->setOwner(task);
    timingType.setDefaultValue(tSampleTimingType::sampleClock, status);
    acquisitionType.setDefaultValue(tAcquisitionType::finite, status);
    samplesPerChannel.setDefaultValue(1, status);
    selection.setDefaultValue(0, status);
}

iChannelExpert* tGavrikTemperatureSensorDeviceExpert::createChannel(std::u16string_view name,
                                                                    const tPhysicalChannelConfigurationItr& connectedTo,
                                                                    tStatus2& status) {
    guarded(status, [&] {
        const tPhysicalChannelConfiguration& physical = connectedTo.getPhysicalChannelConfigurationRef();
        if (const auto wanted = getPhysicalChannel(physical, status); wanted != u"TemperatureSensor")
            return raise(status, kUnknownDigitizerChannel, tReport().add(tReportKey::physicalChannel, wanted));
        if (state != tState::open) return raise(status, kDigitizerNotOpen);
        if (channel) return refuseSecondChannel(*channel, name, physical, status);
        auto created = std::make_unique<tTemperatureSensorChannelExpert>();
        created->initialize(*task, name, status);
        if (status.isNotFatal()) channel = std::move(created);
    });
    return status.isFatal() ? nullptr : channel.get();
}

void tGavrikTemperatureSensorDeviceExpert::disableChannel(std::u16string_view name, tStatus2& status) {
    if (status.isNotFatal() && channel && compareCaseInsensitive(channel->getName(), name) == 0) channel.reset();
}

void tGavrikTemperatureSensorDeviceExpert::compile(tStatus2& status) {
    guarded(status, [&] {
        if (!channel) return raise(status, kUndefined);
        const u32 wanted = selection.getActualValue(status);
        const auto chosen = std::ranges::find_if(primitives, [&](const tPrimitive& primitive) {
            return wanted >= primitive.sensor.firstSelection && wanted <= primitive.sensor.lastSelection;
        });
        if (chosen == primitives.end())
            return raise(status, kUndefined, selection.refused().between(0u, getSensors().back().lastSelection));

        // A sensor that an earlier compile chose is left to other tasks.
        for (tPrimitive& other : primitives)
            if (&other != &*chosen) other.baggage.uncommit(status);
        chosen->baggage.commit(status);
        if (status.isFatal()) return;
        terminal.primitiveID = chosen->baggage.getPrimitiveID();
        channel->setScaling(terminal.primitiveID, chosen->sensor.gain, 0.0, 8 * kSampleBytes, status);
    });
}

iAttribute* tGavrikTemperatureSensorDeviceExpert::getAttribute(u32 id, tStatus2& status) {
    if (state != tState::open) raise(status, kDigitizerNotOpen);
    return status.isFatal() ? nullptr : queryDeviceAttributePtr(id, status);
}

bool tGavrikTemperatureSensorDeviceExpert::addTerminals(iItemAdder<nZVMSEL200::tTerminal>& list, tStatus2& status) {
    list.add(terminal, status);
    return true;
}

}
