// Channels of front ends that condition signals. No board has one, so these are made up.

#include "plugin/boards/input_ranges.h"
#include "tests/plugin/analog_input/channel/input_task.h"

namespace nZVQLX100 {
namespace {

using namespace nBoards;

using tText = tCaseInsensitiveBasicString;

// Gives each test a board whose analog input it can change at will. The tests alter the copy, add
// channels, and compile them to see which codes, ranges or errors come out.
class Conditioning : public InputTask {
  protected:
    Conditioning() {
        plug(0x70AF);
        // The copy has to be made before the pointer is turned to it. From then on a change to
        // input is a change to the board that the channels see, even after they have been added.
        input = *board.analogInput;
        board.analogInput = &input;
    }

    // What the boards' own lists of values would refuse.
    template <class T> static void force(tAIChannelExpert& channel, u32 id, const T& value) {
        // set expects the attribute to accept the value, so the list of allowed values is taken
        // off first. It stays off, and later plain calls of set for the same attribute and channel
        // pass too.
        get<tStored<T>>(channel, id).setRange(nullptr);
        set(channel, id, value);
    }
    // Gives the code instead of expecting 0, so a result of 0 means that the channels compiled.
    // Each call starts with a new status.
    i32 compileFails() {
        tStatus2 status;
        compile(status);
        return status.getCode();
    }

    tAnalogInput input;
};

TEST_F(Conditioning, ABridgeIsCoupledAsItsSourceSays) {
    // A signal of ±0.02 fits both ranges in volts per volt, and the narrower one, ±0.025, is to be
    // chosen. k10V is there for the voltage measured at the end.
    constexpr tSIRange ranges[]{k10V, bothWays(100, -3, kVoltsPerVolt), bothWays(25, -3, kVoltsPerVolt)};
    input.conditioning.bridge = {-0.1, 0.1};
    input.ranges = ranges;
    // An empty coupling or a null source is left unset, and each is then derived from the other:
    // ground coupling selects _aignd_vs_aignd, and that source implies ground coupling. The source
    // is reported in the spelling of the board's table, but an unknown one as the user wrote it.
    // Two settings that contradict each other fail with -201125.
    const struct {
        std::optional<tCoupling> coupling;
        const char16_t* source;
        i32 code;
        tCoupling actualCoupling;
        const char16_t* actualSource;
    } cases[]{{{}, nullptr, 0, tCoupling::dc, u"_external_channel"},
              {tCoupling::ground, nullptr, 0, tCoupling::ground, u"_aignd_vs_aignd"},
              {{}, u"_AIGND_vs_aignd", 0, tCoupling::ground, u"_aignd_vs_aignd"},
              {{}, u"elsewhere", kOutOfRange, tCoupling::dc, u"elsewhere"},
              {tCoupling::dc, u"_aignd_vs_aignd", -201125, tCoupling::dc, u"_aignd_vs_aignd"}};
    for (const auto& [coupling, source, code, actualCoupling, actualSource] : cases) {
        // Each case needs a channel on which nothing has been set yet, and the entry at index 0
        // has to be its own.
        channels.clear();
        auto& channel = addChannel(u"ai0");
        set(channel, kMeasurementType, tUsageTypeAI::bridge10300);
        set(channel, kMinimum, -0.02);
        set(channel, kMaximum, 0.02);
        force(channel, kBridgeConfiguration, tBridgeConfiguration{10182});
        if (coupling) force(channel, kCoupling, *coupling);
        if (source) force(channel, kInputSource, tText(source));
        tStatus2 status;
        // There is an entry for each channel even when compiling fails, so at(0) holds for the
        // failing cases too.
        const auto entry = compileEntries(status).at(0);
        EXPECT_EQ(status.getCode(), code);
        EXPECT_EQ(get<i32>(channel, kCoupling).getActualValue(), i32(actualCoupling));
        EXPECT_EQ(get<tText>(channel, kInputSource).getActualValue(), actualSource);
        // After an error only the attributes are worth comparing. The entry may be half filled.
        if (code != 0) continue;
        // Of the three words only the last depends on the coupling: 1 for ground, 0 for dc.
        EXPECT_EQ(std::tuple(entry.firstBridgeWord, entry.secondBridgeWord, entry.thirdBridgeWord),
                  std::tuple(0, 0u, actualCoupling == tCoupling::ground ? 1u : 0u));
        EXPECT_EQ(tInterval::of(entry.range).high, 0.025);
        set(channel, kMeasurementType, tUsageTypeAI::voltage);
        // A coupling that was derived from the source goes away with the bridge, and the voltage
        // compiles. One that the user has set stays, and is undefined for a voltage.
        EXPECT_EQ(compileFails(), coupling ? kUndefined : 0) << "only what the user has set outlives the bridge";
    }
}

TEST_F(Conditioning, AResistanceIsMeasuredWithTheWiresThatTheFrontEndHas) {
    constexpr tSIRange ranges[]{{{0, 0, kOhms}, {1000, 0, kOhms}}};
    constexpr u32 four[]{4}, any[]{2, 3, 4};
    // The two lists hold the numbers of wires for the two kinds of resistance measurement: four
    // for the plain one, any for resistance10301. Three wires are therefore accepted first and
    // refused after the change of type.
    input.conditioning.resistance = {0, 1000, four, any};
    input.ranges = ranges;
    auto& channel = addChannel(u"ai0");
    set(channel, kMinimum, 0.0);
    set(channel, kMaximum, 100.0);
    set(channel, kMeasurementType, tUsageTypeAI::resistance10301);
    set(channel, kResistanceConfiguration, 3);
    tStatus2 status;
    EXPECT_EQ(compileEntries(status).at(0).resistanceCode, 3);
    EXPECT_EQ(status.getCode(), 0);
    set(channel, kMeasurementType, tUsageTypeAI::resistance);
    // The status is still 0 from the check above, so the error can only come from this call.
    compileEntries(status);
    EXPECT_EQ(status.getCode(), kValueNotAllowed);
    EXPECT_EQ(shownAttribute(status), 6273u);
}

TEST_F(Conditioning, TheExcitationOfABridgeMakesAShareOfVolts) {
    // Without an exponent the mantissas are the values themselves, 5 and 2.
    const tExcitationOffer offers[]{{{nExcitation::internal, {5}}}, {{nExcitation::internal, {2}}}};
    input.conditioning.excitation = tExcitation{.offers = offers};
    auto& channel = addChannel(u"ai0");
    set(channel, kMeasurementType, tUsageTypeAI::bridge10300);
    force(channel, kExcitationSource, tExcitationSource::internal);
    set(channel, kExcitationValue, 5.0);
    set(channel, kExcitationUsedInScaling, 1u);
    set(channel, kExcitationQuantity, tExcitationVoltageOrCurrent::voltage);
    set(channel, kMinimum, -4.0);
    set(channel, kMaximum, 4.0);
    auto entry = compile().at(0);
    EXPECT_EQ(std::pair(entry.excitation.kind, entry.excitation.value.mantissa), std::pair(nExcitation::internal, 5));
    // The signal is divided by the excitation before a range is sought: 4 / 5 = 0.8, for which ±1
    // is wide enough.
    EXPECT_EQ(tInterval::of(entry.range), (tInterval{-1, 1})) << "4 V are 0.8 of the excitation";
    // Limits are shown to the user multiplied by the excitation again, so the range's end of 1
    // reads as 5.
    EXPECT_EQ(get<double>(channel, kMaximum).getActualValue(), 5.0);
    // 16384 is half of 32768, so the input is at 0.5, and times the excitation of 5 this gives
    // 2.5.
    EXPECT_NEAR(scale(channel, 16384), 2.5, 1e-6);
    set(channel, kRangeHigh, 1.0);
    EXPECT_TRUE(running.ranges.empty()) << "-4 V still are 0.8 of the excitation";
    tStatus2 status;
    // The limit set above must not narrow the range in the steps that follow.
    get<double>(channel, kRangeHigh).restoreDefault(status);

    set(channel, kMeasurementType, tUsageTypeAI::voltage);
    // The same ±4 is now taken as it stands, and the next wider range is ±5.
    EXPECT_EQ(tInterval::of(compile().at(0).range), (tInterval{-5, 5})) << "a voltage is no share of anything";
    set(channel, kMeasurementType, tUsageTypeAI::bridge10300);

    auto& other = addChannel(u"ai1");
    // ai1 asks for 2 while ai0 keeps its 5. Both values are on offer, so it is only their
    // difference that fails until each channel may have its own.
    force(other, kExcitationSource, tExcitationSource::internal);
    set(other, kExcitationValue, 2.0);
    EXPECT_EQ(compileFails(), -200257) << "there is one excitation for all channels";
    input.conditioning.excitation->isPerChannel = true;
    EXPECT_EQ(compileFails(), 0);
}

TEST_F(Conditioning, ACurrentThroughTheSensorNeedsACCoupling) {
    const tExcitationOffer offers[]{{{nExcitation::internal, {4, -3, kAmperes}}}};
    input.conditioning.excitation = tExcitation{.offers = offers};
    input.conditioning.frontEnd = tFrontEnd::currentExcited;
    auto& channel = addChannel(u"ai0");
    force(channel, kExcitationSource, tExcitationSource::internal);
    set(channel, kExcitationQuantity, tExcitationVoltageOrCurrent::current);
    // No excitation value was set, but the single offer of 4 mA needs none. What fails is the
    // coupling, which was not set to ac.
    EXPECT_EQ(compileFails(), -201172);
    force(channel, kCoupling, tCoupling::ac);
    EXPECT_EQ(compile().at(0).couplingCode, 1);
    set(channel, kCoupling, tCoupling::ground);
    // force has already lifted the list of couplings, so the attribute takes ground, and it is
    // compiling that refuses it.
    EXPECT_EQ(compileFails(), kUndefined);
}

TEST_F(Conditioning, ASignalThatCannotBeMeasuredFailsEveryTime) {
    // The offer is bound to one measurement, which the bridge below has and the voltage has not.
    const tExcitationOffer offers[]{{{nExcitation::internal, {5}}, tExcitationOffer::tFor::measurement, 3}};
    input.conditioning.excitation = tExcitation{.offers = offers};
    constexpr u32 two[]{2};
    input.conditioning.resistance = {-1000, 1000, two, two};
    auto& channel = addChannel(u"ai0");
    force(channel, kExcitationSource, tExcitationSource::internal);
    set(channel, kMeasurementType, tUsageTypeAI::bridge10300);
    // Kept to show later that a failure in between does not spoil what worked before.
    const u32 kind = compile().at(0).excitation.kind;
    set(channel, kMeasurementType, tUsageTypeAI::voltage);
    EXPECT_EQ(compileFails(), kValueNotAllowed) << "no excitation for voltages";
    // Compiling again without any change must fail again. A channel that took its settings as
    // settled after the first attempt would pass here.
    EXPECT_EQ(compileFails(), kValueNotAllowed);
    set(channel, kMeasurementType, tUsageTypeAI::bridge10300);
    EXPECT_EQ(compile().at(0).excitation.kind, kind);

    // Without this the resistance would ask for an excitation, and that error would hide the one
    // about the range.
    input.conditioning.excitation.reset();
    set(channel, kMeasurementType, tUsageTypeAI::resistance);
    EXPECT_EQ(compileFails(), -200082) << "no range in ohms";
    EXPECT_EQ(compileFails(), -200082);
}

class AutoZero : public Conditioning {
  protected:
    // Plays the part of the task that creates a hidden channel on request. The new expert is built
    // from the wanted name and physical channel, the fixture owns it, and the task files the
    // returned pointer under the name, where the next channel can find it.
    AutoZero() {
        input.conditioning.hasAutoZero = true;
        task.onCreate = [this](const nZVMEL200::tLocalChannelSpecification& wanted, tStatus2& status) {
            ground = std::make_unique<tAIChannelExpert>();
            ground->initialize(*device, wanted.name, {.channels = {wanted.physicalChannel}}, nullptr, nullptr, status);
            return ground.get();
        };
    }

    // There is room for one. Creating another would destroy the first, to which the task still
    // points. It is not among channels, so compile passes it by.
    std::unique_ptr<tAIChannelExpert> ground;
};

TEST_F(AutoZero, SubtractsWhatAHiddenChannelMeasuresAtGround) {
    auto& channel = addChannel(u"ai0");
    force(channel, kAutoZeroMode, tAutoZeroMode::everySample);
    set(channel, kAutoZeroMode, tAutoZeroMode::everySample);
    ASSERT_EQ(task.created.size(), 1u);
    EXPECT_EQ(task.created[0].name, u"_Dev1/_aignd_vs_aignd");
    EXPECT_EQ(get<tText>(channel, kAutoZeroChannel).getActualValue(), u"_Dev1/_aignd_vs_aignd");
    auto& second = addChannel(u"ai1");
    // ai1 needs the same hidden channel. It finds the one that exists and only adds itself as an
    // owner.
    force(second, kAutoZeroMode, tAutoZeroMode::everySample);
    EXPECT_EQ(task.created.size(), 1u) << "they share it";
    EXPECT_EQ(task.owners, (std::vector<std::u16string>{u"ai0", u"ai1"}));
    EXPECT_EQ(compile().at(0).autoZeroCode, 2u);

    tStatus2 status;
    nZVQLR100::tAIScanListEntry entry;
    tInputTaskSettings own;
    // The ground channel has to be compiled by hand. Its scaling goes on from recordBytes, so its
    // sample lies behind those of the other two and makes the record longer.
    ground->compileChannelScanEntry({}, own, entry, status);
    ground->buildInputScaling(kPrimitive, recordBytes, status);
    EXPECT_EQ(entry.autoZeroCode, 0u);
    // scale puts one code into all samples, so the channel and the ground measure the same, and
    // the difference is 0.
    EXPECT_NEAR(scale(channel, 1234), 0.0, 1e-12) << "the same code everywhere";

    set(second, kAutoZeroMode, tAutoZeroMode::none);
    EXPECT_EQ(task.owners, (std::vector<std::u16string>{u"ai0"}));
    compile();
    set(second, kAutoZeroMode, tAutoZeroMode::rescaleOnly);
    // ai0 still measures ground with every sample, and ai1 may not follow another mode beside it.
    // With none, just before, the two went together.
    EXPECT_EQ(compileFails(), -201098);
    // An expert gives up its ownership when it is destroyed, so no owner is left.
    channels.clear();
    EXPECT_TRUE(task.owners.empty());
}

TEST_F(AutoZero, IsNotForChannelsInsideTheBoard) {
    auto& channel = addChannel(u"_aignd_vs_aignd");
    // The list of modes is lifted, so the refusal comes from compiling and names the mode as its
    // cause.
    force(channel, kAutoZeroMode, tAutoZeroMode::rescaleOnly);
    tStatus2 status;
    compile(status);
    EXPECT_EQ(status.getCode(), kValueNotAllowed);
    EXPECT_EQ(shownAttribute(status), kAutoZeroMode);
}

TEST_F(Conditioning, TheConverterTakesTheSlowestModeThatIsFastEnough) {
    // The second number is the time of a conversion in steps of 50 ns: 20000 steps take 1 ms, 1000
    // take 50 µs and 100 take 5 µs. These just fit the rates 1000, 20000 and 200000, and give
    // 14712, 14713 and 14714. The order of the list plays no part, as the slowest mode stands
    // last.
    constexpr tTimingMode modes[]{{1, 1000}, {2, 100}, {3, 20000}};
    input.conditioning.timingModes = modes;
    auto& channel = addChannel(u"ai0");
    const auto modeAt = [&](double rate) {
        tStatus2 status;
        nZVQLR100::tAIScanListEntry entry;
        tInputTaskSettings own;
        channel.compileChannelScanEntry({.sampleRate = rate}, own, entry, status);
        // Codes of errors are negative and modes positive, so one number can tell both.
        return status.isFatal() ? status.getCode() : get<i32>(channel, kADCTimingMode).getActualValue();
    };
    EXPECT_EQ(modeAt(1000), 14712);
    EXPECT_EQ(modeAt(20000), 14713);
    EXPECT_EQ(modeAt(200000), 14714);
    EXPECT_EQ(modeAt(1e6), 14714) << "none is fast enough, so the fastest";
    set(channel, kADCTimingMode, 14713);
    EXPECT_EQ(modeAt(1000), 14713);
    // A mode that the user has chosen is not replaced by a faster one. 50 µs do not fit into the 5
    // µs between samples, so it fails.
    EXPECT_EQ(modeAt(200000), -201208);
    set(channel, kADCTimingMode, 14714);
    EXPECT_EQ(modeAt(1e6), 14714);
    set(channel, kADCTimingMode, 10195);
    // A value that belongs to none of the modes fails even at a rate that leaves plenty of time.
    EXPECT_EQ(modeAt(1000), -223749);
}

TEST_F(Conditioning, AThermocoupleLeavesTheConverterLessTime) {
    constexpr tTimingMode modes[]{{1, 1000}, {2, 100}};
    // The channel is replaced by one that may measure sensors, since a thermocouple is to be set
    // on it.
    tInputChannel sensor[]{
        {{.kind = tChannelKind::analogInput, .name = u"ai0", .measurements = tMeasurements::sensors}}};
    sensor[0].wirings = tWirings::any;
    board.channels.inputs = sensor;
    input.conditioning.frontEnd = tFrontEnd::coldJunctions;
    input.conditioning.timingModes = modes;
    auto& channel = addChannel(u"ai0");
    const auto getMode = [&] {
        tStatus2 status;
        nZVQLR100::tAIScanListEntry entry;
        tInputTaskSettings own;
        tAIChannelExpert* const all[]{&channel};
        // At 20000 samples a second there are 50 µs, exactly what the slower mode takes. The
        // thermocouple leaves less than that to the channel, so only the mode of 5 µs still fits.
        channel.compileChannelScanEntry({.channels = all, .sampleRate = 20000.0}, own, entry, status);
        return status.isFatal() ? status.getCode() : get<i32>(channel, kADCTimingMode).getActualValue();
    };
    EXPECT_EQ(getMode(), 14713);
    set(channel, kMeasurementType, tUsageTypeAI::thermocoupleVoltage);
    EXPECT_EQ(getMode(), 14714);
}

TEST_F(Conditioning, EachInputMayHaveAConverterOfItsOwn) {
    constexpr tTimingMode modes[]{{1, 1000}, {2, 100}};
    input.conditioning.isMultiplexed = false;
    addChannel(u"ai0");
    force(addChannel(u"ai2"), kFilterEnable, 1u);
    // The filter was forced on for ai2 alone, which is the second entry.
    EXPECT_EQ(compile().at(1).terminalOption, 2u);
    EXPECT_TRUE(shared.filter.isSet) << "and one filter is on";

    input.conditioning.timingModes = modes;
    const auto codeAt = [&](double rate) {
        tStatus2 status;
        nZVQLR100::tAIScanListEntry entry;
        tInputTaskSettings own;
        // Two conversions one after the other would take 2 * 5 = 10 µs and allow only 100000
        // samples a second. Here the limit stays at 200000, where the 5 µs just fit.
        channels[0]->compileChannelScanEntry({.sampleRate = rate, .conversions = 2}, own, entry, status);
        return status.getCode();
    };
    EXPECT_EQ(codeAt(200000), 0) << "they convert at the same time";
    EXPECT_EQ(codeAt(200001), -201208);
}

TEST_F(Conditioning, AColdJunctionNeedsAThermocoupleBesideIt) {
    tInputChannel pair[]{
        {{.kind = tChannelKind::analogInput, .name = u"ai0", .measurements = tMeasurements::sensors}},
        {{.kind = tChannelKind::analogInput, .name = u"_cjtemp0", .measurements = tMeasurements::sensors}}};
    pair[0].wirings = pair[1].wirings = tWirings::any;
    // _cjtemp0 gets a terminal index of its own, which the scan list expresses as code 4.
    pair[1].index = 276;
    board.channels.inputs = pair;
    input.conditioning.frontEnd = tFrontEnd::coldJunctions;
    auto& thermocouple = addChannel(u"ai0");
    addChannel(u"_cjtemp0");
    tStatus2 status;
    compile(status);
    EXPECT_EQ(status.getCode(), -201187);
    // The report names ai0, which still measures a voltage, and not the cold junction that was
    // added beside it.
    EXPECT_EQ(shown<std::u16string>(status, tReportKey::channelName), std::vector<std::u16string>{u"ai0"});
    set(thermocouple, kMeasurementType, tUsageTypeAI::thermocoupleVoltage);
    EXPECT_EQ(compile().at(1).terminalCode, 4);
}

TEST_F(Conditioning, AllChannelsTakeTheSameSource) {
    constexpr tInputSource sources[]{{u"_external_channel", nTerminal::none, nTerminal::none}, {u"_ground", 257, 257}};
    input.conditioning.sources = sources;
    force(addChannel(u"ai0"), kInputSource, tText(u"_ground"));
    // The spelling differs from that of ai0 only in its capitals, which do not make it another
    // source.
    force(addChannel(u"ai1"), kInputSource, tText(u"_GROUND"));
    // The second channel gives up its own terminal for that of the source.
    EXPECT_EQ(compile().at(1).firstTerminal, 257);
    set(*channels[1], kInputSource, tText(u"_external_channel"));
    EXPECT_EQ(compileFails(), -200573);
}

TEST_F(Conditioning, SamplesMayFillTheirBytesFromTheTop) {
    input.conditioning.isLeftJustified = true;
    input.bits = 12;
    auto& channel = addChannel(u"ai0");
    tStatus2 status;
    // The full 16 bits count although the converter has 12: 16384 / 32768 of 10 V is 5 V. The next
    // line goes the opposite way and has to arrive at the same code.
    EXPECT_DOUBLE_EQ(channel.scale(16384, 0, tScaling::fromHereToLastChild, 0, nullptr, status), 5.0);
    EXPECT_DOUBLE_EQ(channel.scale(5, 0, tScaling::fromHereToFirstParent, 0, nullptr, status), 16384);
}

TEST_F(Conditioning, AnAccessoryCanServeAChannelAlone) {

    auto &served = addChannel(u"ai0"), &other = addChannel(u"ai1");
    tStatus2 status;
    // The accessory speaks to the channel through its protocol, here to say that the channel needs
    // no terminal. This has to come before compiling, which then gives it terminal 271 and leaves
    // it out of the samples.
    castTo<iSynchronousScanningProtocol>(served.queryExpertInterface(&iSynchronousScanningProtocol::___classID, status))
        ->setNeeds({.isWithoutTerminal = true});
    auto* const trackHold = served.queryExpertInterface(&iTrackHoldProtocol::___classID, status);
    // Asking twice must give the same object, or the times set on one would be lost to the other.
    EXPECT_EQ(served.queryExpertInterface(&iTrackHoldProtocol::___classID, status), trackHold);
    castTo<iTrackHoldProtocol>(trackHold)->setTimes(1e-5, 0.0);
    const auto entries = compile();
    EXPECT_EQ(entries[0].firstTerminal, 271);
    EXPECT_TRUE(served.isSkipped());
    EXPECT_FALSE(other.isSkipped());
    // The record holds the two bytes of ai1 and nothing for ai0.
    EXPECT_EQ(recordBytes, 2u) << "it gives no samples";
    EXPECT_FALSE(served.isCompatibleChannel(other, status));

    f64k settling;
    // The settling time that the accessory set comes back both here and in the attribute.
    served.updateTrackHoldSettling(settling, status);
    EXPECT_EQ(settling.getValue(status), 1e-5);
    EXPECT_EQ(get<double>(served, kTrackHoldSettlingTime).getActualValue(), 1e-5);
}

}
}
