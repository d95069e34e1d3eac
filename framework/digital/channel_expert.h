#pragma once
// The expert of a digital channel: a port, a line or a range of lines of one port, for input or for output.

#include "framework/attributes/attribute.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/digital.h"
#include "framework/attributes/provider.h"
#include "framework/digital/line_expression.h"
#include "framework/digital/line_tree.h"
#include "framework/experts/channel_expert.h"
#include "framework/experts/multi_attribute_accessor.h"

namespace nZVCDX100 {

using nZVMEL200::iAttribute;

enum class tDigDirection : u32 { input = 0, output = 1 };
enum class tMemMapType : u32 { memoryMapped = 0, none = 1 };

// What a channel is made from. Task, capabilities, tree and parent live longer than the channel.
struct tDigChannelOrigin {
    nZVMEL200::iTaskFacade& task;
    const tDigDeviceCapabilities& capabilities;
    tLineTree& tree;
    nZVMEL200::iChannelExpert* parent; // may be null
    std::u16string_view name, physicalChannel;
    std::span<const tLineCaps* const> lines; // consecutive, and in no other channel
};

class tDigChannelExpert
    : public nZVORB100::tInterface<tDigChannelExpert, nZVMEL200::iChannelExpert, nZVMEL200::iAttributeProvider,
                                   nZVMEL200::iChannelExpertMultiAttributeAccessor, nZVMSEL200::iInputProviderExpert,
                                   nZVMSEL200::iOutputProviderExpert> {
  public:
    // One line of the channel. Its node is in the tree for as long as this object lives.
    class tDigLineInfo {
      public:
        tDigLineInfo(const tDigChannelOrigin& origin, const tLineCaps& line)
            : node(origin.tree.add(origin.capabilities.getPorts()[line.port], line)), tree(origin.tree) {}
        virtual ~tDigLineInfo() { tree.remove(node); }
        tDigLineInfo(const tDigLineInfo&) = delete;
        tDigLineInfo& operator=(const tDigLineInfo&) = delete;

        virtual iAttribute* getAttribute(u32) { return nullptr; }

        tLineNode& node;

      private:
        tLineTree& tree;
    };

    // This is called once, before anything else.
    virtual void initialize(const tDigChannelOrigin& origin, tStatus2& status);
    virtual void compile(tStatus2& status);
    virtual void setCoercedAndMarkVerified(tStatus2& status);
    // The primitives whose records hold the channel's lines.
    void setInputStreamID(u32 primitive) { input.primitive = primitive; }
    void setOutputStreamID(u32 primitive) { output.primitive = primitive; }

    const tText& getName() const { return name; }
    bool hasLine(const tLineCaps& line) const;
    // A channel type that is not digital gives kNoDigitalChannelType once, and leaves the direction as it was.
    tDigDirection getChannelType(tStatus2& status);
    tMemMapType getMemMapType(tStatus2& status);

    void setChildChannelExpert(iChannelExpert*, tStatus2&) override {} // the child is never used
    // A channel of a single line has the attributes of that line too.
    iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override;
    iAttribute* queryChannelAttributePtr(u32 id, std::u16string_view, tStatus2& status) override {
        return queryChannelAttributePtr(id, status);
    }
    iAttribute* queryLineAttributePtr(u32 id, std::u16string_view line, tStatus2& status) override;
    tObject* queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID wanted, tStatus2& status) override;
    tObject* queryChannelExpertInterfaceChainToChild(nZVORB100::tClassID wanted, tStatus2& status) override {
        return queryChannelExpertInterfaceChainToParent(wanted, status);
    }
    void exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;

    // The channel's own attributes, whatever its direction.
    iAttribute* getAttribute(u32 id, tStatus2& status) override;
    iAttribute* getAttribute(u32 id, std::u16string_view line, tStatus2& status) override {
        return queryLineAttributePtr(id, line, status);
    }

    const iInputExpression* getInputExpression(bool&, tStatus2&) override { return &input; }
    const iOutputExpression* getScaledOutputExpression(u32& count, tStatus2&) override {
        count = 1;
        return &output;
    }

  protected:
    virtual std::unique_ptr<tDigLineInfo> _createDigLineInfo(const tDigChannelOrigin& origin, const tLineCaps& line,
                                                             tStatus2& status);
    virtual void _setTristateDefaultAndRange(tAttribute<u32>& attribute, tStatus2& status);

    const tDigDeviceCapabilities* capabilities = nullptr;
    std::vector<std::unique_ptr<tDigLineInfo>> lines; // as the channel names them

  private:
    // The identity of tAttributeEnum<tChannelType> belongs to the plug-in, so the framework cannot use that class.
    struct tTypeAttribute final : tAttribute<i32> {
        explicit tTypeAttribute(u32 number) : tAttribute<i32>(number) {}
        bool _isEnumeration() const override { return true; }
    };

    std::array<nZVMEL200::tAttributeBase*, 5> getOwnAttributes() {
        return {&channelType, &physicalChannel, &tristate, &inputMemoryMapped, &outputMemoryMapped};
    }

    tText name;
    std::u16string fullName; // "Dev1/port0/line0:3"
    tLineTree* tree = nullptr;
    iChannelExpert* parent = nullptr;
    tDigDirection direction = tDigDirection::input;

    tTypeAttribute channelType{kChannelType};
    tAttribute<tText> physicalChannel{kPhysicalChannel};
    tAttribute<u32> tristate{kDITristate}, inputMemoryMapped{kDIMemoryMapped}, outputMemoryMapped{kDOMemoryMapped};
    tRange<std::u16string_view> onlyThisChannel; // a digital channel cannot be moved

    tLineInputExpression input;
    tLineOutputExpression output;
};

using tDigChannelExperts = std::vector<tOwned<tDigChannelExpert>>;

}

DECLARE_IDENTITY(nZVCDX100::tDigChannelExpert);
