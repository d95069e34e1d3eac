/*
 * Builds a simulated computer with one board, in an order that counts: the settings are read from
 * text, the board is plugged in, the accessory is cabled if wanted, and only then is the device
 * started.
 */
#pragma once
// A computer with one board, ready for tasks.

#include "framework/platform/settings_store.h"
#include "framework/runtime/driver_broker.h"
#include "framework/tasks/measurement_task.h"
#include "framework/values/utf.h"
#include "simulation/computer.h"

#include <sstream>

struct tBoardThatIsUp {
    explicit tBoardThatIsUp(bool hasAccessory = false, u32 productID = 0x70AF) {
        std::stringstream file("[SOFTWARE\\Wow6432Node\\Vantrell\\ZV-Tellux\\CurrentVersion]\n"
                               "CalibrationPassword = \"QZ\"\nMakerTag = \"TEST\"\nShortMakerTag = \"TT\"\n");
        const tSettingsStore settings(file, status);
        board = &computer.plug({.productID = productID});
        if (hasAccessory) computer.cable(*board, 0x44A); // a connection and a cold-junction sensor
        tDriverBroker::startDevice(tDriverProxy(board->getGUID()), status);
    }

    tStatus2 status;
    nSimulation::tComputer computer;
    // Points to the board that computer returned from plug, so use it only while computer lives.
    nSimulation::tBoard* board = nullptr;
};
