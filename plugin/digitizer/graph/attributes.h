#pragma once
// The attribute set: owns every value of one digitizer's configuration.
//
//   attributes[kSampleClockRate]            attributes.clockPeriod                  of the device
//   attributes.channel(1)[kMaximum]         attributes.channel(1).selectedRange     of a channel

#include "plugin/digitizer/graph/attribute_block.h"
#include "plugin/digitizer/graph/attribute_ids.h"
#include "plugin/digitizer/graph/capabilities.h"
#include "plugin/digitizer/graph/internal_nodes.h"
#include "plugin/digitizer/graph/strategies.h"

#include <span>

namespace nZVMRU220 {
class iTerminalUtilities;
}

namespace nZVHSDE4QLR100 {

struct tAttributeRow;
struct tDigitizerDescription;

// Timing and device have the same attributes.
enum class tAttributeScope : i32 { channel = 0, timing = 1, device = 2 };

// The variant word of the digitizers that the plug-in serves.
constexpr u32 kUSB4471Variant = 99;

class tChannelBlock : public tAttributeBlock, public tChannelNodes {};

class tAttributes : public tAttributeBlock, public tDeviceNodes {
  public:
    tAttributes();
    ~tAttributes();

    // Creates the attributes, which belong to the task. Raises kWrongInterface when the task is no primitive-settings
    // manager, kAlreadyInitialized the second time. After a failure the set has no attributes.
    void initialize(tDigitizerDescription description, nZVMEL200::iTaskFacade& owner, const nZVORB100::tGUID& device,
                    u32 channelCount, nZVMRU220::iTerminalUtilities& terminals, u32 variant, tStatus2& status);

    u32 getChannelCount() const { return static_cast<u32>(channels.size()); }
    tChannelBlock& channel(u32 index) const { return *channels.at(index); }

    // Null when the map has none of that ID. Raises kNoSuchAttributeScope for another scope, kNoSuchChannelIndex for a
    // channel that the set lacks.
    nZVMEL200::iAttribute* getAttribute(tAttributeScope scope, u32 channelIndex, u32 id, tStatus2& status) const;
    // The attributes are exported in the order of their IDs.
    void exportUserDesiredValues(tAttributeScope scope, u32 channelIndex, nZVORB100::iObjectWriter& writer,
                                 tStatus2& status) const;
    // Marks as dirty everything that depends on a changed attribute. The channels' attributes are checked first, then
    // the device's.
    void invalidateChangedAttributes(tStatus2& status) const;

    tDigitizerCapabilities capabilities;

    // The device expert binds those of these strategies that its device serves.
    tTrigDacCommittalStrategy triggerDacCommit{*this};
    tPLLPhaseDACRetrievalStrategy phaseDacRetrieval;
    tTrigToJClkTimeCommittalStrategy triggerToJClkCommit{*this};
    tTrigToJClkTimeRetrievalStrategy triggerToJClkRetrieval{*this};

  private:
    void createAttributes(tAttributeBlock& block, std::span<const tAttributeRow> rows, nZVMEL200::iTaskFacade& owner,
                          tStatus2& status);
    const tAttributeMap* selectMap(tAttributeScope scope, u32 channelIndex, tStatus2& status) const;

    tFetchCommittalStrategy fetchCommit;
    std::vector<std::unique_ptr<tChannelBlock>> channels;
};

}
