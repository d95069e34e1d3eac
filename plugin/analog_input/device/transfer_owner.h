#pragma once
// The task and the device for which samples are transferred.

#include "framework/broker/guid.h"
#include "framework/experts/settings_manager.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

struct tTransferOwner {
    nZVMEL200::iTaskFacade& task;
    const tDeviceDescriptor& board;
    nZVORB100::tGUID device;
    bool isWithoutHardware = false, isOnThisHost = true;

    // Binds a settings object to the device's primitive of that name.
    template <class Settings> void initialize(nZVMEL200::tSettingsManager<Settings>& manager, u32 environment,
                                              std::string_view supervisor, std::string_view name,
                                              tStatus2& status) const {
        manager.initialize(task, {environment}, std::string(supervisor), status);
        manager.settings.identifier = {device, std::string(name), 0};
    }
};

// Replaces the fields of a settings object, which keeps its primitive.
template <class Settings, class Fields> void assign(Settings& settings, Fields fields) {
    fields.identifier = settings.identifier;
    settings.fields() = std::move(fields);
}

}
