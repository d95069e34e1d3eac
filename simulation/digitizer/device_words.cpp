#include "simulation/digitizer/device_words.h"

namespace nSimulation {

using namespace nZVHSDR4QLR100;

void tDeviceWords::serve(u32 request, tFixedSizeControlParameterBlock& in, tFixedSizeControlParameterBlock& out,
                         tStatus2& status) {
    using namespace nDigitizerRequest;
    const bool isWrite = request == kWriteU32 || request == kWriteU64 || request == kWriteBytes;
    const auto accepts = [&](i32 writeFlag) {
        if (writeFlag != isWrite) raise(status, kOutOfRange);
        return status.isNotFatal();
    };
    switch (request) {
    case kReadU32:
    case kWriteU32: {
        const auto access = readPacked<tU32Access>(in, status);
        if (!accepts(access.isWrite)) return;
        u32& word = words[{access.selectorA, access.selectorB}];
        if (isWrite) word = access.value;
        return out.writeU32(word, status);
    }
    case kReadU64:
    case kWriteU64: {
        const auto access = readPacked<tU64Access>(in, status);
        if (!accepts(access.isWrite)) return;
        std::array<u32, 6> selectors;
        for (std::size_t i = 0; i < selectors.size(); ++i) selectors[i] = access.selectors[i];
        u64& word = longWords[selectors];
        if (isWrite) word = access.value;
        return out.writeU64(word, status);
    }
    case kReadBytes:
    case kWriteBytes: {
        const auto access = readPacked<tBytesAccess>(in, status);
        if (out.getSize() != std::size_t{access.length} + 1) raise(status, kOutOfRange);
        if (!accepts(access.isWrite)) return;
        std::vector<u8>& kept = bytes[{access.selectorA, access.selectorB, access.selectorC}];
        if (kept.size() < access.length) kept.resize(access.length);
        const auto part = std::span(kept).first(access.length);
        if (isWrite) in.readBytes(part, status);
        out.writeU8(0, status);
        return out.writeBytes(part, status);
    }
    case kGetDeviceValue: return out.writeU32(deviceValue, status);
    case kSendCommand:
        if (const auto command = readPacked<tDeviceCommand>(in, status); status.isNotFatal())
            commands.push_back(command);
        return;
    case kReadBuffer:
        if (readPacked<tBufferRequest>(in, status).length > buffer.size() && !buffer.empty())
            raise(status, kOutOfRange);
        return out.writeU64(buffer.empty() ? 0 : reinterpret_cast<std::uintptr_t>(buffer.data()), status);
    default: return raise(status, kOutOfRange);
    }
}

}
