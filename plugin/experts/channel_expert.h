#pragma once
// The base of all channel experts: the channel's name and the neighbours in the chain.

#include "framework/experts/channel_expert.h"
#include "framework/values/case_insensitive_string.h"

namespace nZVQLX100 {

using nZVMEL200::iChannelExpert;

class tChannelExpert : public nZVORB100::tInterface<tChannelExpert, iChannelExpert> {
  public:
    tChannelExpert() = default;
    tChannelExpert(const tChannelExpert&) = delete;
    tChannelExpert& operator=(const tChannelExpert&) = delete;

    // This is called once, before anything else. Neither task nor parent is owned, and the parent may be null.
    virtual void initialize(std::u16string_view name, nZVMEL200::iTaskFacade& owner, iChannelExpert* parentExpert,
                            tStatus2& status);
    void setChildChannelExpert(iChannelExpert* newChild, tStatus2& status) override;

    nZVORB100::tObject* queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID wanted, tStatus2& status) override;
    nZVORB100::tObject* queryChannelExpertInterfaceChainToChild(nZVORB100::tClassID wanted, tStatus2& status) override;

    // The object of this expert that has the interface, or null.
    virtual nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) = 0;

  protected:
    // Adds the channel's name to what a failure says, unless it names a channel already.
    void _addChannelNameToStatus(tStatus2& status) const;

    tCaseInsensitiveBasicString channelName;
    nZVMEL200::iTaskFacade* task = nullptr;
    iChannelExpert* parent = nullptr;
    iChannelExpert* child = nullptr;
};

}
