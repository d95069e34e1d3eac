#include "plugin/accessories/channel_mapper.h"

#include "framework/devices/hardware_configuration.h"
#include "framework/status/catalogue/channels.h"
#include "framework/status/catalogue/terminals.h"
#include "framework/status/guard.h"
#include "framework/status/report.h"
#include "framework/values/case_folding.h"
#include "plugin/accessories/accessory_table.h"
#include "plugin/support/find_record.h"

REGISTER_CLASS(nZVQLX100, tChildAccessoriesPhysicalChannelMapper);

namespace nZVQLX100 {
namespace {

using namespace nZVMHWCF100;

constexpr const char *kConnectionExpert = "nZVQLX100::tConnectionDeviceExpert",
                     *kCJCExpert = "nZVQLX100::tCJCAccessoryDeviceExpert";

// The name is empty on a board with a single connector. Nothing for an internal channel, and on an error.
std::optional<std::u16string_view> findConnector(const tDeviceDescriptor& board, const std::u16string& channel,
                                                 tStatus2& status) {
    if (const nBoards::tInputChannel* input = findNamedEntry(board.channels, channel)) {
        if (input->channelClass == nBoards::tChannelClass::internal) return {};
        const auto pinout = board.connector->pinout;
        if (pinout.empty()) return u"";
        if (const auto* pin = findRecordByKey(pinout, &nBoards::tPin::terminal, static_cast<i32>(input->index)))
            return pin->connector;
    }
    raise(status, kNoSuchPhysicalChannel, tReport().add(tReportKey::physicalChannel, channel));
    return {};
}

bool isOnConnector(const IwqsObjectEZPtr& connection, std::u16string_view connector, tStatus2& status) {
    return getConnectorName(connection.getU32Property(tConnectionProperty::kConnectorNumber, status)) == connector;
}

// The first child that is not neutral decides.
bool usesColdJunction(const IwqsObjectEZPtr& connection, tStatus2& status) {
    for (const IwqsObjectEZPtr& child : connection.getChildren(status))
        if (!child.isOfClass(kNeutralChildClass, status))
            return child.getU32Property(tConnectionProperty::kEnablesColdJunction, status) != 0;
    return status.isNotFatal();
}

void addAccessories(const tDeviceConfiguration& devices, const tDeviceDescriptor& board,
                    const tExpertChainEntry& parent, tExpertChain& chain, tStatus2& status) {
    const std::u16string& channel = parent.channels.front();
    const auto addConnection = [&](const nZVORB100::tGUID& boundTo) {
        if (status.isNotFatal()) chain.insert(chain.begin() + 1, {boundTo, {channel}, kConnectionExpert});
    };
    const auto connected = devices.getConnectedAccessoriesForDevice(parent.device, status);
    if (!connected.empty()) {
        const tConfigurationStore* const store = devices.getStorage(status);
        const auto connector = findConnector(board, channel, status);
        if (!store || !connector) return;
        for (const auto& [guid, connection] : connected) {
            const auto* const accessory = findAccessoryDescription(devices.getProductNumber(guid, status), &board);
            if (status.isFatal()) return;
            if (!accessory) continue;
            if (!connector->empty() && !isOnConnector(store->getObject(connection, status), *connector, status))
                continue;
            if (accessory->hasConnection) addConnection(guid);
            if (accessory->cjc && usesColdJunction(store->getObject(connection, status), status))
                chain.push_back({connection, {channel}, kCJCExpert});
            if (accessory->hasConnection) return;
        }
    }
    if (board.hasBuiltInTerminals()) addConnection(parent.device);
}

}

void tChildAccessoriesPhysicalChannelMapper::mapParentPhysicalChannel(const tMHWConfiguration& configuration,
                                                                      const tExpertChainEntry& parent,
                                                                      tExpertChain& chain, tStatus2& status) {
    guarded(status, [&] {
        chain.push_back(parent);
        if (parent.channels.empty() || findCaseInsensitive(parent.channels.front(), u"ai") < 0) return;
        const tDeviceConfiguration& devices = configuration.getDeviceConfiguration();
        if (const auto* board = findDeviceDescriptor(devices.getProductNumber(parent.device, status), status))
            addAccessories(devices, *board, parent, chain, status);
        else if (status.getCode() == kConfigurationUnavailable)
            status.setDescription(tReport().add(tReportKey::helpTopic, u"Ylvarseriesdoc"));
    });
}

}
