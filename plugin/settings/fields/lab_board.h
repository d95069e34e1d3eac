#pragma once
// The lab board's instruments: power supplies, multimeter and function generator.

#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"

namespace nZVQLR100 {

inline constexpr std::string_view kMultimeterSupervisorClass = "nZVQLR100::tDMMSupervisor",
                                  kGeneratorSupervisorClass = "nZVQLR100::tFGenSupervisor",
                                  kSupplySupervisorClass = "nZVQLR100::tVPSSupervisor",
                                  kSupplyTransferSupervisorClass = "nZVQLR100::tVPSTransferSupervisor";

// What the supervisors of the generator and of a supply take beside the control operations of a task.
namespace nInstrumentRequest {
constexpr u32 kSetState = 259;        // {u8 state, u16 lowest code, u16 highest code}
constexpr u32 kGetState = 260;        // u8
constexpr u32 kGetCode = 261;         // u16, of the voltage or the amplitude
constexpr u32 kGetTuningWord = 262;   // u32; the generator only
constexpr u32 kGetFunctionType = 263; // i32; the generator only
constexpr u32 kGetWord = 264;         // u32
}

struct tVPSTransferFields {
    std::vector<u32> channels; // in the order of the task
    u32 multiChannel = 0;
    u8 rawDataWidth = 0; // in bytes

    template <class List> void external(List& list) { list(channels, rawDataWidth, multiChannel); }
};

// One output of the power supply.
struct tVPSFields {
    u8 p1 = 0;
    u32 p2 = 1;
    u32 multiChannel = 0; // whether its task has the other output too
    u16 p4 = 0;
    u32 p5 = 0;
    u8 p6 = 0;
    u16 p7 = 0;
    u32 p8 = 0;
    tGeneralIdentifier identifier;
    u32 settingsWord = 1; // requests outside a task send another one

    template <class List> void external(List& list) {
        list(p1, p2, multiChannel, p4, p5, p6, p7, p8);
        list(identifier, settingsWord);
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
    static constexpr u32 kSine = 0, kTriangle = 1, kSquare = 2; // function types
    static constexpr u32 kModulationTypes = 3;                  // they count from 0, which is no modulation

    u16 amplitude = 0; // this and the next three as codes of the generator
    u32 frequency = 0;
    u16 dutyCycle = 0;
    u16 offset = 0;
    u32 functionType = 0, modulationType = 0;
    u16 g7 = 0;
    tGeneralIdentifier identifier;
    u32 settingsWord = 1; // requests outside a task send another one

    template <class List> void external(List& list) {
        list(amplitude, frequency, dutyCycle, offset, asByte(functionType), asByte(modulationType), g7);
        list(identifier, settingsWord);
    }
};

}
