#pragma once
// Defaults and ranges that are the same on every board that has the part: frequency output, and the instruments of the
// lab boards. Like all lists they are run once an expert has registered its attributes.

#include "framework/attributes/provider.h"

namespace nZVQLX100 {

// The terminal on which the frequency comes out of the board; it may be empty.
enum class tFrequencyTerminal { txf14, txf6, txf8, txf5, none };
void initFreqOutChannelAttributes(tFrequencyTerminal terminal, nZVMEL200::iAttributeProvider& attributes,
                                  tStatus2& status);
// One list is for boards with a reference clock, the other for boards without.
void initFreqOutTimingAttributes(nZVMEL200::iAttributeProvider& attributes, tStatus2& status);
void initializeFrequencyOutputTimingAttributes(nZVMEL200::iAttributeProvider& attributes, tStatus2& status);

void initializeDMMChannelAttributes(nZVMEL200::iAttributeProvider& attributes, tStatus2& status);
void initializeFunctionGeneratorChannelAttributes(nZVMEL200::iAttributeProvider& attributes, tStatus2& status);
void initializePositiveSupplyChannelAttributes(nZVMEL200::iAttributeProvider& attributes, tStatus2& status);
void initializeNegativeSupplyChannelAttributes(nZVMEL200::iAttributeProvider& attributes, tStatus2& status);
void initializeScopeTimingAttributes(nZVMEL200::iAttributeProvider& attributes, tStatus2& status);
void initializeScopeChannelAttributes(nZVMEL200::iAttributeProvider& attributes, tStatus2& status);
void initializeScopeDeviceAttributes(nZVMEL200::iAttributeProvider& attributes, tStatus2& status);

}
