#pragma once
// The analog-to-digital converter of a simulated board: it goes through its scan list and fills a FIFO.

#include "plugin/settings/fields/ai_scan.h"
#include "simulation/analog_model.h"

#include <deque>
#include <memory>
#include <optional>

namespace nSimulation {

// Can be used from any thread.
class tConverter {
  public:
    tConverter(const tDeviceDescriptor& board, tBoardClock& boardClock);

    // Each entry stands for so many channels in a row. A scan that has begun ends with the list that it began with.
    void setScanList(std::vector<nZVQLR100::tAIScanListEntry> entries, u32 channelsPerEntry = 1);
    // Of a scan. A skipped entry takes its time, and gives no sample.
    u32 getConversionCount();
    u32 getSampleCount();

    // Converts each channel of the list once, now. What does not fit into the FIFO is lost, which sets the overflow;
    // from then on the FIFO takes nothing until it is cleared.
    void scan();
    // The same at the given moments. With fewer than a scan has, the next call goes on with that scan.
    void scan(std::span<const tBoardTime> moments);
    bool isInsideScan();
    // A whole scan without the FIFO.
    void convert(std::span<const tBoardTime> moments, std::vector<i32>& codes);
    // A conversion was asked for too soon.
    void reportOverrun();

    // 0 when there is none.
    u32 takeSample();
    void clear(); // samples, overflow and the scan that has begun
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
    struct tScanList {
        std::vector<nZVQLR100::tAIScanListEntry> entries;
        u32 groupSize = 1;
        std::size_t size() const { return entries.size() * groupSize; }
    };

    // Nothing for a skipped entry.
    std::optional<i32> convert(const tScanList& list, std::size_t place, tBoardTime moment);

    const std::size_t capacity; // in samples
    tBoardClock& clock;
    std::mutex lock;
    std::shared_ptr<const tScanList> scanList = std::make_shared<tScanList>();
    std::shared_ptr<const tScanList> begun; // of the scan under way; null between scans
    std::size_t converted = 0;              // conversions of that scan
    std::deque<u32> samples;
    bool hasOverflow = false, hasOverrun = false;
    std::function<void()> listener;
};

}
