#pragma once
// The FIFO in which the board keeps converted samples until they are read.

#include "plugin/boards/analog_input.h"
#include "plugin/hardware/registers/tarsk.h"

#include <cstring>

namespace nZVQLP100 {

using nZVQLRLP100::nTarsk::tTarsk;

class tAIDeviceFIFOPrimitive {
    using tAI_Status = nZVQLRLP100::nTarsk::tAI_Status;

  public:
    tAIDeviceFIFOPrimitive(const nBoards::tAnalogInput& board, tTarsk& chip);

    // The bits of the status register as they are now.
    u16 getStatus() { return registers.read<tAI_Status>(); }
    bool isEmpty() { return getStatus() & tAI_Status::kFIFOEmpty; }

    u32 getSize() const { return size; } // in bytes
    u32 getBytesPerSample() const { return bytesPerSample; }

    // Reads samples until the FIFO is empty or the buffer is full, and returns where it stopped. The buffer has room
    // for a whole number of samples.
    u8* take(u8* place, u8* end) { return bytesPerSample == 4 ? take<u32>(place, end) : take<u16>(place, end); }

    void clear();

  private:
    template <class Sample> u8* take(u8* place, u8* end) {
        for (; place != end && !isEmpty(); place += sizeof(Sample)) {
            const auto sample = static_cast<Sample>(registers.read<nZVQLRLP100::nTarsk::tAI_FIFO_Data>());
            std::memcpy(place, &sample, sizeof sample);
        }
        return place;
    }

    tTarsk& registers;
    const u32 size, bytesPerSample;
};

}
