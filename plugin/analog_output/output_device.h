#pragma once
// What the experts of an analog-output task know about their device.

#include "framework/attributes/task_facade.h"
#include "framework/routing/terminal_utilities.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

// The first generation is that of the plug-in boards, the second that of the USB and lab boards.
enum class tOutputGeneration { first, second };

// The objects live longer than the experts.
struct tOutputDevice {
    nZVMEL200::iTaskFacade& task;
    const tDeviceDescriptor& board;
    iTerminalUtilities& terminals;
    nZVORB100::tGUID guid;
    std::u16string name; // "Dev1"
    bool isWithoutHardware = false, isOnThisHost = true;
};

}
