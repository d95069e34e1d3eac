/*
 * Gives each test its own folder, settings and computer, so tests do not see each other's boards
 * or files. The constructor writes the images and then the settings, whose path points to that
 * folder. A test may later spoil an image or call useSettings again to leave one setting out, and
 * plugs in its boards after that. The two static helpers lead from a board to its proxy and to the
 * driver requests in its log.
 */
#pragma once
// A machine for tests: settings and FPGA images made up for the purpose, and a simulated computer to plug boards into.

#include "framework/platform/settings_store.h"
#include "framework/runtime/driver_broker.h"
#include "simulation/computer.h"
#include "tests/temporary_folder.h"

#include <fstream>
#include <gtest/gtest.h>
#include <sstream>

class Machine : public testing::Test {
  protected:
    Machine() {
        writeImage("PrelFpga.cfg", "first");
        writeImage("QMC3Lite.cfg", "second image");
        writeImage("QMC3LDig.cfg", "second image, digital");
        useSettings();
    }

    // Provides all settings except the one that is named, if any.
    void useSettings(const std::string& without = {}) {
        std::stringstream file("[SOFTWARE\\Wow6432Node\\Vantrell\\ZV-Tellux\\CurrentVersion]\n");
        // A string stream that starts with text still writes from its beginning, so without this
        // step the settings would overwrite the section heading.
        file.seekp(0, std::ios::end);
        const std::pair<std::string, std::string> all[] = {{"Path", folder.path / ""},
                                                           {"CalibrationPassword", "QZ"},
                                                           {"MakerTag", "TEST"},
                                                           {"ShortMakerTag", "TT"},
                                                           {"FactoryPassword", "KOVR"}};
        for (const auto& [name, value] : all)
            if (name != without) file << name << " = \"" << value << "\"\n";
        file << "VendorID = 0x1234\n";
        settings.reset();
        tStatus2 status;
        settings.emplace(file, status);
        // This assertion needs a function that returns void, so it could not stand in the
        // constructor.
        ASSERT_EQ(status.getCode(), 0);
    }

    void writeImage(const std::string& name, const std::string& content) {
        std::filesystem::create_directories(folder.path / "fpgaFiles/qiousb");
        std::ofstream(folder.path / "fpgaFiles/qiousb" / name, std::ios::binary) << content;
    }

    static tDriverProxy proxyOf(const nSimulation::tBoard& board) { return tDriverProxy(board.getGUID()); }

    // What the driver was asked, without the EEPROM.
    static std::vector<u32> driverRequests(const nSimulation::tBoard& board) {
        std::vector<u32> numbers;
        for (const auto& request : board.log.getRequests())
            if (request.receiver == nSimulation::tRequest::tReceiver::driver) numbers.push_back(request.number);
        return numbers;
    }

    // Members are destroyed in reverse order: the computer goes first, then the settings, and the
    // folder last.
    const tTemporaryFolder folder;
    std::optional<tSettingsStore> settings;
    nSimulation::tComputer computer;
};
