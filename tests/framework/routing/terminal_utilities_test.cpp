// Completing the name of a terminal, and finding its device.

#include "framework/routing/terminal_utilities.h"

#include "framework/devices/configuration_store.h"

#include <gtest/gtest.h>

namespace {

// Terminal names are completed and split against a store with two devices. A name with a leading
// slash carries its device, and a plain one gets the default device, here Dev1. Special names such
// as NONE or OnboardClock stay as they are and have no device.
constexpr nZVORB100::tGUID kOwn{{1}}, kOther{{2}};

TEST(TerminalUtilities, CompleteNamesOnceAndFindTheirDevices) {
    // No call below takes the store as an argument although names resolve to its devices, so keep
    // it in scope for the whole test.
    tConfigurationStore store;
    store.addDevice({.guid = kOwn, .name = u"Dev1"});
    store.addDevice({.guid = kOther, .name = u"Dev2"});
    const auto terminals = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities("");

    const struct {
        const char16_t *name, *fullName, *terminal;
        nZVORB100::tGUID device;
    } cases[]{
        {u"TXF0", u"/Dev1/TXF0", u"TXF0", kOwn},
        {u"ai/StartTrigger", u"/Dev1/ai/StartTrigger", u"ai/StartTrigger", kOwn},
        {u"/dev2/ai/SampleClock", u"/Dev2/ai/SampleClock", u"ai/SampleClock", kOther},
        {u"Dev2/TXF0", u"/Dev1/Dev2/TXF0", u"Dev2/TXF0", kOwn},
        {u"", u"", u"", {}},
        {u"NONE", u"NONE", u"NONE", {}},
        {u"OnboardClock", u"OnboardClock", u"OnboardClock", {}},
    };
    tStatus2 status;
    for (const auto& expected : cases) {
        const auto terminal = terminals->resolve(expected.name, kOwn, status);
        EXPECT_EQ(terminal.name, expected.terminal);
        EXPECT_EQ(terminal.device, expected.device);
        const auto fullName = terminals->getFullName(expected.name, kOwn, status);
        EXPECT_EQ(fullName, expected.fullName);
        // Completing a full name again, even with the other default device, must change nothing:
        // /Dev1/TXF0 does not move to Dev2.
        EXPECT_EQ(terminals->getFullName(fullName, kOther, status), fullName);
    }
    EXPECT_TRUE(terminals->isSameTerminal(u"txf0", u"/DEV1/TXF0", kOwn, status));
    EXPECT_FALSE(terminals->isSameTerminal(u"TXF0", u"/Dev2/TXF0", kOwn, status));
    EXPECT_FALSE(terminals->isSameTerminal(u"", u"OnboardClock", kOwn, status));
    EXPECT_EQ(status.getCode(), 0);

    // Equal names of an unknown device do not count as the same terminal. This comes last because
    // the status keeps the error.
    EXPECT_FALSE(terminals->isSameTerminal(u"/Dev3/TXF0", u"/Dev3/TXF0", kOwn, status));
    EXPECT_EQ(status.getCode(), -50401);
}

}
