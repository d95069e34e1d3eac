#pragma once
// An analog output of the second generation, which is one entry in the settings of all DACs of its task.

#include "plugin/analog_output/channel/output_channel_expert.h"
#include "plugin/settings/fields/ao_second_generation.h"

namespace nZVQLX100 {

class tAORefactorChannelExpert final : public tRegisteredDerived<tAORefactorChannelExpert, tOutputChannelExpert> {
  public:
    tAORefactorChannelExpert() = default;
    tAORefactorChannelExpert(const tOutputChannelOrigin& origin, tStatus2& status);

    // This is called after the verification; the mode is a tDACUpdateMode.
    nZVQLR100::tAORefactorDACEntry getDACRecord(i32 updateMode) const { return {_getSetup(updateMode), identifier}; }
    // The name does not include the device.
    const tCaseInsensitiveBasicString& getPhysicalName() const { return physicalName; }

  private:
    tCaseInsensitiveBasicString physicalName;
    std::u16string fullName; // "Dev1/ao0"
    tRange<std::u16string_view> onlyThisChannel;
    tGeneralIdentifier identifier;
    tAttribute<tText> physicalChannel{kPhysicalChannel};
};

}
