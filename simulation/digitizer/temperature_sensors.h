#pragma once
// The temperature sensors of a simulated digitizer. Each is a resource in the pool, named after its board and its
// primitive's class, and a stream of 32-bit samples:
//
//   tTemperatureSensors sensors(board, status);
//   sensors.setTemperature(tTemperatureSensors::kCarrier, 30.0);

#include "simulation/computer.h"

namespace nSimulation {

// The resources are classes of the plug-in, which has to stay loaded for as long as the sensors live. No task may hold
// one when the sensors are destroyed.
class tTemperatureSensors {
  public:
    // The last one is that of the USB carrier, with steps of 255/1024; the others count whole degrees.
    enum tName { kQXMCore, kKRVLM183, kThessel0Core, kThessel1Core, kCarrier };

    tTemperatureSensors(tBoard& board, tStatus2& status);
    ~tTemperatureSensors();

    // The temperature is in degrees Celsius; it is 25 at first.
    void setTemperature(tName sensor, double degrees);
    bool isReserved(tName sensor) const;

  private:
    class tSensor;
    std::vector<std::unique_ptr<tSensor>> sensors;
};

// The kernel side of the USB carrier's sensor; null for another class.
std::unique_ptr<nZVMRL100::iKernelSupervisor> createTemperatureSupervisor(std::string_view className);

}
