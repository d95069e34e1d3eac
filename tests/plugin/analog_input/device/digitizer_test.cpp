// What the channels of a task have to agree on, what accessories in front of them need, and changes on the fly.

#include "tests/plugin/analog_input/device/acquisition.h"

#include "framework/accessories/scanning_master.h"
#include "plugin/analog_input/dcal_calibration_data_retriever.h"
#include "plugin/analog_input/device/digitizer_sub_expert.h"
#include "plugin/boards/input_ranges.h"

namespace nZVQLX100 {
namespace {

// As an accessory does it, by the interfaces alone.
template <class Protocol> Protocol& ask(nZVMEL200::iChannelExpert& channel) {
    tStatus2 status;
    return *castTo<Protocol>(channel.queryChannelExpertInterfaceChainToParent(&Protocol::___classID, status));
}

iSynchronousScanningProtocol& attach(nZVMEL200::iChannelExpert& channel, nZVSCI100::tScanningNeeds needs) {
    auto& protocol = ask<iSynchronousScanningProtocol>(channel);
    protocol.setNeeds(std::move(needs));
    return protocol;
}

// Its front end finds a fault at the second channel.
class tFaultyTask final : public nZVORB100::tDerived<tFaultyTask, tTask, nZVMEL200::iChannelTaskFacade> {
  public:
    bool control(const tControlOperation& request, tFixedSizeControlParameterBlock* in,
                 tFixedSizeControlParameterBlock* out, tStatus2& status) override {
        if (request.kind != 420) return tTask::control(request, in, out, status);
        out->writeU32(0, status);
        out->writeU32(4, status);
        return true;
    }
    nZVMEL200::iChannelExpert* getChannelExpert(std::u16string_view, tStatus2&) override { return nullptr; }
    void createChannel(const nZVMEL200::tLocalChannelSpecification&, std::u16string_view, tStatus2&) override {}
    void addOwner(std::u16string_view, std::u16string_view, tStatus2&) override {}
    void removeOwner(std::u16string_view, std::u16string_view, tStatus2&) override {}
};

using tProtocols = std::vector<iSynchronousScanningProtocol*>;

class Digitizer : public Acquisition {
  protected:
    Digitizer() {
        plug();
        product = *findDeviceDescriptor(kBoard, status);
        input = *product.analogInput;
        product.analogInput = &input;
        constants.initialize({computer.configuration, board->getGUID()}, product, status);
        constants.loadCalibration(status);
        device.emplace(tInputDevice{.task = task, .board = product, .constants = constants, .name = u"Dev1"});
        attributes.initialize(&task, kList);
        digitizer.emplace(*device, board->getGUID(), attributes, status);
        EXPECT_EQ(status.getCode(), 0);
    }
    tAIChannelExpert& add(const std::u16string& name, const std::u16string& input) {
        return *digitizer->createChannelExpert(name, {.device = board->getGUID(), .channels = {input}}, nullptr,
                                               status);
    }
    auto compile(const tAIDigitizerSubExpert::tTriggerSources& triggers = {}) {
        digitizer->attachScanningProtocols();
        return digitizer->compile(triggers, {}, status);
    }

    static constexpr tAttributeList kList{{kFrontEndReport1State, kFrontEndReport1Channels, kFrontEndReport2State,
                                           kFrontEndReport2Channels, kFrontEndReport3State, kFrontEndReport3Channels}};
    tStatus2 status;
    tDeviceDescriptor product; // may be made better than it is
    nBoards::tAnalogInput input;
    tFaultyTask task;
    tDCalAICalibrationDataRetriever constants;
    std::optional<tInputDevice> device;
    tQIOAttributeMap attributes;
    std::optional<tAIDigitizerSubExpert> digitizer;
};

TEST_F(Digitizer, TakesAccessoriesAlongInTheirOrder) {
    auto& first = attach(add(u"a", u"ai0"), {.key = u"X", .period = 3e-6});
    add(u"none", u"ai1");
    auto &third = add(u"c", u"ai2"), &fourth = add(u"b", u"ai3");
    auto& last = attach(third, {.key = u"Z", .predecessorKey = u"Y", .period = 5e-6});
    ask<iTrackHoldProtocol>(third).setTimes(2e-6, 7e-6);
    auto& middle = attach(fourth, {.key = u"Y", .predecessorKey = u"X", .period = 1e-6});
    ask<iTrackHoldProtocol>(fourth).setTimes(4e-6, 0.0);

    const tAccessoryTiming timing = compile().scan.accessory;
    ASSERT_EQ(status.getCode(), 0);
    EXPECT_EQ(timing.kind, tAccessoryTiming::trackAndHold);
    EXPECT_EQ(timing.convertPeriod, 5e-6);
    EXPECT_EQ(timing.extraTime, 7e-6);
    EXPECT_EQ(timing.firstDelay, 4e-6);
    EXPECT_EQ(first.getPeriod(), 0.0) << "accessories that are slower than the board keep their period";
    EXPECT_EQ(digitizer->getScanningMaster().protocols, (tProtocols{&first, nullptr, &middle, &last}));
    digitizer->removeChannelExpert(u"B");
    EXPECT_EQ(digitizer->getScanningMaster().protocols, (tProtocols{&first, nullptr, &last}));
}

TEST_F(Digitizer, RefusesTriggersThatTheComparatorCannotWatch) {
    tChannelNameAttribute start(kStartTriggerAnalogSource), reference(kReferenceTriggerAnalogSource),
        pause(kPauseTriggerAnalogSource);
    const auto codeOf = [&](const char16_t* first, const char16_t* second, const char16_t* third) {
        tAIDigitizerSubExpert::tTriggerSources sources{};
        const std::pair<tChannelNameAttribute*, const char16_t*> wanted[]{
            {&start, first}, {&reference, second}, {&pause, third}};
        for (u32 i = 0; i < 3; ++i) {
            if (!wanted[i].second) continue;
            wanted[i].first->setDefaultValue(std::u16string(wanted[i].second), status);
            sources[i] = wanted[i].first;
        }
        compile(sources);
        return std::exchange(status, {}).getCode();
    };
    add(u"a", u"ai0");
    EXPECT_EQ(codeOf(u"A", u"a", u"a"), 0) << "one channel alone can be watched by all";
    add(u"b", u"ai1");
    EXPECT_EQ(codeOf(u"a", nullptr, nullptr), 0);
    EXPECT_EQ(codeOf(u"b", nullptr, nullptr), -200131);
    EXPECT_EQ(codeOf(nullptr, u"a", u"a"), -200264);
    EXPECT_EQ(codeOf(nullptr, nullptr, u"a"), -200263);
    EXPECT_EQ(codeOf(u"b", nullptr, u"c"), -200265);
}

TEST_F(Digitizer, FoldsLongListsOfEqualNeighbours) {
    constexpr u32 capacity = nBoards::kScanListCapacity;
    for (u32 i = 0; i < capacity + 1; ++i)
        add(std::u16string(1 + i / 1000, u'c') + char16_t(0x4E00 + i), i / 2 % 2 ? u"ai1" : u"ai0");
    EXPECT_EQ(compile().scan.groupingPeriod, 2u);
    ASSERT_EQ(status.getCode(), 0);
    digitizer->changeChannelRange(u"c\u4E00", nBoards::k1V, status);
    EXPECT_EQ(status.getCode(), kOutOfRange) << "its neighbour would change, too";
    status.clear();
    add(u"odd", u"ai2");
    add(u"one out", u"ai3");
    compile();
    EXPECT_EQ(status.getCode(), -200168);
}

TEST_F(Digitizer, AChannelThatHasMovedIsNotFoldedWithItsOldNeighbours) {
    for (u32 i = 0; i < nBoards::kScanListCapacity; ++i) add({u'c', char16_t(0x4E00 + i)}, u"ai0");
    auto& moved = add(u"moved", u"ai0");
    castToAttribute<tAttribute<tCaseInsensitiveBasicString>>(moved.queryChannelAttributePtr(kPhysicalChannel, status),
                                                             status)
        ->setValue(tAttributeState::byUser, u"ai1", status);
    compile();
    EXPECT_EQ(status.getCode(), -200168);
}

TEST_F(Digitizer, ScansByTheNamesOfTheInputsWhereTheBoardAsksForIt) {
    input.conditioning.isScannedByName = true;
    input.conditioning.isMultiplexed = false;
    auto& third = attach(add(u"a", u"ai3"), {.key = u"X"});
    auto& first = attach(add(u"b", u"ai1"), {.key = u"Y"});
    add(u"c", u"ai2");
    digitizer->attachScanningProtocols();
    digitizer->removeChannelExpert(u"c"); // lists the protocols anew
    EXPECT_EQ(digitizer->getScanningMaster().protocols, (tProtocols{&first, &third}));
}

TEST_F(Digitizer, NeedsAChannelThatDecidesOnTheTiming) {
    auto& only = add(u"a", u"ai0");
    castToAttribute<tAttribute<u32>>(only.queryChannelAttributePtr(kIsInScan, status), status)
        ->setValue(tAttributeState::byUser, 0, status);
    compile();
    EXPECT_EQ(status.getCode(), -200478);
}

TEST_F(Digitizer, GivesAllChannelsTheModeThatTheSampleRateLeavesTimeFor) {
    constexpr nBoards::tTimingMode modes[]{{1, 1000}, {2, 100}};
    input.conditioning.timingModes = modes;
    add(u"a", u"ai0");
    auto& last = add(u"b", u"ai1");
    const auto modeAt = [&](double rate) {
        digitizer->compile({}, rate, status);
        return castToAttribute<tAttribute<i32>>(last.queryChannelAttributePtr(kADCTimingMode, status), status)
            ->getActualValue();
    };
    EXPECT_EQ(modeAt(10'000), 14713);
    EXPECT_EQ(modeAt(10'001), 14714);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Digitizer, TellsNamesOfFaultyChannelsOnceForEachLookAtTheirState) {
    add(u"a", u"ai0");
    add(u"b", u"ai1");
    auto* names =
        castToAttribute<tAttribute<tTexts>>(attributes.getAttribute(kFrontEndReport1Channels, status), status);
    auto* state = castToAttribute<tAttribute<u32>>(attributes.getAttribute(kFrontEndReport1State, status), status);
    using tAnswer = std::pair<i32, tTexts>;
    const auto readNames = [&] {
        const auto shown = names->getActualValue(status);
        return tAnswer(std::exchange(status, {}).getCode(), shown);
    };
    EXPECT_EQ(readNames(), tAnswer(-201194, {}));
    EXPECT_EQ(state->getActualValue(status), 4u);
    EXPECT_EQ(readNames(), tAnswer(0, {u"b"}));
    EXPECT_EQ(readNames(), tAnswer(-201194, {}));
}

TEST_F(Digitizer, ChangesOnlyChannelsThatItHas) {
    add(u"a", u"ai0");
    digitizer->changeChannelRange(u"b", nBoards::k1V, status);
    EXPECT_EQ(status.getCode(), -200486);
}

}
}
