#pragma once
// The calibration EEPROM of a board.

#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"

namespace nZVQLR100 {

struct tEEPROMFields {
    tGeneralIdentifier identifier;
    u32 word = 0xFFFFFFFF; // never changed

    template <class List> void external(List& list) { list(identifier, word); }
};

}
