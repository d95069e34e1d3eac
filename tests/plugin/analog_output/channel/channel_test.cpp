// Single channels of both generations, from the user's limits to codes and to the voltage at the terminal.

#include "framework/broker/byte_stream.h"
#include "framework/devices/eeprom_layout.h"
#include "plugin/analog_output/channel/channel_expert.h"
#include "plugin/analog_output/channel/refactor_channel_expert.h"
#include "tests/plugin/analog_output/output_task.h"

#include <cstring>
#include <random>

namespace nZVQLX100 {
namespace {

// Runs one output channel of a simulated board from its attributes to codes, coefficients,
// hardware settings and terminal voltage. The fixture plugs a board, loads its calibration
// constants and creates the channel expert of the matching generation; the tests set attributes,
// verify, compile and compare. make() comes first, since the helpers work on the channel, device
// and retriever it leaves behind. Unexpected errors collect in the shared status, which many tests
// finally require to be empty, while expected failures go into a status of their own.
class OutputChannel : public OutputBoard {
  protected:
    // A new board with the channel "ao1".
    void make(u32 productID, bool withoutHardware = false) {
        // The old channel goes first, because the device and retriever it was created from are
        // replaced below.
        channel.reset();
        plug(productID, withoutHardware);
        // The product is pointed at a copy owned by the fixture, so a test can change the scaling
        // mode or polarity in place and the next make() starts again from the board's own
        // description.
        output = *product.analogOutput;
        product.analogOutput = &output;
        device.emplace(tOutputDevice{task, product, *terminals, board->getGUID(), deviceName, withoutHardware});
        load();
        channel = create();
    }
    // Creates a new retriever each time, because a second initialize() on the same one is refused
    // with -50256.
    void load() {
        retriever = createInstanceOf<iAOCalibrationDataRetriever>(nBoards::kOutputRetrieverClass, status);
        retriever->initialize(getStoreObject(), product, status);
        retriever->loadCalibrationData(status);
    }
    // The caller owns the result, while the task keeps only a raw pointer under "out". The channel
    // created last is therefore the one the task sees, and whoever destroys it while another lives
    // on must put that other one back.
    std::unique_ptr<tOutputChannelExpert> create(u32 index = 1, tOutputChannelExpert* first = nullptr) {
        const tOutputChannelOrigin origin{*device, *retriever, u"out", u"ao1", index, nullptr, first};
        std::unique_ptr<tOutputChannelExpert> made;
        if (product.isPlugIn())
            made = std::make_unique<tAOChannelExpert>(origin, status);
        else
            made = std::make_unique<tAORefactorChannelExpert>(origin, status);
        task.channels[u"out"] = made.get();
        return made;
    }
    // T is deduced from the ID alone, so the value may have another type, such as a u16string for
    // a terminal.
    template <class T, class Value> void set(tAttributeID<T> id, Value value) {
        force(channel->queryChannelAttributePtr(id, status), id, value);
    }
    template <class T> T get(tAttributeID<T> id) {
        return getActualValue(id, channel->queryChannelAttributePtr(id, status), status);
    }
    void setLimits(double low, double high) {
        set(kOutputMinimum, low);
        set(kOutputMaximum, high);
    }
    void useExternalReference(double volts) {
        set(kOutputReferenceSource, tSourceSelection::external);
        set(kOutputReferenceValue, volts);
    }
    tStatus2 verify() {
        // A separate status keeps an expected refusal out of the shared one.
        tStatus2 own;
        channel->_verifyAttributes(own);
        return own;
    }
    // Verifies and compiles anew on each call, so changed attributes or a changed scaling mode
    // take effect without further steps. The errors go to the shared status, and the code stays 0
    // if no scaler can be created.
    u16 toCode(double value) {
        channel->_verifyAttributes(status);
        channel->compileScaling(7, 0, status);
        u32 count = 0;
        const iOutputExpression* head = channel->getScaledOutputExpression(count, status);
        u16 code = 0;
        if (const auto scaler = head->createScaler({head->getPrimitive(), 2}, status))
            scaler->scale({&value, 1}, reinterpret_cast<u8*>(&code), status);
        return code;
    }
    // The second generation's record is read as it stands, so verify() or toCode() should have run
    // before; the first generation compiles its settings here.
    nZVQLR100::tDACSetup getSetup() {
        if (auto* second = castTo<tAORefactorChannelExpert>(channel.get())) return second->getDACRecord(0);
        getFirst().compileSettings(0, status);
        return getFirst().getDAC().settings;
    }
    // Only for plug-in products, since create() makes a tAOChannelExpert for no others.
    tAOChannelExpert& getFirst() { return *castTo<tAOChannelExpert>(channel.get()); }

    // Through the register of a memory-mapped channel.
    void putOut(double value, tStatus2& own) {
        channel->_verifyAttributes(own);
        getFirst().compileSettings(0, own);
        // Nothing has been applied to the task yet, so this exit needs no leaveRuntime(). Later
        // failures run on to the end, where the task leaves the runtime while it still exists.
        if (own.isFatal()) return;
        const u16 code = toCode(value);
        const auto runtime = tRuntime::create("", own);
        task.apply(*runtime, own);
        runtime->reserve(own);
        runtime->commit(own);
        task.control({getFirst().getDAC().getPrimitiveID(), tControlOperation::kCommit}, nullptr, nullptr, own);
        // After a failed step there may be no stream, and then nothing is written. Otherwise one
        // sample goes out as the two bytes of its code.
        if (auto* stream =
                castTo<nZVMSRL100::iOutputStream>(runtime->getStream(getFirst().getTerminal().primitiveID, own), own))
            stream->write(1, 0, {reinterpret_cast<const u8*>(&code), sizeof code}, own);
        task.leaveRuntime();
    }

    // Into the stored constants, by the place in the block of that output.
    void store(u32 index, u32 place, float number) {
        // The block holds four-byte floats: 34 shared ones, then 13 for each output. Place 11 of
        // output 1 thus starts at byte 4 * (34 + 13 + 11) = 232.
        const auto guid = board->getGUID();
        auto block = computer.configuration.getProperty(guid, kCalibrationCapability, kCalibrationConstants, status);
        std::memcpy(&block.at(4 * (34 + 13 * index + place)), &number, sizeof number);
        computer.configuration.setProperty(guid, kCalibrationCapability, kCalibrationConstants, block, status);
        // The retriever has to load again before its results reflect the changed block.
        retriever->loadCalibrationData(status);
    }

    // Members are destroyed from last to first, so the channel goes before the retriever, device,
    // terminals and task it was made from.
    tBareTask task;
    const std::unique_ptr<iTerminalUtilities> terminals =
        nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities("");
    nBoards::tAnalogOutput output;
    std::optional<tOutputDevice> device;
    tOwned<iAOCalibrationDataRetriever> retriever;
    std::unique_ptr<tOutputChannelExpert> channel;
};

// On -10 to 10 a volt is 3276.8 codes, so 2.5 gives 8192, and 10 would give 32768 but stops at
// 32767. Unipolar codes start at the lower limit: 0.012 / 0.02 * 65536 = 39321.6 rounds to 39322,
// and 2.5 on -5 to 5 gives 7.5 / 10 * 65536 = 49152.
TEST_F(OutputChannel, ValuesBecomeTheseCodes) {
    const struct {
        u32 product;
        double low, high, value;
        // Signed, so that negative codes can be written plainly; the comparison converts them to
        // u16, making -32768 the bit pattern 0x8000.
        i32 code;
        // Without hardware the nominal gain of 3244.4 codes per volt applies, hence 2.5 * 3244.4 =
        // 8111.
        bool withoutHardware = false;
    } cases[]{
        {kPlugIn, -10, 10, 2.5, 8192},
        {kPlugIn, -10, 10, 10, 32767},
        {kPlugIn, -10, 10, -10, -32768},
        {kUSB, -10, 10, 2.5, 8192},
        {kUSB, -10, 10, 10, 32767},
        {kUSB, -10, 10, -10, -32768},
        {kPlugIn, -10, 10, 2.5, 8111, true},
        {kCurrents, 0, 0.02, 0.012, 39322},
        {kCurrents, 0, 0.02, 0.02, 65535},
        {kEntry, -5, 5, 2.5, 49152},
        {kEntry, -5, 5, -5, 0},
    };
    for (const auto& [productID, low, high, value, code, withoutHardware] : cases) {
        make(productID, withoutHardware);
        setLimits(low, high);
        EXPECT_EQ(toCode(value), u16(code)) << value;
        EXPECT_EQ(textOf(status), "");
    }
    for (const u32 productID : {kBest, kBestUSB}) {
        make(productID);
        set(kOutputOffsetValue, 5.0);
        // The limits lie 1.5 from the offset of 5, so the reference of 2 is the smallest that
        // covers them. That makes 32768 / 2 = 16384 codes per volt, and 6.0 becomes (6 - 5) *
        // 16384.
        setLimits(3.5, 6.5);
        EXPECT_EQ(toCode(6.0), 16384);
        EXPECT_EQ(getSetup().referenceCode, 5);
        EXPECT_EQ(getSetup().offsetCode, 1);
        // The constant term comes first and the gain second.
        EXPECT_EQ(get(kOutputCoefficients), (tNumbers{-5 * 16384.0, 16384.0}));

        make(productID);
        useExternalReference(4.0);
        setLimits(-3, 3);
        // An external 4 V gives 32768 / 4 = 8192 codes per volt, times 1.5.
        EXPECT_EQ(toCode(1.5), 12288);
        EXPECT_EQ(textOf(status), "");
    }
}

TEST_F(OutputChannel, TheHighestValueDependsOnTheScalingMode) {
    make(kBest, true); // whose gain does not reach the highest code
    setLimits(-1, 1);
    EXPECT_EQ(toCode(1.0), 32444);
    output.scalingMode = nBoards::tOutputScalingMode::belowFullScale;
    // This mode ends one code lower than the result above, for the same limits and value.
    EXPECT_EQ(toCode(1.0), 32443);
    output.scalingMode = nBoards::tOutputScalingMode::wholeRange;
    set(kOutputOffsetSource, tSourceSelection::external);
    // An external offset without a stated value is refused, and the error names both attributes.
    // Setting the value to 0.0 is enough to satisfy it, so an explicit zero differs from no value.
    EXPECT_EQ(verify().getCode(), -201502);
    EXPECT_EQ(getAttributesNamedIn(verify()), (std::vector<u32>{kOutputOffsetSource, kOutputOffsetValue}));
    set(kOutputOffsetValue, 0.0);
    EXPECT_EQ(toCode(1.0), 32443);
    EXPECT_EQ(getSetup().offsetCode, 3);
    EXPECT_EQ(textOf(status), "");
    // A mode outside the handled ones is an error. It comes last because it leaves the shared
    // status failed.
    output.scalingMode = nBoards::tOutputScalingMode{2};
    toCode(1.0);
    EXPECT_EQ(status.getCode(), -50003);
}

TEST_F(OutputChannel, AValueReachesTheTerminalOnEveryRange) {
    make(kBest);
    set(kAOMemoryMapped, 2u);
    for (const double offset : {0.0, 5.0})
        for (const double reference : {1.0, 2.0, 5.0, 10.0}) {
            set(kOutputOffsetValue, offset);
            // With offset 5 and reference 10 the upper limit is capped at 10, but the lower one,
            // -5, is still 10 away from the offset and so forces that reference.
            setLimits(offset - reference, std::min(10.0, offset + reference));
            putOut(offset - 0.777 * reference, status);
            EXPECT_EQ(get(kOutputReferenceValue), reference);
            // The tolerance is one code step of the chosen range.
            EXPECT_NEAR(getOutput(1), offset - 0.777 * reference, reference / 32768);
        }
    set(kAOMemoryMapped, 0u);
    getSetup();
    // The repeated compilations above must not pile up primitives in the task.
    EXPECT_EQ(task.getPrimitives().size(), 1u);
    EXPECT_EQ(textOf(status), "");
}

TEST_F(OutputChannel, EachReservationUpdateAndRequestCanFail) {
    const auto fresh = [&] {
        make(kPlugIn);
        set(kAOMemoryMapped, 1u);
        setLimits(-10, 10);
    };
    // A failed run must leave nothing reserved on the board, and the same channel must work on the
    // very next attempt. 2.5 can be compared exactly because it falls on code 8192 without
    // rounding.
    const auto expectFailure = [&] {
        tStatus2 failed, next;
        putOut(1.0, failed);
        EXPECT_EQ(failed.getCode(), tBareTask::kFailure);
        EXPECT_EQ(board->getHeldCount(), 0u);
        putOut(2.5, next);
        EXPECT_EQ(textOf(next), "");
        EXPECT_EQ(getOutput(1), 2.5);
    };
    for (const int manager : {0, 1}) {
        fresh();
        // The second round fails on a channel that has already completed a run, the first on a new
        // one.
        for (int reservedBefore = 0; reservedBefore < 2; ++reservedBefore) {
            task.untilFailure = manager;
            expectFailure();
        }
    }
    for (std::size_t request = 0; request < 5; ++request) { // settings, attach, reserve, commit, and the operation
        fresh();
        board->log.failRequest(request, tBareTask::kFailure);
        expectFailure();
    }
}

TEST_F(OutputChannel, ExternalReferencesAreTerminalsOfTheSameDevice) {
    for (const u32 productID : {kBest, kBestUSB}) {
        make(productID);
        set(kOutputReferenceSource, tSourceSelection::external);
        // As with the offset, an external reference needs a stated value.
        EXPECT_EQ(verify().getCode(), -200540);
        EXPECT_EQ(getAttributesNamedIn(verify()), (std::vector<u32>{kOutputReferenceSource, kOutputReferenceValue}));
        useExternalReference(4.0);
        const std::u16string dev = deviceName;
        const struct {
            std::u16string name, shown;
            i32 code;
        } accepted[]{{u"atxf1", u'/' + dev + u"/ATXF1", 4},
                     {u'/' + dev + u"/ATXF1", u'/' + dev + u"/ATXF1", 4},
                     {u"AO0", dev + u"/ao0", 8},
                     {u"DEV" + dev.substr(3) + u"/ao0", dev + u"/ao0", 8}};
        for (const auto& [name, shown, code] : accepted) {
            set(kOutputReferenceTerminal, name);
            EXPECT_EQ(textOf(verify()), "");
            EXPECT_TRUE(get(kOutputReferenceTerminal) == tText(shown));
            EXPECT_EQ(getSetup().referenceCode, code);
        }
        // A second board of the same product, so its terminals exist but belong to another device.
        const std::u16string other =
            computer.configuration.getDeviceName(computer.plug({.productID = kBest}).getGUID(), status);
        // Refused are the channel's own output, terminals of another or an absent device, an
        // unknown name and an input. The message must list the permitted terminals, with ao0 but
        // not ao1.
        for (const std::u16string& name :
             {dev + u"/ao1", other + u"/ao0", u'/' + other + u"/ATXF0", std::u16string(u"/Dev99/ATXF0"),
              std::u16string(u"EXTREF"), std::u16string(u"ai0")}) {
            set(kOutputReferenceTerminal, name);
            const std::u16string allowed =
                u"\"/" + dev + u"/ATXF0\", \"/" + dev + u"/ATXF1\", \"" + dev + u"/ao0\" (code -200077)";
            EXPECT_NE(textOf(verify()).find(toUtf8(allowed)), std::string::npos) << textOf(verify());
        }
        set(kOutputReferenceTerminal, u"ATXF0");
        EXPECT_EQ(verify().getCode(), 0);
        set(kOutputReferenceMayBeGround, 1u);
        // Only the plug-in product refuses this attribute here.
        EXPECT_EQ(verify().getCode(), productID == kBest ? -200974 : 0);
    }
}

// Drives one channel through random changes and, after each step, compares it with a new channel
// given only the settings still in force. A difference means that some state of an earlier step
// survived.
TEST_F(OutputChannel, AnyHistoryEndsLikeAFreshChannel) {
    make(kBest);
    output.isUnipolar = true;
    const tAttributeID<double> ids[]{kOutputMinimum,   kOutputMaximum,        kOutputRangeLow,
                                     kOutputRangeHigh, kOutputReferenceValue, kOutputOffsetValue};
    // One row for each ID above, in the same order. Some choices contradict each other, so
    // refusals are compared as well.
    const std::vector<double> values[]{{-11, -3, 0, 4}, {1, 6, 10}, {-5, 0}, {2, 5, 10}, {0, 2, 7, 10}, {0, 5}};
    const auto describeChannel = [&] {
        std::ostringstream shown;
        const tStatus2 verdict = verify();
        shown << verdict.getCode();
        // After a refusal only the code is described, since the other values need a verified
        // channel.
        if (verdict.isFatal()) return shown.str();
        for (const auto id : ids) shown << ' ' << get(id);
        const auto setup = getSetup();
        shown << ' ' << setup.polarity << ' ' << setup.referenceCode << ' ' << setup.offsetCode;
        shown << ' ' << toCode(get(kOutputMaximum)) << ' ' << get(kOutputCoefficients).at(1);
        return shown.str();
    };
    // The fixed seed repeats the same sequence on every run, so a reported step can be reproduced.
    std::mt19937 random(1);
    // The explicit settings by ID. The new channel receives them in ID order, not in the order of
    // the history, so the order of setting must not matter either.
    std::map<u32, double> settings;
    bool isExternal = false;
    int verified = 0;
    for (int step = 0; step < 600 && !HasFailure(); ++step) {
        const std::size_t which = random() % std::size(ids);
        const auto setSource = [&] {
            set(kOutputReferenceSource, isExternal ? tSourceSelection::external : tSourceSelection::internal);
        };
        // Steps 49, 99 and so on only switch the source of the reference.
        if (step % 50 == 49) {
            isExternal = !isExternal;
            setSource();
        } else if (which >= 2 && random() % 2) {
            settings.erase(ids[which]);
            castTo<tAttribute<double>>(channel->queryChannelAttributePtr(ids[which], status))->restoreDefault(status);
        } else {
            set(ids[which], settings[ids[which]] = values[which][random() % values[which].size()]);
        }
        const std::string used = describeChannel();
        // The space after the 0 appears only when values follow, so this counts successful
        // verifications. The final check on it shows that the test did not merely compare
        // refusals.
        verified += used.starts_with("0 ");
        // create() also registers the new channel with the task, so the helpers and the task both
        // work on it until the old one returns.
        auto kept = std::exchange(channel, create());
        setSource();
        for (const auto& [id, value] : settings) set(tAttributeID<double>{id}, value);
        EXPECT_EQ(used, describeChannel()) << step;
        channel = std::move(kept);
        // The assignment above has destroyed the new channel, to which the task still points.
        task.channels[u"out"] = channel.get();
    }
    EXPECT_GT(verified, 100);
    EXPECT_EQ(textOf(status), "");
}

TEST_F(OutputChannel, ExportsInTheOrderOfItsListAndScalesByCodes) {
    std::vector<u32> ids{6271, 4360, 4361, 8788, 8787, 8789, 6192, 304,  8786, 306,   6194,  6190, 6189, 308,
                         6204, 6449, 4486, 6287, 4487, 307,  6188, 6187, 6286, 10895, 12289, 6202, 4484, 6438};
    for (const u32 productID : {kBest, kBestUSB}) {
        make(productID);
        // The list is extended for good, which works because the USB product comes last in the
        // loop.
        if (productID == kBestUSB) ids.push_back(6389);
        const auto other = create(); // which answers for the attributes of USB, too
        product.bus = nBoards::tBus::usb;
        nZVORB100::tByteWriter all, each;
        channel->exportChannelAttributes(all, status);
        // Writing the attributes one by one in list order must give the same bytes, so a moved,
        // missing or extra attribute shows up.
        for (const u32 id : ids) other->queryChannelAttributePtr(id, status)->exportUserDesiredValue(each, status);
        EXPECT_EQ(all.getBytes(), each.getBytes());

        setLimits(-5, 5);
        auto* scaler =
            castTo<iChannelExpertScaler>(channel->queryExpertInterface(&iChannelExpertScaler::___classID, status));
        // From code to volts: 16384 / 32768 * 5 = 2.5. The way back gives 32768 for 5 V, because
        // this scaler does not stop at the highest code as toCode() does.
        EXPECT_EQ(scaler->scale(16384, 0, tScaling::fromHereToLastChild, 0, nullptr, status), 2.5);
        EXPECT_EQ(scaler->scale(5, 0, tScaling::fromHereToFirstParent, 0, nullptr, status), 32768);
    }
    EXPECT_TRUE(get(kPhysicalChannel) == tText(deviceName + u"/ao1"));
    make(kPlugIn);
    // The first generation returns null for these attributes without reporting an error.
    for (const u32 id : std::initializer_list<u32>{kOutputOffsetSource, kOutputOffsetTerminal, kOutputOffsetValue,
                                                   kAOUsbRequestSize, kAOUsbRequestCount})
        EXPECT_FALSE(channel->queryChannelAttributePtr(id, status));
    EXPECT_EQ(textOf(status), "");
}

TEST_F(OutputChannel, StoredConstantsCountForTheirChannelAndReference) {
    make(kBest);
    const auto compute = [&](i32 reference, u32 index, i32 code = 0) {
        tStatus2 own;
        std::vector<double> coefficients;
        retriever->computeCoefficients(coefficients, reference, index, own);
        EXPECT_EQ(own.getCode(), code);
        return coefficients;
    };
    store(1, 11, 3277.0f);
    store(1, 12, -12.5f);
    store(1, 8, 1000.0f); // the limit itself
    // For reference 0 the gain is at place 11 and the offset at place 12; place 8 is the offset
    // for reference 5. Channel 0 keeps its own values.
    EXPECT_EQ(compute(0, 1), (tNumbers{-12.5, 3277.0}));
    EXPECT_EQ(compute(5, 1), (tNumbers{1000.0, 16384.0}));
    EXPECT_EQ(compute(0, 0)[0], 0.0);
    retriever->nominal = {8192.0, 0.0, 5.0};
    // The nominal offset of 5 V is taken off with the stored gain: -12.5 - 5 * 3277 = -16397.5.
    EXPECT_EQ(compute(0, 1), (tNumbers{-12.5 - 5 * 3277.0, 3277.0}));
    EXPECT_EQ(compute(3, 1), (tNumbers{0.0, 1.0}));
    EXPECT_EQ(retriever->getOffset(status), -5 * 8192.0);
    retriever->nominal = {};
    // An implausible gain gives way to the nominal 3244.4 with a warning, while the stored offset
    // stays. NaN is tried separately because every ordered comparison with it is false.
    for (const float gain : {5000.0f, std::nanf("")}) {
        store(1, 11, gain);
        EXPECT_EQ(compute(0, 1, 200042), (tNumbers{-12.5, 3244.4}));
    }
    EXPECT_EQ(retriever->getGain(status), 1.0);
    compute(7, 1, -200157);
    compute(0, 2, -50003);

    make(kCurrents); // below the value that gives the code 0 there is nothing
    store(1, 12, -500.0f);
    setLimits(0, 0.02);
    // The offset would give -500, which must stop at 0 instead of wrapping to 65036.
    EXPECT_EQ(toCode(0.0), 0);
    EXPECT_EQ(textOf(status), "");
}

TEST_F(OutputChannel, ConstantsThatCannotBeLoadedAreRefused) {
    make(kPlugIn);
    retriever->initialize(getStoreObject(), product, status);
    // Takes the error out and clears the status, so that the next case starts without it.
    EXPECT_EQ(std::exchange(status, {}).getCode(), -50256);

    const tConfiguredDevice whole = computer.configuration.getDevices().back();
    const std::pair<void (*)(tConfiguredDevice&), i32> cases[]{
        {[](tConfiguredDevice& entry) {
             entry.capabilities[kCalibrationCapability][kCalibrationConstants].resize(343);
         },
         -200157},
        {[](tConfiguredDevice& entry) { entry.capabilities.clear(); }, -50303},
        {[](tConfiguredDevice& entry) { entry.numbers[tDeviceProperty::kCalibrationStatus] = u32(-4711); }, -4711},
        {[](tConfiguredDevice& entry) { entry.numbers[tDeviceProperty::kIsPresent] = 0; }, -200324},
    };
    for (const auto& [damage, code] : cases) {
        // Each damage is done to a new copy of the whole entry, so the cases do not add up.
        tConfiguredDevice entry = whole;
        damage(entry);
        computer.configuration.addDevice(entry);
        load();
        EXPECT_EQ(std::exchange(status, {}).getCode(), code);
    }
}

}
}
