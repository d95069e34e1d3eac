#include "plugin/experts/scaling_channel_expert.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/broker/instance.h"
#include "framework/status/catalogue/channels.h"

namespace nZVQLX100 {

double tChannelExpertScaler::scale(double value, u32 selector, tScaling scaling, u32 parameter, u32* indicator,
                                   tStatus2& status) {
    if (status.isFatal()) return value;
    auto* below = getChildScaler(status);
    const auto ask = [&](iChannelExpertScaler* next, double known) {
        return next ? next->scale(known, selector, scaling, parameter, indicator, status) : known;
    };
    switch (scaling) {
    case tScaling::fromHereToLastChild:
        return ask(below, _scaleTowardsChild(value, selector, parameter, indicator, status));
    case tScaling::fromHereToFirstParent:
        return ask(parentScaler, _scaleTowardsParent(value, selector, parameter, indicator, status));
    case tScaling::fromFirstParentToHere:
        return _scaleTowardsChild(ask(parentScaler, value), selector, parameter, indicator, status);
    case tScaling::fromLastChildToHere:
        return _scaleTowardsParent(ask(below, value), selector, parameter, indicator, status);
    }
    return value;
}

void tChannelExpertScaler::findParentScaler(iChannelExpert* parentExpert, tStatus2& status) {
    if (status.isFatal() || !parentExpert) return;
    parentScaler = castTo<iChannelExpertScaler>(
        parentExpert->queryChannelExpertInterfaceChainToParent(&iChannelExpertScaler::___classID, status));
}

iChannelExpertScaler* tChannelExpertScaler::getChildScaler(tStatus2& status) {
    if (!childLookedUp) childScaler = findChildScaler(status);
    childLookedUp = true;
    return childScaler;
}

void tScalingChannelExpert::initialize(std::u16string_view name, nZVMEL200::iTaskFacade& owner,
                                       iChannelExpert* parentExpert, tStatus2& status) {
    tChannelExpert::initialize(name, owner, parentExpert, status);
    findParentScaler(parentExpert, status);
}

nZVORB100::tObject* tScalingChannelExpert::queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) {
    if (status.isFatal() || wanted != &iChannelExpertScaler::___classID) return nullptr;
    return static_cast<iChannelExpertScaler*>(this);
}

iChannelExpertScaler* tScalingChannelExpert::findChildScaler(tStatus2& status) {
    if (status.isFatal() || !child) return nullptr;
    return castTo<iChannelExpertScaler>(
        child->queryChannelExpertInterfaceChainToChild(&iChannelExpertScaler::___classID, status));
}

tLimits scaleLimits(iChannelExpertScaler& scaler, const tLimits& board, u32& isReversed) {
    constexpr u32 kOfMinimum = 0, kOfMaximum = 2, kLimits = 1; // selectors and parameter
    constexpr auto toUser = tScaling::fromHereToLastChild;
    u32 ignored = 0;
    tStatus2 dropped;
    return {scaler.scale(board.low, kOfMinimum, toUser, kLimits, &isReversed, dropped),
            scaler.scale(board.high, kOfMaximum, toUser, kLimits, &ignored, dropped)};
}

iChannelExpert* findChannelExpert(nZVMEL200::iTaskFacade* task, std::u16string_view channelName, tStatus2& status) {
    auto* channels = castTo<nZVMEL200::iChannelTaskFacade>(task, status);
    auto* channel = channels ? channels->getChannelExpert(channelName, status) : nullptr;
    if (status.isNotFatal() && !channel) raise(status, kNullPointer);
    return status.isFatal() ? nullptr : channel;
}

void _reportScaledRangeError(tAttribute<double>& attribute, iChannelExpert& channel, const tLimits& board,
                             const tLimits& users, bool isReversed, bool isInput, tStatus2& status) {
    const double value = attribute.getRequestedValue();
    if (!users.contain(value)) return;
    auto* scaleName = castToAttribute<tScaleNameAttribute>(
        channel.queryChannelAttributePtr(isInput ? kInputScaleName : kOutputScaleName, status), status);
    if (!scaleName) return;
    if (const auto& name = scaleName->getActualValue(status); !name.empty())
        return raise(status, kCustomScaleOutOfRange,
                     attribute.refused().between(users.low, users.high).add(tReportKey::customScaleName, name));
    const tTolerantValue reached{attribute.getActualValue(status)};
    const bool isBeyond = isReversed ? reached.isLess(board.low) : reached.isGreater(board.high);
    raise(status, isBeyond ? kScaledValueOutOfReach : kScaledValueOutOfRange, about(attribute.getID()).value(value));
}

void tScalingChannelExpert::_checkValueInRange(const tAttribute<double>& attribute, const f64kRange& limits,
                                               double tolerance, u32 counterpart, bool isInput, tStatus2& status) {
    const tLimits board{limits.minimum.getValue(status), limits.maximum.getValue(status)};
    if (status.isFatal()) return;
    if (board.contain(attribute.getRequestedValue(), tolerance)) return;

    tLimits users = board;
    u32 id = attribute.getID(), isReversed = 0;
    tStatus2 dropped;
    if (auto* scaler = getChildScaler(dropped)) {
        users = scaleLimits(*scaler, board, isReversed);
        if (isInput && tTolerantValue{users.high}.equals(users.low)) return raise(status, kConstantScale);
        if (users.low > users.high) {
            std::swap(users.low, users.high);
            id = counterpart;
        }
    }

    auto* channel = findChannelExpert(task, channelName, status);
    if (!channel) return;
    auto* usersAttribute = castToAttribute<tAttribute<double>>(channel->queryChannelAttributePtr(id, status), status);
    if (!usersAttribute) return;
    _reportScaledRangeError(*usersAttribute, *channel, board, users, isReversed != 0, isInput, status);
    raise(status, kValueNotAllowed, usersAttribute->refused().between(users.low, users.high));
}

}

REGISTER_CLASS(nZVQLX100, tChannelExpertScaler);
REGISTER_CLASS(nZVQLX100, tScalingChannelExpert);
