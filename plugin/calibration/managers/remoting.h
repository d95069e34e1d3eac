#pragma once
// The requests by which the calibration manager of a device on another host is used, and their blocks.

#include "framework/platform/fixed_time.h"
#include "framework/runtime/control_block.h"
#include "framework/status/report.h"

namespace nZVQLR100::nRemoteCalibration {

constexpr u32 kGetDate = 502, kGetTemperature = 503; // {area}
constexpr u32 kGetText = 505, kGetTextLength = 506, kSetText = 513;
constexpr u32 kIsSelfCalibrationSupported = 507, kSelfCalibrate = 508;
constexpr u32 kGetRecordValue = 509;
constexpr u32 kRestore = 510;

inline constexpr std::string_view kSupervisorClass = "nZVQLR100::tRemotingCalibrationManagerSupervisor";

// The bytes of the answer to kGetText. The longest length comes from the peer: kOutOfRange and 0 above 65,535
// characters.
inline std::size_t getTextAnswerSize(u32 longest, tStatus2& status) {
    constexpr u32 kMostCharacters = 65'535;
    if (longest > kMostCharacters) raise(status, kOutOfRange, tReport().refused(longest).between(0u, kMostCharacters));
    return status.isFatal() ? 0 : 2 * longest + 8;
}

// A date travels as four words, the most significant one first.
inline void writeDate(const tFixedTime& date, tFixedSizeControlParameterBlock& block, tStatus2& status) {
    for (const u64 half : {static_cast<u64>(date.seconds), date.fraction})
        for (const int shift : {32, 0}) block.writeU32(static_cast<u32>(half >> shift), status);
}

inline tFixedTime readDate(tFixedSizeControlParameterBlock& block, tStatus2& status) {
    const auto readHalf = [&] {
        const u64 high = block.readU32(status);
        return high << 32 | block.readU32(status);
    };
    return {static_cast<i64>(readHalf()), readHalf()};
}

}
