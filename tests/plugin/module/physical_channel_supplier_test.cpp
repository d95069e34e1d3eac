// The plug-in's channels, as the hardware configuration gives them to users.

#include "framework/attributes/catalogue/common_values.h"
#include "framework/devices/hardware_configuration.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

using tNames = std::vector<std::u16string>;
// The first GUID gets a product that has a descriptor, the second gets 0x7000, which has none.
constexpr nZVORB100::tGUID kBoard{{1}}, kStranger{{2}};

class PhysicalChannels : public testing::Test {
  protected:
    PhysicalChannels() {
        for (const auto& [guid, name, product] :
             {std::tuple(kBoard, u"Dev1", 0x70AFu), std::tuple(kStranger, u"Dev2", 0x7000u)})
            store.addDevice({.guid = guid,
                             .name = name,
                             .productNumber = product,
                             .channelSupplierClass = "nZVQLX100::tQIOPhysicalChannelSupplier"});
    }

    // Opens the configuration anew on each call, which destroys the previous one. The returned
    // reference is therefore good only until the next call and should be used within the same
    // statement. The name has to exist, because the search result is dereferenced directly.
    const tPhysicalChannelInfo& find(std::u16string_view name) {
        tMHWConfiguration& open = configuration.emplace("", status);
        const auto& channels = open.getDeviceConfiguration().getPhysicalChannels(kBoard, status);
        return *std::ranges::find(channels, name, &tPhysicalChannelInfo::name);
    }

    // Declared before the configuration so that it outlives it.
    tConfigurationStore store;
    tStatus2 status;
    std::optional<tMHWConfiguration> configuration;
};

TEST_F(PhysicalChannels, OfTheBaseSupplierHaveNoOtherNames) {
    const nZVORB100::tGUID guid{{3}};
    store.addDevice({.guid = guid,
                     .name = u"Dev3",
                     .productNumber = 0x70AF,
                     .channelSupplierClass = "nZVQLX100::tPhysicalChannelSupplier"});
    const auto& channels = configuration.emplace("", status).getDeviceConfiguration().getPhysicalChannels(guid, status);
    // Without this check the loop below would pass on an empty list and prove nothing.
    EXPECT_FALSE(channels.empty());
    for (const tPhysicalChannelInfo& channel : channels) EXPECT_EQ(channel.aliases, tNames());
}

TEST_F(PhysicalChannels, SayHowTheyAreWiredAndWhatElseTheyAreCalled) {
    using enum tTerminalConfiguration;
    EXPECT_EQ(find(u"ai0").terminalConfigurations,
              (std::vector{i32(differential), i32(senseReferenced), i32(groundReferenced)}));
    EXPECT_EQ(find(u"ai0").expertClass, "nZVQLX100::tAIDeviceExpert");
    EXPECT_EQ(find(u"ao1").usageTypes, std::vector{1100010322u});
    EXPECT_EQ(find(u"port1").expansion.back(), u"port1/line7");
    EXPECT_EQ(find(u"port1").aliases, tNames());
    for (int time = 0; time < 2; ++time) EXPECT_EQ(find(u"port1/line0").aliases, (tNames{u"line8", u"TXF0"}));
    EXPECT_EQ(find(u"port0/line3").lineNumber, 3u);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(PhysicalChannels, ExpandIntoLines) {
    // Names are matched without regard to case, but the lines come back in lower case. A range
    // that counts down keeps its direction. If any part is out of reach, as in line7:8, the whole
    // request fails and no line is returned.
    const struct {
        const char16_t* name;
        i32 code;
        tNames lines;
    } cases[] = {
        {u"PORT2/line5:6", 0, {u"port2/line5", u"port2/line6"}},
        {u"port2/line1:0", 0, {u"port2/line1", u"port2/line0"}},
        {u"port2/line7", 0, {u"port2/line7"}},
        {u"port2/line7:8", -200170, {}},
        {u"port3", -200170, {}},
        {u"ai0", -200170, {}},
        {u":", -200170, {}},
    };
    tMHWConfiguration open("", status);
    for (const auto& [name, code, lines] : cases) {
        // A status per case keeps the error of one row out of the next.
        tStatus2 expanding;
        EXPECT_EQ(open.getDeviceConfiguration().expandPortPhysicalChannel(kBoard, name, expanding), lines);
        EXPECT_EQ(expanding.getCode(), code);
    }
    EXPECT_EQ(open.getDeviceConfiguration().getNumLinesInPort(kBoard, u"port0", status), 8u);
}

TEST_F(PhysicalChannels, AreMissingWithAReason) {
    tMHWConfiguration open("", status);
    auto& devices = open.getDeviceConfiguration();
    // The device is found by name, in any case, even though its product is unknown; only listing
    // its channels fails.
    EXPECT_EQ(devices.getDeviceGuidByDeviceIdentifier(u"dev2", status), kStranger);
    EXPECT_TRUE(devices.getPhysicalChannels(kStranger, status).empty());
    EXPECT_EQ(status.getCode(), kUnknownProduct);
    tStatus2 unknown;
    // This GUID is not in the store, which gives a different error from a device whose product is
    // unknown.
    devices.getPhysicalChannels({{3}}, unknown);
    EXPECT_EQ(unknown.getCode(), -50401);
}

}
