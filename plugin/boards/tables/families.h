#pragma once
// The families of boards. A product is one of these on some bus.

#include "plugin/boards/device_descriptor.h"
#include "plugin/boards/tables/analog.h"
#include "plugin/boards/tables/calibration.h"
#include "plugin/boards/tables/connectors.h"
#include "plugin/boards/tables/digital.h"

namespace nBoards {

using nZVQLX100::kBasicAttributes, nZVQLX100::kGoodAttributes, nZVQLX100::kFasterAttributes,
    nZVQLX100::kCurrentInputAttributes, nZVQLX100::kCurrentLoopAttributes, nZVQLX100::kBetterAttributes,
    nZVQLX100::kBetterManyInputsAttributes, nZVQLX100::kLabAttributes, nZVQLX100::kBestAttributes;

// clang-format off
inline constexpr tFamily
    //         series  in out EEPROM calibration           analog input        analog output    digital              connector        attributes
    kEntry     {"B",   16, 2,   2,   &kBasicCalibration,   &kBasicInput,       &kBasicOutput,   &kEntryDigital,      &kOneConnector,  &kBasicAttributes},

    kGood16    {"G",   16, 0,   1,   &kGoodCalibration,    &kGoodInput,        nullptr,         &kNarrowDigital,     &kOneConnector,  &kGoodAttributes},
    kGood16x2  {"G",   16, 2,   1,   &kGoodCalibration,    &kGoodInput,        &kGoodOutput,    &kNarrowDigital,     &kOneConnector,  &kGoodAttributes},
    kGood32    {"G",   32, 0,   1,   &kGoodCalibration,    &kGoodInput,        nullptr,         &kWideDigital,       &kTwoConnectors, &kGoodAttributes},
    kGood32x4  {"G",   32, 4,   1,   &kGoodCalibration,    &kGoodInput,        &kGoodOutput,    &kWideDigital,       &kTwoConnectors, &kGoodAttributes},
    kGood80x2  {"G",   80, 2,   1,   &kGoodCalibration,    &kGoodInput,        &kGoodOutput,    &kNarrowDigital,     &kManyInputs,    &kGoodAttributes},

    kDSub16x2  {"D",   16, 2,   2,   &kGoodCalibration,    &kGoodInput,        &kGoodOutput,    &kDSubDigital,       &kDSub,          &kGoodAttributes},
    kDSub8x2   {"D",    8, 2,   2,   &kGoodCalibration,    &kEightInputs,      &kGoodOutput,    &kDSubDigital,       &kDSubEight,     &kGoodAttributes},
    kCurrentIn {"DC",   8, 2,   2,   &kGoodCalibration,    &kCurrentInputs,    &kGoodOutput,    &kDSubDigital,       &kDSub,          &kCurrentInputAttributes},
    kCurrents  {"DCC",  8, 2,   2,   &kCurrentCalibration, &kCurrentInputs,    &kCurrentOutput, &kDSubDigital,       &kDSub,          &kCurrentLoopAttributes},

    kBetter16  {"R",   16, 0,   1,   &kBetterCalibration,  &kBetterInput,      nullptr,         &kNarrowFastDigital, &kOneConnector,  &kBetterAttributes},
    kBetter16x2{"R",   16, 2,   1,   &kBetterCalibration,  &kBetterInput,      &kBetterOutput,  &kNarrowFastDigital, &kOneConnector,  &kBetterAttributes},
    kBetter32  {"R",   32, 0,   1,   &kBetterCalibration,  &kBetterInput,      nullptr,         &kWideFastDigital,   &kTwoConnectors, &kBetterAttributes},
    kBetter32x4{"R",   32, 4,   1,   &kBetterCalibration,  &kBetterInput,      &kBetterOutput,  &kWideFastDigital,   &kTwoConnectors, &kBetterAttributes},
    kBetter80x2{"R",   80, 2,   1,   &kBetterCalibration,  &kBetterManyInputs, &kBetterOutput,  &kNarrowFastDigital, &kManyInputs,    &kBetterManyInputsAttributes},

    kBest16    {"X",   16, 0,   1,   &kBestCalibration,    &kBestInput,        nullptr,         &kNarrowFastDigital, &kOneConnector,  &kBestAttributes},
    kBest16x2  {"X",   16, 2,   1,   &kBestCalibration,    &kBestInput,        &kBestOutput,    &kNarrowFastDigital, &kOneConnector,  &kBestAttributes},
    kBest32    {"X",   32, 0,   1,   &kBestCalibration,    &kBestInput,        nullptr,         &kWideFastDigital,   &kTwoConnectors, &kBestAttributes},
    kBest32x4  {"X",   32, 4,   1,   &kBestCalibration,    &kBestInput,        &kBestOutput,    &kWideFastDigital,   &kTwoConnectors, &kBestAttributes},

    kSorvath16  {"S",  16, 0,   2,   &kGoodCalibration,    &kGoodInput,        nullptr,         &kSorvathDigital,    &kSorvathBox,    &kGoodAttributes,              tSmallUSB::sorvath},
    kSorvath16x2{"S",  16, 2,   2,   &kGoodCalibration,    &kGoodInput,        &kSorvathOutput, &kSorvathDigital,    &kSorvathBox,    &kGoodAttributes,              tSmallUSB::sorvath},
    kSorvath32x2{"S",  32, 2,   2,   &kGoodCalibration,    &kGoodInput,        &kSorvathOutput, &kSorvathDigital,    &kSorvathBox32,  &kGoodAttributes,              tSmallUSB::sorvath},
    kSorvathOEM {"SB", 16, 2,   2,   &kGoodCalibration,    &kGoodInput,        &kSorvathOutput, &kSorvathDigital,    &kSorvathBoard,  &kGoodAttributes,              tSmallUSB::sorvath},
    kTolvo16x2  {"T",  16, 2,   1,   &kGoodCalibration,    &kFasterInput,      &kTolvoOutput,   &kTolvoDigital,      &kTolvoBox,      &kFasterAttributes,            tSmallUSB::tolvo},
    kTolvo32x2  {"T",  32, 2,   1,   &kGoodCalibration,    &kFasterInput,      &kTolvoOutput,   &kTolvoDigital,      &kTolvoBox32,    &kFasterAttributes,            tSmallUSB::tolvo},

    kLab        {"L",  16, 2,   5,   &kLabCalibration,     &kBetterInput,      &kLabOutput,     &kLabDigital,        &kTerminals,     &kLabAttributes,               tSmallUSB::no, tLabBoard::sharedConverter},
    kLabScope   {"LS", 16, 2,   5,   &kScopeCalibration,   &kBetterInput,      &kLabOutput,     &kLabDigital,        &kTerminals,     &kLabAttributes,               tSmallUSB::no, tLabBoard::digitizer},

    kCarrier    {"carrier"}; // has nothing that this plug-in drives
// clang-format on

}
