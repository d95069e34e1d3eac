#include "plugin/digital/clocked/channel_group.h"

#include "framework/status/catalogue/channels.h"
#include "plugin/digital/clocked/channel_expert.h"
#include "plugin/digital/static_io/device_capabilities.h"
#include "plugin/experts/agreement.h"

namespace nZVQLX100 {
namespace {

constexpr u32 kUsualUSBRequestBytes = 32768;
// Of a group without channels.
constexpr i32 kInputCondition = i32(tInputDataTransferCondition::halfFull),
              kOutputCondition = i32(tOutputDataTransferCondition{10240});

}

void tCDIOChannelGroup::initialize(const nZVCDX100::tDigDeviceCapabilities& device,
                                   const nZVCDX100::tDigChannelExperts& experts, nZVCDX100::tLineTree& lines,
                                   tStatus2& status) {
    tChannelGroup::initialize(device, experts, lines, status);
    const auto* const known = castTo<tQIODigDeviceCapabilities>(&device, status);
    const tDeviceDescriptor* const board = known ? known->getDeviceRecord(status) : nullptr;
    if (!board || board->isPlugIn()) return;
    if (!board->clockedDigital || !board->clockedDigital->usbRequests) return raise(status, kUndefined);
    usualUSBRequests = board->clockedDigital->usbRequests->usual;
}

void tCDIOChannelGroup::compile(tStatus2& status) {
    tChannelGroup::compile(status);
    tCDIOTransfer agreed{{tCDIOTransfer::tMechanism::immediate},
                         {isOutput() ? kOutputCondition : kInputCondition},
                         {usualUSBRequests},
                         {kUsualUSBRequestBytes}};
    tUserChoice<u32> onboardMemoryOnly;
    for (const auto& each : *channels) {
        auto* const channel = castTo<tCDIOChannelExpert>(each.get(), status);
        if (!channel) return;
        std::vector<u32> differing;
        const auto merge = [&](const auto& attribute, auto& choice) {
            if (!agree(attribute, attribute.getRequestedValue(), choice, each == channels->front(), tSetBy::user))
                differing.push_back(attribute.getID());
        };
        const tCDIOTransferAttributes& own = isOutput() ? channel->outputTransfer : channel->inputTransfer;
        merge(own.mechanism, agreed.mechanism);
        merge(own.condition, agreed.condition);
        merge(own.usbRequests, agreed.usbRequests);
        merge(own.usbRequestBytes, agreed.usbRequestBytes);
        if (isOutput()) merge(channel->onboardMemoryOnly, onboardMemoryOnly);
        if (differing.empty()) continue;
        tReport report;
        for (const u32 id : differing) report.attributeID(id);
        return raise(status, kChannelsDiffer, report.ofDevice(capabilities->getGUID()).onChannel(channel->getName()));
    }
    tCDIOPlan* const plan = findPlan(*tree, status);
    if (!plan) return;
    (isOutput() ? plan->output : plan->input) = agreed;
    plan->onboardMemoryOnly = onboardMemoryOnly.value;
}

}
