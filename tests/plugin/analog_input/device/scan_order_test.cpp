// The order of the entries of a scan list.

#include "plugin/analog_input/device/scan_order.h"

#include <gtest/gtest.h>
#include <map>
#include <string>

namespace nZVQLX100 {
namespace {

TEST(ScanOrder, FollowsTheCablesBetweenAccessories) {
    // Each channel is its accessory's key and that of its predecessor; a dash has no accessory.
    const std::map<std::u16string, std::u16string> cases{
        {u"X. ZY YX", u"X.YXZY"},           // the one in the middle comes last
        {u"X. -- YX ZY", u"X.--YXZY"},      // nothing to do
        {u"X. ZQ YX", u"X.YXZQ"},           // a predecessor that is not there
        {u"DC CB BA A.", u"A.BACBDC"},      // all the wrong way round
        {u"X. Y. -- PY QX", u"X.QXY.--PY"}, // two chains
    };
    for (const auto& [channels, expected] : cases) {
        std::vector<std::optional<tScanLink>> links;
        std::vector<std::u16string_view> names;
        for (std::size_t place = 0; place < channels.size(); place += 3) {
            const std::u16string_view name = std::u16string_view(channels).substr(place, 2);
            names.push_back(name);
            if (name == u"--")
                links.emplace_back();
            else
                links.push_back(tScanLink{name.substr(0, 1), name[1] == u'.' ? u"" : name.substr(1)});
        }
        std::u16string order;
        for (const std::size_t channel : chainByAccessories(links)) order += names[channel];
        EXPECT_EQ(order, expected);
    }
}

TEST(ScanOrder, GroupsNeighboursInEqualParts) {
    const std::map<std::string, u32> cases{{"aaaa", 4},    {"aabb", 2}, {"aabbbb", 2},   {"aaabbbbbb", 3},
                                           {"aaabbbb", 1}, {"abbb", 1}, {"aabbbbccd", 1}};
    for (const auto& [channels, period] : cases)
        EXPECT_EQ(findGroupingPeriod(static_cast<u32>(channels.size()),
                                     [&](u32 place) { return channels[place] == channels[place + 1]; }),
                  period)
            << channels;
}

}
}
