#pragma once
// Tells users where to connect the wires of a channel: connector and pins, as texts.

#include "framework/attributes/attribute.h"
#include "plugin/analog_input/channel/terminal_numbers.h"
#include "plugin/analog_input/input_device.h"
#include "plugin/experts/attribute_map.h"

#include <map>

namespace nZVQLX100 {

using nZVTLXA100::tBridgeConfiguration;
using nZVTLXA100::tExcitationSource;
using nZVTLXA100::tExcitationVoltageOrCurrent;

struct tWiringQuestion {
    tTerminalNumbers terminals;
    tExcitationVoltageOrCurrent excitation = tExcitationVoltageOrCurrent::voltage;
    tExcitationSource excitationSource = tExcitationSource::none;
    tBridgeConfiguration bridge = tBridgeConfiguration::none;
};

// By attribute; what the connector does not have is left out.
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
    using tText = tAttribute<tCaseInsensitiveBasicString>;
    tText texts[12]{tText(8649),  tText(8654), tText(8655),  tText(8853), tText(8650), tText(8659),
                    tText(10676), tText(8660), tText(10677), tText(8677), tText(8657), tText(8658)};
};

}
