// The names of terminals as experts take them from users.

#include "plugin/experts/terminal_name.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

// The two GUIDs differ in their first field, which is enough for the comparisons with the own
// device below.
constexpr nZVORB100::tGUID kOwnDevice{{1}}, kOtherDevice{{2}};

struct tTwoDevices final : nZVORB100::tInterface<tTwoDevices, iTerminalUtilities> {
    // A name without a leading slash goes to the own device unchanged. Otherwise it must start
    // with one of two known device prefixes, of which substr(6) cuts the six characters. Another
    // device, such as Dev3, raises kUndefined, and so its case expects isOwn to be false.
    nZVMRU220::tTerminal resolve(std::u16string_view name, const nZVORB100::tGUID& own, tStatus2& status) override {
        if (!name.starts_with(u'/')) return {own, std::u16string(name)};
        if (name.starts_with(u"/Dev1/")) return {kOwnDevice, std::u16string(name.substr(6))};
        if (name.starts_with(u"/Dev2/")) return {kOtherDevice, std::u16string(name.substr(6))};
        raise(status, kUndefined);
        return {};
    }
    std::u16string getFullName(const nZVMRU220::tTerminal& terminal, tStatus2&) override {
        return (terminal.device == kOwnDevice ? u"/Dev1/" : u"/Dev2/") + terminal.name;
    }
};

TEST(TerminalName, IsTakenApartAndFoundOnItsDevice) {
    // Only the first slash splits a name: Dev1/port0/line3 keeps port0/line3 as its terminal. In
    // /ao1 the text before that slash is empty, yet it counts as a device, so the terminal is not
    // found on the own one.
    const struct {
        const char16_t* text;
        const char16_t* terminal;
        bool hasDevice, isChannel, isOwn;
    } cases[]{
        {u"AO0", u"AO0", false, true, true},
        {u"Dev1/ao0", u"ao0", true, true, true},
        {u"Dev2/ao0", u"ao0", true, true, false},
        {u"Dev3/ao0", u"ao0", true, true, false},
        {u"Dev1/TXF0", u"TXF0", true, false, true},
        {u"/ao1", u"ao1", true, true, false},
        {u"Dev1/port0/line3", u"port0/line3", true, true, true},
    };
    tTwoDevices terminals;
    tStatus2 status;
    const tDeviceDescriptor* board = findDeviceDescriptor(0x70B8, status);
    for (const auto& expected : cases) {
        const tTerminalName name = splitTerminalName(expected.text);
        EXPECT_EQ(name.terminal, expected.terminal);
        EXPECT_EQ(name.device.has_value(), expected.hasDevice);
        EXPECT_EQ(isTerminalInLists(name, *board), expected.isChannel);
        EXPECT_EQ(resolveTerminalName(name, kOwnDevice, terminals), expected.isOwn);
    }
    // The name has no device, so the own one is filled in. The result lacks the leading slash that
    // getFullName puts before Dev1.
    EXPECT_EQ(buildTerminalName(splitTerminalName(u"ao0"), kOwnDevice, terminals, status), u"Dev1/ao0");
    EXPECT_EQ(status.getCode(), 0);
}

}
}
