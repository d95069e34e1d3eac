// Enumerated values that attributes of several subjects take.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tEdge, rising = 10280, falling = 10171);
ENUMERATION(tLevel, high = 10192, low = 10214);
ENUMERATION(tPolarity, activeHigh = 10095, activeLow = 10096);
// Numbers are not unique across enumerations: dc is 10050 here and in tHsdCalSignalWaveform, yet
// ground is 10066 here and 10473 there. A raw number can be read only together with its type.
ENUMERATION(tCoupling, ac = 10045, dc = 10050, ground = 10066);
ENUMERATION(tDigitalWidthUnits, samplePeriods = 10286, ticks = 10304, seconds = 10364);
ENUMERATION(tSampleTimingType, sampleClock = 10388, onDemand = 10390, changeDetection = 12504);
ENUMERATION(tAcquisitionType, finite = 10178, continuous = 10123, singlePoint = 12522);
ENUMERATION(tWaitMode, block = 12523, poll = 12524, yield = 12525, sleep = 12547);
ENUMERATION(tDataTransferActiveTransferMode, dma = 10054, interrupts = 10204, immediate = 10264, usb = 12590);
// Two values stand for a differential configuration, so a test for 10106 alone misses 12529.
ENUMERATION(tTerminalConfiguration, differential = 10106, otherDifferential = 12529, groundReferenced = 10083,
            senseReferenced = 10078);
ENUMERATION(tResolutionType, bits = 10109);
ENUMERATION(tVoltageUnits, volts = 10348);
// Serves both the reference and the offset of an output's converter.
ENUMERATION(tSourceSelection, internal = 10200, external = 10167);
// clang-format on

}
