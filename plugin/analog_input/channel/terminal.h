#pragma once
// Which input of the board a channel measures, and how it is wired.

#include "framework/accessories/scanning.h"
#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/experts/physical_channel_configuration.h"
#include "plugin/analog_input/channel/signal.h"
#include "plugin/analog_input/channel/terminal_numbers.h"
#include "plugin/analog_input/input_device.h"
#include "plugin/analog_input/task_settings.h"
#include "plugin/experts/attribute_map.h"

namespace nZVQLX100 {

// By setting kPhysicalChannel a user can move a channel to another input of its device, even in a running task.
class tAITerminalSubExpert final
    : public nZVORB100::tInterface<tAITerminalSubExpert, nZVMEL200::iAttributeCommittalStrategy> {
  public:
    // Raises kNoSuchPhysicalChannel when the board has no such channel.
    void initialize(const tInputDevice& inputDevice, std::u16string_view channelName,
                    const tPhysicalChannelConfiguration& configured, tQIOAttributeMap& attributes, tStatus2& status);

    // An accessory that takes the place of the terminals; null for none.
    void attach(const iSynchronousScanningProtocol* accessory) { scanning = accessory; }

    // This must be called before each compile. Raises kAttributeNotSupported when the user has moved a channel of a
    // board that can't do that.
    void coerceTerminalAttributes(tStatus2& status);
    tTerminalNumbers getTerminalNumbers(tStatus2& status);
    // Raises kInputSourcesDiffer when the channels of a task want different sources.
    void shareInputSource(tInputTaskSettings& shared, tStatus2& status);
    bool isSameTerminal(tAITerminalSubExpert& other, tStatus2& status);

    std::u16string_view getPhysicalChannel() const { return channel->name; }
    const nBoards::tInputChannel& getChannel() const { return *channel; }
    tUsageTypeAI getUsage() const { return usage.getRequestedValue(); }
    tSignalKind getSignalKind() const { return classifySignal(channel->name, getUsage()); }
    // The measurement as the scan list encodes it. Raises kUnknownValue and returns 42 for one that analog inputs do
    // not have.
    u32 getMeasurement(tStatus2& status) const;

    u32 commit(nZVMEL200::iAttribute& attribute, tStatus2& status) override;

    tAttribute<tCaseInsensitiveBasicString> inputSource{kInputSource};
    tAttributeEnum<tTerminalConfiguration> configuration{kTerminalConfiguration};

  private:
    tTerminalNumbers _computeNumbers(const nBoards::tInputChannel& measured, tStatus2& status);
    const nBoards::tInputChannel* _findChannel(std::u16string_view physicalName, tStatus2& status) const;
    // The input that kPhysicalChannel names.
    const nBoards::tInputChannel* _findWanted(tStatus2& status) const;
    // Raises kValueNotAllowed for a differential channel on an input that forms no pair.
    void _checkPair(const nBoards::tInputChannel* input, tStatus2& status) const;
    void _refuse(std::u16string_view input, tStatus2& status) const;

    const tInputDevice* device = nullptr;
    const iSynchronousScanningProtocol* scanning = nullptr;
    std::u16string name, endpointDevice;
    const nBoards::tInputChannel *own = nullptr, *channel = nullptr; // before and after the user has moved it
    tAttribute<tCaseInsensitiveBasicString> terminal{kPhysicalChannel};
    tAttributeEnum<tUsageTypeAI> usage{kMeasurementType};
};

}
