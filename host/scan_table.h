#pragma once
// Prints the scans of a task as they arrive, a line for each. Where the stream gives no times, they count from 0 at the
// rate, or the scans are numbered.

#include "framework/tasks/measurement_task.h"

class tScanTable final : public nZVMSRL100::iReadCallbacks {
  public:
    // The table has a column for each channel, and shows values with so many decimals. The rate is 0 when not known.
    tScanTable(std::vector<std::string> headings, bool csv, int decimals, double scanRate);

    // For scans whose times nobody knows. The heading says what is counted.
    void number(const char* heading) { counted = heading; }

    // Reads the next block of scans, and gives their count. It times out soon, so that Ctrl-C is noticed.
    u32 read(tMeasurementTask& task, u32 most, tStatus2& status);
    // Prints the block that was read last.
    void print();

    void setTimestamp(const tFixedTime& firstScan, tStatus2&) override { first = firstScan, hasTimes = true; }
    void setSampleInterval(const tFixedTime& each, tStatus2&) override { interval = each; }

  private:
    void printHead();

    const std::vector<std::string> names;
    const bool asCSV;
    const int valueDecimals;
    const double rate;
    std::vector<double> values; // of the block
    bool hasTimes = false;
    const char* counted = nullptr; // null for scans with times
    u64 printed = 0;               // scans
    tFixedTime start, first, interval;
};
