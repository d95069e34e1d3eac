#include "plugin/module/physical_channel_supplier.h"

#include "framework/devices/hardware_configuration.h"
#include "framework/status/guard.h"
#include "framework/values/utf.h"

REGISTER_CLASS(nZVQLX100, tPhysicalChannelSupplier);
REGISTER_CLASS(nZVQLX100, tQIOPhysicalChannelSupplier);

namespace nZVQLX100 {
namespace {

using namespace nBoards;

tPhysicalChannelInfo describe(const tChannel& channel, const tDeviceDescriptor& board) {
    tPhysicalChannelInfo info;
    info.name = std::u16string_view(channel.name);
    for (const u32 code : codesOf(channel.wirings))
        info.terminalConfigurations.push_back(terminalConfigurationOf(code));
    for (const u32 code : codesOf(channel.measurements)) info.usageTypes.push_back(usageTypeOf(code));
    info.expertClass = board.getExpertClass(channel);
    info.index = channel.index;
    info.channelClass = static_cast<u32>(channel.channelClass);
    return info;
}

}

void tPhysicalChannelSupplier::supplyPhysicalChannels(const nZVORB100::tGUID& device,
                                                      std::vector<tPhysicalChannelInfo>& channels,
                                                      const tMHWConfiguration& configuration, tStatus2& status) {
    guarded(status, [&] {
        const u32 productID = configuration.getDeviceConfiguration().getProductNumber(device, status);
        const tDeviceDescriptor* const board = findDeviceDescriptor(productID, status);
        if (!board) return;
        const auto add = [&](const tChannel& channel) -> tPhysicalChannelInfo& {
            channels.push_back(describe(channel, *board));
            channels.back().device = device;
            return channels.back();
        };
        const tChannels& all = board->channels;
        for (const auto inputs : {all.inputs, all.calibration, all.internal})
            for (const tInputChannel& input : inputs) add(input);
        for (const tChannel& output : all.outputs) add(output);
        for (const tDigitalChannel& channel : all.digital) {
            tPhysicalChannelInfo& info = add(channel);
            info.isPort = channel.isPort();
            info.isLine = !info.isPort;
            info.portNumber = channel.index;
            info.lineNumber = channel.lineNumber;
            for (const tDigitalChannel& line : channel.getLines()) info.expansion.emplace_back(line.name);
            info.aliases = _getAliases(channel);
        }
        for (const auto others : {all.counters, all.functionGenerators})
            for (const tChannel& channel : others) add(channel);
        for (const tSupplyChannel& supply : all.powerSupplies) add(supply);
    });
}

std::vector<std::u16string> tQIOPhysicalChannelSupplier::_getAliases(const tDigitalChannel& channel) const {
    if (channel.isPort()) return {};
    std::vector<std::u16string> aliases{toUtf16("line" + std::to_string(channel.lineNumber))};
    if (channel.txf >= 0) aliases.push_back(toUtf16("TXF" + std::to_string(channel.txf)));
    return aliases;
}

}
