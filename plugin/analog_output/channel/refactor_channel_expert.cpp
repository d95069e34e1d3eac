/*
 * Builds an output channel of the second generation whose physical channel attribute starts with
 * the channel's full name and has that one name as its range.
 */
#include "plugin/analog_output/channel/refactor_channel_expert.h"

#include "plugin/support/primitive_names.h"

REGISTER_CLASS(nZVQLX100, tAORefactorChannelExpert);

namespace nZVQLX100 {

// The order of the members matters: fullName is built from physicalName, and onlyThisChannel holds
// a view of fullName.
tAORefactorChannelExpert::tAORefactorChannelExpert(const tOutputChannelOrigin& origin, tStatus2& status)
    : physicalName(origin.physicalName), fullName(origin.device.name + u'/' + physicalName.getText()),
      onlyThisChannel(oneOf(std::u16string_view(fullName))),
      identifier(origin.device.guid, std::string(nPrimitives::kAOConverter), static_cast<i32>(origin.index)) {
    _initialize(origin, tOutputGeneration::second, status);
    attributes.addAttribute(physicalChannel, status);
    physicalChannel.setDefaultValue(fullName, status);
    physicalChannel.setRange(&onlyThisChannel);
}

}
