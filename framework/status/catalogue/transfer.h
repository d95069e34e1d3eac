// The status codes of buffers, transfers, reads and writes.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kReadTimedOut,                  -200474, "The samples were not transferred before the timeout");
STATUS_CODE(kReadBeyondEnd,                 -200278, "The task has ended or was stopped, and there are no more samples");
STATUS_CODE(kSamplesLost,                   -200010, "Overflow or underflow: samples were not read or written in time");
STATUS_CODE(kADCOverrun,                    -200019, "Overrun: a conversion was started before the previous one had ended");
STATUS_CODE(kSamplesSkipped,                -200714, "Samples were lost, since the program did not keep up with the clock");
STATUS_CODE(kLateRead,                      -209800, "A sample was not read before the next one came");
STATUS_CODE(kLateReadWarning,               209800,  "A sample was not read before the next one came");
STATUS_CODE(kNeedsBuffer,                   -200455, "The operation needs a buffer");
STATUS_CODE(kMemoryMappedWithBuffer,        -200215, "Memory-mapped transfers cannot have a buffer");
STATUS_CODE(kMemoryMappedWithDefaultBuffer, -200260, "Memory-mapped transfers cannot have the buffer that this timing needs");
STATUS_CODE(kBufferNeedsClock,              -200217, "Only samples on a hardware clock can be buffered");
STATUS_CODE(kMechanismNeedsClock,           -200218, "Samples on demand cannot be transferred this way");
STATUS_CODE(kSinglePointWithBuffer,         -200690, "Single-point timing cannot have a buffer");
STATUS_CODE(kWaitModeNotForBuffer,          -200691, "A task with a buffer does not support this wait mode");
STATUS_CODE(kWaitModeNeedsBuffer,           -200924, "Unbuffered reads do not support this wait mode");
STATUS_CODE(kWaitModesDiffer,               -200989, "A read and the wait for the next sample clock have to wait the same way");
STATUS_CODE(kDMANeedsClock,                 -200734, "The device cannot transfer single samples this way");
STATUS_CODE(kMechanismNeedsBuffer,          -200768, "Without a buffer this way of transferring data cannot be used");
STATUS_CODE(kMechanismNotForSinglePoint,    -200769, "Single samples on a hardware clock cannot be transferred this way");
STATUS_CODE(kInterruptsNeedBuffer,          -200845, "Interrupts need a buffer");
STATUS_CODE(kImmediateWithBuffer,           -200847, "Samples that are read one by one have no buffer");
STATUS_CODE(kCompleteNeedsPretrigger,       -200864, "Only an acquisition with samples before a reference trigger can be transferred when it is complete");
STATUS_CODE(kCompleteExceedsFIFO,           -200865, "The device cannot hold that many samples until the acquisition is complete");
STATUS_CODE(kBufferNotMultipleOfBlock,      -200877, "The buffer has to hold a whole number of transfers");
STATUS_CODE(kConditionNeedsThreshold,       -200943, "The transfer condition needs a threshold");
STATUS_CODE(kThresholdNeedsCondition,       -200944, "A transfer threshold needs the condition that uses it");
STATUS_CODE(kThresholdNeedsDMA,             -200945, "Only DMA transfers can have a threshold");
STATUS_CODE(kClockNeedsBuffer,              -201025, "Samples on the clock of this device need a buffer");
STATUS_CODE(kClockExcludesImmediate,        -201026, "Samples on the clock of this device cannot be transferred one by one");
STATUS_CODE(kOnlyOverUSB,                   -201262, "This is a setting for devices on USB");
// clang-format on
