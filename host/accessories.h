#pragma once
// The accessories that a user cables to a simulated board: `--accessory 0x44A@1`, a product and a connector.

#include "framework/platform/module_loader.h"
#include "host/words.h"
#include "plugin/boards/device_descriptor.h"

struct tAccessory {
    u32 productID, connector;
};

// Refuses an accessory that does not fit the board, a connector that the board lacks, and one that is taken.
std::vector<tAccessory> toAccessories(const std::vector<std::string>& words, const tDeviceDescriptor& board,
                                      const tModule& plugin, tStatus2& status);
