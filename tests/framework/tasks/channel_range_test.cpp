// Expanding a range of channels, such as "ai0:3", into names.

#include "framework/tasks/channel_range.h"

#include "tests/board_fixture.h"

namespace {

using ChannelRange = BoardFixture;
using tNames = std::vector<std::u16string>;

TEST_F(ChannelRange, AnExpressionStandsForSeveralNames) {
    const std::pair<std::u16string_view, tNames> cases[]{{u"Dev1/ai9:11", {u"Dev1/ai9", u"Dev1/ai10", u"Dev1/ai11"}},
                                                         {u"ai1:0", {u"ai1", u"ai0"}},
                                                         {u"ai3:3", {u"ai3"}},
                                                         {u"ai3", {u"ai3"}},
                                                         {u"ai:3", {u"ai:3"}},
                                                         {u"ai0:999999", {u"ai0:999999"}}};
    for (const auto& [expression, names] : cases) EXPECT_EQ(nZVMEL200::expandChannelRange(expression), names);
}

TEST_F(ChannelRange, ATaskGetsAllChannelsOrNone) {
    plug(0x70AF);
    tMeasurementTask task;
    EXPECT_EQ(addChannels(task, u"Dev1/ai0:1", u"in1:2", status), (tNames{u"in1", u"in2"}));
    EXPECT_EQ(addChannels(task, u"Dev1/ai15:16", u"", status), tNames());
    EXPECT_EQ(status.getCode(), -200170);
    EXPECT_EQ(task.getChannelNames(), (tNames{u"in1", u"in2"}));
}

}
