/*
 * Links channel experts into a chain and searches it for an object that has a wanted interface.
 * Each expert asks its own queryExpertInterface first and turns to its neighbour only when that
 * gives null, so the nearest match wins. The links are plain pointers set from outside.
 */
#include "plugin/experts/channel_expert.h"

#include "plugin/support/channel_name.h"

namespace nZVQLX100 {

void tChannelExpert::initialize(std::u16string_view name, nZVMEL200::iTaskFacade& owner, iChannelExpert* parentExpert,
                                tStatus2&) {
    channelName = name;
    task = &owner;
    parent = parentExpert;
}

void tChannelExpert::setChildChannelExpert(iChannelExpert* newChild, tStatus2&) { child = newChild; }

nZVORB100::tObject* tChannelExpert::queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID wanted,
                                                                             tStatus2& status) {
    if (status.isFatal()) return nullptr;
    auto* own = queryExpertInterface(wanted, status);
    // The search ends with null at the expert that has no parent. It follows the parent links
    // alone, so it cannot turn back.
    return own || !parent ? own : parent->queryChannelExpertInterfaceChainToParent(wanted, status);
}

nZVORB100::tObject* tChannelExpert::queryChannelExpertInterfaceChainToChild(nZVORB100::tClassID wanted,
                                                                            tStatus2& status) {
    if (status.isFatal()) return nullptr;
    auto* own = queryExpertInterface(wanted, status);
    return own || !child ? own : child->queryChannelExpertInterfaceChainToChild(wanted, status);
}

void tChannelExpert::_addChannelNameToStatus(tStatus2& status) const { addChannelNameToStatus(channelName, status); }

}
