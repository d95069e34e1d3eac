#pragma once
// The calibration of all boards: one profile for each distinct set of values.

#include "plugin/boards/calibration.h"
#include "plugin/boards/input_ranges.h"
#include "plugin/boards/tables/lab_procedure.h"

namespace nBoards {

constexpr tConstantLimits within(double offset) { return {offset, 0.0, -offset}; }

// clang-format off
inline constexpr tInputLimits
    kBasicInputLimits[]{
        {k5V,    within(0.418),  {0.0001859, 0.0001541, 0.0001596}},
        {k1V,    within(0.1001), {3.717e-05, 3.082e-05, 3.192e-05}},
        {k200mV, within(0.0385), {7.812e-06, 6.165e-06, 6.707e-06}}},
    kGoodInputLimits[]{
        {k10V,   within(0.415),  {0.0004578, 0.0003082, 0.0001526}},
        {k5V,    within(0.221),  {0.0002289, 0.0001541, 7.629e-05}},
        {k1V,    within(0.054),  {4.578e-05, 3.082e-05, 1.526e-05}},
        {k200mV, within(0.1),    {9.155e-06, 6.165e-06, 3.052e-06}}},
    kCurrentBoardInputLimits[]{
        {k10V,   within(0.4),    {0.0004578, 0.0003082, 0.0001526}},
        {k5V,    within(0.221),  {0.0002289, 0.0001541, 7.629e-05}},
        {k1V,    within(0.054),  {4.578e-05, 3.082e-05, 1.526e-05}},
        {k200mV, within(0.1),    {9.155e-06, 6.165e-06, 3.052e-06}}},
    kBetterInputLimits[]{
        {k10V,   within(0.4),    {0.000344,  0.0003082, 0.0003053}},
        {k5V,    within(0.221),  {0.0001709, 0.0001541, 0.000153}},
        {k2V,    within(0.1),    {9.155e-05, 6.165e-05, 3.052e-05}},
        {k1V,    within(0.054),  {3.414e-05, 3.052e-05, 3.077e-05}},
        {k500mV, within(0.05),   {2.289e-05, 1.541e-05, 7.629e-06}},
        {k200mV, within(0.02),   {6.823e-06, 6.165e-06, 6.157e-06}},
        {k100mV, within(0.005),  {4.578e-06, 3.082e-06, 1.526e-06}}},
    kBestInputLimits[]{
        {k10V,   within(0.4),    {0.0001144, 7.706e-05, 3.815e-05}},
        {k5V,    within(0.221),  {5.722e-05, 3.853e-05, 1.907e-05}},
        {k2V,    within(0.1),    {2.289e-05, 1.541e-05, 7.629e-06}},
        {k1V,    within(0.054),  {1.144e-05, 7.706e-06, 3.815e-06}},
        {k500mV, within(0.1),    {5.722e-06, 3.853e-06, 1.907e-06}},
        {k200mV, within(0.1),    {2.289e-06, 1.541e-06, 7.629e-07}},
        {k100mV, within(0.1),    {1.144e-06, 7.706e-07, 3.815e-07}}};

inline constexpr tOutputRangeLimits
    kBasicOutputLimits[]{
        {5, {33000, 32768, 31000}, {9830.4, 6488.7, 3276.8}}},
    kCurrentOutputLimits[]{
        {10, within(1000), {4915200.0, 3200781.4, 1638400.0}}},
    kOutputLimits[]{ // each class of board has the ones that it has references for
        {10, within(1000), {4915.2, 3244.4, 1638.4}},
        {5,  within(1000), {9830.4, 6488.7, 3276.8}},
        {2,  within(1000), {24576, 16221.8, 8192}},
        {1,  within(1000), {49152, 32443.6, 16384}}};
constexpr std::span kGoodOutputLimits = std::span(kOutputLimits).first(1),
                    kBetterOutputLimits = std::span(kOutputLimits).first(2);

inline constexpr tCalibration
    kBasicCalibration  {.boardCalibratorClass = "nZVQLR100::tQLBasicBoardCalibrator",
                        .inputLimits = kBasicInputLimits, .outputLimits = kBasicOutputLimits,
                        .hasTemperature = false, .lowestReference = 3.5, .highestReference = 4.0},
    kGoodCalibration   {.boardCalibratorClass = "nZVQLR100::tQLGoodBoardCalibrator",
                        .inputLimits = kGoodInputLimits, .outputLimits = kGoodOutputLimits},
    kCurrentCalibration{.boardCalibratorClass = "nZVQLR100::tQLGoodBoardCalibrator",
                        .inputLimits = kCurrentBoardInputLimits, .outputLimits = kCurrentOutputLimits,
                        .currentSenseFactor = 0.005},
    kBetterCalibration {.boardCalibratorClass = "nZVQLR100::tQLBetterBoardCalibrator",
                        .inputLimits = kBetterInputLimits, .outputLimits = kBetterOutputLimits, .recordValue = 24},
    kLabCalibration    {.boardCalibratorClass = "nZVQLR100::tQLBetterBoardCalibrator",
                        .inputLimits = kBetterInputLimits, .outputLimits = kBetterOutputLimits,
                        .procedure = &kLabProcedure},
    kScopeCalibration  {.boardCalibratorClass = "nZVQLR100::tQLBetterBoardCalibrator",
                        .inputLimits = kBetterInputLimits, .outputLimits = kBetterOutputLimits,
                        .procedure = &kLabProcedureWithDigitizer},
    kBestCalibration   {.boardCalibratorClass = "nZVQLR100::tQLBestBoardCalibrator",
                        .inputLimits = kBestInputLimits, .outputLimits = kOutputLimits, .recordValue = 24,
                        .cubicPolynomials = 2};
// clang-format on

}
