#pragma once
// A digital channel of a board with clocked lines. It adds how its samples travel, and six attributes on each line.

#include "framework/attributes/attribute_enum.h"
#include "framework/digital/channel_expert.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/digital/clocked/line_tree.h"

namespace nZVQLX100 {

// The attributes behind a tCDIOTransfer.
struct tCDIOTransferAttributes {
    tAttributeEnum<tCDIOTransfer::tMechanism> mechanism;
    tAttribute<i32>& condition;
    tAttribute<u32> usbRequests, usbRequestBytes;
};

class tCDIOChannelExpert final : public tRegisteredDerived<tCDIOChannelExpert, nZVCDX100::tDigChannelExpert> {
    tAttributeEnum<tInputDataTransferCondition> inputCondition{kDITransferCondition};
    tAttributeEnum<tOutputDataTransferCondition> outputCondition{kDOTransferCondition};

  public:
    using iAttribute = nZVMEL200::iAttribute;

    void initialize(const nZVCDX100::tDigChannelOrigin& origin, tStatus2& status) override;
    // Raises kPortNotMemoryMapped for memory-mapped access to a port that has none.
    void compile(tStatus2& status) override;
    // The actual values become those of the plan.
    void setCoercedAndMarkVerified(tStatus2& status) override;

    // Users get the attributes of the channel's direction, and on USB the USB attributes of both.
    using tDigChannelExpert::queryChannelAttributePtr;
    iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override;
    using tDigChannelExpert::getAttribute;
    iAttribute* getAttribute(u32 id, tStatus2& status) override;
    // A clocked output is no input for its children.
    tObject* queryChannelExpertInterfaceChainToChild(nZVORB100::tClassID wanted, tStatus2& status) override;
    void exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;

    tCDIOTransferAttributes inputTransfer{decltype(inputTransfer.mechanism)(kDITransferMechanism), inputCondition,
                                          tAttribute<u32>(kDIUsbRequestCount), tAttribute<u32>(kDIUsbRequestSize)};
    tCDIOTransferAttributes outputTransfer{decltype(outputTransfer.mechanism)(kDOTransferMechanism), outputCondition,
                                           tAttribute<u32>(kDOUsbRequestCount), tAttribute<u32>(kDOUsbRequestSize)};
    tAttribute<u32> onboardMemoryOnly{kDOOnboardMemoryOnly};

  private:
    class tCDIOLineInfo;

    std::unique_ptr<tDigLineInfo> _createDigLineInfo(const nZVCDX100::tDigChannelOrigin& origin,
                                                     const nZVCDX100::tLineCaps& line, tStatus2& status) override;
    // The attributes are listed in the order of the export.
    std::array<nZVMEL200::tAttributeBase*, 9> getTransferAttributes();
    static tCDIOLineAttributes& getAttributes(tDigLineInfo& line);
    template <class T>
    void exportLines(tAttribute<T> tCDIOLineAttributes::*attribute, nZVORB100::iObjectWriter& writer, tStatus2& status);

    const tCDIOPlan* plan = nullptr;
    const tDeviceDescriptor* board = nullptr;
};

}
