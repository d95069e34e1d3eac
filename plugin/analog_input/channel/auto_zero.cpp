/*
 * Keeps a hidden channel that measures ground while the mode asks for a correction of every
 * sample, and subtracts its expression from that of the user's channel. A change of the mode
 * arrives in attributeChanged, which makes this channel an owner of the ground channel or ends
 * that; a groundName that is not empty records that the ownership is held. During a compile, the
 * mode is compared across channels and encoded for the scan list. For the scaling, wrapExpression
 * sets the minuend and refreshExpression the subtrahend.
 */
#include "plugin/analog_input/channel/auto_zero.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/broker/instance.h"
#include "framework/status/catalogue/channels.h"
#include "plugin/support/terminal_names.h"

namespace nZVQLX100 {

using nTerminals::kColdJunction, nTerminals::kGroundAgainstGround;

tAIAutoZeroSubExpert::~tAIAutoZeroSubExpert() {
    tStatus2 dropped;
    // Gives up the ownership of the ground channel, if it is held. A destructor has no caller to
    // report an error to, so the status is discarded.
    _removeGround(dropped);
}

void tAIAutoZeroSubExpert::initialize(const tInputDevice& inputDevice, std::u16string_view channelName,
                                      const tAITerminalSubExpert& channelTerminal, tQIOAttributeMap& attributes,
                                      tStatus2& status) {
    device = &inputDevice;
    terminal = &channelTerminal;
    owner = channelName;
    attributes.addAttributes({&mode, &groundName}, status);
    channels = castTo<nZVMEL200::iChannelTaskFacade>(&inputDevice.task, status);
    // Boards without an auto-zero still get both attributes, but there a change of the mode does
    // not add a ground channel.
    if (inputDevice.board.analogInput->conditioning.hasAutoZero) mode.setObserver(this);
}

bool tAIAutoZeroSubExpert::_isInternal() const {
    const std::u16string_view measured = terminal->getPhysicalChannel();
    // The cold junction is found anywhere in the name and in any case, while the ground has to be
    // the whole name.
    return findCaseInsensitive(measured, kColdJunction) >= 0 || measured == kGroundAgainstGround;
}

void tAIAutoZeroSubExpert::attributeChanged(const nZVMEL200::iAttribute&, nZVMEL200::iAttribute& attribute,
                                            tStatus2& status) {
    if (status.isFatal()) return;
    if (&attribute != &mode) return raise(status, kInternal);
    // An internal channel falls back to no auto-zero unless the user has set the mode; what the
    // user has set is left for getAutoZeroCode to judge.
    if (_isInternal() && mode.getState() != tAttributeState::byUser) mode.setActualValue(i32(tAutoZeroMode::none));
    switch (tAutoZeroMode(mode.getActualValue(status))) {
    case tAutoZeroMode::everySample: return _addGround(status);
    case tAutoZeroMode::none:
    case tAutoZeroMode::rescaleOnly: return _removeGround(status);
    }
    raise(status, kInternal, about(mode.getID()).value(tEnumValue(mode.getActualValue())));
}

void tAIAutoZeroSubExpert::_addGround(tStatus2& status) {
    // A name that is already there means the ownership is held, so a repeated call does not add it
    // twice.
    if (status.isFatal() || !groundName.getActualValue(status).empty()) return;
    // The name depends on the device alone, so channels of one device in a task share a ground
    // channel: the first one creates it, and later ones join as further owners.
    const std::u16string name = u"_" + device->name + u"/" + std::u16string(kGroundAgainstGround);
    if (channels->getChannelExpert(name, status))
        channels->addOwner(name, owner, status);
    else
        channels->createChannel({name, device->name, std::u16string(kGroundAgainstGround), u"_AICustomScale"}, owner,
                                status);
    ground = channels->getChannelExpert(name, status);
    if (status.isNotFatal() && !ground) raise(status, kUndefined, tReport().onChannel(name));
    groundName.setValue(tAttributeState::byExpert, name, status);
}

void tAIAutoZeroSubExpert::_removeGround(tStatus2& status) {
    if (status.isFatal() || !channels || groundName.getActualValue(status).empty()) return;
    channels->removeOwner(groundName.getActualValue(status), owner, status);
    // On a failure the name stays, so a later call tries again to give up the ownership.
    if (status.isFatal()) return;
    ground = nullptr;
    groundName.setValue(tAttributeState::byExpert, u"", status);
}

u32 tAIAutoZeroSubExpert::getAutoZeroCode(tStatus2& status) {
    if (status.isFatal()) return 0;
    // Works from the requested value, so the result does not depend on what an earlier compile has
    // put into the actual one.
    const i32 wanted = mode.getRequestedValue();
    if (_isInternal()) {
        constexpr i32 none = i32(tAutoZeroMode::none);
        if (mode.getState() == tAttributeState::byUser && wanted != none)
            raise(status, kValueNotAllowed,
                  about(mode.getID()).refused(tEnumValue(wanted)).add(tReportKey::allowedValues, tEnumValue(none)));
        else
            mode.setActualValue(none);
        return 0;
    }
    switch (tAutoZeroMode(wanted)) {
    case tAutoZeroMode::none: return 0;
    case tAutoZeroMode::rescaleOnly: return 1;
    case tAutoZeroMode::everySample: return 2;
    }
    raise(status, kUndefined, about(mode.getID()).value(tEnumValue(wanted)));
    return 0;
}

void tAIAutoZeroSubExpert::checkSharedMode(bool isFirst, i32& shared, tStatus2& status) {
    if (status.isFatal()) return;
    constexpr i32 none = i32(tAutoZeroMode::none);
    // While the shared mode is none, the next channel replaces it. With none, everySample, none
    // and rescaleOnly in turn, the second sets the mode, the third is ignored and the fourth
    // raises the error.
    if (isFirst || shared == none) {
        shared = mode.getRequestedValue();
        return;
    }
    const i32 own = mode.getActualValue(status);
    if (own != shared && own != none)
        raise(status, kAutoZeroModesDiffer,
              tReport()
                  .listed(mode.getID(), tEnumValue(shared))
                  .listed(mode.getID(), tEnumValue(mode.getRequestedValue())));
}

bool tAIAutoZeroSubExpert::_subtracts(tStatus2& status) {
    if (status.isFatal() || !device->board.analogInput->conditioning.hasAutoZero) return false;
    return tAutoZeroMode(mode.getActualValue(status)) == tAutoZeroMode::everySample;
}

const iInputExpression* tAIAutoZeroSubExpert::wrapExpression(const iInputExpression& scaled, tStatus2& status) {
    if (!_subtracts(status)) return &scaled;
    // Neither operand is copied: the difference is a member and points to the given expression, so
    // the result is valid only while both this object and that expression live.
    difference.setMinuend(&scaled);
    return &difference;
}

void tAIAutoZeroSubExpert::refreshExpression(bool& changed, tStatus2& status) {
    // Applies the same test as wrapExpression, so the subtrahend is fetched just when the
    // difference is in use.
    if (!_subtracts(status)) return;
    auto* found =
        ground ? ground->queryChannelExpertInterfaceChainToParent(&nZVMSEL200::iInputProviderExpert::___classID, status)
               : nullptr;
    auto* provider = castTo<nZVMSEL200::iInputProviderExpert>(found, status);
    if (provider) difference.setSubtrahend(provider->getInputExpression(changed, status));
}

}
