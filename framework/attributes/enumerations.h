#pragma once
// The types of enumerated attributes: `tAttributeEnum<nZVTLXA100::tSlope> slope{5155};`
//
// Types with no names yet are told apart by experts and casts all the same. Add a name where code first needs it.

#include "framework/types.h"

namespace nZVTLXA100 {

// clang-format off
// triggers
enum class tTriggerType                    : i32 { none = 10230, digitalEdge = 10150, digitalLevel = 10152, analogEdge = 10099, analogLevel = 10101, analogWindow = 10103 };
enum class tEdge                           : i32 { rising = 10280, falling = 10171 };
enum class tSlope                          : i32 { rising = 10280, falling = 10171 };
enum class tLevel                          : i32 { high = 10192, low = 10214 };
enum class tActiveLevel                    : i32 { above = 10093, below = 10107 };
enum class tWindowTriggerCondition1        : i32 { entering = 10163, leaving = 10208 };
enum class tWindowTriggerCondition2        : i32 { inside = 10199, outside = 10251 };
enum class tCoupling                       : i32 { ac = 10045, dc = 10050, ground = 10066 };
enum class tDigitalWidthUnits              : i32 { samplePeriods = 10286, ticks = 10304, seconds = 10364 };
enum class tPolarity                       : i32 { activeHigh = 10095, activeLow = 10096 };
enum class tSignal                         : i32 { scanPulse = 12487, convertPulse = 12530 };
enum class tExportAction                   : i32 { level = 10210, pulse = 10265 };

// timing
enum class tSampleTimingType               : i32 { sampleClock = 10388, onDemand = 10390 };
enum class tAcquisitionType                : i32 { finite = 10178, continuous = 10123, singlePoint = 12522 };
enum class tQIOAIConvertTimebaseSource     : i32 { sampleClockTimebase = 10284, fastestTimebase = 12537 };
enum class tADCTimingMode                  : i32 {};

// transfers
enum class tDataTransferActiveTransferMode : i32 { dma = 10054, interrupts = 10204, immediate = 10264, usb = 12590 };
enum class tInputDataTransferCondition     : i32 { full = 10236, halfFull = 10237, halfFullUntilEmpty = 10238, notEmpty = 10241, complete = 12546, threshold = 12577 };
enum class tWaitMode                       : i32 { block = 12523, poll = 12524, yield = 12525, sleep = 12547 };
enum class tOverwriteMode                  : i32 { allowed = 10252, forbidden = 10159 };
enum class tDataJustification              : i32 {};

// channels
enum class tChannelType                    : i32 { analogInput = 10100, analogOutput = 10102, counterOutput = 10132 };
enum class tUsageTypeAI                    : i32 {
    current = 10134, voltage = 10322, resistance = 10278, resistanceThermometer = 10301, thermistorWithCurrent = 10302,
    voltageWithExcitation = 10323, strain = 10300, force = 15899, pressure = 15902, torque = 15905, bridge = 15908 };
enum class tTerminalConfiguration          : i32 { differential = 10106, pseudoDifferential = 12529, groundReferenced = 10083, senseReferenced = 10078 };
enum class tResolutionType                 : i32 {};
enum class tVoltageUnits                   : i32 {};
enum class tAINativeUnits                  : i32 {};

// sensors
enum class tExcitationSource               : i32 { none = 10230, internal = 10200, external = 10167 };
enum class tExcitationVoltageOrCurrent     : i32 { voltage = 10322, current = 10134 };
enum class tExcitationDCorAC               : i32 {};
enum class tBridgeConfiguration            : i32 { full = 10182, half = 10187, quarter = 10270, none = 10228 };
enum class tStrainGageBridgeType           : i32 {};
enum class tShuntCalSelect                 : i32 {};
enum class tResistanceConfiguration        : i32 {};
enum class tCJCCapability                  : i32 {};
enum class tAutoZeroMode                   : i32 { everySample = 10164, once = 10244, none = 10230 };
// clang-format on

}
