#include "plugin/module/fpga_file.h"

#include "framework/values/utf.h"
#include "plugin/module/driver_settings.h"

#include <fstream>

namespace {

constexpr std::streamoff kLargest = 64 * 1024 * 1024;
constexpr i32 kCannotSeek = -50206, kCannotRead = -50207, kWrongSize = -50209;

}

std::vector<u8> readFPGAFile(std::string_view name, tStatus2& status) {
    const std::string folder = toUtf8(getDriverInstallPath(status));
    if (status.isFatal()) return {}; // nothing is read from the current folder
    std::ifstream file(folder + "fpgaFiles/" + std::string(name), std::ios::binary);
    if (!file) return raise(status, kCannotOpen), std::vector<u8>();
    if (!file.seekg(0, std::ios::end)) return raise(status, kCannotSeek), std::vector<u8>();
    const std::streamoff size = file.tellg();
    if (size < 0 || size > kLargest) return raise(status, kWrongSize), std::vector<u8>();
    if (!file.seekg(0)) return raise(status, kCannotSeek), std::vector<u8>();
    std::vector<u8> bytes(static_cast<std::size_t>(size));
    if (!file.read(reinterpret_cast<char*>(bytes.data()), size) || bytes.empty())
        return raise(status, kCannotRead), std::vector<u8>();
    return bytes;
}
