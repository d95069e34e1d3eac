#pragma once
// The machine that a verb works on, for as long as it needs one: its settings and the loaded plug-in.

#include "framework/platform/module_loader.h"
#include "framework/platform/settings_store.h"

#include <fstream>

class tMachine {
  public:
    explicit tMachine(tStatus2& status);

    const tModule& getPlugin() const { return plugin; }

  private:
    std::ifstream settingsFile;
    tSettingsStore settings;
    tModule plugin;
};
