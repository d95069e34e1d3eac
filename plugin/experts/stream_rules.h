#pragma once
// The rules that the buffered transfers of all kinds of tasks share.

#include "framework/attributes/catalogue/transfer.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/status/report.h"
#include "framework/streaming/buffer_stream_settings.h"

namespace nZVQLX100 {

constexpr u32 toStreamBehavior(tWaitMode mode) {
    using nZVLMSL100::tBehavior;
    switch (mode) {
    case tWaitMode::poll: return tBehavior::kPoll;
    case tWaitMode::yield: return tBehavior::kYield;
    default: return tBehavior::kSleep;
    }
}

inline tReport describeTransferBlock(u32 attribute, u64 block) {
    tReport report;
    report.addReportItem(tReportKey::listedAttributeID, std::make_shared<nZVMDBG100::tPropertyIDReportable>(attribute));
    return report.refused(block);
}

// A block of 0 fits every buffer.
inline void checkTransferBlock(u32 attribute, u64 block, u64 bufferSize, tStatus2& status) {
    if (block == 0 || bufferSize % block == 0) return;
    raise(status, kBufferNotMultipleOfBlock,
          describeTransferBlock(attribute, block).add(tReportKey::bufferSize, bufferSize));
}

}
