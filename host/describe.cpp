// Plugs in a simulated board, brings it up and says what it is.

#include "framework/attributes/catalogue/device.h"
#include "framework/devices/device_attributes.h"
#include "framework/devices/hardware_configuration.h"
#include "framework/runtime/driver_broker.h"
#include "framework/values/utf.h"
#include "host/name_lists.h"
#include "host/simulated_board.h"
#include "host/verb.h"

#include <iostream>

namespace {

using nSimulation::tBoard;

using tChannels = std::vector<tPhysicalChannelInfo>;

void printInputRanges(nZVMRL120::iDriverClient& client, bool measuresCurrent, tStatus2& status) {
    auto* device =
        nZVMRL120::queryInterface<nZVDCL100::iDeviceAttributes>(client, "nZVDCL100::iDeviceAttributes", status);
    if (!device) return;
    nZVAVL100::tValue<std::vector<double>> ranges; // their lower and upper limits in turns
    device->getAttribute(measuresCurrent ? kAICurrentRanges : kAIVoltageRanges, {}, ranges, status);
    std::cout << "  input ranges  ";
    const std::vector<double>& limits = ranges.get();
    const char* separator = " ";
    for (std::size_t i = limits.size(); i >= 2; i -= 2) { // the widest range comes last
        std::cout << separator << limits[i - 2] << " to " << limits[i - 1];
        separator = ", ";
    }
    std::cout << (measuresCurrent ? " A\n" : " V\n");
}

void printChannels(const tChannels& channels) {
    std::vector<std::string> names;
    for (const auto& channel : channels)
        if (!channel.isLine && !channel.name.starts_with(u'_')) // the latter are for the board itself
            names.push_back(toUtf8(channel.name));
    std::cout << "  channels       " << joinRanges(names) << '\n';
}

// A request that came several times in a row stands there once.
void printRequests(const tBoard& board) {
    std::cout << "\nWhat it was asked:\n";
    const auto& requests = board.log.getRequests();
    for (std::size_t i = 0, next = 0; i < requests.size(); i = next) {
        while (next < requests.size() && requests[next] == requests[i]) ++next;
        std::cout << "  " << requests[i].toString();
        if (next - i > 1) std::cout << ", " << next - i << " times";
        std::cout << '\n';
    }
}

void printDevice(const nZVORB100::tGUID& guid, const tDeviceDescriptor& product, tStatus2& status) {
    const auto client = tDriverBroker::createDriverClient(tDriverProxy(guid), status);
    if (client) client->checkDeviceIdentity(status);
    if (status.isFatal()) return;
    std::cout << "Dev1 is a " << product.getDisplayName() << '\n';
    tMHWConfiguration configuration("", status);
    const tChannels channels = configuration.getDeviceConfiguration().getPhysicalChannels(guid, status);
    if (product.analogInput) printInputRanges(*client, product.analogInput->shunt != 0.0, status);
    if (!channels.empty()) printChannels(channels);
}

void describe(tWords words, tStatus2& status) {
    const bool withLog = words.takeFlag("--log");
    tSimulatedBoard simulated(words, status);
    words.end();
    if (status.isFatal()) return;
    const tBoard& board = simulated.getBoard();
    printDevice(board.getGUID(), simulated.getProduct(), status);
    if (withLog) printRequests(board);
}

const tVerb verb("describe", "PRODUCT [--log]",
                 "brings up a simulated board, such as 0x70AF, and says what it is; --log adds what it was asked",
                 describe);

}
