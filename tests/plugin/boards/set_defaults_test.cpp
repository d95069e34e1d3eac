// Applying a board's attribute data to the attributes of an expert.

#include "plugin/boards/attributes/set_defaults.h"

#include "framework/status/catalogue/calibration_runtime.h"
#include "plugin/experts/attribute_map.h"
#include "tests/framework/attributes/stand_ins.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

// clang-format off
enum class tWatched : i32 {};
// The fixture's map lists the IDs of kIDs, which lack 2, so the second step has nothing to act on
// and must be passed over without an error. The order matters to the tests: the notifying step
// stands between the texts and the double, which shows what was done before and after a stop
// there.
constexpr tStep kSteps[]{
    {tAttributeID<i32>{1},      5, oneOf(5, 6)},
    {tAttributeID<u32>{2},      1u}, // not there
    {tAttributeID<tText>{3},    u"None"},
    {tAttributeID<tTexts>{4},   kEmptyText},
    {5,                         kOmitted},
    {tAttributeID<tWatched>{6}, notifying(tWatched{7}), oneOf(tWatched{7})},
    {tAttributeID<double>{7},   2.5, between(0.0, 1.0)}, // a default may lie outside its range
};
// clang-format on
constexpr tAttributeList kIDs({1, 3, 4, 5, 6, 7});

// The map gets its list of IDs before the attributes are added to it. Its attributes start out as
// neverSet, so a state that is still neverSet proves that a step was not reached or was refused.
struct SetDefaults : testing::Test {
    SetDefaults() {
        map.initialize(nullptr, kIDs);
        map.addAttributes({&number, &text, &texts, &leftOut, &watched, &last}, status);
        watched.setObserver(&observer);
    }
    tQIOAttributeMap map;
    tAttribute<i32> number{1}, leftOut{5};
    tAttribute<tCaseInsensitiveBasicString> text{3};
    tAttribute<tTexts> texts{4};
    tAttributeObservable<i32> watched{6};
    tAttribute<double> last{7};
    tCountingObserver observer;
    tStatus2 status;
};

TEST_F(SetDefaults, GivesEveryAttributeThatIsThereItsDefaultAndItsRange) {
    setDefaults(kSteps, map, status);
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_EQ(number.getActualValue(), 5);
    // The attribute points at the range inside the table instead of keeping a copy, so a table of
    // steps has to live as long as the attributes it was applied to.
    EXPECT_EQ(number.getRange(), &std::get<tDefault<i32>>(kSteps[0].setting).range);
    EXPECT_EQ(text.getDefaultValue().getText(), u"None");
    EXPECT_EQ(text.getRange(), nullptr);
    EXPECT_EQ(texts.getActualValue(), tTexts{u""});
    EXPECT_EQ(leftOut.getState(), tAttributeState::neverSet);
    EXPECT_EQ(watched.getActualValue(), 7);
    EXPECT_EQ(observer.calls, 1);
    EXPECT_EQ(last.getActualValue(), 2.5);
    EXPECT_TRUE(last.isDefault());
}

TEST_F(SetDefaults, StopsWhereAnObserverRefuses) {
    observer.outcome = -200459;
    setDefaults(kSteps, map, status);
    EXPECT_EQ(status.getCode(), -200459);
    EXPECT_EQ(texts.getActualValue(), tTexts{u""});
    EXPECT_EQ(watched.getState(), tAttributeState::neverSet);
    // A refused default leaves no range behind either, so the attribute is as it was before its
    // step.
    EXPECT_EQ(watched.getRange(), nullptr);
    EXPECT_EQ(last.getState(), tAttributeState::neverSet);
}

TEST_F(SetDefaults, StopsAtAnAttributeOfAnotherType) {
    tAttribute<u32> wrongType{3};
    tQIOAttributeMap mixed;
    mixed.initialize(nullptr, kIDs);
    mixed.addAttributes({&number, &wrongType, &last}, status);
    // Steps can also be given as a list of pointers, which picks them from the table. The middle
    // one is for the text with ID 3, where this map has a u32.
    const tStep* const steps[]{&kSteps[0], &kSteps[2], &kSteps[6]};
    setDefaults(steps, mixed, status);
    EXPECT_EQ(status.getCode(), kWrongInterface);
    EXPECT_TRUE(number.isDefault());
    EXPECT_EQ(wrongType.getState(), tAttributeState::neverSet);
    EXPECT_EQ(last.getState(), tAttributeState::neverSet);
}

TEST_F(SetDefaults, GoesOnAfterAWarning) {
    // A positive code is a warning. It neither stops the steps nor gets lost through them.
    raise(status, kStreamReadWarning);
    setDefaults(kSteps, map, status);
    EXPECT_TRUE(last.isDefault());
    EXPECT_EQ(status.getCode(), 200010);
}

}
}
