#pragma once
// The lab board's instruments: power supplies, multimeter and function generator.

#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"

namespace nZVQLR100 {

struct tVPSTransferFields {
    std::vector<u32> channels; // in the order of the task
    u32 multiChannel = 0;
    u8 rawDataWidth = 0; // in bytes

    template <class List> void external(List& list) { list(channels, rawDataWidth, multiChannel); }
};

// One output of the power supply.
struct tVPSFields {
    u8 p1 = 0;
    u32 p2 = 1, p3 = 0;
    u16 p4 = 0;
    u32 p5 = 0;
    u8 p6 = 0;
    u16 p7 = 0;
    u32 p8 = 0;
    tGeneralIdentifier identifier;
    u32 p9 = 1;

    template <class List> void external(List& list) {
        list(p1, p2, p3, p4, p5, p6, p7, p8);
        list(identifier, p9);
    }
};

struct tDMMFields {
    u32 rangeCode = 0;
    tGeneralIdentifier identifier;
    u32 miscPrimitive = kNoPrimitive, processorPrimitive = kNoPrimitive, spiPrimitive = kNoPrimitive; // cartridge.h
    u32 m5 = 0xFFFFFFFF;

    template <class List> void external(List& list) {
        list(rangeCode);
        list(identifier, miscPrimitive, processorPrimitive, spiPrimitive, m5);
    }
};

struct tFGenFields {
    u16 amplitude = 0; // this and the next three as codes of the generator
    u32 frequency = 0;
    u16 dutyCycle = 0;
    u16 offset = 0;
    u32 functionType = 0, modulationType = 0;
    u16 g7 = 0;
    tGeneralIdentifier identifier;
    u32 g8 = 1;

    template <class List> void external(List& list) {
        list(amplitude, frequency, dutyCycle, offset, asByte(functionType), asByte(modulationType), g7);
        list(identifier, g8);
    }
};

}
