#include "plugin/support/cached_array.h"

#include <limits>
#include <new>

void tCachedArray::resize(u32 newCount, u32 newElementSize, tStatus2& status) {
    if (status.isFatal()) return;
    elementSize = newElementSize;
    const u64 bytes = u64{newCount} * newElementSize;
    if (bytes > getCapacity()) {
        buffer.reset();
        if (bytes <= std::numeric_limits<u32>::max()) buffer.reset(new (std::nothrow) std::byte[bytes]);
        if (!buffer) {
            count = 0;
            return raise(status, kDigitizerFault);
        }
        capacity = static_cast<u32>(bytes);
    }
    count = newCount;
}
