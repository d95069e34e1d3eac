// An EEPROM map whose values all differ: two interleaved fields and a third, of which only the second is dirty.
#pragma once

#include "plugin/primitives/eeprom_map.h"
#include "tests/external_form.h"

inline tOwned<nZVGPL4QLR100::tEEPROMMap> filledMap() {
    tStatus2 status;
    auto map = createByName<nZVGPL4QLR100::tEEPROMMap>("nZVGPL4QLR100::tEEPROMMap");
    map->initialize(16, 256, status);
    map->addField(10, {.type = 2, .address = 0, .id = 100, .count = 2, .stride = 4}, status);
    map->addField(20, {.type = 3, .address = 2, .id = 200, .count = 2, .stride = 4}, status);
    map->addField(30, {.type = 1, .address = 12, .id = 300}, status);
    map->setImage(std::array<u8, 16>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16}, status);
    map->clearAllDirty(status);
    map->writeField(20, std::array<u8, 1>{99}, 1, status);
    EXPECT_EQ(status.getCode(), 0);
    return map;
}
