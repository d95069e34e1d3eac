#pragma once
// A machine for tests: settings and FPGA images made up for the purpose, and a simulated computer to plug boards into.

#include "framework/platform/settings_store.h"
#include "framework/runtime/driver_broker.h"
#include "simulation/computer.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>

class Machine : public testing::Test {
  protected:
    // `withoutSetting` leaves one of the settings out.
    explicit Machine(const std::string& withoutSetting = {}) : folder(testing::TempDir() + "zvqlru_driver/") {
        writeImage("PrelFpga.cfg", "first");
        writeImage("QMC3Lite.cfg", "second image");
        writeImage("QMC3LDig.cfg", "second image, digital");
        useSettings(withoutSetting);
    }
    ~Machine() override { std::filesystem::remove_all(folder); }

    void useSettings(const std::string& without = {}) {
        std::stringstream file("[SOFTWARE\\Wow6432Node\\Vantrell\\ZV-Tellux\\CurrentVersion]\n");
        file.seekp(0, std::ios::end);
        const std::pair<std::string, std::string> all[] = {
            {"Path", folder}, {"CalibrationPassword", "QZ"}, {"MakerTag", "TEST"}, {"ShortMakerTag", "TT"}};
        for (const auto& [name, value] : all)
            if (name != without) file << name << " = \"" << value << "\"\n";
        settings.reset();
        tStatus2 status;
        settings.emplace(file, status);
        ASSERT_EQ(status.getCode(), 0);
    }

    void writeImage(const std::string& name, const std::string& content) {
        std::filesystem::create_directories(folder + "fpgaFiles/qiousb");
        std::ofstream(folder + "fpgaFiles/qiousb/" + name, std::ios::binary) << content;
    }

    static tDriverProxy proxyOf(const nSimulation::tBoard& board) { return tDriverProxy(board.getGUID()); }

    const std::string folder;
    std::optional<tSettingsStore> settings;
    nSimulation::tComputer computer;
};
