#include "framework/runtime/control_block.h"

#include <algorithm>

namespace nZVMRL100 {

void tFixedSizeControlParameterBlock::writeBytes(std::span<const u8> source, tStatus2& status) {
    if (status.isFatal()) return;
    if (source.size() > bytes.size() - written) return raise(status, kOutOfRange);
    std::copy(source.begin(), source.end(), bytes.begin() + static_cast<std::ptrdiff_t>(written));
    written += source.size();
}

void tFixedSizeControlParameterBlock::readBytes(std::span<u8> target, tStatus2& status) {
    if (status.isFatal()) return;
    if (target.size() > bytes.size() - taken) return raise(status, kOutOfRange);
    std::copy_n(bytes.begin() + static_cast<std::ptrdiff_t>(taken), target.size(), target.begin());
    taken += target.size();
}

}
