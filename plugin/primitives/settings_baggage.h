#pragma once
// A settings manager for a primitive that is a resource of a device: its settings carry the resource's identifier.

#include "framework/experts/settings_manager.h"
#include "framework/runtime/identifiers.h"

namespace nZVDOSE100 {

template <class Settings> class tSettingsBaggage : public tSettingsManager<Settings> {
  public:
    void initialize(nZVMEL200::iTaskFacade& owner, tEnvironmentID where, std::string_view supervisor,
                    const tGeneralIdentifier& resource, tStatus2& status) {
        tSettingsManager<Settings>::initialize(owner, std::move(where), std::string(supervisor), status);
        this->settings.setResourceIdentifier(resource, status);
    }
};

}

using nZVDOSE100::tSettingsBaggage;
