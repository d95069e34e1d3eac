// How the attributes of an expert get their ranges.

#include "framework/attributes/attribute.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/provider.h"
#include "framework/broker/instance.h"
#include "framework/values/utf.h"
#include "plugin/experts/attribute_map.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

// Creates range initializers by class name and checks what each one writes into a channel's
// attributes. A channel holds one attribute for each ID in this list, all reachable through its
// map, which is the only thing an initializer gets. For a cold junction this takes two passes: the
// first initializer stores the name of a second class, and that one sets the limits.
constexpr tAttributeList kIDs({kBuiltInSensor, kColdJunctionChannel, kSensorRangesClass, kColdJunctionCapability,
                               kMaximum, kMinimum, kOption6130, kCurrentShuntResistance});

struct tChannel {
    tChannel() {
        map.initialize(nullptr, kIDs);
        // The map refers to the members by address, so a channel has to stay where it was built.
        map.addAttributes({&sensor, &junction, &sensorClass, &needsJunction, &highest, &lowest, &shuntPlace, &shunt},
                          status);
    }
    void initializeBy(const std::string& className) {
        // A name that cannot be created skips the initializer and leaves the attributes untouched;
        // the test then learns of it from the status.
        if (const auto initializer = createInstanceOf<nZVMEL200::iAttributeRangeInitializer>(className, status))
            initializer->initialize(map, status);
    }

    tStatus2 status;
    tQIOAttributeMap map;
    tAttribute<i32> sensor{kBuiltInSensor}, needsJunction{kColdJunctionCapability}, shuntPlace{kOption6130};
    tAttribute<tCaseInsensitiveBasicString> junction{kColdJunctionChannel}, sensorClass{kSensorRangesClass};
    tAttribute<double> highest{kMaximum}, lowest{kMinimum}, shunt{kCurrentShuntResistance};
};

TEST(RangeInitializers, AColdJunctionNamesTheClassThatKnowsItsSensor) {
    for (const std::string accessory : {"TKB_100", "TKB_68", "TKC_68", "BNC_1870", "TB_4483"}) {
        SCOPED_TRACE(accessory);
        tChannel channel;
        channel.initializeBy("nZVQLX100::t" + accessory + "CJCChanARI");
        EXPECT_EQ(channel.junction.getActualValue(), u"");
        // Naming the sensor's class must not set any limit yet. Without this check the limits
        // below could come from the first initializer instead of the second.
        EXPECT_EQ(channel.highest.getState(), tAttributeState::neverSet);
        // The class name is stored as UTF-16 text, while instances are created from a UTF-8
        // string.
        channel.initializeBy(toUtf8(channel.sensorClass.getActualValue()));
        EXPECT_EQ(channel.status.getCode(), 0);
        EXPECT_EQ(channel.lowest.getActualValue(), 0.0);
        EXPECT_EQ(channel.highest.getActualValue(), 100.0);
    }
}

TEST(RangeInitializers, OtherChannelsOfAnAccessoryNameTheirColdJunction) {
    // The third accessory has its junction on ai7 instead of ai0, and the auto zero channel has
    // none. The last three differ only in the number that ends both the class and the junction.
    const std::pair<const char*, const char16_t*> junctions[]{
        {"tTKB_100AIChanARI", u"ai0"},          {"tTKB_68AIChanARI", u"ai0"},
        {"tTKC_68AIChanARI", u"ai7"},           {"tBNC_1870AIChanARI", u"ai0"},
        {"tTB_4483AutoZeroChanARI", u""},       {"tTB_4483AIChanCJC0ARI", u"_cjtemp0"},
        {"tTB_4483AIChanCJC1ARI", u"_cjtemp1"}, {"tTB_4483AIChanCJC2ARI", u"_cjtemp2"},
    };
    for (const auto& [name, junction] : junctions) {
        SCOPED_TRACE(name);
        tChannel channel;
        channel.initializeBy(std::string("nZVQLX100::") + name);
        EXPECT_EQ(channel.status.getCode(), 0);
        EXPECT_EQ(channel.junction.getActualValue(), junction);
        EXPECT_EQ(channel.sensorClass.getActualValue(), u"");
        // An empty text alone could also be a value within a range; the null shows that no range
        // was set either.
        EXPECT_EQ(channel.sensorClass.getRange(), nullptr);
    }
}

TEST(RangeInitializers, SensorsOfABoardLeaveTheColdJunctionAlone) {
    for (const char* sensor : {"nCurrentSensor", "nICTempSensor", "nDMMSensor"}) {
        SCOPED_TRACE(sensor);
        tChannel channel;
        channel.initializeBy(std::string("nZVQLX100::") + sensor + "::tSensorChannelARI");
        EXPECT_EQ(channel.status.getCode(), 0);
        // Exactly one of the two may be at its default: an initializer sets either the shunt
        // resistance or the upper limit, not both and not neither.
        EXPECT_NE(channel.shunt.isDefault(), channel.highest.isDefault());
        // Stricter than comparing with an empty text, since an initializer that wrote an empty
        // name would fail here.
        EXPECT_EQ(channel.junction.getState(), tAttributeState::neverSet);
    }
}

}
}
