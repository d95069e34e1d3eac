#include "framework/status/device_names.h"

#include "framework/values/utf.h"

#include <map>
#include <mutex>

namespace nZVMDBG100 {
namespace {

std::mutex lock;
std::map<std::u16string, std::u16string> namesByGUID;

}

void noteDeviceName(const nZVORB100::tGUID& device, std::u16string_view name) {
    const std::lock_guard guard(lock);
    namesByGUID[toUtf16(device.toString())] = name;
}

std::u16string getDeviceName(const std::u16string& guid) {
    const std::lock_guard guard(lock);
    const auto found = namesByGUID.find(guid);
    return found == namesByGUID.end() ? guid : found->second;
}

}
