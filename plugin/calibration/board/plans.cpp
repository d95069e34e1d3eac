#include "plugin/calibration/board/plans.h"

namespace nZVQLR100 {
namespace {

using namespace nBoards;
using enum tPlanStep::tKind;

constexpr u32 kFull = nTerminal::calibrationSource, kMiddle = nTerminal::middleCalibrationTap,
              kLow = nTerminal::lowCalibrationTap;

// clang-format off
//                            Hz     duty  samples
constexpr tPlanStep kBasicSteps[]{
    {slope,   kFull,   k5V},
    {range,   kFull,   k1V,    {35000, 54, 3636}},
    {range,   kFull,   k200mV, {81000, 51, 3808, 3480}}};

constexpr tPlanStep kGoodSteps[]{
    {slope,   kFull,   k10V},
    {range,   kFull,   k5V,    {22000, 70, 3636}},
    {range,   kFull,   k1V,    {35000, 54, 4572}},
    {slope,   kMiddle, k1V},
    {range,   kMiddle, k200mV, {42000, 58, 3808, 3480}}};

// Boards without a filter have nothing to rescale.
constexpr tPlanStep kSevenRangeSteps[]{
    {slope,   kFull,   k10V},
    {rescale, kFull,   k10V},
    {range,   kFull,   k5V,    {22000, 70, 3636}},
    {range,   kFull,   k2V,    {30000, 58, 6665}},
    {slope,   kMiddle, k2V},
    {range,   kMiddle, k1V,    {25000, 70, 6400}},
    {range,   kMiddle, k500mV, {40000, 60, 4000}},
    {slope,   kLow,    k500mV},
    {range,   kLow,    k200mV, {35000, 66, 4572}},
    {range,   kLow,    k100mV, {40000, 57, 4000}}};

}

constexpr tCalibrationPlan
    kBasicPlan {.sampleDivisor = 211, .widestRange = k5V,  .steps = kBasicSteps, .firstCode = 2000, .lastCode = 64000,
                .isLoopbackLinear = true},
    kGoodPlan  {.sampleDivisor = 83,  .widestRange = k10V, .steps = kGoodSteps},
    kBetterPlan{.sampleDivisor = 29,  .widestRange = k10V, .steps = kSevenRangeSteps},
    kBestPlan  {.sampleDivisor = 83,  .widestRange = k10V, .steps = kSevenRangeSteps, .hasFilter = true};
// clang-format on

}
