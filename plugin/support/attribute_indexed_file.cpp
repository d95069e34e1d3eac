#include "plugin/support/attribute_indexed_file.h"

#include "framework/status/catalogue/platform.h"

namespace nZVQLR100::nZVAIF100 {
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
            raise(status, kAmbiguousFileFormat);
            return nullptr;
        }
        accepting = format;
    }
    if (!accepting) raise(status, kUnknownFileFormat);
    return status.isFatal() ? nullptr : accepting->openFile(fileName, status);
}

}
