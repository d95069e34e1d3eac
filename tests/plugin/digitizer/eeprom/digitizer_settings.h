#pragma once
// The settings of the machine that a digitizer's EEPROM map takes its defaults from, as the simulated factory has them.

#include "framework/platform/settings_store.h"

#include <sstream>

class tDigitizerSettings {
  public:
    // Provides all settings except the one that is named, if any.
    explicit tDigitizerSettings(std::string_view without = "nothing") : file(makeFile(without)), store(file, status) {}

  private:
    static std::string makeFile(std::string_view without) {
        std::string lines = "[SOFTWARE\\Wow6432Node\\Vantrell\\ZV-Tellux\\CurrentVersion]\n";
        for (const std::string_view line :
             {"CalibrationPassword = \"SI\"\n", "FactoryPassword = \"KOVR\"\n", "VendorID = 0x1234\n"})
            if (!line.starts_with(without)) lines += line;
        return lines;
    }

    tStatus2 status;
    std::istringstream file;
    tSettingsStore store;
};
