#pragma once
// The images that some boards need for their FPGA. They lie in a folder of the driver.

#include "framework/status/status.h"

#include <string_view>
#include <vector>

// -50204 when there is no such file, -50207 when it is empty or cannot be read to its end, -50209 when it is larger
// than any image.
std::vector<u8> readFPGAFile(std::string_view name, tStatus2& status);
