#pragma once
// Tells users where to connect the wires of a channel: connector and pins, as texts.

#include "framework/attributes/attribute.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/wiring.h"
#include "plugin/analog_input/channel/terminal_numbers.h"
#include "plugin/analog_input/input_device.h"
#include "plugin/experts/attribute_map.h"

#include <map>

namespace nZVQLX100 {

struct tWiringQuestion {
    tTerminalNumbers terminals;
    tExcitationVoltageOrCurrent excitation = tExcitationVoltageOrCurrent::voltage;
    tExcitationSource excitationSource = tExcitationSource::none;
    tBridgeConfiguration bridge = tBridgeConfiguration::none;
};

// Returns the texts by attribute ID; what the connector does not have is left out.
std::map<u32, std::u16string> describeWiring(const nBoards::tConnector& connector, const tWiringQuestion& question);

class tAIWiringSubExpert {
  public:
    static bool answers(u32 id);

    // The map is that of the channel's other attributes.
    void initialize(const tInputDevice& inputDevice, tQIOAttributeMap& channel, tStatus2& status);
    // Null when there is no such attribute, or the board has no use for it.
    nZVMEL200::iAttribute* queryAttribute(u32 id, const tTerminalNumbers& terminals, tStatus2& status);

  private:
    bool _isOffered(u32 id) const;

    const tInputDevice* device = nullptr;
    tQIOAttributeMap* channelAttributes = nullptr;
    tQIOAttributeMap attributes;
    using tPinAttribute = tAttribute<tText>;
    tPinAttribute texts[12]{tPinAttribute(kOption8649),
                            tPinAttribute(kWiringPositiveInput),
                            tPinAttribute(kWiringNegativeInput),
                            tPinAttribute(kWiringConnector),
                            tPinAttribute(kWiringAccessoryName),
                            tPinAttribute(kWiringPositiveVoltage),
                            tPinAttribute(kWiringPositiveExcitation),
                            tPinAttribute(kWiringNegativeVoltage),
                            tPinAttribute(kWiringNegativeExcitation),
                            tPinAttribute(kWiringQuarterBridge),
                            tPinAttribute(kWiringPositiveCurrent),
                            tPinAttribute(kWiringNegativeCurrent)};
};

}
