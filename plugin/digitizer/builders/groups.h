#pragma once
// The groups of builders from which the wirings are made.

#include "plugin/digitizer/builders/wiring.h"

namespace nZVHSDE4QLR100 {

// memory_builders.cpp
void wireMemory(tWiring& wiring);
void addInterleavingBuilder(tWiring& wiring);
void addFetchStrategyBuilder(tWiring& wiring);
void addResolutionBuilder(tWiring& wiring);

// clocking_builders.cpp
void addClockSchemeBuilder(tWiring& wiring);
void addSampleClockBuilder(tWiring& wiring);
void addAlignmentConstantsBuilder(tWiring& wiring);
void wireSynchronizedClocking(tWiring& wiring);

// timing_builders.cpp
void wireTiming(tWiring& wiring);
void addRecordCoercionBuilder(tWiring& wiring);
// trigger_delay_builders.cpp
void addUserTriggerDelayBuilder(tWiring& wiring);
void addPipelineTriggerDelayBuilder(tWiring& wiring);
void addCalibratedTriggerDelayBuilder(tWiring& wiring);

// routing_builders.cpp
void wireScopeRouting(tWiring& wiring);
void wireSynchronizedRouting(tWiring& wiring);
void addReferenceClockCoercionBuilder(tWiring& wiring);

// device_builders.cpp
void addUnsupportedAttributesBuilder(tWiring& wiring, const tAttributeBlock& block);
void addEepromRevisionBuilder(tWiring& wiring);
void wireDevice(tWiring& wiring);
void wireCalibration(tWiring& wiring);

// fetch_builders.cpp
void wireFetch(tWiring& wiring);

// channel_builders.cpp
void wireChannels(tWiring& wiring);
// input_range_builders.cpp
void addRangeAndOffsetBuilders(tWiring& wiring, u32 channel);
void addTrimCapBuilder(tWiring& wiring, u32 channel);

// trigger_builders.cpp
void wireTrigger(tWiring& wiring);
// trigger_level_builders.cpp
void addTriggerLevelBuilders(tWiring& wiring);

}
