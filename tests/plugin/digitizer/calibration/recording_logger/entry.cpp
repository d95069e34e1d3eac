// A logging service for calibrations that records its arguments, a line for each call.

#include "framework/platform/module_entry.h"

#include <string>
#include <vector>

extern "C" {

// Both log functions append to one static vector, and getRecordedCalls hands out its address, so a
// test that has loaded the module can read the lines and empty the list in place.
bool DllMain(tModuleReason) { return true; }

std::vector<std::string>* getRecordedCalls() {
    static std::vector<std::string> calls;
    return &calls;
}

void cal_Log(u32 kind, const char* source, const char* step, const char* subStep, u64, u32 count, double,
             const char* settings) {
    getRecordedCalls()->push_back(std::to_string(kind) + '|' + source + '|' + step + '|' + subStep + '|' +
                                  std::to_string(count) + '|' + settings);
}

void cal_ScaledLog(u32 kind, const char* source, const char* step, const char* subStep, u64 samples, u32 count,
                   double interval, const char* settings, double gain, double offset) {
    cal_Log(kind, source, step, subStep, samples, count, interval, settings);
    // cal_Log has just pushed the line for this call, so back() is that line and a scaled call
    // still counts once.
    getRecordedCalls()->back() += '|' + std::to_string(gain) + '|' + std::to_string(offset);
}

void cal_noteLog() {}
}
