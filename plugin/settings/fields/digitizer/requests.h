#pragma once
// What the plug-in asks a digitizer: the request codes, and the packed blocks that travel with them.

#include "framework/runtime/control_block.h"

#include <cstddef>

namespace nZVHSDR4QLR100 {

namespace nDigitizerRequest {
// clang-format off
constexpr u32 kCommit          = 1;
constexpr u32 kInitiate        = 2;   // one byte         -> tInitiateReply
constexpr u32 kQuery           = 257; // tFetchStateBlock -> tFetchStateBlock; without blocks to a secondary primitive
constexpr u32 kUncommit        = 258;
constexpr u32 kReadU64         = 259; // tU64Access -> u64
constexpr u32 kWriteU64        = 260;
constexpr u32 kFetchData       = 261; // tFetchDataRequest -> tFetchDataReply
constexpr u32 kWaitForData     = 262; // u32 samples       -> tTransferProgress
constexpr u32 kReadBytes       = 263; // tBytesAccess, and the bytes to write -> one byte, and the bytes read
constexpr u32 kWriteBytes      = 264;
constexpr u32 kReadU32         = 266; // tU32Access -> u32
constexpr u32 kWriteU32        = 267;
constexpr u32 kSoftwareTrigger = 268; // u32 kind -> one byte
constexpr u32 kStop            = 269;
constexpr u32 kGetDeviceValue  = 271; // one byte             -> u32
constexpr u32 kSendCommand     = 274; // tDeviceCommand       -> one byte
constexpr u32 kReadBuffer      = 275; // tBufferRequest       -> u64 address
constexpr u32 kFetchRecords    = 276; // tRecordsFetchRequest -> tRecordsFetchReply
constexpr u32 kGetRecordBuffer = 286; // tFetchStateBlock     -> u32 bytes of a region, and a tRecordPlace for each record
// clang-format on
}

// The sample from which the offset of a fetch counts.
namespace nRelativeTo {
constexpr u32 kStart = 0, kReadPosition = 1, kTrigger = 2, kFirstPretriggerSample = 3, kNewestSample = 4;
}

namespace nQueryKind {
constexpr u32 kAcquisition = 0, kTimeOffset = 2, kRecordInfo = 3;
}

namespace nSoftwareTrigger {
constexpr u32 kStart = 2, kReference = 3, kKindCount = 4;
}

// The other codes up to kLast are stages of a running acquisition.
namespace nAcquisitionState {
constexpr u32 kIdle = 1, kRunning = 2, kDone = 10, kEndedAbnormally = 11, kLast = 14;
}

// How a fetch waits for its samples.
namespace nFetchWaitMode {
constexpr u32 kPoll = 0, kYield = 1, kSleep = 2;
constexpr u32 kWholeTransfer = 3; // the reply to a fetch comes when all samples are transferred
}

constexpr u32 kWaitForever = 0xFFFFFFFF; // as a timeout in milliseconds

#pragma pack(push, 1)

// One position in an acquisition. Positions count the samples of a record, times the periods of the board clock.
struct tFetchStateBlock {
    u32 channel = 0;
    u32 samples = 0; // wanted; in a reply, how many the board will supply
    u32 sampleBytes = 1;
    u32 stride = 1;
    u32 addressesChannelZero = 0;
    u32 isDirect = 0; // the samples go into the locked memory block of this handle
    u32 memoryHandle = 0;
    u64 record = 0; // the last one
    u32 recordCount = 1;
    u32 kind = 0; // of a query, or what the offset is relative to
    u32 isOffsetNegative = 0;
    u32 reserved48 = 0;
    u64 offset = 0;
    u64 position = 0; // the channel's read position
    u32 acquisitionState = nAcquisitionState::kIdle;
    u64 recordsAcquired = 0;
    u32 reserved80 = 0;
    u64 samplesWritten = 0;
    u64 triggerTime = 0;
    u64 firstPosition = 0; // of the first sample that the fetch delivers
    u64 firstSampleTime = 0;
    u32 recordInfo = 0;
    u32 waitMode = nFetchWaitMode::kPoll;
    u64 waitDelayNanoseconds = 0;
    u32 word132 = 1;
    u32 transferMode = 1;
};
static_assert(sizeof(tFetchStateBlock) == 140);
static_assert(offsetof(tFetchStateBlock, record) == 28 && offsetof(tFetchStateBlock, position) == 60);
static_assert(offsetof(tFetchStateBlock, triggerTime) == 92 && offsetof(tFetchStateBlock, waitMode) == 120);

struct tFetchDataRequest {
    u32 timeout; // ms
    tFetchStateBlock state;
    u32 holdBack; // samples that have to be transferred before any are converted
};
static_assert(sizeof(tFetchDataRequest) == 148);

struct tTransferProgress {
    i32 isDone;
    u32 samplesAvailable;
};

struct tFetchDataReply {
    tFetchStateBlock state;
    u64 address; // of the samples; they stay there until the next fetch
    tTransferProgress progress;
};
static_assert(sizeof(tFetchDataReply) == 156);

struct tRecordsFetchRequest {
    u32 timeout; // ms
    tFetchStateBlock state;
    u32 parameter;
    u64 targets; // the address of a std::span<u8> for each record from 0 on, and in a record for each place of a frame
};
static_assert(sizeof(tRecordsFetchRequest) == 156);

struct tRecordsFetchReply {
    tFetchStateBlock state;
    u32 samplesPerChannel;
    u32 result;
};
static_assert(sizeof(tRecordsFetchReply) == 148);

// One record of a transfer of several. Each lies in a region of its own, at its positions modulo the region's length.
struct tRecordPlace {
    u32 samplesWritten;
    u32 reserved4;
    u64 readPosition;
    u64 firstSampleTime;
    u64 triggerTime;
};
static_assert(sizeof(tRecordPlace) == 32);

struct tInitiateReply {
    u64 startCount; // of the board clock
    u64 timestampFraction;
    i64 timestampSeconds;
};
static_assert(sizeof(tInitiateReply) == 24);

struct tU32Access {
    i32 isWrite;
    u32 selectorA, selectorB;
    u32 value;
};

struct tU64Access {
    i32 isWrite;
    u64 value;
    u32 selectors[6];
};
static_assert(sizeof(tU64Access) == 36);

struct tBytesAccess {
    u32 selectorA;
    i32 isWrite;
    u32 selectorB;
    u32 length;
    u32 selectorC;
};

struct tDeviceCommand {
    u32 a, b, c;

    friend bool operator==(const tDeviceCommand&, const tDeviceCommand&) = default;
};

struct tBufferRequest {
    tDeviceCommand what;
    u32 length;
};

// The block of tAttributeRequest::kSetTriggerDac.
struct tThresholdChange {
    u32 isLowThreshold;
    u32 code;
};

#pragma pack(pop)

template <class Packed>
void writePacked(tFixedSizeControlParameterBlock& block, const Packed& packed, tStatus2& status) {
    block.writeBytes({reinterpret_cast<const u8*>(&packed), sizeof packed}, status);
}

template <class Packed> Packed readPacked(tFixedSizeControlParameterBlock& block, tStatus2& status) {
    Packed packed{};
    block.readBytes({reinterpret_cast<u8*>(&packed), sizeof packed}, status);
    return packed;
}

}
