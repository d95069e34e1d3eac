// Which chain of experts serves a channel behind an accessory.

#include "framework/status/catalogue/terminals.h"
#include "plugin/accessories/channel_mapper.h"
#include "tests/board_fixture.h"

namespace nZVQLX100 {
namespace {

using nSimulation::tGUID;

class Mapper : public BoardFixture {
  protected:
    tConfiguredObject cable(u32 productID, u32 connector) {
        const tConfiguredObject connection = computer.cable(*board, productID, connector);
        const std::string name = std::to_string(count++);
        names[connection.guid] = "cable" + name;
        names[connection.references.at(tConnectionProperty::kAccessory)] = "accessory" + name;
        return connection;
    }
    // The experts behind the board's own, each with what it is bound to; or the error.
    std::string map(const std::u16string& channel) {
        names[board->getGUID()] = "board";
        status.clear();
        const tMHWConfiguration configuration({}, status);
        const nZVMHWCF100::tExpertChainEntry parent{board->getGUID(), {channel}, "tParent"};
        nZVMHWCF100::tExpertChain chain;
        tChildAccessoriesPhysicalChannelMapper().mapParentPhysicalChannel(configuration, parent, chain, status);
        if (status.isFatal()) return std::to_string(status.getCode()) + ' ' + listTextItems(status);
        EXPECT_EQ(chain.front(), parent);
        const std::map<std::string, std::string> kinds{{"nZVQLX100::tConnectionDeviceExpert", "pins"},
                                                       {"nZVQLX100::tCJCAccessoryDeviceExpert", "cjc"}};
        std::string text;
        for (const auto& link : std::span(chain).subspan(1)) {
            EXPECT_EQ(link.channels, parent.channels);
            text += (text.empty() ? "" : " ") + kinds.at(link.expertClass) + ':' + names.at(link.device);
        }
        return text;
    }

    std::map<tGUID, std::string> names;
    int count = 0;
};

TEST_F(Mapper, ChainsTheAccessoriesOfTheChannelsConnector) {
    constexpr u32 oneConnector = 0x70AF, twoConnectors = 0x70AA, builtIn = 0x7252;
    constexpr u32 both = 0x44A, pinsOnly = 0x454, sensorOnly = 0x493, neither = 0x45F, unknown = 0x1234;
    const struct {
        u32 board;
        std::vector<std::pair<u32, u32>> accessories;
        const char16_t* channel;
        const char* chain;
    } cases[]{
        {oneConnector, {}, u"ai3", ""},
        {oneConnector, {{both, 1}}, u"ai3", "pins:accessory0 cjc:cable0"},
        {oneConnector, {{pinsOnly, 0}, {both, 0}}, u"ai3", "pins:accessory0"},
        {oneConnector, {{unknown, 0}, {neither, 0}, {sensorOnly, 0}}, u"ai3", "cjc:cable2"},
        {oneConnector, {{sensorOnly, 0}, {both, 0}}, u"ai3", "pins:accessory1 cjc:cable0 cjc:cable1"},
        {oneConnector, {{both, 0}}, u"_aignd_vs_aignd", ""},
        {oneConnector, {{both, 0}}, u"port0/line1", ""},
        {oneConnector, {{both, 0}}, u"ai16", "-200170 30=ai16"},
        {twoConnectors, {{both, 0}, {pinsOnly, 1}}, u"ai15", "pins:accessory0 cjc:cable0"},
        {twoConnectors, {{both, 0}, {pinsOnly, 1}}, u"AI16", "pins:accessory1"},
        {twoConnectors, {{both, 1}}, u"ai0", ""},
        {builtIn, {}, u"ai3", "pins:board"},
        {builtIn, {}, u"ao0", ""},
        {builtIn, {{sensorOnly, 0}}, u"ai3", "pins:board cjc:cable0"},
        {builtIn, {{pinsOnly, 0}}, u"ai3", "pins:accessory0"},
    };
    for (const auto& [product, accessories, channel, chain] : cases) {
        board = &computer.plug({.productID = product});
        count = 0;
        for (const auto& [accessory, connector] : accessories) cable(accessory, connector);
        EXPECT_EQ(map(channel), chain) << toUtf8(channel) << " of " << std::hex << product;
    }
    EXPECT_EQ(computer.configuration.getDeviceName(board->getGUID(), status), u"Dev15");
}

TEST_F(Mapper, LetsTheFirstChildWithASayDecideOnTheSensor) {
    board = &computer.plug({.productID = 0x70AF});
    const tGUID neutral{{1}}, enabling{{2}}, disabling{{3}}, missing{{4}};
    constexpr u32 flag = tConnectionProperty::kEnablesColdJunction;
    computer.configuration.addObject({.guid = neutral, .objectClass = kNeutralChildClass, .numbers = {{flag, 0}}});
    computer.configuration.addObject({.guid = enabling, .numbers = {{flag, 7}}});
    computer.configuration.addObject({.guid = disabling, .numbers = {{flag, 0}}});
    tConfiguredObject connection = cable(0x493, 0);
    const std::pair<std::vector<tGUID>, const char*> cases[]{{{neutral, neutral}, "cjc:cable0"},
                                                             {{neutral, enabling, disabling}, "cjc:cable0"},
                                                             {{neutral, disabling, enabling}, ""},
                                                             {{neutral, missing}, "-50004 "}};
    for (const auto& [children, chain] : cases) {
        connection.children = children;
        computer.configuration.addObject(connection);
        EXPECT_EQ(map(u"ai1"), chain);
    }
}

TEST_F(Mapper, ReportsABoardThatItCannotFind) {
    board = &computer.plug({.productID = 0x1234});
    EXPECT_EQ(map(u"ai0"), "-223747 ");
    computer.configuration.beforeRead = [](tStatus2& reading) { raise(reading, kConfigurationUnavailable); };
    EXPECT_EQ(map(u"ai0"), "-209852 435=Ylvarseriesdoc");
}

}
}
