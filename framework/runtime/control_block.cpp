#include "framework/runtime/control_block.h"

#include "framework/broker/byte_stream.h"

#include <algorithm>
#include <utility>

namespace nZVMRL100 {

void tFixedSizeControlParameterBlock::writeWideString(std::u16string_view text, tStatus2& status) {
    if (!std::in_range<u32>(text.size())) return raise(status, kDoesNotFit);
    writeU32(static_cast<u32>(text.size()), status);
    for (const char16_t unit : text) writeU16(unit, status);
}

std::u16string tFixedSizeControlParameterBlock::readWideString(tStatus2& status) {
    const u32 count = readU32(status);
    if (count > (bytes.size() - taken) / 2) raise(status, kOutOfRange);
    std::u16string text(status.isFatal() ? 0 : count, u'\0');
    for (char16_t& unit : text) unit = readU16(status);
    return text;
}

void tFixedSizeControlParameterBlock::writeBytes(std::span<const u8> source, tStatus2& status) {
    if (status.isFatal()) return;
    if (source.size() > bytes.size() - written) {
        if (!canGrow) return raise(status, kOutOfRange);
        bytes.resize(written + source.size());
    }
    std::copy(source.begin(), source.end(), bytes.begin() + static_cast<std::ptrdiff_t>(written));
    written += source.size();
}

void tFixedSizeControlParameterBlock::readBytes(std::span<u8> target, tStatus2& status) {
    if (status.isFatal()) return;
    if (target.size() > bytes.size() - taken) return raise(status, kOutOfRange);
    std::copy_n(bytes.begin() + static_cast<std::ptrdiff_t>(taken), target.size(), target.begin());
    taken += target.size();
}

void tFixedSizeControlParameterBlock::writeObject(const nZVORB100::iExternalizable* object, tStatus2& status) {
    nZVORB100::tByteWriter writer;
    writer.writeObject(object, status.plain());
    writeU32(static_cast<u32>(writer.getBytes().size()), status);
    writeBytes(writer.getBytes(), status);
}

tOwned<nZVORB100::iExternalizable> tFixedSizeControlParameterBlock::readObject(tStatus2& status) {
    const u32 size = readU32(status);
    if (size > bytes.size() - taken) raise(status, kOutOfRange);
    if (status.isFatal()) return {};
    nZVORB100::tByteReader reader(getBytes().subspan(taken, size));
    taken += size;
    return tOwned<nZVORB100::iExternalizable>(reader.readObject(status.plain()));
}

}
