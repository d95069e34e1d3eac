#pragma once
// Files of coefficients that are looked up by attributes. Other libraries bring the formats.

#include "framework/status/status.h"

#include <memory>
#include <span>
#include <string>
#include <vector>

namespace nZVQLR100::nZVAIF100 {

// What identifies a record.
class iSerializableAttribute {
  public:
    virtual ~iSerializableAttribute() = default;
    virtual std::string serialize() const = 0;
};

class iOpenedFile {
  public:
    virtual ~iOpenedFile() = default;
    // Copies as much of the record as fits and gives its whole size.
    virtual std::size_t read(const iSerializableAttribute& key, std::span<std::byte> buffer, tStatus2& status) = 0;
};

class iAttributeIndexedFile {
  public:
    virtual ~iAttributeIndexedFile() = default;
    virtual bool accepts(const std::string& fileName, tStatus2& status) const = 0;
    virtual std::unique_ptr<iOpenedFile> openFile(const std::string& fileName, tStatus2& status) const = 0;

    // Formats are added before the first file is opened, and stay.
    static std::vector<const iAttributeIndexedFile*>& getFormatRegistry();
    // Opens the file with the one format that accepts the file: kUnknownFileFormat when there is none,
    // kAmbiguousFileFormat when there are several.
    static std::unique_ptr<iOpenedFile> open(const std::string& fileName, tStatus2& status);
};

}
