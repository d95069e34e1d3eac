// The lab board's calibration from end to end.
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/calibration/calibration_date.h"
#include "framework/calibration/info_provider.h"
#include "framework/calibration/procedure_values.h"
#include "framework/status/describe.h"
#include "plugin/boards/instrument_items.h"
#include "plugin/hardware/eeprom/lab_content_map.h"
#include "simulation/digitizer/digitizer.h"
#include "tests/plugin/calibration/memory/recording_kernel.h"
#include "tests/plugin/lab_board/calibration/calibrated_lab.h"

#include <numbers>
#include <random>
#include <set>

namespace {

using namespace nInstrumentItem;

using enum tUsageTypeAI;

class LabCalibration : public CalibratedLab {
  protected:
    nZVCAL110::iCalibrationInfoProvider& getProvider() {
        return *nZVMRL120::queryInterface<nZVCAL110::iCalibrationInfoProvider>(*client, nZVCAL110::kInfoProviderClass,
                                                                               status);
    }
    void close(u32 action, u32 token) { manager->closeExternalSession(action, token, status); }

    static nSimulation::tSignal withNoise(double volts, double noise) {
        return [=, random = std::make_shared<std::minstd_rand>()](double) {
            return volts + std::uniform_real_distribution(-noise, noise)(*random);
        };
    }
    bool isReported(std::u16string_view text) const { return describe(status).find(text) != std::u16string::npos; }

    void applyToMultimeter(tUsageTypeAI type, double value) {
        const nSimulation::tSignal sine = [=](double time) {
            return value * std::numbers::sqrt2 * std::sin(100 * std::numbers::pi * time);
        };
        const auto signal = type == acVoltage || type == acCurrent ? sine : nSimulation::constant(value);
        lab().multimeter.resistor = type == resistance ? std::optional(value) : std::nullopt;
        lab().multimeter.current = signal;
        board->getAnalog().drive(18, signal);
    }
};

// clang-format off
constexpr struct {
    double item;
    tUsageTypeAI type;
    double high, excitation;
} kRanges[]{
    {kRange100Millivolts,     voltage,    0.1, 0},
    {kRange1Volt,             voltage,    1,   0},
    {kRange10Volts,           voltage,    10,  0},
    {kRange60Volts,           voltage,    60,  0},
    {kRange200MillivoltsAC,   acVoltage,  0.2, 0},
    {kRange2VoltsAC,          acVoltage,  2,   0},
    {kRange20VoltsAC,         acVoltage,  20,  0},
    {kRange2Amperes,          current,    2,   0},
    {kRange2AmperesAC,        acCurrent,  2,   0},
    {kRange500MilliamperesAC, acCurrent,  0.5, 0},
    {kRange100Ohms,           resistance, 100, 1e-3},
    {kRange1Kilohm,           resistance, 1e3, 1e-3},
    {kRange10Kilohms,         resistance, 1e4, 1e-4},
    {kRange100Kilohms,        resistance, 1e5, 1e-5},
    {kRange1Megohm,           resistance, 1e6, 5e-6},
    {kRange100Megohms,        resistance, 1e8, 5e-7}};
// clang-format on

TEST_F(LabCalibration, OneSessionRunsEverySetUp) {
    plugLab();
    double step = 0;
    for (const auto& range : nBoards::kLabMultimeter.ranges)
        lab().multimeter.errors.ranges[range.code] = {1 - (step += 0.001), step / 4};
    std::fill(board->eeprom.bytes.begin() + 1536, board->eeprom.bytes.end(), 0xFF); // tasks keep the old constants
    const u32 token = open(status);

    setUp({{kPhysicalChannel, u"fgen"}, {kCalibrationItem, kGenerator}}, status);
    acquire({}, status);
    setUp({{kPhysicalChannel, u"dmm"}, {kCalibrationItem, kInputResistance}}, status);
    tCalibrationContext current;
    collector->getContext(current, status);
    EXPECT_EQ(current.getValue(kCalibrationItem, status), 14814u);
    EXPECT_FALSE(collector->queryInterface(nZVORB100::findClass("nZVCAL100::iCalibrationManager", status), status));
    acquire({{kCalibrationReference, 9.5e6}}, status);
    for (const auto& range : kRanges) {
        const auto context = contextOf({{kPhysicalChannel, u"dmm"}, {kCalibrationItem, range.item}});
        collector->setContext(context, status);
        for (const double value : getProvider()
                                      .getCalDataContext(context, nRelatedContext::kMeasurement, status)
                                      .getValue(kSuggestedValues, status)) {
            applyToMultimeter(range.type, value);
            acquire({{kCalibrationReference, value}}, status);
        }
        ASSERT_EQ(status.getCode(), 0) << range.item;
    }
    for (const u32 supply : {0, 1}) calibrateSupply(supply, status);

    for (const auto& [item, applied] :
         {std::pair<double, double>{kShunt10Kilohms, 1}, {kShunt100Ohms, 2}, {kShunt1Ohm, 3}}) {
        board->log.clear();
        setUp({{kCalibrationItem, item}}, status);
        EXPECT_TRUE(std::ranges::count(board->log.getRequests(), tReceiver::router, &nSimulation::tRequest::receiver));
        board->getAnalog().drive(27, nSimulation::constant(applied));
        acquire({{kCalibrationReference, 4.0}}, status);
    }
    board->getAnalog().setErrors({.outputs = {{{0.99, 0.0}, {1.01, 0.0}}}}); // the input clips at 1.01 V
    board->getAnalog().connect(0, 22);
    setUp({{kCalibrationItem, kBaseVoltage}}, status);
    acquire({{kCalibrationReference, 0.8}}, status);
    for (const auto& [name, terminal] : {std::pair{u"_ai16", 16u}, {u"_ai17", 17}}) {
        board->getAnalog().drive(terminal, nSimulation::constant(terminal / 100.0));
        setUp({{kPhysicalChannel, name}, {kCalibrationItem, kScopeAmplifier}}, status);
        acquire({}, status);
    }
    close(kCommit, token);
    ASSERT_EQ(status.getCode(), 0);
    EXPECT_NEAR(manager->getLastCalibrationDate(kExternal, status).toSeconds(), currentCalibrationDate(), 60);

    nZVQLP100::tHarloEEPROMContentMap map;
    map.setArea(kExternalCalibration);
    std::set<u32> addresses;
    for (const auto& context : getProvider().getStorageContexts(kExternalCalibration, status))
        addresses.insert(map.locateCalibrationItem(context, status).address);
    EXPECT_EQ(addresses.size(), 55u);
    for (u32 address = 1536; address < 1856; address += 4)
        EXPECT_EQ(std::isfinite(getStored(address)), addresses.contains(address)) << address;
    EXPECT_EQ(getBytes(1536, 1728), getBytes(1856, 2048));
    for (const auto& [address, value] :
         {std::pair{1840u, -0.25}, {1844, -0.5}, {1848, -0.75}, {1852, 0.99 / 0.8}, {1592, -0.16}, {1600, -0.17}})
        EXPECT_NEAR(getStored(address), value, 0.001) << address;
    EXPECT_EQ(getStored(1596), 1.000319f);
    EXPECT_EQ(getStored(1792), 9.5e6f);

    for (const auto& [item, type, high, excitation] : kRanges) {
        applyToMultimeter(type, 0.6 * high);
        tMeasurementTask task;
        task.addChannel(nameOf("dmm"), u"input", status);
        task.set(kMeasurementType, u"input", type, status);
        task.set(kMinimum, u"input", 0.0, status);
        task.set(kMaximum, u"input", high, status);
        if (excitation != 0) task.set(kExcitationSource, u"input", tExcitationSource::internal, status);
        task.set(kExcitationValue, u"input", excitation, status);
        task.start(status);
        double value = 0;
        task.read(1, 1000, {&value, 1}, nullptr, status);
        EXPECT_NEAR(value / high, 0.6, 2e-4) << item;
    }
    EXPECT_LT(getGeneratorError(), 0.02);
    for (const u32 supply : {0, 1}) EXPECT_LT(getSupplyError(supply), 0.01);

    std::fill_n(board->eeprom.bytes.begin() + 1912, 16, 0);
    setInputError({});
    manager->selfCalibrate(status);
    dropRangeWarning();
    EXPECT_EQ(getBytes(1912, 1928), getBytes(1592, 1608));
}

TEST_F(LabCalibration, CalibratesAgainRestoresAndCancels) {
    plugLab();
    const tBytes factory = board->eeprom.bytes;
    u32 token = open(status);
    calibrateSupply(0, status);
    acquire({{kCalibrationOutput, 500.0}}, status); // its task runs on
    close(kDiscard, token);
    EXPECT_EQ(board->eeprom.bytes, factory);
    EXPECT_EQ(board->getHeldCount(), 0u);

    for (const double size : {1.0, -1.0}) {
        setErrors(size);
        EXPECT_GT(getSupplyError(1), 0.1);
        token = open(status);
        calibrateSupply(1, status);
        close(kCommit, token);
        EXPECT_LT(getSupplyError(1), 0.01);
        EXPECT_EQ(getBytes(1808, 1816), tBytes(&factory[1808], &factory[1816]));

        setInputError({1 - (size + 2) / 200, 0.002});
        EXPECT_GT(getGeneratorError(), 0.1);
        manager->selfCalibrate(status);
        EXPECT_LT(getGeneratorError(), 0.02);
        for (const double share : {0.2, 0.8})
            EXPECT_NEAR(generate(tFunctionType::square, 3.0, 0.0, share).dutyCycle, share, 0.002);
        EXPECT_LT(getInputError(10, 0.8), 4);
    }

    manager->restoreCalibration(status);
    setInputError({});
    setErrors(0);
    EXPECT_LT(getGeneratorError(), 0.01);
    EXPECT_LT(getInputError(10, 0.8), 4);
}

TEST_F(LabCalibration, TheInstrumentsAreCalibratedWhileAnInputTaskRuns) {
    plugLab();
    const u32 token = open(status);
    tMeasurementTask task;
    task.addChannel(nameOf("ai0"), u"input", status);
    task.set(kTimingType, tSampleTimingType::sampleClock, status);
    task.start(status);
    calibrateTenVolts(status);
    calibrateSupply(0, status);
    close(kCommit, token);
    EXPECT_EQ(takeCode(), 0);
    EXPECT_LT(getMultimeterError(), 0.001);
    EXPECT_LT(getSupplyError(0), 0.01);
}

TEST_F(LabCalibration, ADroppedAdjustmentOfTheBoardCostsTheInstrumentsNothing) {
    plugLab();
    const u32 token = open(status);
    const double volts = product->calibration->highestReference;
    adjust(volts, status);
    board->getAnalog().drive(8, nSimulation::constant(volts)); // no voltage between the input and its return
    EXPECT_EQ(codeOf([&](tStatus2& own) { adjust(volts, own); }), -200546);
    calibrateTenVolts(status);
    setUp({{kPhysicalChannel, u"vpsPos"}}, status);
    acquire({{kCalibrationReference, 1.5}}, status); // without an output, which matters less
    close(kCommit, token);
    EXPECT_EQ(takeCode(), -200546);
    EXPECT_LT(getMultimeterError(), 0.001);
}

TEST_F(LabCalibration, AnAdjustmentOfTheBoardLeavesItsOutputsFreeForTheBaseVoltage) {
    plugLab();
    const u32 token = open(status);
    adjust(product->calibration->highestReference, status);
    board->getAnalog().setErrors({}); // the input clips at 1.01 V
    board->getAnalog().connect(0, 22);
    acquire({{kCalibrationItem, kBaseVoltage}, {kCalibrationReference, 0.8}}, status);
    close(kCommit, token);
    EXPECT_EQ(takeCode(), 0);
    EXPECT_NEAR(getStored(1852), 1 / 0.8, 0.02);
}

TEST_F(LabCalibration, FaultsStoreNoConstantOfTheInstruments) {
    plugLab();
    const tBytes factory = getInstrumentBytes();
    lab().generator.errors.amplitude = {0, 0};
    manager->selfCalibrate(status);
    EXPECT_EQ(takeCode(), -200157);

    u32 token = open(status);
    setUp({{kPhysicalChannel, u"fgen"}, {kCalibrationItem, kGenerator}}, status);
    for (const nSimulation::tLinearError error : {nSimulation::tLinearError{1, 0.2}, {0.5, 0}}) { // no zero; too weak
        lab().generator.errors.amplitude = error;
        acquire({}, status);
        EXPECT_EQ(takeCode(), -200157);
    }
    setUp({{kPhysicalChannel, u"dmm"}, {kCalibrationItem, kRange1Kilohm}}, status); // without the input resistance
    for (const double ohms : {100, 900}) {
        applyToMultimeter(resistance, ohms);
        acquire({{kCalibrationReference, ohms}}, status);
    }
    adjust(70.0, status);
    EXPECT_FALSE(isReported(u"dmm")) << "the set-up has no part in the adjustment of the board";
    EXPECT_EQ(takeCode(), -200153);
    close(kCommit, token);
    EXPECT_TRUE(isReported(u"A value that this constant needs was not stated"));
    EXPECT_EQ(takeCode(), -50150);

    board->setAnswer(34, 1);
    manager->selfCalibrate(status);
    EXPECT_EQ(takeCode(), -201269);
    token = open(status);
    calibrateSupply(1, status);
    EXPECT_EQ(takeCode(), 0);
    const auto measure = [&](tStatus2& own) {
        acquire({{kPhysicalChannel, u"fgen"}, {kCalibrationItem, kGenerator}}, own);
    };
    EXPECT_EQ(codeOf(measure), -201269);
    close(kCommit, token);
    EXPECT_EQ(takeCode(), -201269);
    EXPECT_EQ(getInstrumentBytes(), factory);
    EXPECT_EQ(board->getHeldCount(), 0u);

    close(kCommit, 0);
    EXPECT_EQ(takeCode(), -200112);
}

TEST_F(LabCalibration, ASessionWithoutNewConstantsKeepsTheSelfCalibration) {
    const struct {
        const char* what;
        std::vector<double> stated;
        i32 codeOfStep, codeOfCommit;
    } cases[]{
        {"refused", {INFINITY}, -200077, 0}, {"incomplete", {5}, 0, -50150}, {"contradictory", {5, 6}, -200157, 0}};
    plugLab();
    setInputError({0.98, 0.002});
    manager->selfCalibrate(status);
    for (const auto& [what, stated, codeOfStep, codeOfCommit] : cases) {
        SCOPED_TRACE(what);
        const u32 token = open(status);
        setUp({{kPhysicalChannel, u"dmm"}, {kCalibrationItem, kRange10Volts}}, status);
        for (const double volts : stated) acquire({{kCalibrationReference, volts}}, status);
        EXPECT_EQ(takeCode(), codeOfStep);
        close(kCommit, token);
        EXPECT_EQ(takeCode(), codeOfCommit);
        EXPECT_LT(getInputError(10, 0.8), 4);
        EXPECT_LT(getGeneratorError(), 0.02);
    }
}

TEST_F(LabCalibration, ASingleValueThatIsAcquiredAgainReplacesTheFirst) {
    plugLab();
    for (const bool hasResistanceRange : {false, true}) {
        const u32 token = open(status);
        for (const double ohms : {1e6, 1e7, 0.0, -1e7}) {
            acquire({{kPhysicalChannel, u"dmm"}, {kCalibrationItem, kInputResistance}, {kCalibrationReference, ohms}},
                    status);
            EXPECT_EQ(takeCode(), ohms > 0 ? 0 : -200077);
        }
        board->getAnalog().drive(27, nSimulation::constant(1));
        for (const double milliamperes : {40.0, 4.0, 0.0, double(INFINITY)}) {
            acquire({{kCalibrationItem, kShunt10Kilohms}, {kCalibrationReference, milliamperes}}, status);
            EXPECT_EQ(takeCode(), milliamperes == 0 || std::isinf(milliamperes) ? -200077 : 0);
        }
        for (const double volts : {0.5, 0.1}) {
            board->getAnalog().drive(16, nSimulation::constant(volts));
            acquire({{kPhysicalChannel, u"_ai16"}, {kCalibrationItem, kScopeAmplifier}}, status);
        }
        for (const double ohms : {100, 900}) {
            applyToMultimeter(resistance, ohms);
            if (hasResistanceRange)
                acquire({{kPhysicalChannel, u"dmm"}, {kCalibrationItem, kRange1Kilohm}, {kCalibrationReference, ohms}},
                        status);
        }
        close(kCommit, token);
        EXPECT_EQ(takeCode(), 0);
        EXPECT_EQ(getStored(1792), 1e7f);
        EXPECT_NEAR(getStored(1840), -0.25, 0.001);
        EXPECT_NEAR(getStored(1592), -0.1, 0.001);
    }
}

TEST_F(LabCalibration, ReadingsOfASupplyBelongToItsOutputsInTheirOrder) {
    // A digit sets an output, its letter states what it puts out, and 'x' states something else.
    constexpr double codes[]{102, 307, 512, 717, 922};
    const std::pair<const char*, i32> cases[]{
        {"1a2b3c", 0},        {"123abc", 0},
        {"1a23bc", 0},        {"1a2x2b3c", 0},
        {"1a2xb3c", 0},       {"1a2b3x1a3c", 0},
        {"112ab2b", 0},       {"123abc321cba", 0},
        {"112axb", 0},        {"1231a2b3c", 0},        // begun anew, one by one
        {"123321abccba", 0},  {"12321abcba45de", 0},   // up and down
        {"12321cba", -50150},                          // read on the way down only
        {"1a23c", -50150},                             // a reading is forgotten
        {"1a23cc", -200157},                           // and another one stated twice
        {"12bb", -200157},    {"1a23c4xd5e", -200157}, // or one misstated and corrected
        {"1a", -50150},       {"a", -50150}};
    plugLab();
    double size = 1;
    for (const auto& [steps, code] : cases) {
        SCOPED_TRACE(steps);
        setErrors(size = -size); // so that each calibration has an error to mend
        const double before = getSupplyError(0);
        const u32 token = open(status);
        setUp({{kPhysicalChannel, u"vpsNeg"}}, status);
        for (const char* step = steps; *step; ++step) {
            const auto getVolts = [&](char letter) {
                return lab().supplies[0].error(-12.7875 + 0.0125 * codes[letter - 'a']);
            };
            if (std::isdigit(*step))
                acquire({{kCalibrationOutput, codes[*step - '1']}}, status);
            else
                acquire({{kCalibrationReference, *step == 'x' ? 1.5 : getVolts(*step)}}, status);
        }
        calibrateTenVolts(status);
        close(kCommit, token);
        EXPECT_EQ(code != 0, isReported(u"vpsNeg") && isReported(u"14763"));
        EXPECT_EQ(takeCode(), code);
        EXPECT_NEAR(getSupplyError(0), code == 0 ? 0 : before, 0.01);
        EXPECT_LT(getMultimeterError(), 0.001) << "nothing is wrong with its points";
    }
}

TEST_F(LabCalibration, AMisstatedPointOfTheMultimeterIsRepeated) {
    struct tPoint {
        double applied, stated;
        i32 code = 0;
    };
    const std::pair<const char*, std::vector<tPoint>> cases[]{
        {"corrected at once", {{-9, -8}, {-9, -9, -200157}, {-9, -9}, {9, 9}}},
        {"corrected in the end", {{-9, -8}, {0, 0}, {9, 9}, {-9, -9, -200157}, {-9, -9}}},
        {"stated in place of another", {{-9, 9}, {0, 0}, {9, 9}}},
        {"nearly right", {{-9, -8.8}, {-9, -9}, {9, 9}}},
        {"the leads come off", {{-9, -9}, {0, 0}, {0, 9, -200157}, {9, 9}}},
        {"the leads were off", {{0, -9}, {-9, -9}, {9, 9}}}};
    plugLab();
    for (const auto& [what, points] : cases) {
        SCOPED_TRACE(what);
        setErrors(-1);
        const u32 token = open(status);
        setUp({{kPhysicalChannel, u"dmm"}, {kCalibrationItem, kRange10Volts}}, status);
        for (const auto& [applied, stated, code] : points) {
            applyToMultimeter(voltage, applied);
            acquire({{kCalibrationReference, stated}}, status);
            EXPECT_EQ(isReported(u"repeat"), code != 0);
            EXPECT_EQ(takeCode(), code) << stated;
        }
        close(kCommit, token);
        EXPECT_EQ(takeCode(), 0);
        EXPECT_LT(getMultimeterError(), 0.001);
    }

    // What is not repeated keeps its constants, and the others are stored.
    const u32 token = open(status);
    calibrateSupply(1, status);
    setUp({{kPhysicalChannel, u"dmm"}, {kCalibrationItem, kRange10Volts}}, status);
    for (const double stated : {-8, -9}) {
        applyToMultimeter(voltage, -9);
        acquire({{kCalibrationReference, stated}}, status);
    }
    EXPECT_EQ(takeCode(), -200157);
    close(kCommit, token);
    EXPECT_EQ(takeCode(), 0);
    EXPECT_LT(getSupplyError(1), 0.01);
    EXPECT_LT(getMultimeterError(), 0.001);
}

TEST_F(LabCalibration, UnusableConstantsAreRefusedByTasksAndReplacedByACalibration) {
    const auto readScope = [&] {
        tMeasurementTask task;
        task.addChannel(nameOf("scopeCh0"), u"input", status);
        double volts = 0;
        task.start(status);
        task.read(1, 1000, {&volts, 1}, nullptr, status);
        return volts;
    };
    const auto startGenerator = [&] {
        tMeasurementTask task;
        task.addChannel(nameOf("fgen"), u"output", status);
        task.start(status);
    };
    const std::function<void()> uses[]{readScope, [&] { getMultimeterError(); }, [&] { getSupplyError(0); },
                                       startGenerator};
    for (const bool isSelfCalibratedFirst : {false, true})
        for (const u8 byte : {0xFF, 0}) { // erased, cleared
            SCOPED_TRACE(byte);
            plugLab(isSelfCalibratedFirst ? 0x73A6 : 0x7362);
            client.reset();
            tDriverBroker::stopDevice(*device, status);
            std::fill(board->eeprom.bytes.begin() + 1536, board->eeprom.bytes.end(), byte);
            tDriverBroker::startDevice(*device, status);
            replaceManager();
            for (const auto& use : uses) {
                use();
                EXPECT_TRUE(isReported(u"constants are not usable") && isReported(u"channel"));
                EXPECT_EQ(takeCode(), -50150) << &use - uses;
            }

            if (isSelfCalibratedFirst) {
                manager->selfCalibrate(status); // measures the generator, but not the scope's amplifiers
                EXPECT_LT(getGeneratorError(), 0.02);
                EXPECT_EQ(takeCode(), 0);
                readScope();
                EXPECT_EQ(takeCode(), -50150);
            }
            const u32 token = open(status);
            calibrateSupply(0, status);
            calibrateTenVolts(status);
            acquire({{kPhysicalChannel, u"fgen"}, {kCalibrationItem, kGenerator}}, status);
            acquire({{kPhysicalChannel, u"_ai16"}, {kCalibrationItem, kScopeAmplifier}}, status);
            close(kCommit, token);
            dropRangeWarning();
            EXPECT_EQ(takeCode(), 0);
            EXPECT_LT(getSupplyError(0), 0.01);
            EXPECT_LT(getMultimeterError(), 0.001);
            EXPECT_LT(getGeneratorError(), 0.02);
            EXPECT_NEAR(readScope(), 0, 0.001);
            EXPECT_EQ(takeCode(), 0);
        }
}

TEST_F(LabCalibration, AClippedReadingIsRefusedAndNotFiled) {
    plugLab();
    const tBytes factory = getInstrumentBytes();
    const struct {
        const char16_t* channel;
        tInstrumentItem item;
        u32 terminal;
    } inputs[]{{u"dmm", kRange10Volts, 18},
               {u"_dutNeg", kShunt10Kilohms, 27},
               {u"_base", kBaseVoltage, 22},
               {u"_ai16", kScopeAmplifier, 16}};
    const u32 token = open(status);
    for (const auto& [channel, item, terminal] : inputs)
        for (const double volts : {-12, 12}) {
            board->getAnalog().drive(terminal, nSimulation::constant(volts));
            acquire({{kPhysicalChannel, channel}, {kCalibrationItem, double(item)}, {kCalibrationReference, volts}},
                    status);
            EXPECT_TRUE(isReported(item == kRange10Volts ? u"12; at most 10; at least -10" : u"; at least -"));
            EXPECT_EQ(takeCode(), -200153) << item << ' ' << volts;
        }
    calibrateTenVolts(status);
    close(kCommit, token);
    EXPECT_LT(getMultimeterError(), 0.001);
    EXPECT_EQ(getBytes(1840, 1856), tBytes(&factory[1840 - 1536], &factory[1856 - 1536]));
}

TEST_F(LabCalibration, AGainIsNotTakenFromAnInputWithoutASignal) {
    plugLab();
    const u32 token = open(status);
    for (const auto& [item, terminal] : {std::pair<double, u32>{kShunt10Kilohms, 27}, {kBaseVoltage, 22}})
        for (const auto& [applied, code] : {std::pair{0.0, -200157}, {0.04, 0}}) {
            board->getAnalog().drive(terminal, withNoise(applied + 0.0002, 0.005));
            acquire({{kCalibrationItem, item}, {kCalibrationReference, 0.04}}, status);
            EXPECT_EQ(takeCode(), code) << item;
        }
    board->getAnalog().drive(27, withNoise(4e-5, 0.005)); // what the procedure suggests for the smallest shunt
    acquire({{kCalibrationItem, kShunt1Ohm}, {kCalibrationReference, 4e-5}}, status);
    EXPECT_EQ(takeCode(), 0);
    close(kCommit, token);
    EXPECT_NEAR(getStored(1840), -1, 0.01);
    EXPECT_NEAR(getStored(1852), 1, 0.01);
}

TEST_F(LabCalibration, TheNoiseOfADeadMultimeterIsNotFitted) {
    const struct {
        const char* what;
        std::vector<std::pair<double, double>> appliedAndStated;
        i32 code;
    } cases[]{{"the leads are off", {{0, -9}, {0, 9}}, -200157},
              {"they come off for the last point", {{-9, -9}, {0, 0}, {0, 9}}, -200157},
              {"a point is measured twice", {{-9, -9}, {9, 9.0001}, {9, 8.9999}}, 0}};
    plugLab();
    const tBytes factory = getInstrumentBytes();
    for (const auto& [what, points, code] : cases) {
        SCOPED_TRACE(what);
        const u32 token = open(status);
        double noise = 0.0005;
        for (const auto& [applied, stated] : points) {
            applyToMultimeter(voltage, applied + (noise = -noise));
            acquire({{kPhysicalChannel, u"dmm"}, {kCalibrationItem, kRange10Volts}, {kCalibrationReference, stated}},
                    status);
        }
        close(kCommit, token);
        EXPECT_EQ(takeCode(), code);
        EXPECT_EQ(getInstrumentBytes() == factory, code != 0);
    }
    EXPECT_LT(getMultimeterError(), 0.001);
}

TEST_F(LabCalibration, AGeneratorThatCannotBeMeasuredIsRefused) {
    using tErrors = decltype(nSimulation::tGenerator::errors);
    const std::tuple<const char*, nSimulation::tLinearError tErrors::*, nSimulation::tLinearError> cases[]{
        {"always high", &tErrors::dutyCycle, {1.2, 0}},
        {"always high, by its offset", &tErrors::dutyCycle, {1, 0.11}},
        {"always low", &tErrors::dutyCycle, {1, -0.15}},
        {"a duty cycle that hardly moves", &tErrors::dutyCycle, {0.005, 0.5}},
        {"an offset that hardly moves", &tErrors::offset, {0.001, 0}},
        {"never below 0 V", &tErrors::offset, {0.5, 3.5}},
        {"never above 0 V", &tErrors::squareOffset, {0.3, -1.7}},
        {"beyond 10 V", &tErrors::offset, {1.5, 5}},
        {"beyond -10 V at the highest amplitude", &tErrors::squareOffset, {1, -4.8}}};
    plugLab();
    const tBytes factory = getInstrumentBytes();
    for (const auto& [fault, place, error] : cases) {
        setErrors(0);
        lab().generator.errors.*place = error;
        const u32 token = open(status);
        acquire({{kPhysicalChannel, u"fgen"}, {kCalibrationItem, kGenerator}}, status);
        EXPECT_EQ(takeCode(), -200157) << fault;
        close(kCommit, token);
        EXPECT_EQ(getInstrumentBytes(), factory) << fault;
    }
}

TEST_F(LabCalibration, ScopeStepsReachTheScopeWhichCommitsOnlyAfterOne) {
    plugLab(kLabWithDigitizer);
    board->digitizer->errors.noise = 1;
    auto& stored = board->digitizerEEPROM->bytes;
    const auto factory = stored;
    const auto runStep = [&](double item, tScopeStep kind, double volts = 0) {
        board->getAnalog().drive(16, nSimulation::constant(volts));
        setUp({{kPhysicalChannel, u"scopeCh0"}, {kCalibrationItem, item}, {kScopeStep, double(kind)}}, status);
        acquire({{kCalibrationReference, volts}}, status);
        return takeCode();
    };
    u32 token = open(status);
    EXPECT_EQ(runStep(kSelfCalibrationSetUp, tScopeStep::range), -50150);
    EXPECT_EQ(runStep(kRange1Volt, tScopeStep::selfCalibration), -50150);
    EXPECT_EQ(runStep(kRange60Volts, tScopeStep::range), -50150);
    close(kCommit, token);
    EXPECT_EQ(stored, factory);

    // Each kind of step leaves other constants.
    board->digitizer->errors.rightTrimCodes[0][0] = 600;
    board->digitizer->errors.ofRange = [](u32, u32 range, u32) {
        return nSimulation::tFrontEndErrors::tOfRange{0.97, 0.02 * nSimulation::tFrontEnd::getOffsetRange(range)};
    };
    std::set<std::array<u8, 768>> results{factory};
    for (const auto& [item, kind] : {std::pair<double, tScopeStep>{kSelfCalibrationSetUp, tScopeStep::selfCalibration},
                                     {kRange1Volt, tScopeStep::range},
                                     {kRange1Volt, tScopeStep::offsetRange},
                                     {kRange1Volt, tScopeStep::attenuator}}) {
        token = open(status);
        for (const double volts : {-0.4, 0.4}) EXPECT_EQ(runStep(item, kind, volts), 0) << i32(kind);
        setUp({{kPhysicalChannel, u"vpsPos"}}, status);
        acquire({{kCalibrationReference, 1.5}}, status); // without an output
        close(kCommit, token);
        EXPECT_EQ(takeCode(), -50150);
        EXPECT_TRUE(results.insert(stored).second) << i32(kind);
    }
    const auto adjusted = stored;
    close(kCommit, open(status));
    EXPECT_EQ(stored, adjusted);

    // One voltage of two costs the oscilloscope all its new constants, which matters more than one item of a supply.
    token = open(status);
    EXPECT_EQ(runStep(kRange1Volt, tScopeStep::range, 0.4), 0);
    setUp({{kPhysicalChannel, u"vpsPos"}}, status);
    acquire({{kCalibrationReference, 1.5}}, status); // without an output
    close(kCommit, token);
    EXPECT_EQ(takeCode(), -200443);
    EXPECT_EQ(stored, adjusted);

    token = open(status);
    EXPECT_EQ(runStep(kRange1Volt, tScopeStep::offsetRange, 0.4), 0);
    close(2, token); // the oscilloscope refuses this action, and must not stay in its session
    EXPECT_EQ(takeCode(), -200440);
    EXPECT_EQ(stored, adjusted);
    EXPECT_EQ(board->getHeldCount(), 0u);

    token = open(status);
    acquire({{kPhysicalChannel, u"_ai16"}, {kCalibrationItem, kScopeAmplifier}}, status);
    EXPECT_EQ(takeCode(), -50150);
    close(kDiscard, token);
    EXPECT_EQ(getProvider().getStorageContexts(kSelfCalibration, status).size(), 51u);
    plugLab();
    EXPECT_EQ(runStep(kSelfCalibrationSetUp, tScopeStep::selfCalibration), -50150);
}

TEST_F(LabCalibration, TheInternalRouteIsOpenWhileTheBoardIsWorkedOn) {
    tRecordingKernel kernel(computer);
    plugLab();
    int seen = 0, connected = 0; // holds and accesses to the EEPROM, and those of them that found the route connected
    bool refuses = false;
    kernel.onRequest = [&](u32 request, tStatus2& outcome) {
        if (request != 5 && request != 6 && request != 12 && request != 13) return;
        ++seen;
        connected += isRouteConnected();
        if (refuses && (request == 5 || request == 12)) raise(outcome, -4711);
    };

    const std::function<void(tStatus2&)> operations[]{
        [&](tStatus2& own) { manager->selfCalibrate(own); }, [&](tStatus2& own) { runSession(own); },
        [&](tStatus2& own) { manager->changePassword(u"SIM", u"SIM", own); },
        [&](tStatus2& own) { manager->setInformationText(u"text", own); },
        [&](tStatus2& own) { manager->restoreCalibration(own); }};
    for (const auto& operation : operations)
        for (const bool fails : {false, true}) {
            SCOPED_TRACE(&operation - operations);
            seen = connected = 0;
            refuses = fails;
            EXPECT_EQ(codeOf(operation), fails ? -4711 : 0);
            EXPECT_GT(seen, 0);
            EXPECT_EQ(connected, 0);
            EXPECT_TRUE(isRouteConnected());
        }
    EXPECT_EQ(manager->getInformationText(status), u"text");
    client.reset();
}

}
