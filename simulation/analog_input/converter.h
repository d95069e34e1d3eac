#pragma once
// The analog-to-digital converter of a simulated board: it goes through its scan list and fills a FIFO.

#include "plugin/settings/fields/ai_scan.h"
#include "simulation/analog_model.h"

#include <deque>
#include <memory>
#include <optional>

namespace nSimulation {

inline bool isACCoupled(const nZVQLR100::tAIScanListEntry& channel) {
    return channel.couplingCode == nZVQLR100::tAICouplingCode::kAC;
}

// Any thread may use the converter.
class tConverter {
  public:
    tConverter(const tDeviceDescriptor& board, const tBoardClock& boardClock);

    // Each entry stands for so many channels in a row. A scan that has begun ends with the list that it began with.
    void setScanList(std::vector<nZVQLR100::tAIScanListEntry> entries, u32 channelsPerEntry = 1);
    // Both count for one scan. A skipped entry takes its time, and gives no sample.
    u32 getConversionCount();
    u32 getSampleCount();

    // Converts each channel of the list once, now. What does not fit into the FIFO is lost, which sets the overflow;
    // from then on the FIFO takes nothing until it is cleared.
    void scan();
    // Converts one channel at that moment, and begins a scan if none has begun. With a list the code goes there, and
    // not into the FIFO.
    void convertNext(tBoardTime moment, std::vector<i32>* codes) { convert(1, moment, codes); }
    bool isInsideScan();
    // A conversion was asked for too soon.
    void reportOverrun();
    // Samples were lost on their way to the FIFO.
    void reportOverflow();

    // Gives 0 when the FIFO is empty.
    u32 takeSample();
    void clear(); // samples, overflow and the scan that has begun
    void clearOverrun();

    struct tState {
        bool isEmpty, hasOverflow, hasOverrun;
    };
    tState getState(); // after what is due by now

    // The listener is called after each scan into the FIFO, by the thread that made it.
    void onScan(std::function<void()> listener);

    tAnalogModel analog;
    // Lets the board's clocks do what is due.
    std::function<void()> catchUp = [] {};

  private:
    struct tScanList {
        std::vector<nZVQLR100::tAIScanListEntry> entries;
        u32 groupSize = 1;
        std::size_t size() const { return entries.size() * groupSize; }
    };

    // The conversions end with the scan at the latest.
    void convert(std::size_t conversions, tBoardTime moment, std::vector<i32>* codes);

    const std::size_t capacity; // in samples
    const tBoardClock& clock;
    std::mutex lock;
    std::shared_ptr<const tScanList> scanList = std::make_shared<tScanList>();
    std::shared_ptr<const tScanList> begun; // of the scan under way; null between scans
    std::size_t converted = 0;              // conversions of that scan
    std::deque<u32> samples;
    bool hasOverflow = false, hasOverrun = false;
    std::function<void()> listener;
};

}
