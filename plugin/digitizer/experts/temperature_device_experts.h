#pragma once
// The device experts of a task that reads one of a digitizer's temperature sensors. The sensor is a primitive that only
// has to be reserved, so there are no control operations.

#include "framework/attributes/catalogue/temperature_sensor.h"
#include "framework/attributes/catalogue/timing.h"
#include "plugin/digitizer/experts/temperature_channel_expert.h"
#include "plugin/primitives/general_settings.h"
#include "plugin/primitives/settings_baggage.h"

#include <list>

namespace nZVHSDE4QLR100 {

class tGavrikTemperatureSensorDeviceExpert
    : public tRegisteredDerived<tGavrikTemperatureSensorDeviceExpert, tPlainDeviceExpert> {
  public:
    // Raises kAlreadyInitialized the second time, kNoConfigurationObject without a device.
    void initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr device, tStatus2& status) override;
    // The only channel is "TemperatureSensor", and case matters. Another name raises kUnknownDigitizerChannel, a second
    // channel kInputUsedTwice.
    iChannelExpert* createChannel(std::u16string_view name, const tPhysicalChannelConfigurationItr& connectedTo,
                                  tStatus2& status) override;
    void disableChannel(std::u16string_view name, tStatus2& status) override;
    // Raises kUndefined without a channel, and for a selection that is no sensor.
    void compile(tStatus2& status) override;

    iAttribute* queryDeviceAttributePtr(u32 id, tStatus2&) override { return findByID(getAttributes(), id); }
    // Raises kDigitizerNotOpen until it is initialized.
    iAttribute* getAttribute(u32 id, tStatus2& status) override;
    bool addTerminals(iItemAdder<nZVMSEL200::tTerminal>& list, tStatus2& status) override;

    void addCommitControlOperations(tOperations&, tStatus2&) override {}
    void addStartControlOperations(tOperations&, tStatus2&) override {}
    void addStopControlOperations(tOperations&, tStatus2&) override {}
    void addUncommitControlOperations(tOperations&, tStatus2&) override {}

  protected:
    struct tSensor {
        u32 firstSelection, lastSelection; // the values of kTemperatureSensor that mean it
        std::string_view primitiveClass, supervisorClass;
        double gain;
    };
    virtual std::span<const tSensor> getSensors() const;

  private:
    enum class tState { constructed, failed, open };
    struct tPrimitive {
        const tSensor& sensor;
        tSettingsBaggage<nZVGPL4QLR100::tGeneralPrimitiveSettings> baggage = {};
    };

    void open(const IwqsObjectEZPtr& device, tStatus2& status);
    std::array<nZVMEL200::tAttributeBase*, 4> getAttributes() {
        return {&timingType, &acquisitionType, &samplesPerChannel, &selection};
    }

    tState state = tState::constructed;
    nZVMEL200::iTaskFacade* task = nullptr;
    std::list<tPrimitive> primitives;
    nZVMSEL200::tTerminal terminal;
    std::unique_ptr<tTemperatureSensorChannelExpert> channel;

    tAttributeEnum<tSampleTimingType> timingType{kTimingType};
    tAttributeEnum<tAcquisitionType> acquisitionType{kAcquisitionType};
    tAttribute<u64> samplesPerChannel{kSamplesPerChannel};
    tAttribute<u32> selection{kTemperatureSensor};
};

// The USB carrier has one sensor, with a supervisor on the kernel side.
class tUSBTemperatureSensorDeviceExpert final
    : public tRegisteredDerived<tUSBTemperatureSensorDeviceExpert, tGavrikTemperatureSensorDeviceExpert> {
  protected:
    std::span<const tSensor> getSensors() const override;
};

}
