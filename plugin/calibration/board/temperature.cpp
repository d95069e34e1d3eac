// The temperature of a board at this moment, read from its sensor through the analog input.

#include "framework/calibration/calibration_manager.h"
#include "framework/status/catalogue/calibration.h"
#include "plugin/calibration/board/calibration_library.h"
#include "plugin/calibration/runtime/ai_runtime_manager.h"
#include "plugin/hardware/eeprom/brackets.h"
#include "plugin/hardware/eeprom/calibration_values.h"
#include "plugin/module/device_part.h"

#include <cmath>

namespace nZVQLR100 {
namespace {

// The mean code of the sensor.
double readSensor(const tDevice& device, tStatus2& status) {
    tAIRuntimeManager input(device.proxy, device.board, status);
    const tFinally release(status, [&](tStatus2& own) { input.stopAndReleaseRuntime(own); });
    input.configureSingleChannel({.positive = nBoards::nTerminal::boardTemperature,
                                  .negative = nBoards::nTerminal::ground,
                                  .range = nBoards::k10V,
                                  .sampleDivisor = device.board.analogInput->sameChannelTicks,
                                  .samplesPerChannel = 1000,
                                  .scanWord = 1},
                                 0, status);
    return input.acquireAll(kNoTemperature, status).getMean();
}

// From codes to the volts of the sensor, with the constants that the board has stored.
struct tDCalCalibrationTemperatureDataScaler {
    double scale(double codes, tStatus2& status) const {
        tQIOEEPROMRuntimeManager storage;
        storage.initialize(device, status);
        const auto session = openStorage(storage, status);
        const auto read = [&](u32 which) {
            return readCalibrationWord(storage, {which, tCoefficient::kInput, 0, nBoards::k10V, 0}, status);
        };
        const tGainOffset toVolts{read(tCoefficient::kGain), read(tCoefficient::kOffset)};
        if (!(toVolts.gain > 0.0 && std::isfinite(toVolts.offset))) raise(status, kNoTemperature); // no constants
        return -toVolts(codes);
    }

    const tDriverProxy& device;
};

// 0.0 on an error, and for a device without hardware.
class tLM50CalibrationTemperature final
    : public tRegistered<tLM50CalibrationTemperature, iDevicePart, nZVCAL100::iCalibrationTemperature> {
  public:
    void initialize(const tDevice& wanted, tStatus2&) override { device.emplace(wanted); }

    double getTemperature(tStatus2& status) override {
        if (!device) raise(status, kNullPointer);
        if (status.isFatal() || device->withoutHardware) return 0.0;
        if (!device->board.calibration->hasTemperature) raise(status, kNoTemperature);
        const double volts = guarded(status, [&] {
            return tDCalCalibrationTemperatureDataScaler{device->proxy}.scale(readSensor(*device, status), status);
        });
        return status.isFatal() ? 0.0 : toDegreesCelsius(volts);
    }

  private:
    std::optional<tDevice> device;
};

}
}

REGISTER_CLASS(nZVQLR100, tLM50CalibrationTemperature);
