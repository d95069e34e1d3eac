#pragma once
// The analog-to-digital converter of a simulated board: it goes through its scan list and fills a FIFO.

#include "plugin/settings/fields/ai_scan.h"
#include "simulation/analog_model.h"

#include <deque>

namespace nSimulation {

// Can be used from any thread.
class tConverter {
  public:
    explicit tConverter(const tDeviceDescriptor& board);

    void setScanList(std::vector<nZVQLR100::tAIScanListEntry> entries);

    // Converts each channel of the list once. What finds no room in the FIFO is lost, which sets the overflow.
    void scan();
    // A conversion was asked for too soon.
    void reportOverrun();

    // 0 when there is none.
    u32 takeSample();
    void clear(); // samples and overflow
    void clearOverrun();

    struct tState {
        bool isEmpty, hasOverflow, hasOverrun;
    };
    tState getState();

    // Called after each scan, by the thread that made it.
    void onScan(std::function<void()> listener);

    tAnalogModel analog;

  private:
    const std::size_t capacity; // in samples
    std::mutex lock;
    std::vector<nZVQLR100::tAIScanListEntry> scanList;
    std::deque<u32> samples;
    bool hasOverflow = false, hasOverrun = false;
    std::function<void()> listener;
};

}
