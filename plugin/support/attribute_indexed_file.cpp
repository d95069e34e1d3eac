#include "plugin/support/attribute_indexed_file.h"

namespace nZVQLR100::nZVAIF100 {
namespace {

constexpr i32 kNoFormat = -24501, kSeveralFormats = -24502;

}

std::vector<const iAttributeIndexedFile*>& iAttributeIndexedFile::getFormatRegistry() {
    static std::vector<const iAttributeIndexedFile*> formats;
    return formats;
}

std::unique_ptr<iOpenedFile> iAttributeIndexedFile::open(const std::string& fileName, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    const iAttributeIndexedFile* accepting = nullptr;
    for (const iAttributeIndexedFile* format : getFormatRegistry()) {
        if (!format->accepts(fileName, status)) continue;
        if (accepting) {
            raise(status, kSeveralFormats);
            return nullptr;
        }
        accepting = format;
    }
    if (!accepting) raise(status, kNoFormat);
    return status.isFatal() ? nullptr : accepting->openFile(fileName, status);
}

}
