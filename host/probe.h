#pragma once
// What `calibrate` measures before and after.

#include "framework/status/status.h"

#include <functional>
#include <string>

// One line of the report, and how its value is measured.
struct tProbe {
    std::string name;
    double expected;
    std::function<double(tStatus2&)> measure;
    double before = 0.0;
};
