#pragma once
// The base of an accessory's channel experts, which wrap the channel of their parent and leave to it what they do not
// have themselves.

#include "plugin/experts/channel_expert.h"

namespace nZVQLX100 {

class tAccessoryChannelExpert : public tChannelExpert {
  public:
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override {
        return parent ? parent->queryChannelAttributePtr(id, status) : nullptr;
    }
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, std::u16string_view name, tStatus2& status) override {
        return parent ? parent->queryChannelAttributePtr(id, name, status) : nullptr;
    }
    void exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override {
        if (parent) parent->exportChannelAttributes(writer, status);
    }
    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID, tStatus2&) override { return nullptr; }

    // The channel is compiled after its parent.
    virtual void compile(tStatus2&) {}

    const tCaseInsensitiveBasicString& getName() const { return channelName; }
};

}
