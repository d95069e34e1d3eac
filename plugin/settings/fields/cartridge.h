/*
 * Groups the settings of four primitives, each a plain record that hands its members to a list in
 * `external`. They share no state and do not refer to each other.
 */
#pragma once
// The cartridge in which the lab board's multimeter sits, and the data sheets that sensors carry (TEDS).

#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"

namespace nZVQLR100 {

struct tBROVOCartridgeMiscFields {
    u32 c1 = 0;
    i32 c2 = 0, c3 = 0, c4 = 0;
    // The number of bits, not of codes: 10 bits tell 2^10 = 1024 codes apart, 0 to 1023.
    u32 resolution = 10; // of the converter, in bits
    i32 c6 = 0;
    tGeneralIdentifier identifier;
    u32 c7 = 0xFFFFFFFF;

    template <class List> void external(List& list) {
        list(c1, c2, c3, c4, resolution, c6);
        list(identifier, c7);
    }
};

struct tBROVOCartridgeProcessorFields {
    std::vector<u32> programWords;
    u32 r1 = 0x3FFFF, r2 = 0, r3 = 0;
    tGeneralIdentifier identifier;
    u32 r4 = 0xFFFFFFFF;

    template <class List> void external(List& list) {
        list(programWords, r1, r2, r3);
        list(identifier, r4);
    }
};

struct tBROVOCartridgeSPIFields {
    i32 s1 = -1;
    u32 s2 = 0;
    i32 s3 = -1;
    u32 s4 = 0;
    i32 s5 = 0;
    tGeneralIdentifier identifier;
    i32 s6 = 0;
    // Text in 16-bit units, unlike the `std::string` names in the output settings, so narrow text
    // has to be converted before it goes in.
    std::u16string name;
    u32 s7 = 1, s8 = 0xFFFFFFFF;

    template <class List> void external(List& list) {
        list(s1, s2, s3, s4, s5);
        list(identifier, s6, name, s7, s8);
    }
};

struct tTEDSFields {
    u32 e1 = 0xFFFFFFFF, e2 = 0xFFFFFFFF, e3 = 0xFFFFFFFF, e4 = 0xFFFFFFFF;
    tGeneralIdentifier identifier;

    template <class List> void external(List& list) { list(e1, e2, e3, e4, identifier); }
};

}
