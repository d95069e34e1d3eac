#pragma once
// The images that some boards need for their FPGA. They lie in a folder of the driver.

#include "framework/status/status.h"

#include <string_view>
#include <vector>

// Raises kCannotOpen when there is no such file, kCannotReadFile when it is empty or cannot be read to its end,
// kUnusableFileSize when it is larger than any image.
std::vector<u8> readFPGAFile(std::string_view name, tStatus2& status);
