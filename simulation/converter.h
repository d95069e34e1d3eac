#pragma once
// The analog-to-digital converter of a simulated board: it goes through its scan list and fills a FIFO.

#include "plugin/settings/fields/ai_scan.h"
#include "simulation/analog_model.h"

#include <deque>

namespace nSimulation {

// Can be used from any thread.
class tConverter {
  public:
    tConverter(const tDeviceDescriptor& board, tBoardClock& boardClock);

    // Each entry stands for so many channels in a row.
    void setScanList(std::vector<nZVQLR100::tAIScanListEntry> entries, u32 channelsPerEntry = 1);
    u32 getChannelCount();

    // Converts each channel of the list once, now or at the given moments. What finds no room in the FIFO is lost,
    // which sets the overflow.
    void scan();
    void scan(std::span<const tBoardTime> moments);
    // The same without the FIFO.
    void convert(std::span<const tBoardTime> moments, std::vector<i32>& codes);
    // A conversion was asked for too soon.
    void reportOverrun();

    // 0 when there is none.
    u32 takeSample();
    void clear(); // samples and overflow
    void clearOverrun();

    struct tState {
        bool isEmpty, hasOverflow, hasOverrun;
    };
    tState getState(); // after what is due by now

    // Called after each scan, by the thread that made it.
    void onScan(std::function<void()> listener);

    tAnalogModel analog;
    // Lets the board's clocks do what is due.
    std::function<void()> catchUp = [] {};

  private:
    const std::size_t capacity; // in samples
    tBoardClock& clock;
    std::mutex lock;
    std::vector<nZVQLR100::tAIScanListEntry> scanList;
    u32 groupSize = 1;
    std::deque<u32> samples;
    bool hasOverflow = false, hasOverrun = false;
    std::function<void()> listener;
};

}
