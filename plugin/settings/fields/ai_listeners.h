#pragma once
// What the analog-input primitives in the user's process ask their other halves on the kernel side: the names of the
// listeners, and the blocks of their requests.

#include "framework/broker/guid.h"
#include "plugin/settings/fields/ai_timing.h"

#include <array>
#include <cstdio>

namespace nZVQLR100 {

inline constexpr std::string_view kKernelComponent = "vplktp://localhost/zvqlrk";

// "0x12::0x3::0x0::tBaseAITimingControllerPrimitive::tLibSocketListener": the board is known by where it sits.
inline std::string getListenerName(const std::array<u32, 3>& location, std::string_view primitive) {
    char place[3 * sizeof "0x12345678::"];
    std::snprintf(place, sizeof place, "0x%X::0x%X::0x%X::", location[0], location[1], location[2]);
    return place + std::string(primitive) + "::tLibSocketListener";
}
inline std::string getListenerName(const nZVORB100::tGUID& device, std::string_view primitive) {
    return device.toString() + "::" + std::string(primitive) + "::tLibSocketListener";
}

// The timing controller.
inline constexpr std::string_view kTimingListener = "tBaseAITimingControllerPrimitive";
struct tAITimingRequest {
    static constexpr u32 kGetTiming = 1; // tAITimingQuestion -> tAITimingAnswer
};
struct tAITimingQuestion {
    u64 processID;
};
struct tAITimingAnswer {
    i32 timingMode = tAITimingMode::kNotSet, acquisitionSize = tAIAcquisitionSize::kContinuous;
    u32 posttriggerSamples = 0;
};

// Reads on demand, straight from the FIFO.
inline constexpr std::string_view kImmediateTransferListener = "tBaseAIImmediateTransferPrimitive";
struct tAITransferRequest {
    static constexpr u32 kCountReadSizes = 1; // tAITransferCountQuestion -> tAITransferCountAnswer
    static constexpr u32 kGetBehaviour = 2;   // tAITransferQuestion -> tAITransferAnswer
    static constexpr u32 kSetEvent = 3;       // tAITransferEvent -> tAITransferEventAnswer
    static constexpr u32 kIsOver = 4;         // tAITransferCountQuestion -> tAITransferEndAnswer
};
struct tAITransferCountQuestion {
    u64 processID, reserved = 0;
};
struct tAITransferCountAnswer {
    u32 readSizes = 0; // how many will follow the tAITransferAnswer
    u32 reserved[8]{};
};
struct tAITransferQuestion {
    u64 processID;
    u32 readSizes, reserved = 0;
};
struct tAITransferAnswer { // then the number of samples of each read, in turns
    u32 strobes = 0;       // each read starts its conversions itself
    u32 checksLateReads = 0, lateReadLimit = 0, lateReadIsWarning = 0;
    u32 readsNewest = 0;
    u32 waitMode = 0;                 // a tAIReadWaitMode
    u32 timeout = 0, timeoutUnit = 0; // each read brings its own
};
struct tAITransferEvent {
    u64 processID, event; // signalled when samples arrive
};
struct tAITransferEventAnswer {
    u32 reserved[9]{};
};
struct tAITransferEndAnswer {
    u32 isOver = 0; // no more samples come on the sample clock
};

// Reads of scans that the kernel side has put into shared memory.
inline constexpr std::string_view kDMATransferListener = "tBaseAIImmediateDMATransferPrimitive";
struct tAIRingRequest {
    static constexpr u32 kAttach = 1;   // tAIRingQuestion -> tAIRingAnswer
    static constexpr u32 kDetach = 2;   // tAIRingReturn -> tAIRingAcknowledge
    static constexpr u32 kSetEvent = 3; // tAIRingEvent -> tAIRingAcknowledge
};
struct tAIRingQuestion {
    u64 processID, reserved[2]{};
};
struct tAIRingAnswer {
    u64 address = 0; // of a tAIRing
    u32 token = 0, reserved = 0;
};
struct tAIRingReturn {
    u64 processID, address;
    u32 token, reserved = 0;
};
struct tAIRingEvent {
    u64 processID, event, reserved = 0;
};
struct tAIRingAcknowledge {
    u64 reserved[2]{};
};

// The head of the shared memory. Records of equal length follow it; the kernel side fills them in turn, and a reader
// empties them again.
struct tAIRing {
    static constexpr u32 kEmpty = 0xAAAAAAAA; // in the first and last word of a record that holds no scan

    u32 hasFailed = 0;
    i32 failure = 0;
    u32 readsNewest = 0;
    u32 usesEvent = 0;
    u32 yields = 0; // between looks at the ring
    u32 checksLateReads = 0, lateReadLimit = 0, lateReads = 0, lateReadIsWarning = 0;
    u32 records = 0, wordsPerRecord = 0;
};

static_assert(sizeof(tAITimingQuestion) == 8 && sizeof(tAITimingAnswer) == 12);
static_assert(sizeof(tAITransferCountQuestion) == 16 && sizeof(tAITransferCountAnswer) == 36);
static_assert(sizeof(tAITransferQuestion) == 16 && sizeof(tAITransferAnswer) == 32);
static_assert(sizeof(tAITransferEvent) == 16 && sizeof(tAITransferEventAnswer) == 36);
static_assert(sizeof(tAIRingQuestion) == 24 && sizeof(tAIRingAnswer) == 16);
static_assert(sizeof(tAIRingReturn) == 24 && sizeof(tAIRingEvent) == 24 && sizeof(tAIRingAcknowledge) == 16);
static_assert(sizeof(tAIRing) == 44);

}
