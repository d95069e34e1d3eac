#include "plugin/module/fpga_file.h"

#include "framework/status/catalogue/platform.h"
#include "framework/status/report.h"
#include "plugin/module/driver_settings.h"

#include <fstream>

namespace {

constexpr std::streamoff kLargest = 64 * 1024 * 1024;

}

std::vector<u8> readFPGAFile(std::string_view name, tStatus2& status) {
    const std::string folder = toUtf8(getDriverInstallPath(status));
    if (status.isFatal()) return {}; // nothing is read from the current folder
    const std::string path = folder + "fpgaFiles/" + std::string(name);
    const auto fail = [&](i32 code, std::source_location where = std::source_location::current()) {
        raise(status, code, aboutName(path), where);
        return std::vector<u8>();
    };
    std::ifstream file(path, std::ios::binary);
    if (!file) return fail(kCannotOpen);
    if (!file.seekg(0, std::ios::end)) return fail(kCannotSeek);
    const std::streamoff size = file.tellg();
    if (size < 0 || size > kLargest) return fail(kUnusableFileSize);
    if (!file.seekg(0)) return fail(kCannotSeek);
    std::vector<u8> bytes(static_cast<std::size_t>(size));
    if (!file.read(reinterpret_cast<char*>(bytes.data()), size) || bytes.empty()) return fail(kCannotReadFile);
    return bytes;
}
