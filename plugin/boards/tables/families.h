#pragma once
// The families of boards. A product is one of these on some bus.

#include "plugin/boards/device_descriptor.h"
#include "plugin/boards/tables/analog.h"
#include "plugin/boards/tables/calibration.h"
#include "plugin/boards/tables/connectors.h"
#include "plugin/boards/tables/digital.h"

namespace nBoards {

// clang-format off
inline constexpr tFamily
    //         series  in out EEPROM calibration           analog input        analog output    digital              connector
    kEntry     {"B",   16, 2,   2,   &kBasicCalibration,   &kBasicInput,       &kBasicOutput,   &kEntryDigital,      &kOneConnector},

    kGood16    {"G",   16, 0,   1,   &kGoodCalibration,    &kGoodInput,        nullptr,         &kNarrowDigital,     &kOneConnector},
    kGood16x2  {"G",   16, 2,   1,   &kGoodCalibration,    &kGoodInput,        &kGoodOutput,    &kNarrowDigital,     &kOneConnector},
    kGood32    {"G",   32, 0,   1,   &kGoodCalibration,    &kGoodInput,        nullptr,         &kWideDigital,       &kTwoConnectors},
    kGood32x4  {"G",   32, 4,   1,   &kGoodCalibration,    &kGoodInput,        &kGoodOutput,    &kWideDigital,       &kTwoConnectors},
    kGood80x2  {"G",   80, 2,   1,   &kGoodCalibration,    &kGoodInput,        &kGoodOutput,    &kNarrowDigital,     &kManyInputs},

    kDSub16x2  {"D",   16, 2,   2,   &kGoodCalibration,    &kGoodInput,        &kGoodOutput,    &kDSubDigital,       &kDSub},
    kDSub8x2   {"D",    8, 2,   2,   &kGoodCalibration,    &kEightInputs,      &kGoodOutput,    &kDSubDigital,       &kDSubEight},
    kCurrentIn {"DC",   8, 2,   2,   &kGoodCalibration,    &kCurrentInputs,    &kGoodOutput,    &kDSubDigital,       &kDSub},
    kCurrents  {"DCC",  8, 2,   2,   &kCurrentCalibration, &kCurrentInputs,    &kCurrentOutput, &kDSubDigital,       &kDSub},

    kBetter16  {"R",   16, 0,   1,   &kBetterCalibration,  &kBetterInput,      nullptr,         &kNarrowFastDigital, &kOneConnector},
    kBetter16x2{"R",   16, 2,   1,   &kBetterCalibration,  &kBetterInput,      &kBetterOutput,  &kNarrowFastDigital, &kOneConnector},
    kBetter32  {"R",   32, 0,   1,   &kBetterCalibration,  &kBetterInput,      nullptr,         &kWideFastDigital,   &kTwoConnectors},
    kBetter32x4{"R",   32, 4,   1,   &kBetterCalibration,  &kBetterInput,      &kBetterOutput,  &kWideFastDigital,   &kTwoConnectors},
    kBetter80x2{"R",   80, 2,   1,   &kBetterCalibration,  &kBetterManyInputs, &kBetterOutput,  &kNarrowFastDigital, &kManyInputs},

    kBest16    {"X",   16, 0,   1,   &kBestCalibration,    &kBestInput,        nullptr,         &kNarrowFastDigital, &kOneConnector},
    kBest16x2  {"X",   16, 2,   1,   &kBestCalibration,    &kBestInput,        &kBestOutput,    &kNarrowFastDigital, &kOneConnector},
    kBest32    {"X",   32, 0,   1,   &kBestCalibration,    &kBestInput,        nullptr,         &kWideFastDigital,   &kTwoConnectors},
    kBest32x4  {"X",   32, 4,   1,   &kBestCalibration,    &kBestInput,        &kBestOutput,    &kWideFastDigital,   &kTwoConnectors},

    kSorvath16  {"S",  16, 0,   2,   &kGoodCalibration,    &kGoodInput,        nullptr,         &kSorvathDigital,    &kSorvathBox,   tSmallUSB::sorvath},
    kSorvath16x2{"S",  16, 2,   2,   &kGoodCalibration,    &kGoodInput,        &kSorvathOutput, &kSorvathDigital,    &kSorvathBox,   tSmallUSB::sorvath},
    kSorvath32x2{"S",  32, 2,   2,   &kGoodCalibration,    &kGoodInput,        &kSorvathOutput, &kSorvathDigital,    &kSorvathBox32, tSmallUSB::sorvath},
    kSorvathOEM {"SB", 16, 2,   2,   &kGoodCalibration,    &kGoodInput,        &kSorvathOutput, &kSorvathDigital,    &kSorvathBoard, tSmallUSB::sorvath},
    kTolvo16x2  {"T",  16, 2,   1,   &kGoodCalibration,    &kFasterInput,      &kTolvoOutput,   &kTolvoDigital,      &kTolvoBox,     tSmallUSB::tolvo},
    kTolvo32x2  {"T",  32, 2,   1,   &kGoodCalibration,    &kFasterInput,      &kTolvoOutput,   &kTolvoDigital,      &kTolvoBox32,   tSmallUSB::tolvo},

    kLab        {"L",  16, 2,   5,   &kLabCalibration,     &kBetterInput,      &kLabOutput,     &kLabDigital,        &kTerminals,    tSmallUSB::no, tLabBoard::sharedConverter},
    kLabScope   {"LS", 16, 2,   5,   &kLabCalibration,     &kBetterInput,      &kLabOutput,     &kLabDigital,        &kTerminals,    tSmallUSB::no, tLabBoard::digitizer},

    kCarrier    {"carrier"}; // has nothing that this plug-in drives
// clang-format on

}
