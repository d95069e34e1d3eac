#pragma once
// A board in a slot of this computer, as the run time works on it: its register map and the subsystems built on it.

#include "plugin/boards/device_descriptor.h"
#include "plugin/hardware/analog_input/subsystem.h"

namespace nZVQLP100 {

class tTessalySeriesDevice {
  public:
    // Null on an error. Boards on USB are refused (kUndefined): their registers are out of reach.
    static std::unique_ptr<tTessalySeriesDevice> create(u32 deviceID, const nZVORB100::tGUID& guid, tStatus2& status);

    // Null when the board has no analog input.
    tAISubsystem* getAnalogInput() { return analogInput.get(); }

  private:
    tTessalySeriesDevice(const tDeviceDescriptor& board, u32 deviceNumber, const nZVORB100::tGUID& guid,
                         tStatus2& status);

    tTarsk registers;
    std::unique_ptr<tAISubsystem> analogInput;
};

}
