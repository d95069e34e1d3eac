#pragma once
// While it lives, new calibration managers keep their logs, and report to a service that records the calls:
// "kind|source|step|sub-step|samples|settings", and "|gain|offset" after a scaled one.

#include "framework/platform/module_loader.h"
#include "framework/platform/settings_store.h"

#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <sstream>
#include <unistd.h>
#include <utility>

class tRecordingLogger {
  public:
    tRecordingLogger() {
        std::filesystem::create_directories(folder);
        setenv("TEMP", folder.c_str(), 1);
        setenv("zvhsdc_LOG_CALIBRATION", "1", 1);
    }
    ~tRecordingLogger() {
        unsetenv("zvhsdc_LOG_CALIBRATION");
        unsetenv("TEMP");
        std::filesystem::remove_all(folder);
    }

    std::vector<std::string> takeCalls() {
        return std::exchange(*module.find<std::vector<std::string>*()>("getRecordedCalls", status)(), {});
    }

    // The folder of the log files, whose name is longer than usual.
    const std::string folder = testing::TempDir() + "zvqlru_logs_" + std::to_string(getpid()) + std::string(230, '_');

  private:
    tStatus2 status;
    tModule module{RECORDING_LOGGER_FILE, status};
    std::istringstream file{"[SOFTWARE\\Wow6432Node\\Vantrell\\ZV-Tellux\\CurrentVersion]\n"
                            "CalibrationPassword = \"SI\"\nFactoryPassword = \"KOVR\"\nVendorID = 0x1234\n"
                            "CalibrationLogger = \"" RECORDING_LOGGER_FILE "\"\n"};
    tSettingsStore settings{file, status};
};
