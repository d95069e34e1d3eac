// The defaults and ranges of the attributes of sensors.

#include "plugin/boards/attributes/sensor_lists.h"

#include "framework/attributes/attribute.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/experts/attribute_map.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

// Names the IDs of the five attributes in tChannelAttributes; an attribute added there needs its
// ID here as well.
constexpr tAttributeList kIDs({kMeasurementType, kTerminalConfiguration, kSensorRangesClass, kCoupling, kInputShunt});

// Holds the attributes that a channel's initializer is to fill in. The map is given the addresses
// of the fields, so an object should stay where it was built.
struct tChannelAttributes {
    tQIOAttributeMap map;
    tAttribute<i32> usage{kMeasurementType}, configuration{kTerminalConfiguration}, coupling{kCoupling};
    tAttribute<tCaseInsensitiveBasicString> rangeClass{kSensorRangesClass};
    tAttribute<double> shunt{kInputShunt};

    explicit tChannelAttributes(tStatus2& status) {
        // The map has to know its IDs before attributes are added to it.
        map.initialize(nullptr, kIDs);
        map.addAttributes({&usage, &configuration, &coupling, &rangeClass, &shunt}, status);
    }
};

TEST(SensorLists, GiveEachChannelWhatItsTerminalsTake) {
    using enum tUsageTypeAI;
    using enum tTerminalConfiguration;
    // usage and configuration are defaults, while usages, configurations and couplings count the
    // values that the range allows. On 0x70B8 ai0 starts as differential with three
    // configurations, AI8 as ground referenced with two.
    const struct {
        u32 product;
        std::u16string_view channel;
        tUsageTypeAI usage;
        std::size_t usages;
        tTerminalConfiguration configuration;
        std::size_t configurations, couplings;
        std::u16string_view rangeClass;
        double largestShunt;
    } cases[]{
        {0x70B8, u"ai0", voltage, 9, differential, 3, 1, u"", 1e9},
        {0x70B8, u"AI8", voltage, 9, groundReferenced, 2, 1, u"", 1e9},
        {0x7281, u"ai3", current, 1, differential, 1, 1, u"nZVQLX100::nCurrentSensor::tSensorChannelARI", 1e9},
        {0x70B8, u"_aignd_vs_aignd", voltage, 2, groundReferenced, 1, 1, u"", 1e9},
        {0x70B8, u"_boardTempSensor_vs_aignd", voltage, 2, groundReferenced, 1, 1,
         u"nZVQLX100::nICTempSensor::tSensorChannelARI", 1e9},
        {0x73A6, u"dmm", voltage, 8, differential, 1, 2, u"", 1e9},
        {0x73A6, u"_base", voltage, 1, differential, 3, 1, u"", 10000},
    };
    for (const auto& expected : cases) {
        tStatus2 status;
        const auto* board = findDeviceDescriptor(expected.product, status);
        // Stops the whole test, not just this row, because the pointer is followed next.
        ASSERT_TRUE(board);
        const auto* channel = findNamedEntry(board->channels, expected.channel);
        ASSERT_TRUE(channel) << std::hex << expected.product;
        // New for each row, so that nothing set for one channel can pass for the default of
        // another.
        tChannelAttributes attributes(status);
        getSensorChannelInitializer(*channel, status)(attributes.map, status);
        ASSERT_EQ(status.getCode(), 0);

        const auto countOf = [](const auto& attribute) {
            // std::get throws unless the range is a list of i32 values, so the kind of range is
            // checked along with its length.
            return std::get<nZVMEL200::tOneOf<i32>>(*attribute.getRange()).count;
        };
        EXPECT_EQ(attributes.usage.getActualValue(), i32(expected.usage));
        EXPECT_EQ(countOf(attributes.usage), expected.usages);
        EXPECT_EQ(attributes.configuration.getActualValue(), i32(expected.configuration));
        EXPECT_EQ(countOf(attributes.configuration), expected.configurations);
        EXPECT_EQ(countOf(attributes.coupling), expected.couplings);
        EXPECT_EQ(attributes.rangeClass.getActualValue(), expected.rangeClass);
        attributes.shunt.setValue(tAttributeState::byUser, expected.largestShunt, status);
        EXPECT_EQ(status.getCode(), 0);
        // Tells a wide range from a narrow one: 2 is accepted where 1e9 is, but refused for _base,
        // which takes 10000. It comes last because the refusal stays in the status.
        attributes.shunt.setValue(tAttributeState::byUser, 2, status);
        EXPECT_EQ(status.getCode(), expected.largestShunt == 1e9 ? 0 : kValueNotAllowed);
    }
}

TEST(SensorLists, KnowEveryAnalogInputOfEveryBoard) {
    for (const tDeviceDescriptor& board : nBoards::getDeviceDescriptors())
        for (const auto& channels : {board.channels.inputs, board.channels.calibration, board.channels.internal})
            for (const auto& channel : channels) {
                // Fresh for each channel, so one failure is reported for its own board and doesn't
                // carry over to the next.
                tStatus2 status;
                getSensorChannelInitializer(channel, status);
                EXPECT_EQ(status.getCode(), 0) << board.getDisplayName();
            }
    // A sensor that no board has where it stands.
    nBoards::tInputChannel channel = *nBoards::getDeviceDescriptors()[0].channels.inputs.begin();
    // Changes a copy, which leaves the table intact. No list fits sensor kind 3 on this channel,
    // so the request must fail instead of falling back to another list.
    channel.sensorKind = 3;
    tStatus2 status;
    getSensorChannelInitializer(channel, status);
    EXPECT_EQ(status.getCode(), kUnknownProduct);
}

}
}
