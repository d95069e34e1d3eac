#pragma once
// Streams with a buffer, and their settings in the runtime. Each stands in the runtime as two primitives: one in
// the user's process, which has the buffer, and one on the kernel side, to which the board's transfer is connected.

#include "framework/platform/fixed_time.h"
#include "framework/runtime/settings.h"

namespace nZVLMSL100 {

// How a reader or writer that waits spends its time.
struct tBehavior {
    static constexpr u32 kYield = 2, kSleep = 3, kPoll = 4;
};

struct tStreamWait {
    u32 behavior = tBehavior::kSleep;
    u32 sleepTime = 1; // milliseconds

    template <class List> void external(List& list) { list(behavior, sleepTime); }
};

// A keyed value for the driver of the transfer.
struct tTransferWord {
    u32 attribute = 0, value = 0;

    template <class List> void external(List& list) { list(attribute, value); }
    friend bool operator==(const tTransferWord&, const tTransferWord&) = default;
};
using tTransferWords = std::vector<tTransferWord>;

}

namespace nZVLMSRL100 {

using nZVLMSL100::tStreamWait;
using nZVLMSL100::tTransferWords;

// A scan has one sample of each channel.
struct tBufferInputStreamUserModeFields {
    u32 kernelPrimitiveID = kNoPrimitive;
    u32 bufferScans = 0, bytesPerScan = 0;
    u32 mayOverwrite = 0; // scans that were not read yet may be overwritten
    u64 pretriggerScans = 0;
    u32 awaitsTrigger = 0;     // reading begins with the reference trigger, or the scans before it
    tFixedTime scanInterval{}; // 0 when it is not known
    tStreamWait wait;

    template <class List> void external(List& list) {
        list(kernelPrimitiveID, bufferScans, bytesPerScan, mayOverwrite, pretriggerScans, awaitsTrigger, scanInterval,
             wait);
    }
};
class tBufferInputStreamUserModeSettings final
    : public tSettings<tBufferInputStreamUserModeSettings, tBufferInputStreamUserModeFields> {
  public:
    static constexpr const char* kSupervisorClass = "nZVLMSRL100::tBufferInputStreamUserModeSupervisor";
};

struct tBufferOutputStreamUserModeFields {
    u32 kernelPrimitiveID = kNoPrimitive;
    u32 bufferScans = 0, bytesPerScan = 0;
    u32 mayRegenerate = 0;     // when everything was put out, it starts again
    u32 onlyOnboardMemory = 0; // the board repeats what it got once
    tStreamWait wait;
    // The following fields are for the driver of the transfer.
    u64 totalScans = 0; // 0 for no end
    double scansPerSecond = 0.0;
    u32 producedPrimitiveID = kNoPrimitive, producedRequest = 0; // tells how many scans were put out
    u32 fifoRequestBytes = 0;                                    // with interrupts: the FIFO asks for more at this fill

    template <class List> void external(List& list) {
        list(kernelPrimitiveID, bufferScans, bytesPerScan, mayRegenerate, onlyOnboardMemory, wait, totalScans,
             scansPerSecond, producedPrimitiveID, producedRequest, fifoRequestBytes);
    }
};
class tBufferOutputStreamUserModeSettings final
    : public tSettings<tBufferOutputStreamUserModeSettings, tBufferOutputStreamUserModeFields> {
  public:
    static constexpr const char* kSupervisorClass = "nZVLMSRL100::tBufferOutputStreamUserModeSupervisor";
};

// Empty when the board's own settings say how samples are transferred, as with interrupts.
struct tBufferStreamKernelModeFields {
    tTransferWords configuration, words;

    template <class List> void external(List& list) { list(configuration, words); }
};
class tBufferInputStreamKernelModeSettings final
    : public tSettings<tBufferInputStreamKernelModeSettings, tBufferStreamKernelModeFields> {
  public:
    static constexpr const char* kSupervisorClass = "nZVLMSRL100::tBufferInputStreamKernelModeSupervisor";
};
class tBufferOutputStreamKernelModeSettings final
    : public tSettings<tBufferOutputStreamKernelModeSettings, tBufferStreamKernelModeFields> {
  public:
    static constexpr const char* kSupervisorClass = "nZVLMSRL100::tBufferOutputStreamKernelModeSupervisor";
};

// This request, sent during a wait, asks the kernel side to transfer all scans that are due by now.
constexpr u32 kCatchUp = 512;

}

DECLARE_IDENTITY(nZVLMSRL100::tBufferInputStreamUserModeSettings);
DECLARE_IDENTITY(nZVLMSRL100::tBufferOutputStreamUserModeSettings);
DECLARE_IDENTITY(nZVLMSRL100::tBufferInputStreamKernelModeSettings);
DECLARE_IDENTITY(nZVLMSRL100::tBufferOutputStreamKernelModeSettings);
