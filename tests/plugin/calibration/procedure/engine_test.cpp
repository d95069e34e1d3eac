// The info provider, the manager and the data collector, on a small procedure.
#include "framework/calibration/calibration_date.h"
#include "framework/calibration/procedure_values.h"
#include "plugin/calibration/procedure/data_collector.h"
#include "plugin/calibration/procedure/data_supplier.h"
#include "plugin/calibration/procedure/manager.h"
#include "tests/plugin/calibration/procedure/bench.h"

namespace {

using namespace nBoards;
using nZVCALPR4QLR100::tBaseDataSupplier;

// Files twice the reference as its measurement.
class tDoublingSupplier final : public tRegisteredDerived<tDoublingSupplier, tBaseDataSupplier> {
  public:
    static inline int initialized = 0;
    static inline bool refuses = false;

    void initialize(const tDriverProxy& device, tStatus2& status) override {
        ++initialized;
        // Refuses once and clears the wish, so the next attempt works; the attempt has been
        // counted already.
        if (std::exchange(refuses, false)) raise(status, -4711);
        tBaseDataSupplier::initialize(device, status);
    }
    void _acquire(const tCalibrationContext& context, tCalibrationDataMap& data, tStatus2& status) override {
        // A reference of 3 is measured as 6. Without one the measurement is 1, which
        // self-calibration relies on.
        const double value =
            context.contains(kCalibrationReference) ? 2 * context.getValue(kCalibrationReference, status) : 1;
        appendToDataMap(data, context, {&value, 1}, kMeasuredIndex, status);
    }
};
const nZVORB100::tRegistration<tDoublingSupplier> doubling("tDoublingSupplier");

constexpr double kIdentity[]{0, 1};
// Common to the steps and the constants, so that measurement, reference and constant meet under
// one key.
constexpr tContextTemplate kKey{
    {kPhysicalChannel, u"ch0"}, {kRangeHigh, 1.0}, {kRangeLow, -1.0}, {kCalibrationItem, 1}};
constexpr tContextTemplate kDoubling = kKey + tContextTemplate{{kDataSupplierClassName, u"tDoublingSupplier"}};
constexpr tContextTemplate kUser =
    kKey + tContextTemplate{{kDataSupplierClassName, u"nZVCALPR100::tCalInputDataSupplier"}};
// Set-up 1 measures and files the given reference. Set-up 2 names one supplier in two spellings,
// and in set-up 3 the second step has none. Self-calibration measures without a reference, giving
// 1, and then files 4.0 as the actual value.
constexpr tProcedureStep kSteps[]{{1, kDoubling},
                                  {1, kUser},
                                  {2, kDoubling},
                                  {2, kKey + tContextTemplate{{kDataSupplierClassName, u"TDOUBLINGSUPPLIER"}}},
                                  {3, kDoubling},
                                  {3, kKey},
                                  {kOutputSetUp, {{kOption10748, 31}}},
                                  {kReadingSetUp, {{kOption10748, 32}}},
                                  {kSelfCalibrationSetUp, kDoubling},
                                  {kSelfCalibrationSetUp, kUser + tContextTemplate{{kCalibrationReference, 4.0}}}};
constexpr tContextTemplate kConstants[]{
    // Divides the measured value by the actual one: 6 / 3 = 2 for a reference of 3.
    kKey + tContextTemplate{{kStorageStrategyClassName, u"nZVCALPR4QLR100::tBaseScalingStorageStrategy"},
                            {kFormattingStrategyClassName, u"nZVCALPR100::tDivideMeasuredByActualStorageStrategy"},
                            {kCoefficientKind, kGainCoefficient},
                            {kStoragePolynomial, kIdentity},
                            {kStorageDataType, tStorageDataType::float32}}};
// The last value is the length up to which an information text is taken without a warning.
constexpr tHeaderFlags kHeader{true, true, true, true, true, 7};

class Engine : public Bench {
  protected:
    Engine() {
        procedure.steps = kSteps;
        procedure.constants = kConstants;
        procedure.header = &kHeader;
        // Either of these two texts passes as the password.
        storage.values["14692"].setValue(0, tText(u"Pw"), status);
        storage.values["14691"].setValue(0, tText(u"Maker"), status);
        provider.initialize({proxyOf(*board), product, false}, status);
        manager.initialize(proxyOf(*board), status);
        collector = nZVCAL110::findDataCollector(manager, status);
        // Borrowed from the collector; the tests look into it to see what was filed.
        data = castTo<tCalibrationDataMap>(
            collector->queryInterface(nZVORB100::findClass(nZVCAL110::kDataMapClass, status), status));
        EXPECT_EQ(takeCode(), 0);
    }
    void open() { manager.openExternalSession(u"Pw", token, status); }
    void close(u32 action) { manager.closeExternalSession(action, token, status); }
    // Runs both steps of set-up 1: twice the reference as measurement, the reference itself as
    // actual value.
    void measure(double reference) {
        collector->acquire(contextOf({{kCalibrationItem, 1.0}, {kCalibrationReference, reference}}), status);
    }
    std::string takeCalls() { return std::exchange(storage.calls, {}); }

    nZVQLR100::tCalInfoProvider provider;
    nZVCALPR4QLR100::tCalibrationManager manager;
    nZVCAL110::iCalibrationDataCollector* collector = nullptr;
    tCalibrationDataMap* data = nullptr;
    u32 token = 0;
};

TEST_F(Engine, TheProviderBuildsEveryTypeOfValueOnce) {
    static constexpr double numbers[]{1.5, 2};
    static constexpr i32 integers[]{-1, 3};
    static constexpr std::u16string_view texts[]{u"a", u"b"};
    static constexpr tProcedureStep steps[]{
        {9, {{1, 0.5}, {2, u"text"}, {3, texts}, {4, 7u}, {5, -7}, {6, numbers}, {7, integers}}},
        {10, {{1, std::monostate()}}},
        {11, {{1, std::span<const double>()}}}};
    procedure.steps = std::span(steps).first(1);
    // The step wins over the request: entry 1 becomes 0.5 and not 99. Entry 8, which the step
    // lacks, is carried over.
    const auto first = provider.getAcquisitionContexts(contextOf({{1, 99.0}, {8, 8.0}}), status).at(0).getEntries();
    EXPECT_EQ(castTo<tValue<double>>(first.at(1).get())->get(), 0.5);
    EXPECT_EQ(castTo<tValue<tText>>(first.at(2).get())->get().getText(), u"text");
    EXPECT_TRUE(castTo<tValue<tTexts>>(first.at(3).get())->get() == (tTexts{u"a", u"b"}));
    EXPECT_EQ(castTo<tValue<u32>>(first.at(4).get())->get(), 7u);
    EXPECT_EQ(castTo<tValue<i32>>(first.at(5).get())->get(), -7);
    EXPECT_EQ(castTo<tValue<tNumbers>>(first.at(6).get())->get(), (tNumbers{1.5, 2}));
    EXPECT_EQ(castTo<tValue<tIntegers>>(first.at(7).get())->get(), (tIntegers{-1, 3}));
    EXPECT_TRUE(first.contains(8));
    // Compares pointers: a second query hands out the same object instead of building the texts
    // again.
    EXPECT_EQ(provider.getAcquisitionContexts({}, status).at(0).getEntries().at(3), first.at(3));

    procedure.steps = steps;
    // An entry without a value gives -50003; an empty list and a set-up without steps give -50150.
    // No context comes back in these cases.
    for (const auto& [setUp, code] : {std::pair{10.0, -50003}, {11, -50150}, {12, -50150}}) {
        EXPECT_TRUE(provider.getAcquisitionContexts(contextOf({{kCalibrationItem, setUp}}), status).empty());
        EXPECT_EQ(takeCode(), code);
    }
}

TEST_F(Engine, TheProviderChoosesSetUpsAndListsTheHeader) {
    // A request without a set-up gets the one for outputs if it names an output, and the reading
    // one if it is empty.
    EXPECT_EQ(provider.getAcquisitionContexts(contextOf({{kCalibrationOutput, 1.0}}), status)
                  .at(0)
                  .getValue(kOption10748, status),
              31u);
    EXPECT_EQ(provider.getAcquisitionContexts({}, status).at(0).getValue(kOption10748, status), 32u);

    const auto stored = provider.getStorageContexts(kSelfCalibration, status);
    // Date, temperature, three texts and the one constant make six.
    ASSERT_EQ(stored.size(), 6u);
    // Present but null: at would throw if the key were missing.
    EXPECT_EQ(stored[0].getEntries().at(kExternalCalibrationDate), nullptr);
    EXPECT_EQ(stored[1].getEntries().at(kExternalCalibrationTemperature), nullptr);
    for (u32 i = 0; i < 3; ++i) EXPECT_EQ(stored[2 + i].getValue(kInformationItem, status), kInformationText + i);

    calibration.supportsSelfCalibration = false;
    provider.getStorageContexts(kSelfCalibration, status);
    EXPECT_EQ(takeCode(), -50003);
    procedure.header = nullptr;
    manager.getInformationTextMaximumLength(status);
    EXPECT_EQ(takeCode(), -50003);
    for (const auto& [productID, code] : {std::pair{0x73A6u, 0}, {0x70AF, -50150}, {1, -223747}}) {
        provider.initialize(productID, status);
        EXPECT_EQ(takeCode(), code);
    }
}

TEST_F(Engine, ASessionStoresConstantsDateAndTemperatureWithOneCommit) {
    open();
    measure(3);
    takeCalls();
    const auto date = static_cast<double>(currentCalibrationDate());
    close(0);
    // Constant, date and temperature are staged under a single commit, and the copy to the
    // self-calibration area follows it.
    EXPECT_EQ(takeCalls(), "open beginWrite area stage stage stage commit copy end close ");
    EXPECT_EQ(storage.getNumber("ch0:14684"), 2.0);
    // The clock may tick between the reading above and the closing, hence the tolerance of one
    // second.
    EXPECT_NEAR(manager.getLastCalibrationDate(1, status).toSeconds(), date, 1);
    EXPECT_EQ(manager.getLastCalibrationTemperature(1, status), 23.5);
    EXPECT_TRUE(manager.isSelfCalibrationSupported(status));
    EXPECT_EQ(takeCode(), 0);
    EXPECT_EQ(data->getSize(), 0u);

    // Without measurements the self-calibration stays, and a missing sensor is no error.
    temperatureCode = kNoTemperature;
    open();
    takeCalls();
    close(0);
    // The date is the one item staged.
    EXPECT_EQ(takeCalls(), "open beginWrite area stage commit end close ");
    manager.selfCalibrate(status);
    // 1 measured without a reference / 4.0 from the table = 0.25.
    EXPECT_EQ(storage.getNumber("ch0:14684"), 0.25);
    EXPECT_EQ(takeCalls(), "open beginWrite area stage commit end close ");
    EXPECT_EQ(takeCode(), 0);

    for (const u32 area : {0, 2}) { // the first was never stored
        EXPECT_EQ(manager.getLastCalibrationDate(area, status), tFixedTime());
        EXPECT_EQ(takeCode(), -200445);
    }
    // One round for two queries: area 2 is refused before the storage is opened.
    EXPECT_EQ(takeCalls(), "open area read close ");
    temperatureCode = -4711;
    manager.selfCalibrate(status);
    EXPECT_EQ(takeCode(), -4711);
}

TEST_F(Engine, TheHeaderKeepsWhatWasFiledFirst) {
    collector->addDateAndTemperature(kExternalCalibration, status);
    temperature = 40;
    // The second call finds both items filed and changes nothing, so 23.5 is stored and not 40.
    collector->addDateAndTemperature(kExternalCalibration, status);
    data->setEntry(contextOf({{kInformationItem, double(kInformationText)}}), {makeValue(tText(u"note"))}, status);
    collector->store(kExternalCalibration, status);
    EXPECT_EQ(storage.getNumber("14694:6247"), 23.5);
    EXPECT_EQ(manager.getInformationText(status), u"note");
}

TEST_F(Engine, SessionsFollowTheirTable) {
    close(0);
    EXPECT_EQ(takeCode(), -200112);
    open();
    measure(3);
    u32 other = 0;
    // The right password does not help while a session is open, and self-calibration is refused
    // with the same code.
    manager.openExternalSession(u"Pw", other, status);
    EXPECT_EQ(takeCode(), -225346);
    manager.selfCalibrate(status);
    EXPECT_EQ(takeCode(), -225346);
    // This token belongs to no session. The refusal must leave the running session and its data
    // alone.
    manager.closeExternalSession(0, other, status);
    EXPECT_EQ(takeCode(), -200112);
    // Measurement and reference share a key and count as one entry.
    EXPECT_EQ(data->getSize(), 1u);
    close(1);
    EXPECT_EQ(token, 0u);

    measure(3); // outside a session
    open();
    close(0);
    EXPECT_EQ(takeCode(), 0);
    // Neither the session closed with 1 nor the measurement made before opening has stored a
    // constant.
    EXPECT_EQ(storage.find("ch0:14684"), nullptr);

    for (const char* call : {"end", "close"}) {
        open();
        // Set after opening, so that the failure meets the closing. The session ends all the same,
        // or the next open would give -225346 instead.
        storage.failing = call;
        close(0);
        EXPECT_EQ(takeCode(), -4711) << call;
        storage.failing.clear();
    }

    calibration.supportsExternalCalibration = calibration.supportsSelfCalibration = false;
    manager.initialize(proxyOf(*board), status);
    open();
    EXPECT_EQ(takeCode(), -200445);
    manager.selfCalibrate(status);
    EXPECT_EQ(takeCode(), -200445);
    hasStorage = false;
    manager.initialize(proxyOf(*board), status);
    EXPECT_EQ(takeCode(), -89000);
}

TEST_F(Engine, KeepsPasswordAndText) {
    for (const auto& [password, isRight] : {std::pair{u"Pw", true}, {u"Maker", true}, {u"pw", false}, {u"", false}})
        EXPECT_EQ(manager.checkPassword(password, status), isRight);
    // With the stored text empty, an empty password would match it, so it has to be refused on its
    // own account.
    storage.values["14691"].setValue(0, tText(), status);
    EXPECT_FALSE(manager.checkPassword(u"", status));

    // The length is judged before the old password: bad is wrong in both calls, but five
    // characters give -200109 and four -200110.
    manager.changePassword(u"bad", u"12345", status);
    EXPECT_EQ(takeCode(), -200109);
    manager.changePassword(u"bad", u"1234", status);
    EXPECT_EQ(takeCode(), -200110);
    manager.changePassword(u"Pw", u"1234", status);
    EXPECT_TRUE(manager.checkPassword(u"1234", status));
    open();
    EXPECT_EQ(takeCode(), -200110);

    manager.setInformationText(u"1234567", status);
    EXPECT_EQ(takeCode(), 0);
    manager.setInformationText(u"12345678", status);
    // A positive code is a warning: the text is kept in full, as the next line shows.
    EXPECT_EQ(takeCode(), 200013);
    EXPECT_EQ(manager.getInformationText(status), u"12345678");
    EXPECT_EQ(manager.getCalibrationRecordValue(status), 12u);
    takeCalls();
    manager.restoreCalibration(status);
    EXPECT_EQ(takeCalls(), "open beginWrite copy end close ");
}

TEST_F(Engine, AFailedStepLeavesNoDataAndNoHalfMadeSupplier) {
    tDoublingSupplier::initialized = 0;
    tDoublingSupplier::refuses = true;
    collector->acquire(contextOf({{kCalibrationItem, 2.0}}), status);
    EXPECT_EQ(takeCode(), -4711);
    collector->acquire(contextOf({{kCalibrationItem, 2.0}}), status);
    // One refused attempt, which was not kept, and one good one that serves both steps of set-up
    // 2.
    EXPECT_EQ(tDoublingSupplier::initialized, 2); // once more, for both spellings

    // The first step of each set-up succeeds before the second fails, and its value has to be
    // taken back.
    for (const double setUp : {1.0, 3.0}) { // without a reference, and without a supplier
        collector->acquire(contextOf({{kCalibrationItem, setUp}}), status);
        EXPECT_EQ(takeCode(), -50150);
    }
    auto key = contextOf({{kPhysicalChannel, u"ch0"}, {kRangeHigh, 1.0}, {kRangeLow, -1.0}, {kCalibrationItem, 1.0}});
    // Two steps of set-up 2, each 1 without a reference. The key says 1 because the step's item
    // replaces that of the request.
    EXPECT_EQ(data->getValueAt(key, 0, status), (std::vector{1.0, 1.0}));

    // kFilingChannel puts the values under another channel than the step's own: 2 * 4 = 8 at index
    // 0, the reference at index 1.
    collector->acquire(contextOf({{kCalibrationItem, 1.0}, {kCalibrationReference, 4.0}, {kFilingChannel, u"other"}}),
                       status);
    key.setValue(kPhysicalChannel, u"other", status);
    EXPECT_EQ(data->getValueAt(key, 0, status), std::vector{8.0});
    EXPECT_EQ(data->getValueAt(key, 1, status), std::vector{4.0});
}

}
