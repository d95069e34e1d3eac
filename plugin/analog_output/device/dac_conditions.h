#pragma once
// The two conditions that the DACs of the second generation report. Reading one asks the board; the names of the
// channels that had it can then be read once.

#include "plugin/analog_output/channel/output_channel_expert.h"

namespace nZVQLX100 {

class tDACConditions final : public nZVORB100::tInterface<tDACConditions, nZVMEL200::iAttributeRetrievalStrategy> {
  public:
    using tChannels = std::vector<std::unique_ptr<tOutputChannelExpert>>;

    // The arguments must outlive this object.
    tDACConditions(nZVMEL200::iTaskFacade& owner, u32 dacPrimitive, const tChannels& outputs,
                   tQIOAttributeMap& attributes, tStatus2& status);

    // Raises kReadStateFirst when the names are read without a new read of their condition.
    void retrieve(nZVMEL200::iAttribute& attribute, tStatus2& status) override;

  private:
    struct tCondition {
        u32 request;
        tAttribute<u32> state;
        tAttribute<tTexts> names;
        std::optional<tTexts> unread = {};
    };

    void readState(tCondition& condition, tStatus2& status);

    nZVMEL200::iTaskFacade& task;
    const u32 primitive;
    const tChannels& channels;
    tCondition conditions[2];
};

}
