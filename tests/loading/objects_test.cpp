// Objects of the plug-in in the hands of a host that knows the framework's interfaces only.

#include "framework/devices/hardware_configuration.h"
#include "framework/platform/module_loader.h"
#include "framework/runtime/network_version.h"
#include "framework/runtime/primitive_settings.h"
#include "framework/status/catalogue/terminals.h"
#include "framework/status/describe.h"
#include "tests/copy_of.h"

#include <gtest/gtest.h>

namespace {

using nZVMRL100::iPrimitiveSettings;
using nZVORB100::iCloneable;
using nZVORB100::tObject;

class Objects : public ::testing::Test {
  protected:
    tStatus2 status;
    tModule plugin{PLUGIN_FILE, status};
};

TEST_F(Objects, ShowEveryInterfaceThatTheyHave) {
    const auto object = createInstanceOf<tObject>("nZVQLR100::tAnalogTriggerSettings", status);
    auto* const settings = castTo<iPrimitiveSettings>(object.get(), status);
    auto* const cloneable = castTo<iCloneable>(object.get(), status); // two bases further down
    ASSERT_EQ(status.getCode(), 0);
    EXPECT_EQ(castTo<iPrimitiveSettings>(cloneable), settings);
    EXPECT_EQ(castTo<tObject>(settings), object.get());

    settings->setRuntimePrimitiveID(7, status);
    const auto copy = copyOf(*settings, status); // made and cast on both sides
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->getRuntimePrimitiveID(status), 7u);

    EXPECT_FALSE(castTo<nZVWQRPCServer100::iNetworkVersion>(object.get(), status));
    EXPECT_EQ(status.getCode(), kWrongInterface);
}

TEST_F(Objects, AreNotMadeWhereTheyCannotBeUsed) {
    const struct {
        const char* name;
        i32 before, after;
    } cases[] = {
        {"nZVQLR100::tNetworkVersion", 0, kWrongInterface}, // made, but no settings; the sanitizer sees it go
        {"nZVQLR100::tNetworkVersion", -1, -1},
        {"nZVQLX100::iCapsProvider", 0, kNotInstantiable},
        {"nZVQLX100::iCapsProvider", 5, kNotInstantiable},
        {"nZVQLX100::iCapsProvider", -1, -1},
        {"nZVQLR100::tNoSuchClass", 0, kUndefined},
    };
    for (const auto& [name, before, after] : cases) {
        tStatus2 making(before);
        EXPECT_FALSE(createInstanceOf<iPrimitiveSettings>(name, making)) << name;
        EXPECT_EQ(making.getCode(), after) << name;
    }
}

TEST(Failure, OutlivesThePluginThatReportedIt) {
    tStatus2 status;
    {
        const tModule plugin(PLUGIN_FILE, status);
        tConfigurationStore store;
        store.addDevice({.guid = {{1}}, .name = u"Dev1", .productNumber = 0x70AF});
        store.beforeRead = [](tStatus2& reading) { raise(reading, kConfigurationUnavailable); };
        nZVMHWCF100::tExpertChain chain;
        createInstanceOf<nZVMHWCF100::iParentPhysicalChannelMapper>("nZVQLX100::tChildAccessoriesPhysicalChannelMapper",
                                                                    status)
            ->mapParentPhysicalChannel(tMHWConfiguration({}, status), {{{1}}, {u"ai0"}, ""}, chain, status);
    }
    EXPECT_NE(describe(status).find(u"Ylvarseriesdoc"), std::u16string::npos);
}

TEST_F(Objects, OfAClassThatIsMissingAreNamedInTheFailure) {
    EXPECT_FALSE(createInstanceOf<tObject>("nZVQLR100::tNoSuchClass", status));
    EXPECT_NE(describe(status).find(u"\"nZVQLR100::tNoSuchClass\""), std::u16string::npos);
}

}
