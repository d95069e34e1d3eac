#include "framework/expressions/input_expression.h"

#include <algorithm>

namespace nZVMSEL200 {

void tInputScaler::scale(std::span<const u8> records, std::span<double> values) const {
    const u8* at = records.data();
    while (!values.empty()) {
        const std::size_t count = std::min(values.size(), kBlock);
        scaleBlock(at, values.first(count));
        values = values.subspan(count);
        at += count * layout.bytes;
    }
}

}

DEFINE_IDENTITY(nZVMSEL200::iInputProviderExpert);
