#pragma once
// What the routing library knows of a board: its terminals, and who answers for them.

#include "framework/broker/object_stream.h"
#include "framework/status/status.h"
#include "framework/values/case_insensitive_string.h"

#include <span>
#include <vector>

namespace nZVMRU210 {

// A route begins at its source. Every terminal can be one, but only some can be destinations.
enum class tRouteEnd { source, destination };

class tTopographyInformation {
  public:
    using tNames = std::vector<tCaseInsensitiveBasicString>;

    // Terminals that the board drives itself are sources only.
    tTopographyInformation(tNames drivenFromOutside, const tNames& drivenByBoard);

    // The name as the board has it, without a device in front.
    bool hasTerminal(std::u16string_view name, tRouteEnd end) const;
    const tNames& getTerminals(tRouteEnd end) const { return end == tRouteEnd::source ? all : destinations; }

  private:
    tNames destinations, all; // sorted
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
    // The board drives the terminals of a word that ends in ">", as in "{10,20}MHzRefClock>". A malformed word gives
    // kUndefined and null.
    static std::unique_ptr<const tTopographyInformation> decompressTopography(std::span<const std::string_view> texts,
                                                                              tStatus2& status);
};

}

DECLARE_IDENTITY(nZVMRU210::iTopography);
DECLARE_IDENTITY(nZVMRU230::iReferenceCountingTopography);
