// The task facades and their setters, on channels that have every attribute, and on a board.
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/reading.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/devices/physical_channel.h"
#include "plugin/boards/input_ranges.h"
#include "plugin/calibration/procedure/attribute_setters.h"
#include "plugin/calibration/procedure/task_facades.h"
#include "tests/plugin/calibration/procedure/bench.h"

#include <set>

namespace {

using namespace nZVCALPR4QLR100;
using namespace nZVMEL200;
using tIDs = std::vector<u32>;

// clang-format off
const std::set<u32> kDoubles{kMaximum, kMinimum, kExcitationValue, kInputShunt, kOption4144, kBridgeResistance,
    kOption12660, kOutputMaximum, kOutputMinimum, kGeneratorFrequency, kTimebaseRate, kSampleClockRate,
    kOutputResolution};
// An ID in none of the three sets becomes an i32 attribute, apart from kSamplesPerChannel, which
// is a u64. An attribute of another type that the facades start to use has to be entered in its
// set.
const std::set<u32> kUnsigned{kOption10765, kOption10766, kOption12217, kOption12221, kFilterEnable, kOption12659,
    kOption12662, kGeneratorAmplitudeCode, kGeneratorDutyCycleCode, kGeneratorOffsetCode, kOption10862, kOption12758,
    kOption12771, kOption10748, kCalibrationItem};
const std::set<u32> kTexts{kInputSource, kTimebaseSource};
// clang-format on
tIDs storedIDs;
// The one ID that the simulated device and its channels answer with null. It is global, so the
// fixture sets it back to 0 before each test.
u32 lackedID;

// Behaves as a plain attribute but first notes its ID in storedIDs, which gives the tests the
// order of the stores across the device and its channels.
template <class T> struct tNotingAttribute : tAttribute<T> {
    using tAttribute<T>::tAttribute;
    // The ID is noted before the base class decides, so a store that is refused counts as well.
    u32 setValue(tAttributeState newState, const T& value, tStatus2& status) override {
        storedIDs.push_back(this->getID());
        return tAttribute<T>::setValue(newState, value, status);
    }
};

// Makes attributes as they are asked for.
struct tAnyAttributes {
    // Creates an attribute on the first request and returns the same object from then on, so a
    // value set through one query is found by the next.
    iAttribute* get(u32 id) {
        if (id == lackedID || id == kSensorRangesClass) return nullptr; // the latter would name a sensor
        auto& attribute = all[id];
        if (attribute) return attribute.get();
        if (kDoubles.contains(id))
            attribute = std::make_unique<tNotingAttribute<double>>(id);
        else if (kUnsigned.contains(id))
            attribute = std::make_unique<tNotingAttribute<u32>>(id);
        else if (kTexts.contains(id))
            attribute = std::make_unique<tNotingAttribute<tText>>(id);
        else if (id == kSamplesPerChannel)
            attribute = std::make_unique<tNotingAttribute<u64>>(id);
        else
            attribute = std::make_unique<tNotingAttribute<i32>>(id);
        // Done once, on creation: task must be set before the first request, or the attribute
        // keeps a null owner.
        attribute->setOwner(task);
        return attribute.get();
    }

    iTaskFacade* task = nullptr;
    // The attributes live on the heap, so the pointers handed out stay valid while the map grows.
    std::map<u32, std::unique_ptr<tAttributeBase>> all;
};

// A channel that answers for nearly any attribute ID and has nothing else: queries by name and for
// experts up or down the chain give null.
struct tAnyChannel final : nZVORB100::tInterface<tAnyChannel, iChannelExpert> {
    void setChildChannelExpert(iChannelExpert*, tStatus2&) override {}
    iAttribute* queryChannelAttributePtr(u32 id, tStatus2&) override { return attributes.get(id); }
    iAttribute* queryChannelAttributePtr(u32, std::u16string_view, tStatus2&) override { return nullptr; }
    tObject* queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID, tStatus2&) override { return nullptr; }
    tObject* queryChannelExpertInterfaceChainToChild(nZVORB100::tClassID, tStatus2&) override { return nullptr; }
    void exportChannelAttributes(nZVORB100::iObjectWriter&, tStatus2&) override {}

    tAnyAttributes attributes;
};

// Plays two parts under one registered name: it supplies the physical channels, and it is the
// device expert that the task then creates for them.
struct tAnyDevice final : tRegistered<tAnyDevice, iDeviceExpert, nZVMHWCF100::iPhysicalChannelSupplier> {
    void supplyPhysicalChannels(const nZVORB100::tGUID& device, std::vector<tPhysicalChannelInfo>& list,
                                const tMHWConfiguration&, tStatus2&) override {
        // Three channels, so that a range such as Dev1/ch0:2 can have a failing one in the middle.
        for (const char16_t* name : {u"ch0", u"ch1", u"ch2"}) {
            auto& channel = list.emplace_back();
            channel.device = device;
            channel.name = name;
            channel.expertClass = "tAnyDevice";
        }
    }
    // Has to come before createChannel(), which copies this task pointer into the new channel.
    void initialize(iTaskFacade& task, IwqsObjectEZPtr, tStatus2&) override { attributes.task = &task; }
    iChannelExpert* createChannel(std::u16string_view, const tPhysicalChannelConfigurationItr&, tStatus2&) override {
        channels.emplace_back().attributes.task = attributes.task;
        return &channels.back();
    }
    iAttribute* queryDeviceAttributePtr(u32 id, tStatus2&) override { return attributes.get(id); }
    tObject* queryExpertInterface(nZVORB100::tClassID, tStatus2&) override { return nullptr; }
    void setParentExpert(iDeviceExpert&, tStatus2&) override {}
    void addChildExpert(iDeviceExpert&, tStatus2&) override {}
    void disableChannel(std::u16string_view, tStatus2&) override {}
    void exportDeviceAttributes(nZVORB100::iObjectWriter&, tStatus2&) override {}
    void analyzeChannels(tStatus2&) override {}
    void analyzeTiming(tStatus2&) override {}
    void compile(tStatus2&) override {}

    tAnyAttributes attributes;
    // A list, because createChannel() returns a pointer to its last element, and later additions
    // must not move it.
    std::list<tAnyChannel> channels;
};
// Makes the class known by the name that the fixture writes into channelSupplierClass and the
// supplier into expertClass.
const nZVORB100::tRegistration<tAnyDevice> anyDevice("tAnyDevice");

// Fixture that adds a device whose channels come from tAnyDevice. create() gives a facade a task
// with voltage channels, and configure() hands it a context and reports which attributes it set.
class Facades : public Bench {
  protected:
    Facades() {
        lackedID = 0;
        // A copy of the device configured last, so that apart from the channel classes it is
        // described like a real one.
        tConfiguredDevice configured = computer.configuration.getDevices().back();
        configured.channelSupplierClass = "tAnyDevice";
        configured.channelMapperClass.clear();
        computer.configuration.addDevice(std::move(configured));
    }
    // May be called on a facade that has a task already; the new task then takes its place.
    tMeasurementTask& create(tCalibrationTaskFacade& facade, std::u16string_view channels = u"Dev1/ch0") {
        facade.createTask({}, status);
        facade.createChannel(channels, i32(tUsageTypeAI::voltage), status);
        return *facade.getTask(status);
    }
    // Each attribute has its own number as its value. Gives those that were stored.
    tIDs configure(tCalibrationTaskFacade& facade, const tIDs& ids) {
        tCalibrationContext context;
        for (const u32 id : ids) context.setValue(id, id, status);
        // Creating the channels stores attributes too, and those must not be counted.
        storedIDs.clear();
        facade.configure(context, status);
        return storedIDs;
    }
};

// Every facade gets the attributes of all three and must pick out its own, in its fixed order,
// followed by the common ones. A second pass with the same values must store nothing.
TEST_F(Facades, CopyTheirAttributesInOrderAndOnce) {
    // The order matters here and in the lists below, as the test compares sequences and not sets.
    const tIDs common{kOption10748,     kTimebaseRate,      kTimebaseSource,   kTimingType,     kAcquisitionType,
                      kSampleClockRate, kSamplesPerChannel, kExcitationSource, kCalibrationItem};
    tAITaskFacade input;
    tAOTaskFacade output;
    tPwrTaskFacade power;
    const struct {
        tCalibrationTaskFacade& facade;
        // The attribute in which the facade keeps the usage type of its channels.
        u32 type;
        tIDs own;
    } cases[]{
        // clang-format off
        {input, kMeasurementType, {kAutoZeroMode, kMaximum, kMinimum, kExcitationQuantity, kExcitationValue,
         kTerminalConfiguration, kResistanceConfiguration, kBridgeConfiguration, kOption10765, kOption10766, kOption12217,
         kInputShunt, kCoupling, kADCTimingMode, kOption4144, kBridgeResistance, kInputSource, kOption12221,
         kFilterEnable, kOption12659, kOption12661, kOption12662, kOption12660}},
        {output, kOutputType, {kOutputMaximum, kOutputMinimum, kOutputTerminalConfiguration, kGeneratorFunction,
         kGeneratorAmplitudeCode, kGeneratorDutyCycleCode, kGeneratorFrequency, kGeneratorOffsetCode,
         kGeneratorModulation, kOption10862}},
        {power, kMeasurementType, {kInputSource, kOption12758, kOption12763, kOption12760, kOption12771}},
        // clang-format on
    };
    tIDs all = common;
    for (const auto& one : cases) all.insert(all.end(), one.own.begin(), one.own.end());
    // These three are in the context but not in the expected stores: the timeout stays in the
    // facade, and the range limits give way to the explicit maximum and minimum.
    all.insert(all.end(), {kReadTimeout, kRangeHigh, kRangeLow});

    for (const auto& [facade, type, own] : cases) {
        tMeasurementTask& task = create(facade);
        EXPECT_EQ(task.get(tAttributeID<i32>{type}, u"Dev1/ch0", status), i32(tUsageTypeAI::voltage));
        tIDs expected = own;
        expected.insert(expected.end(), common.begin(), common.end());
        EXPECT_EQ(configure(facade, all), expected);
        // Values equal IDs, so 4880 is the number of kSamplesPerChannel itself.
        EXPECT_EQ(task.get(kSamplesPerChannel, status), 4880u);
        facade.commit(status);
        // The values are unchanged, so none is set again and the task remains committed.
        EXPECT_EQ(configure(facade, all), tIDs());
        EXPECT_EQ(task.getState(), tTaskState::committed);
        ASSERT_EQ(takeCode(), 0);
    }
    // The number of kReadTimeout, which has reached the facade without passing through an
    // attribute.
    EXPECT_EQ(input.getReadTimeout(), 4644);
    EXPECT_EQ(power.getReadTimeout(), 4644);
}

TEST_F(Facades, SkipWhatTheContextLacks) {
    tAITaskFacade input;
    tMeasurementTask& task = create(input);
    // All four were stored in the test above, where the context was full. On their own they are
    // left out, so each depends on something else being in the context.
    EXPECT_EQ(configure(input, {kTimebaseRate, kOption12661, kOption12662, kOption12660}), tIDs());
    storedIDs.clear();
    // Limits that are both 0 span no range and are ignored.
    input.configure(contextOf({{kRangeHigh, 0.0}, {kRangeLow, 0.0}}), status);
    EXPECT_EQ(storedIDs, tIDs());
    // Without kMaximum and kMinimum in the context, the range limits are stored in their place.
    EXPECT_EQ(configure(input, {kRangeHigh, kRangeLow}), (tIDs{kMaximum, kMinimum}));
    // 6165 is the number of kRangeHigh, which shows where the maximum came from.
    EXPECT_EQ(task.get(kMaximum, u"Dev1/ch0", status), 6165);

    // A device without kCalibrationItem is tolerated, while a missing kOption4144 is an error that
    // names the channel.
    lackedID = kCalibrationItem;
    configure(input, {kCalibrationItem});
    EXPECT_EQ(takeCode(), 0);
    lackedID = kOption4144;
    configure(input, {kOption4144});
    // The texts are read first, because takeCode() resets the status.
    EXPECT_EQ(listTextItems(status), "0=Dev1/ch0");
    EXPECT_EQ(takeCode(), -200197);
}

// Goes through the stages of a facade in turn: without a task start() and configure() give -50004,
// without channels a read gives -50150, and with a channel on a device that has no input it gives
// -200092.
TEST_F(Facades, RefuseWithoutTaskChannelsOrInput) {
    tAITaskFacade input;
    input.start(status);
    EXPECT_EQ(takeCode(), -50004);
    configure(input, {kCoupling});
    EXPECT_EQ(takeCode(), -50004);
    input.createTask({}, status);
    input.readMeasurement(1, status);
    EXPECT_EQ(takeCode(), -50150);
    // tAnyDevice returns null for every expert interface, so the task verifies but has nothing to
    // read from.
    create(input);
    input.verify(status);
    input.readMeasurement(1, status);
    EXPECT_EQ(takeCode(), -200092);

    // The base class can create a task, but it refuses to create a channel.
    tCalibrationTaskFacade base;
    base.createTask({}, status);
    base.createChannel(u"Dev1/ch0", i32(tUsageTypeAI::voltage), status);
    EXPECT_EQ(takeCode(), -50150);
}

TEST_F(Facades, SettersStopAtTheChannelThatFails) {
    // Declared ahead of the facade, so it is destroyed after the task whose attribute points to
    // it.
    struct tRefusal final : nZVORB100::tInterface<tRefusal, iAttributeCommittalStrategy> {
        u32 commit(iAttribute&, tStatus2& outcome) override { return raise(outcome, -4711), 0; }
    } refusal;
    tAOTaskFacade output;
    tMeasurementTask& task = create(output, u"Dev1/ch0:2");
    // The empty list of names stands for all channels. The value keeps the type it is passed with,
    // which the integer call below relies on.
    const auto setAll = [&](auto value) {
        setAttribute<tAttributeScope::channel>(task, {}, kOutputResolution, value, status);
    };
    setAll(10.0);
    EXPECT_EQ(output.getOutputResolution(status), 10.0);

    // Attached to the middle channel after the first value went through, so that 10 is what a
    // failed store has to leave behind.
    castTo<tAttributeBase>(task.getAttribute(kOutputResolution, u"Dev1/ch1", status))->setCommittalStrategy(&refusal);
    for (const double value : {10.0, 12.0}) { // the strategy also runs for a value that is set already
        setAll(value);
        EXPECT_EQ(listTextItems(status), "0=Dev1/ch1");
        EXPECT_EQ(takeCode(), -4711);
    }
    // 12 reached ch0, ch1 kept its 10 when the commit failed, and ch2 was not reached.
    for (const auto& [name, value] : {std::pair{u"Dev1/ch0", 12}, {u"Dev1/ch1", 10}, {u"Dev1/ch2", 10}})
        EXPECT_EQ(task.get(kOutputResolution, name, status), value);
    // The channels now hold 12, 10 and 10, and one resolution cannot be given for all of them.
    output.getOutputResolution(status);
    EXPECT_EQ(takeCode(), -200658);
    // Naming the channels reports the same disagreement, 12 against 10, with a code of its own.
    getChannelAttribute(task, {u"Dev1/ch0", u"Dev1/ch2"}, kOutputResolution, status);
    EXPECT_EQ(takeCode(), -200657);
    // An integer does not fit an attribute of type double.
    setAll(10);
    EXPECT_EQ(takeCode(), -89000);

    lackedID = kOption4144;
    std::optional<double> cache;
    setTaskAttribute(task, kOption4144, 1.0, cache, status);
    EXPECT_EQ(takeCode(), -200452);
    // The cache may hold only what the task accepted, or a later call could take the value for
    // set.
    EXPECT_FALSE(cache);
}

TEST_F(Facades, ReadEachChannelOfABoardAsValuesOrCodes) {
    plug(0x70AF);
    // Different voltages with different signs, so that swapped channels would show.
    board->getAnalog().drive(1, nSimulation::constant(1.0));
    board->getAnalog().drive(2, nSimulation::constant(-2.0));
    auto context = contextOf({{kMeasurementType, double(tUsageTypeAI::voltage)},
                              {kRangeHigh, 5.0},
                              {kRangeLow, -5.0},
                              {kTimingType, double(tSampleTimingType::sampleClock)},
                              {kSampleClockRate, 1000.0},
                              {kSamplesPerChannel, 20.0}});
    tAITaskFacade input;
    input.createTaskFor(proxyOf(*board), u"ai5", context, status);
    // Replaces ai5 instead of joining it: two lists come back, in the order of the descending
    // range, ai2 and then ai1.
    input.createChannel(u"Dev2/ai2:1", i32(tUsageTypeAI::voltage), status);
    input.configure(context, status);
    auto samples = input.readMeasurement(10, status);
    ASSERT_EQ(takeCode(), 0);
    ASSERT_EQ(samples.size(), 2u);
    EXPECT_NEAR(samples[0].at(9), -2.0, 0.001);
    EXPECT_NEAR(samples[1].at(9), 1.0, 0.001);

    // The form of the samples cannot change while the task runs, so the same call succeeds after
    // stop().
    input.useUnscaledCodes(status);
    EXPECT_EQ(takeCode(), -200557);
    input.stop(status);
    input.useUnscaledCodes(status);
    EXPECT_EQ(input.readMeasurement(10, status).at(1).at(0), board->getAnalog().convert(1, 9, nBoards::k5V));

    input.destroyTask(status);
    // Destroying the task gives back everything it had reserved on the board.
    EXPECT_EQ(board->getHeldCount(), 0u);

    // Without time to wait, the oscilloscope ends a read short.
    plug(0x73E7);
    // 1000 samples at 10 kHz take 0.1 s, which a timeout of 0 does not allow. The read then gives
    // no samples at all, not the part that has arrived.
    context = contextOf({{kMeasurementType, double(tUsageTypeAI::voltage)},
                         {kSampleClockRate, 1e4},
                         {kSamplesPerChannel, 1000.0},
                         {kReadTimeout, 0.0}});
    input.createTaskFor(proxyOf(*board), u"scopeCh0", context, status);
    input.configure(context, status);
    EXPECT_TRUE(input.readMeasurement(1000, status).empty());
    EXPECT_EQ(takeCode(), -200697);
}

}
