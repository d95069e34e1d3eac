#include "host/scan_table.h"

#include <algorithm>
#include <ctime>
#include <iomanip>
#include <iostream>

namespace {

// The longest that Ctrl-C goes unnoticed, in milliseconds.
constexpr u32 kReadTimeout = 100;

int getWidth(const std::string& name) { return std::max(12, static_cast<int>(name.size()) + 2); }

}

tScanTable::tScanTable(std::vector<std::string> headings, bool csv, int decimals, double scanRate)
    : names(std::move(headings)), asCSV(csv), valueDecimals(decimals), rate(scanRate) {}

u32 tScanTable::read(tMeasurementTask& task, u32 most, tStatus2& status) {
    const u32 block = static_cast<u32>(std::clamp(rate / 10.0, 1.0, 1000.0)); // scans
    values.resize(block * names.size());
    const u32 count = task.read(std::min(most, block), kReadTimeout, values, this, status);
    values.resize(count * names.size());
    return count;
}

void tScanTable::print() {
    if (values.empty()) return;
    if (printed == 0) printHead();
    const double period = hasTimes || rate == 0.0 ? interval.toSeconds() : 1.0 / rate;
    const bool isFast = period != 0.0 && period < 1e-4;
    tFixedTime time = first - start;
    for (std::size_t scan = 0; scan < values.size(); scan += names.size(), time = time + interval, ++printed) {
        std::cout << std::fixed << std::setw(asCSV ? 0 : 12);
        if (counted)
            std::cout << printed + 1;
        else
            std::cout << std::setprecision(isFast ? 9 : 6)
                      << (hasTimes ? time.toSeconds() : static_cast<double>(printed) * period);
        for (std::size_t i = 0; i < names.size(); ++i)
            std::cout << (asCSV ? "," : " ") << std::setprecision(valueDecimals)
                      << std::setw(asCSV ? 0 : getWidth(names[i]) - 1) << values[scan + i];
        std::cout << '\n';
    }
}

void tScanTable::printHead() {
    start = first;
    if (asCSV) {
        std::cout << (counted ? counted : "time");
        for (const std::string& name : names) std::cout << ',' << name;
    } else {
        const std::time_t seconds = start.seconds;
        if (hasTimes && !counted)
            std::cout << "The first one was taken at " << std::put_time(std::gmtime(&seconds), "%H:%M:%S")
                      << " (UTC).\n";
        std::cout << std::setw(12) << (counted ? counted : "seconds");
        for (const std::string& name : names) std::cout << std::setw(getWidth(name)) << name;
    }
    std::cout << '\n';
}
