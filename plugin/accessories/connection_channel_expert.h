#pragma once
// Tells users where to connect the wires of a channel on an accessory: its name, the connector, and both pins.

#include "framework/attributes/attribute.h"
#include "framework/attributes/catalogue/wiring.h"
#include "plugin/accessories/accessory_channel_expert.h"
#include "plugin/accessories/accessory_table.h"

namespace nZVQLX100 {

class tConnectionChannelExpert final : public tAccessoryChannelExpert {
  public:
    // Without a description that has a connection, the four attributes are empty.
    tConnectionChannelExpert(nZVMEL200::iTaskFacade& owner, iChannelExpert& parentExpert, std::u16string_view name,
                             const tAccessoryDescription* description, tStatus2& status);

    // The pins follow those of the parent; raises kWrongInterface when it does not have them.
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override;
    using tAccessoryChannelExpert::queryChannelAttributePtr;

  private:
    struct tAttributes {
        tAttribute<tText> accessoryName{kWiringAccessoryName}, positive{kWiringPositiveInput},
            negative{kWiringNegativeInput}, connector{kWiringConnector};

        auto list() { return std::array{&accessoryName, &positive, &negative, &connector}; }
    };

    void createAttributes(tStatus2& status);
    void fillPins(tStatus2& status);
    std::u16string askParent(u32 id, tStatus2& status);

    const tAccessoryDescription* const accessory; // null when there is nothing to tell
    std::unique_ptr<tAttributes> attributes;      // created on first request
};

}
