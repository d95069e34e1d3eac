#pragma once
// How the framework and the experts of one channel see each other. A channel of a task is served by a chain of experts:
// the first parent knows the signal as the board does, the last child as the user does, in the unit of a custom scale.

#include "framework/attributes/attribute_base.h"

namespace nZVMEL200 {

class iChannelExpert : public nZVORB100::tInterface<iChannelExpert, nZVORB100::tObject> {
  public:
    virtual void setChildChannelExpert(iChannelExpert* child, tStatus2& status) = 0;
    // The attribute, asked of the parents when the expert has none of that ID; null when none has it.
    virtual iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) = 0;
    virtual iAttribute* queryChannelAttributePtr(u32 id, std::u16string_view channelName, tStatus2& status) = 0;
    // The nearest object with that interface, from this expert on; null when there is none.
    virtual nZVORB100::tObject* queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID wanted,
                                                                         tStatus2& status) = 0;
    virtual nZVORB100::tObject* queryChannelExpertInterfaceChainToChild(nZVORB100::tClassID wanted,
                                                                        tStatus2& status) = 0;
    virtual void exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) = 0;
};

// The two places in a chain of experts between which a value is scaled. "Here" is the expert that is asked.
enum class tScaling : u32 {
    fromHereToLastChild = 0,
    fromHereToFirstParent = 1,
    fromFirstParentToHere = 2,
    fromLastChildToHere = 3
};

class iChannelExpertScaler : public nZVORB100::tInterface<iChannelExpertScaler, nZVORB100::tObject> {
  public:
    // Only the experts that scale interpret the selector, the parameter and the indicator; the others pass them along
    // the chain unchanged. The indicator may be null.
    virtual double scale(double value, u32 selector, tScaling scaling, u32 parameter, u32* indicator,
                         tStatus2& status) = 0;
};

// A channel that experts need beside those of the user.
struct tLocalChannelSpecification {
    std::u16string name, device, physicalChannel, scale;
};

// An interface of the task facade, reached by a cast.
class iChannelTaskFacade : public nZVORB100::tInterface<iChannelTaskFacade, nZVORB100::tObject> {
  public:
    // The last expert of the channel of that name; null when the task has none.
    virtual iChannelExpert* getChannelExpert(std::u16string_view channelName, tStatus2& status) = 0;

    // Such a channel stays in the task for as long as it has an owner: another channel, which uses it.
    virtual void createChannel(const tLocalChannelSpecification& channel, std::u16string_view owner,
                               tStatus2& status) = 0;
    virtual void addOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status) = 0;
    virtual void removeOwner(std::u16string_view channelName, std::u16string_view owner, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMEL200::iChannelExpert);
DECLARE_IDENTITY(nZVMEL200::iChannelExpertScaler);
DECLARE_IDENTITY(nZVMEL200::iChannelTaskFacade);
