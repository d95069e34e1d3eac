#pragma once
// A buffer of raw samples that is used again and again, and only ever grows.

#include "framework/status/status.h"

#include <cstddef>
#include <span>

class tCachedArray {
  public:
    // The contents stay as long as the new size fits. A size that cannot be had gives kDigitizerFault and leaves no
    // buffer.
    void resize(u32 newCount, u32 newElementSize, tStatus2& status);

    u32 getCount() const { return count; }
    u32 getElementSize() const { return elementSize; }
    u32 getCapacity() const { return buffer ? capacity : 0; } // in bytes

    template <class T = std::byte> T* data() { return reinterpret_cast<T*>(buffer.get()); }
    template <class T = std::byte> const T* data() const { return reinterpret_cast<const T*>(buffer.get()); }
    // The bytes of the elements in use.
    std::span<u8> getBytes() { return {data<u8>(), std::size_t{count} * elementSize}; }

  private:
    u32 elementSize = 0, count = 0, capacity = 0;
    std::unique_ptr<std::byte[]> buffer;
};
