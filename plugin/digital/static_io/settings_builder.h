/*
 * Has the base class fill in the settings first and then returns the supervisor name that the
 * board's capabilities hold for the subdevice's port number.
 */
#pragma once
// Names the supervisor of each port as the table of boards has it.

#include "framework/digital/immediate_settings_builder.h"
#include "plugin/digital/static_io/device_capabilities.h"

namespace nZVQLX100 {

class tQIODigSettingsBuilder : public nZVCDX100::tImmedDigSettingsBuilder {
  protected:
    std::string _populateIDAndAdditionalSettings(nZVCDR110::tImmedDigFields& settings,
                                                 const nZVCDX100::tSubdeviceNode& subdevice,
                                                 tStatus2& status) override {
        tImmedDigSettingsBuilder::_populateIDAndAdditionalSettings(settings, subdevice, status);
        // A null board, from capabilities of another type, gives an empty string instead of a
        // name.
        const auto* const board = castTo<tQIODigDeviceCapabilities>(&context->capabilities, status);
        return board ? board->getSubdeviceSupervisorName(subdevice.port.number, status) : std::string();
    }
};

}
