#pragma once
// What all analog-input channels of a task get from the device that they belong to.

#include "framework/attributes/task_facade.h"
#include "plugin/analog_input/calibration_data_retriever.h"
#include "plugin/analog_input/committed_attribute_change_handler.h"
#include "plugin/experts/calibration_data_retriever.h"

namespace nZVQLX100 {

// Nothing is owned, and everything lives longer than the channels.
struct tInputDevice {
    nZVMEL200::iTaskFacade& task;
    const tDeviceDescriptor& board;
    const iAICalibrationDataRetriever& constants;
    std::u16string name; // "Dev1"
    bool isWithoutHardware = false;
    iCalibrationDataRetriever* scopeConstants = nullptr; // of the lab board's oscilloscope
    iCommittedAttributeChangeHandler* running = nullptr;
};

}
