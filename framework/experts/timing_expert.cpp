#include "framework/experts/timing_expert.h"

DEFINE_IDENTITY(nZVMEL200::iTimingExpert);
DEFINE_IDENTITY(nZVMEL200::iWaitForNextSampleClockExpert);
