#pragma once
// What the routing library knows of a board: its terminals, and who answers for them.

#include "framework/broker/object_stream.h"
#include "framework/status/status.h"
#include "framework/values/case_insensitive_string.h"

#include <span>
#include <vector>

namespace nZVMRU210 {

class tTopographyInformation {
  public:
    explicit tTopographyInformation(std::vector<tCaseInsensitiveBasicString> names);

    // The name as the board has it, without a device in front.
    bool hasTerminal(std::u16string_view name) const;
    const std::vector<tCaseInsensitiveBasicString>& getTerminals() const { return terminals; }

  private:
    std::vector<tCaseInsensitiveBasicString> terminals; // sorted
};

class iTopography : public nZVORB100::tInterface<iTopography, nZVORB100::iCloneableExternalizable> {
  public:
    // Returns null while the topography has not been built.
    virtual const tTopographyInformation* getTopographyInformation() const = 0;
};

}

namespace nZVMRU230 {

using nZVMRU210::tTopographyInformation;

// All objects of a class share one topography, which is there from the first acquire to the last release.
class iReferenceCountingTopography
    : public nZVORB100::tInterface<iReferenceCountingTopography, nZVMRU210::iTopography> {
  public:
    // The reference is counted even when the call fails, so the caller releases as usual.
    virtual void acquire(tStatus2& status) = 0;
    virtual void release(tStatus2& status) = 0;
};

struct tDecompressor {
    // Expands terminals in short form, "TXF0..15 ai/{SampleClock,StartTrigger}": words with numbers and alternatives.
    // A malformed word gives kUndefined and null.
    static std::unique_ptr<const tTopographyInformation> decompressTopography(std::span<const std::string_view> texts,
                                                                              tStatus2& status);
};

}

DECLARE_IDENTITY(nZVMRU210::iTopography);
DECLARE_IDENTITY(nZVMRU230::iReferenceCountingTopography);
