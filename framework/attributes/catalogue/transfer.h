// The attributes of buffers, FIFOs and data transfers.
#pragma once

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/catalogue/common_values.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tInputDataTransferCondition, halfFull = 10237, notEmpty = 10241, complete = 12546, threshold = 12577);
ENUMERATION(tOutputDataTransferCondition, empty = 10235, halfEmpty = 10239, notFull = 10242);
ENUMERATION(tOverwriteMode, allowed = 10252, forbidden = 10159);
ENUMERATION(tRegenerationMode, allowed = 10097, forbidden = 10158);

// input tasks
ATTRIBUTE(kInputBufferSize,     6252,  u64,                     "input buffer: samples per channel");
ATTRIBUTE(kInputFIFOSize,       8970,  u64,                     "input FIFO: samples per channel");
ATTRIBUTE(kOverwriteMode,       4625,  tOverwriteMode,          "input buffer: whether unread samples are overwritten");
ATTRIBUTE(kReadWaitMode,        8754,  tWaitMode,               "input: how a read waits");
ATTRIBUTE(kReadSleepTime,       8880,  double,                  "input: sleep while waiting, in seconds");
ATTRIBUTE(kInputTransferBlock,  8980,  u64,                     "input transfers: samples in a block; 0 for any");

// output tasks
ATTRIBUTE(kOutputBufferSize,    6253,  u64,                     "output buffer: samples per channel");
ATTRIBUTE(kOutputFIFOSize,      8971,  u64,                     "output FIFO: samples per channel");
ATTRIBUTE(kRegenerationMode,    5203,  tRegenerationMode,       "output buffer: whether old samples are put out again");
ATTRIBUTE(kWriteWaitMode,       8881,  tWaitMode,               "output: how a write waits");
ATTRIBUTE(kWriteSleepTime,      8882,  double,                  "output: sleep while waiting, in seconds");
ATTRIBUTE(kOutputTransferBlock, 8981,  u64,                     "output transfers: samples in a block; 0 for any");

// analog-input channels
ATTRIBUTE(kAITransferMechanism, 6177,  tDataTransferActiveTransferMode, "data transfer: mechanism");
ATTRIBUTE(kAITransferCondition, 6283,  tInputDataTransferCondition, "data transfer: when the board asks for it");
ATTRIBUTE(kAITransferThreshold, 8972,  u32,                     "data transfer: samples in the FIFO that start one");
ATTRIBUTE(kAIMemoryMapped,      6284,  u32,                     "whether reads are memory-mapped");
ATTRIBUTE(kAIUsbRequestSize,    10894, u32,                     "USB transfer: size of a request, in bytes");
ATTRIBUTE(kAIUsbRequestCount,   12288, u32,                     "USB transfer: number of requests");

// analog-output channels
ATTRIBUTE(kAOTransferMechanism, 308,   tDataTransferActiveTransferMode, "data transfer: mechanism");
ATTRIBUTE(kAOTransferCondition, 6204,  tOutputDataTransferCondition, "data transfer: when the board asks for it");
ATTRIBUTE(kAOOnboardMemoryOnly, 6202,  u32,                     "whether samples stay in the board's own memory");
ATTRIBUTE(kAOMemoryMapped,      6287,  u32,                     "whether updates are memory-mapped");
ATTRIBUTE(kAOUsbRequestSize,    10895, u32,                     "USB transfer: size of a request, in bytes");
ATTRIBUTE(kAOUsbRequestCount,   12289, u32,                     "USB transfer: number of requests");

// digital channels
ATTRIBUTE(kDITransferMechanism, 8803,  tDataTransferActiveTransferMode, "input transfer: mechanism");
ATTRIBUTE(kDITransferCondition, 8804,  tInputDataTransferCondition, "input transfer: when the board asks for it");
ATTRIBUTE(kDIUsbRequestSize,    10896, u32,                     "USB input transfer: size of a request, in bytes");
ATTRIBUTE(kDIUsbRequestCount,   12290, u32,                     "USB input transfer: number of requests");
ATTRIBUTE(kDOTransferMechanism, 8806,  tDataTransferActiveTransferMode, "output transfer: mechanism");
ATTRIBUTE(kDOTransferCondition, 8807,  tOutputDataTransferCondition, "output transfer: when the board asks for it");
ATTRIBUTE(kDOOnboardMemoryOnly, 8805,  u32,                     "output: whether samples stay in the board's own memory");
ATTRIBUTE(kDOUsbRequestSize,    10897, u32,                     "USB output transfer: size of a request, in bytes");
ATTRIBUTE(kDOUsbRequestCount,   12291, u32,                     "USB output transfer: number of requests");
// clang-format on

}
