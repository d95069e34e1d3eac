#pragma once
// While it lives, new calibration managers keep their logs, and report to a service that records the calls:
// "kind|source|step|sub-step|samples|settings", and "|gain|offset" after a scaled one.

#include "framework/platform/module_loader.h"
#include "framework/platform/settings_store.h"
#include "tests/temporary_folder.h"

#include <gtest/gtest.h>
#include <sstream>
#include <utility>

class tRecordingLogger {
  public:
    tRecordingLogger() {
        setenv("TEMP", folder.path.c_str(), 1);
        setenv("zvhsdc_LOG_CALIBRATION", "1", 1);
    }
    ~tRecordingLogger() {
        unsetenv("zvhsdc_LOG_CALIBRATION");
        unsetenv("TEMP");
    }

    std::vector<std::string> takeCalls() {
        return std::exchange(*module.find<std::vector<std::string>*()>("getRecordedCalls", status)(), {});
    }

    const tTemporaryFolder folder{std::string(230, 'l')}; // of the log files, with a name that is longer than usual

  private:
    tStatus2 status;
    tModule module{RECORDING_LOGGER_FILE, status};
    std::istringstream file{"[SOFTWARE\\Wow6432Node\\Vantrell\\ZV-Tellux\\CurrentVersion]\n"
                            "CalibrationPassword = \"SI\"\nFactoryPassword = \"KOVR\"\nVendorID = 0x1234\n"
                            "CalibrationLogger = \"" RECORDING_LOGGER_FILE "\"\n"};
    tSettingsStore settings{file, status};
};
