#include "plugin/digitizer/builders/coefficient_files.h"

#include "framework/status/guard.h"

namespace nZVHSDE4QLR100 {
namespace {

using namespace nZVQLR100::nZVAIF100;

// One read at a time.
class tSharedFile final : public iOpenedFile {
  public:
    explicit tSharedFile(std::unique_ptr<iOpenedFile> opened) : file(std::move(opened)) {}

    std::size_t read(const iSerializableAttribute& key, std::span<std::byte> buffer, tStatus2& status) override {
        const std::lock_guard guard(lock);
        return guarded(status, [&] { return file->read(key, buffer, status); });
    }

  private:
    std::mutex lock;
    const std::unique_ptr<iOpenedFile> file;
};

std::mutex filesLock;
std::map<std::string, std::shared_ptr<iOpenedFile>> files; // by path

}

std::u16string readDeviceStringProperty(const IwqsObjectEZPtr& device, tStatus2& status) {
    return guarded(status, [&] { return device.getTextProperty(kCoefficientFileProperty, status); });
}

std::shared_ptr<iOpenedFile> openSharedCoefficientFile(const std::string& path, tStatus2& status) {
    return guarded(status, [&]() -> std::shared_ptr<iOpenedFile> {
        const std::lock_guard guard(filesLock);
        if (const auto known = files.find(path); known != files.end()) return known->second;
        auto opened = iAttributeIndexedFile::open(path, status);
        if (!opened || status.isFatal()) return nullptr;
        return files.emplace(path, std::make_shared<tSharedFile>(std::move(opened))).first->second;
    });
}

void closeSharedCoefficientFiles() {
    const std::lock_guard guard(filesLock);
    files.clear();
}

}
