#pragma once
// Finds a trigger in consecutive chunks of one channel's samples. Both kinds pass over the pretrigger samples, and see
// the rest of a chunk as groups of 16 bytes. All comparisons are strict.
//
// An edge: the last sample of a group lies below the level, and a sample of a later group above it.
// A mask: a run of samples, each between its limits. The run has to be whole groups long and to lie in one chunk.

#include "plugin/settings/digitizer.h"

namespace nZVHSDR4QLR100 {

class iSoftTrigger {
  public:
    virtual ~iSoftTrigger() = default;

    // Begins a search. Raises kDigitizerFault without levels, and for a mask with fewer lower limits than upper ones.
    virtual void configure(const tGroupedUSettings& settings, tStatus2& status) = 0;
    // The samples are of the trigger's type, and aligned for it. Gives whether the trigger is among them.
    virtual bool process(const void* samples, u32 count) = 0;
    // The position, in samples since the search began, of the trigger if it was found, or else of the next sample.
    virtual u64 getTriggerPosition() const = 0;
};

// Creates and configures a trigger of the kind and sample type that the settings name. Raises kDigitizerFault and
// returns null when there is none.
std::unique_ptr<iSoftTrigger> createSoftTrigger(const tGroupedUSettings& settings, tStatus2& status);

}
