// The attribute set of the USB carrier: its maps, the defaults that depend on the device, and its failures.

#include "framework/broker/byte_stream.h"
#include "framework/devices/configuration_store.h"
#include "framework/tasks/measurement_task.h"
#include "plugin/digitizer/graph/attribute_table.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/digitizer/graph/test_builder.h"

#include <set>

namespace {

using enum tAttributeScope;

class AttributeSet : public testing::Test {
  protected:
    tStatus2 status;
    tMeasurementTask task;
    tAttributes attributes;
};

// How many attributes of the table the framework knows from the start.
std::size_t countRegistered(std::span<const tAttributeRow> rows) {
    std::size_t count = 0;
    // The comparison counts as 0 or 1. Attributes of the processing group are left out, as they
    // are found only after registerAttribute().
    for (const tAttributeRow& row : rows) count += row.group != tSupportGroup::processing;
    return count;
}

// The carrier supports some groups, but for one attribute.
void checkUnsupported(const tAttributeMap& unsupported, std::span<const tAttributeRow> rows) {
    using enum tSupportGroup;
    // Processing is in this list although its attributes are not registered at first: they don't
    // appear as unsupported either.
    constexpr tSupportGroup supported[]{records,     referenceTrigger, startTrigger, sampleClock,
                                        calibration, general,          none,         processing};
    // Checks both directions: a row must be absent from the map if its group is supported, and
    // present otherwise. The one attribute excepted is unsupported in spite of its group.
    for (const tAttributeRow& row : rows)
        EXPECT_EQ(unsupported.find(row.id) == nullptr,
                  std::ranges::count(supported, row.group) != 0 && row.id != kAutoTriggerExtraTime)
            << row.id;
}

TEST_F(AttributeSet, FindsItsAttributesByID) {
    tConfiguredDigitizer().initialize(attributes, task, status);
    const std::size_t registered = countRegistered(getDeviceAttributeRows());
    std::size_t ofDevice = 0, ofChannels = 0;
    // Tries every number in the range instead of those in the table, so that an attribute found
    // under a wrong ID would upset the counts.
    for (u32 id = 0; id < 13000; ++id) {
        // The index has no meaning outside the channel scope: 5 and 0 lead to the same attribute,
        // and the device and timing scopes share one map.
        auto* const found = attributes.getAttribute(device, 5, id, status);
        EXPECT_EQ(found, attributes.getAttribute(timing, 0, id, status));
        ofDevice += found && found->getID(status) == id;
        for (const u32 index : {0, 1}) ofChannels += attributes.getAttribute(channel, index, id, status) != nullptr;
    }
    EXPECT_EQ(ofDevice, registered);
    EXPECT_EQ(ofChannels, 2 * countRegistered(getChannelAttributeRows()));
    // A lower bound of 213 + 72 = 285 that doesn't depend on the table, so rows lost from it would
    // be noticed here.
    EXPECT_GE(ofDevice + ofChannels, 213u + 2 * 36) << "software that sets them by number relies on each";
    checkUnsupported(attributes.getUnsupportedMap(), getDeviceAttributeRows());
    checkUnsupported(attributes.channel(1).getUnsupportedMap(), getChannelAttributeRows());

    // This attribute belongs to processing and can't be found until it is registered. Registering
    // it twice adds a single entry.
    EXPECT_FALSE(attributes.getAttribute(device, 0, kIQRate, status));
    attributes.registerAttribute(kIQRate);
    attributes.registerAttribute(kIQRate);
    EXPECT_EQ(attributes.getAttribute(device, 0, kIQRate, status), &attributes.get(kIQRate));
    EXPECT_EQ(attributes.getMap().size(), registered + 1);
    EXPECT_EQ(status.getCode(), 0);

    // With two channels, index 2 is one too many, and 3 is not a value of the scope. Lookup and
    // export have to report the same code, and the export must not write anything first.
    for (const auto& [scope, code] : {std::pair{channel, -224205}, {tAttributeScope{3}, -224206}}) {
        tStatus2 lookup, exported;
        nZVORB100::tByteWriter writer;
        EXPECT_FALSE(attributes.getAttribute(scope, 2, kMaximum, lookup));
        attributes.exportUserDesiredValues(scope, 2, writer, exported);
        EXPECT_EQ(lookup.getCode(), code);
        EXPECT_EQ(exported.getCode(), code);
        EXPECT_TRUE(writer.getBytes().empty());
    }
}

TEST_F(AttributeSet, TakesDefaultsFromItsVariant) {
    struct {
        // tuningWordB is the value expected of kFetchBufferAlignment.
        u32 variant, mostSamples, tuningWordB;
        bool supportsReferenceClock;
    } const cases[]{{1, 1048576, 4, true}, {2, 4194304, 1, true}, {3, 4194304, 4, false}};
    for (const auto& expected : cases) {
        // A set can be initialized just once, so each case needs a new one.
        tAttributes set;
        tConfiguredDigitizer().initialize(set, task, status, expected.variant);
        EXPECT_EQ(set[kDeviceVariant].getValue(status), expected.variant);
        EXPECT_EQ(set[kMaximumSamplesPerFetch].getValue(status), expected.mostSamples);
        EXPECT_EQ(set[kFetchBufferAlignment].getValue(status), expected.tuningWordB);
        EXPECT_EQ(set.getUnsupportedMap().find(kReferenceClockRate) == nullptr, expected.supportsReferenceClock);
        EXPECT_TRUE(set.getUnsupportedMap().find(kOption6649) && set.getUnsupportedMap().find(kAutoTriggerExtraTime));
    }
}

TEST_F(AttributeSet, TakesDefaultsFromItsDevice) {
    struct {
        // hasBackplane is also the value expected of kIsSimulated. The last row has a bus type
        // that differs from the other two and gets the bus code 0.
        u32 busType, busCode, hasBackplane;
        const char16_t *clock, *terminal;
    } const cases[]{{kUSBBusType, 4, 0, u"OnboardRefClk", u"/Dev1/PXI_Trig7"},
                    {12583, 2, 1, u"PXI_Clk", u"/Dev1/PXI_Clk"},
                    {1, 0, 0, u"OnboardRefClk", u"/Dev1/PXI_Trig7"}};
    std::set<u32> keys;
    for (const auto& expected : cases) {
        tAttributes set;
        tConfiguredDigitizer(expected.busType, expected.hasBackplane).initialize(set, task, status);
        EXPECT_EQ(set[kBusCode].getValue(status), expected.busCode);
        EXPECT_EQ(set[kOption8792].getValue(status), expected.hasBackplane);
        EXPECT_EQ(set[kIsSimulated].getValue(status), expected.hasBackplane);
        EXPECT_TRUE(set[kOption6583].getValue(status) == expected.clock);
        EXPECT_TRUE(set[kOption8793].getValue(status) == expected.terminal);
        EXPECT_TRUE(set.channel(1)[kDdcQSource].getValue(status) == u"1");
        // The numbers of the software triggers have to differ between sets as well as within one:
        // 3 sets with 4 triggers make the 12 keys expected below.
        for (const auto id :
             {kReferenceSoftwareTrigger, kArmSoftwareTrigger, kStartSoftwareTrigger, kAdvanceSoftwareTrigger})
            keys.insert(set[id].getValue(status));
    }
    EXPECT_EQ(keys.size(), 12u);
}

TEST_F(AttributeSet, FollowsAnotherDescription) {
    tConfiguredDigitizer on;
    tDigitizerDescription wide = describeUSB4471();
    // Both are defaults of the device, but they are checked at a channel, under kRawSampleSize and
    // kResolution. The resolution arrives there as a floating-point number.
    wide.deviceDefaults.insert(wide.deviceDefaults.end(), {{kSampleSize, 32}, {kDigitizerResolution, 14}});
    // With this group nothing is left unsupported at the channel.
    wide.supportedGroups.push_back(tSupportGroup::channelOptions);
    // Three channels instead of two, so index 2 is valid here.
    attributes.initialize(wide, task, on.guid, 3, *on.terminals, kUSB4471Variant, status);
    EXPECT_EQ(attributes[kChannelCount].getValue(status), 3u);
    EXPECT_EQ(attributes.channel(2)[kRawSampleSize].getValue(status), 32u);
    EXPECT_EQ(attributes.channel(2)[kResolution].getValue(status), 14.0);
    EXPECT_EQ(attributes.channel(2).getUnsupportedMap().size(), 0u);
}

// A preset node starts with one value and holds another that restoreDefault() brings forward: the
// mode reads 0 first and 1 afterwards.
TEST_F(AttributeSet, PresetsHaveACurrentAndAPendingValue) {
    tConfiguredDigitizer().initialize(attributes, task, status);
    EXPECT_EQ(attributes.ospTriggerEnable.getValue(status), 1u);
    EXPECT_EQ(attributes.ospTriggerMode.getValue(status), 0u);
    attributes.ospTriggerMode.restoreDefault(status);
    EXPECT_EQ(attributes.ospTriggerMode.getValue(status), 1u);
    EXPECT_EQ(attributes.ospTimebaseRate.getValue(status), 0.0);
    EXPECT_EQ(status.getCode(), 0);

    // This capability has no value yet. Reading it gives an empty result and an error.
    EXPECT_TRUE(readCapability(attributes.capabilities.alternateBandwidths, status).empty());
    EXPECT_EQ(status.getCode(), -224200);
}

TEST_F(AttributeSet, ExportsWhatASecondSetImports) {
    tConfiguredDigitizer on;
    tAttributes second;
    on.initialize(attributes, task, status);
    on.initialize(second, task, status);
    constexpr auto byUser = tAttributeState::byUser;
    // A value that needs more than 32 bits, to show that the export doesn't shorten it.
    attributes.get(kSamplesPerChannel).setValue(byUser, u64{1} << 40, status);
    attributes.get(kReferenceTriggerType).setValue(byUser, i32(tTriggerType::software), status);
    attributes.get(kDoneEventDestinations).setValue(byUser, {u"TXF1", u"TXF2"}, status);
    attributes.channel(1).get(kOption6663).setValue(byUser, {1.5, 2.5}, status);
    // Set through the node and not as the user, so it must not be exported: the second set still
    // has its default of 1e8 at the end.
    attributes[kSampleClockRate].setValue(5.0, status);

    // The index of 1 matters for the channel alone.
    for (const tAttributeScope scope : {device, channel}) {
        nZVORB100::tByteWriter writer;
        attributes.exportUserDesiredValues(scope, 1, writer, status);
        nZVORB100::tByteReader reader(writer.getBytes());
        // The entries read one after the other from the same bytes, so both sets must go through
        // their attributes in the same order.
        for (const auto& entry : scope == device ? second.getMap() : second.channel(1).getMap())
            entry.node->getAttribute()->importUserDesiredValue(reader, status);
    }
    EXPECT_EQ(second[kSamplesPerChannel].getValue(status), u64{1} << 40);
    EXPECT_EQ(second[kReferenceTriggerType].getValue(status), tTriggerType::software);
    EXPECT_EQ(second[kDoneEventDestinations].getValue(status).size(), 2u);
    EXPECT_EQ(second.channel(1)[kOption6663].getValue(status), (tNumbers{1.5, 2.5}));
    EXPECT_EQ(second[kSampleClockRate].getValue(status), 1e8);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(AttributeSet, IsInitializedOnceAndWholly) {
    const auto terminals = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities("");
    // Three states, since each of these calls is expected to fail in its own way.
    tStatus2 noStore, noDevice, again;
    // No configured device exists yet, so this fails for want of a configuration. The next attempt
    // comes after one has been set up, but with an empty GUID that it doesn't contain.
    attributes.initialize(describeUSB4471(), task, {}, 2, *terminals, 99, noStore);
    EXPECT_TRUE(noStore.isFatal());
    tConfiguredDigitizer on;
    attributes.initialize(describeUSB4471(), task, {}, 2, *terminals, 99, noDevice);
    EXPECT_EQ(noDevice.getCode(), -50401);
    // Neither failure leaves attributes or channels behind, which is why the same set can be
    // initialized below.
    EXPECT_EQ(attributes.getMap().size() + attributes.getChannelCount(), 0u);

    on.initialize(attributes, task, status);
    // The refused call asks for variant 2, and the 99 of the first one must remain.
    on.initialize(attributes, task, again, 2);
    EXPECT_EQ(again.getCode(), -224202);
    EXPECT_EQ(attributes[kDeviceVariant].getValue(status), 99u);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(AttributeSet, SurvivesEveryFailedAllocation) {
    tConfiguredDigitizer on;
    std::size_t found = 0;
    sweepAllocations(
        [&](tStatus2& own) {
            tAttributes set;
            guarded(own, [&] { on.initialize(set, task, own); });
            // Stands outside the guarded call so that it is reached after a failure too. The set
            // then has to be empty, not partly filled.
            found = set.getMap().size();
        },
        [&](bool hasSucceeded) { EXPECT_EQ(found, hasSucceeded ? countRegistered(getDeviceAttributeRows()) : 0); });
}

}
