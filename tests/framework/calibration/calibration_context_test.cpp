// The context of a calibration step, and the dates of calibrations.

#include "framework/attributes/catalogue/calibration.h"
#include "framework/calibration/calibration_context.h"
#include "framework/calibration/calibration_date.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>

namespace {

// Fills one context with five entries and checks against it how values are read, compared and
// copied; the date tests stand apart and check rounding and the epoch. makeContext() builds the
// context anew for each read, and expectValue() pairs that read with its own status, so an error
// code from one case can't reach the next. Reads depend on the type asked for: a stored number is
// converted when it fits and refused with a code when it doesn't.
constexpr u32 kText = 20, kList = 30, kEmpty = 40;

tCalibrationContext makeContext() {
    tCalibrationContext context;
    tStatus2 status;
    context.setValue(kCalibrationReference, 1.0, status);
    // Setting an id again replaces its value: the reads below find 7.5, not 1.0.
    context.setValue(kCalibrationReference, 7.5, status);
    context.setValue(kCalibrationItem, 14830, status);
    context.setValue(kText, tText(u"Dev1/dmm"), status);
    const tValue<tNumbers> list({1.0, 2.0});
    context.setEntry(kList, &list, status);
    // A null value still makes an entry. Reading it reports -50004, while an id that was never
    // set, such as 25, reports -50150.
    context.setEntry(kEmpty, nullptr, status);
    EXPECT_EQ(status.getCode(), 0);
    return context;
}

template <class T> void expectValue(u32 id, const T& value, i32 code) {
    tStatus2 status;
    EXPECT_TRUE(makeContext().getValue<T>(id, status) == value) << id;
    EXPECT_EQ(status.getCode(), code) << id;
}

TEST(CalibrationContext, GivesValuesAsTheTypeThatIsAskedFor) {
    expectValue<double>(kCalibrationReference, 7.5, 0);
    expectValue<i32>(kCalibrationItem, 14830, 0);
    expectValue<double>(kCalibrationItem, 14830.0, 0);
    expectValue<tText>(kText, u"Dev1/dmm", 0);
    expectValue<tIntegers>(kList, {1, 2}, 0);
    expectValue<i32>(kCalibrationReference, 0, -50150); // no whole number
    // What a failed read returns depends on the type: a missing id gives -1 as i32 but 0.0 as
    // double.
    expectValue<i32>(25, -1, -50150);
    expectValue<double>(25, 0.0, -50150);
    expectValue<double>(kEmpty, 0.0, -50004);

    tStatus2 status;
    EXPECT_TRUE(makeContext().getStringValue(1, status).empty());
    EXPECT_EQ(status.getCode(), -50150);
    // The status still holds -50150 from the read above, so the call gives 0xFFFFFFFF although the
    // item is there.
    EXPECT_EQ(makeContext().getValue(kCalibrationItem, status), 0xFFFFFFFF);
}

TEST(CalibrationContext, IncludesWhatItHasWithEqualValues) {
    const tValue<i32> item(14830), other(14831);
    // Differs from the stored text in case alone and still has to count as equal.
    const tValue<tText> text(u"DEV1/DMM");
    // A null value is matched only by an entry that is itself null; neither a missing entry nor
    // one with a value will do.
    const std::tuple<u32, const iValue*, bool> cases[]{{kCalibrationItem, &item, true},
                                                       {kCalibrationItem, &other, false},
                                                       {kCalibrationItem, nullptr, false},
                                                       {kText, &text, true},
                                                       {kEmpty, nullptr, true},
                                                       {kEmpty, &item, false},
                                                       {25, nullptr, false}};
    const tCalibrationContext context = makeContext();
    tStatus2 status;
    for (const auto& [id, value, isIncluded] : cases) {
        tCalibrationContext wanted;
        wanted.setEntry(id, value, status);
        EXPECT_EQ(context.includes(wanted, status), isIncluded) << id;
    }
    EXPECT_TRUE(context.includes({}, status));
    // Asking for nothing succeeds, except when the status already carries an error.
    EXPECT_FALSE(context.includes({}, tStatus2(-1)));

    tCalibrationContext copy;
    copy.setValue(25, 1, status);
    // Assigning replaces the whole content, so 25 is gone. The copy owns its entries: changing its
    // item leaves 14830 in the source.
    copy.assign(context, status);
    EXPECT_FALSE(copy.contains(25));
    copy.setValue(kCalibrationItem, 1, status);
    EXPECT_EQ(context.getValue(kCalibrationItem, status), 14830u);
}

TEST(CalibrationDate, RoundsTiesToEven) {
    // Ties go to the even neighbour: 2.5 gives 2, 3.5 gives 4. The time is rounded even where
    // -50175 is reported, as for 10.75, which becomes 11 and passes the limit of 10.
    const std::tuple<double, i64, i32> cases[]{
        {2.5, 2, 0},    {3.5, 4, 0},    {2.25, 2, 0},   {2.75, 3, 0},       {-2.5, -2, 0},       {-3.5, -4, 0},
        {-2.75, -3, 0}, {-2.25, -2, 0}, {-0.75, -1, 0}, {-0.25, 0, -50175}, {10.75, 11, -50175}, {-11, -11, -50175}};
    for (const auto& [seconds, rounded, code] : cases) {
        tFixedTime time = tFixedTime::fromSeconds(seconds);
        i32 status = 0;
        roundTimeToWholeSeconds({10, 0}, {-10, 0}, time, status);
        EXPECT_EQ(time, (tFixedTime{rounded, 0})) << seconds;
        EXPECT_EQ(status, code) << seconds;
    }
}

TEST(CalibrationDate, CountsFrom1904) {
    tVirtualClock clock;
    // The clock stands at 1.5 s, a tie that goes to 2. From 1904 to 1970 there are 2,082,844,800
    // seconds, hence the 802 at the end.
    clock.sleep(1'500'000'000);
    EXPECT_EQ(currentCalibrationDate(), 2'082'844'802u);
}

}
