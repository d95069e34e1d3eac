#pragma once
// A digitizer with onboard processing, which no product is: the scope with two down-converters, a memory for each
// channel, and trigger times in its EEPROM.

#include "framework/tasks/measurement_task.h"
#include "plugin/digitizer/experts/lanvex_device_expert.h"
#include "tests/plugin/digitizer/builders/synchronized_digitizer.h"
#include "tests/plugin/digitizer/eeprom/memory_eeprom.h"
#include "tests/plugin/digitizer/experts/test_devices.h"
#include "tests/plugin/digitizer/processing/driver_folder.h"

class tOspTestExpert final : public tRegisteredDerived<tOspTestExpert, nZVHSDE4QLR100::tLanvexDeviceExpert> {
  public:
    static tOspTestExpert& of(tMeasurementTask& owner) {
        tStatus2 dropped;
        return *castTo<tOspTestExpert>(owner.queryExpert<iDeviceExpert>(dropped));
    }

    nZVHSDE4QLR100::tDigitizerConfiguration& getConfiguration() { return *configuration; }

  private:
    nZVHSDE4QLR100::tDigitizerDescription describeDigitizer() const override {
        auto description = nZVHSDE4QLR100::describeUSB4471();
        description.capabilities.ospCapabilityWord = 2;
        description.capabilities.realSampleSizes = std::vector{8u};
        description.capabilities.complexSampleSizes = std::vector{16u};
        description.deviceDefaults.push_back({kInterleaveChannels, 0});
        description.deviceDefaults.push_back({kFetchStrategySwitch, 0});
        return description;
    }
    std::unique_ptr<nZVHSDR4QLR100::iEepromMap> createEepromMap(tStatus2& status) override {
        return std::make_unique<tSynchronizedEepromMap>(productID, status);
    }
};

inline const nZVORB100::tRegistration<tOspTestExpert> ospTestExpert("tOspTestExpert");

// The name of the coefficient file is left out when it is empty.
inline nSimulation::tBoard& plugOspDevice(nSimulation::tComputer& computer, tStatus2& status,
                                          std::u16string_view file = uR"(osp\ddc.ind)", bool withoutHardware = false) {
    auto& board =
        plugTestDevice(computer, {.withoutHardware = withoutHardware, .scopeExpert = "tOspTestExpert"}, status);
    tConfiguredDevice configured = computer.configuration.getDevices().back();
    if (!file.empty()) configured.texts[nZVHSDE4QLR100::kCoefficientFileProperty] = file;
    computer.configuration.addDevice(std::move(configured));
    if (withoutHardware) return board;

    tMemoryEeprom memory;
    tSynchronizedEepromMap map(nSimulation::kProductWithDigitizer, status);
    open(map, memory, status);
    map.resetAllToDefaults(status);
    map.commit(status);
    board.digitizerEEPROM->bytes = memory.bytes;
    return board;
}

// The channels "0" and "1", which are the default Q sources, within 1 V.
inline void addOspChannels(tMeasurementTask& task, tStatus2& status, const std::u16string& device = u"Dev1") {
    for (const std::u16string name : {u"0", u"1"}) {
        task.addChannel(device + u"/scopeCh" + name, name, status);
        task.set(kMinimum, name, -1.0, status);
        task.set(kMaximum, name, 1.0, status);
    }
}

// 7 MS/s around 12.5 MHz from the first down-converter.
inline void enableDownConversion(tMeasurementTask& task, tStatus2& status) {
    task.set(kDdcEnable, u"0", 1u, status);
    task.set(kNcoFrequency, u"0", 12.5e6, status);
    task.set(kIQRate, 7e6, status);
    task.set(kResamplingPermitted, 1u, status);
    task.set(kResamplingEnable, 1u, status);
}
