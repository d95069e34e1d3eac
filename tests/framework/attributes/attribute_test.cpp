// The values and states of an attribute, and the calls that a change causes.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/digital.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/runtime/task.h"
#include "framework/status/catalogue/output.h"
#include "tests/framework/attributes/stand_ins.h"

#include <gtest/gtest.h>

namespace {

using nZVTLXA100::tSlope;
constexpr auto byDefault = tAttributeState::isDefault, byUser = tAttributeState::byUser,
               byExpert = tAttributeState::byExpert;

// The tests hand these ranges to setRange by address. At namespace scope they outlive every
// attribute that refers to them.
constexpr tRange<double> kRates = between(1.0, 10.0);
constexpr tRange<i32> kSlopes = oneOf(i32(tSlope::rising), i32(tSlope::falling));
constexpr tRange<std::u16string_view> kClocks = oneOf(u"", u"OnboardClock");

// Gives the values that a failure carries under a key. The status must have a description with
// that key, and T must be the type the item was stored with, because the results of the lookup and
// the cast are used directly.
template <class T> std::vector<T> shown(const tStatus2& status, tReportKey key) {
    return castTo<nZVMDBG100::tIntrinsicTypeReportable<T>>(status.getDescription()->find(key))->getValues();
}

// setValue and restoreDefault give 1 when the value or the state becomes another one, and 0 when
// both stay the same.
TEST(Attribute, TellsANewValueOrStateFromTheSame) {
    tAttribute<tCaseInsensitiveBasicString> clock{kSampleClockSource};
    tStatus2 status;
    EXPECT_EQ(clock.getState(), tAttributeState::neverSet);
    clock.setDefaultValue(u"OnboardClock", status);
    // Clears the mark first, so that hasChanged below tells only of the calls that follow.
    clock.markUnchanged();
    EXPECT_EQ(clock.setValue(byDefault, u"onboardCLOCK", status), 0u) << "text that differs in case alone is the same";
    EXPECT_FALSE(clock.hasChanged());
    EXPECT_EQ(clock.setValue(byUser, u"onboardCLOCK", status), 1u) << "the state is another one";
    EXPECT_TRUE(clock.hasChanged());
    EXPECT_EQ(clock.getActualValue().getText(), u"onboardCLOCK");
    // The default comes back in its own spelling, not in the one that the user gave.
    EXPECT_EQ(clock.restoreDefault(status), 1u);
    EXPECT_EQ(clock.getRequestedValue().getText(), u"OnboardClock");
    EXPECT_TRUE(clock.isDefault());

    tAttribute<double> rate{kConvertClockRate};
    // NaN is not equal even to itself, so setting it a second time counts as a new value and gives
    // 1 again.
    const double nan = std::numeric_limits<double>::quiet_NaN();
    EXPECT_EQ(rate.setValue(byUser, nan, status), 1u);
    EXPECT_EQ(rate.setValue(byUser, nan, status), 1u);
}

// A refused value gives 0, leaves value and state alone, and puts the refused value and the limits
// into the status for the message to the user.
TEST(Attribute, RefusesWhatIsOutsideItsRangeAndSaysWhatItTakes) {
    tStatus2 tooHigh;
    tAttribute<double> rate{kConvertClockRate};
    rate.setDefaultValue(5, tooHigh);
    rate.setRange(&kRates);
    // 10.5 lies above the upper bound of 10, so the default of 5 stays in force, and the state
    // stays that of a default.
    EXPECT_EQ(rate.setValue(byUser, 10.5, tooHigh), 0u);
    EXPECT_EQ(tooHigh.getCode(), kValueNotAllowed);
    EXPECT_EQ(shown<double>(tooHigh, tReportKey::refusedValue), std::vector{10.5});
    EXPECT_EQ(shown<double>(tooHigh, tReportKey::upperBound), std::vector{10.0});
    EXPECT_EQ(rate.getActualValue(), 5);
    EXPECT_TRUE(rate.isDefault());

    tStatus2 unknown;
    tAttribute<tCaseInsensitiveBasicString> clock{kSampleClockSource};
    clock.setRange(&kClocks);
    // The range lists this text with capitals. The comparison ignores case here too, so it is
    // accepted.
    clock.setValue(byUser, u"onboardclock", unknown);
    EXPECT_EQ(unknown.getCode(), 0);
    clock.setValue(byUser, u"TXF7", unknown);
    EXPECT_EQ(unknown.getCode(), kValueNotAllowed);
    EXPECT_EQ(shown<std::u16string>(unknown, tReportKey::allowedValues),
              (std::vector<std::u16string>{u"", u"OnboardClock"}));

    tStatus2 noSlope;
    tAttributeEnum<tSlope> slope{kReferenceTriggerAnalogSlope};
    slope.setRange(&kSlopes);
    // The cast makes a value that is neither rising nor falling. For an enumeration the allowed
    // values are reported as an item of another class, hence the different cast below.
    slope.setValue(byUser, tSlope(1), noSlope);
    EXPECT_EQ(noSlope.getCode(), kValueNotAllowed);
    EXPECT_TRUE(castTo<nZVMDBG100::tEnumPropertyReportable>(noSlope.getDescription()->find(tReportKey::allowedValues)));
}

// A lock stops changes that would only be stored. With a committal strategy the change can go to
// the device at once, so the same task lets it through.
TEST(Attribute, IsRefusedByALockedTaskUnlessItReachesTheDevice) {
    tTask task;
    task.lock(true);
    tCountingCommit commit;
    tAttribute<u32> divisor{kSampleClockDivisor};
    divisor.setOwner(&task);
    tStatus2 refused, taken;
    divisor.setValue(byUser, 4, refused);
    EXPECT_EQ(refused.getCode(), kLocked);
    EXPECT_EQ(divisor.getRequestedValue(), 0u);

    divisor.setCommittalStrategy(&commit);
    // The 7 is what the strategy returned, which shows that setValue hands its result on.
    EXPECT_EQ(divisor.setValue(byUser, 4, taken), 7u);
    EXPECT_EQ(divisor.setValue(byUser, 4, taken), 7u) << "an unchanged value is carried on too";
    EXPECT_EQ(commit.calls, 2);
    EXPECT_EQ(taken.getCode(), 0);
}

// The strategy raises an error after it was called with the new terminals. The attribute then has
// to return to its old value, its old state and its unchanged mark, and setValue gives 0.
TEST(Attribute, IsAsBeforeWhenTheDeviceRefuses) {
    tCountingCommit commit;
    commit.outcome = kGroundCannotChangeNow;
    tAttribute<tTexts> terminals{kReferenceClockDestinations};
    tStatus2 status;
    terminals.setDefaultValue({u"TXF0"}, status);
    terminals.markUnchanged();
    terminals.setCommittalStrategy(&commit);
    EXPECT_EQ(terminals.setValue(byUser, {u"TXF1", u"TXF2"}, status), 0u);
    EXPECT_EQ(status.getCode(), -200971);
    EXPECT_EQ(terminals.getRequestedValue(), tTexts{u"TXF0"});
    EXPECT_EQ(terminals.getActualValue(), tTexts{u"TXF0"});
    EXPECT_TRUE(terminals.isDefault());
    EXPECT_FALSE(terminals.hasChanged());
}

// Each read of the actual value first calls the retrieval strategy, which may store a new one. The
// strategy here counts its calls, so the value read tells how many there were.
TEST(Attribute, BringsItsActualValueUpToDateBeforeItIsRead) {
    struct tCountUp final : nZVORB100::tInterface<tCountUp, nZVMEL200::iAttributeRetrievalStrategy> {
        void retrieve(nZVMEL200::iAttribute& attribute, tStatus2&) override {
            // The strategy gets the general interface and has to cast it to the attribute's own
            // type before it can store a value.
            auto* count = castTo<tAttribute<u32>>(&attribute);
            count->setActualValue(++reached);
        }
        u32 reached = 0;
    } strategy;
    tAttribute<u32> count{kChangeDetectionOverflow};
    count.setRetrievalStrategy(&strategy);
    tStatus2 status, failed(-1);
    EXPECT_EQ(count.getActualValue(status), 1u);
    // The status is fatal already, so the strategy is skipped and the value of the last read is
    // given.
    EXPECT_EQ(count.getActualValue(failed), 1u) << "nothing runs after an error";
    // The form without a status retrieves as well, which makes this the second call.
    EXPECT_EQ(count.getActualValue(), 2u);
}

// The observer is asked before the committal strategy. If it refuses, everything is undone and
// nothing is committed; if only the commit fails, the new value stays.
TEST(ObservableAttribute, IsAsBeforeWhenItsObserverRefuses) {
    constexpr i32 none = i32(tAutoZeroMode::none), once = i32(tAutoZeroMode::rescaleOnly);
    tCountingObserver observer;
    tCountingCommit commit;
    tAttributeObservable<i32> mode{kAutoZeroMode};
    // The calls through the base class must reach the observer too, since code that knows just
    // tAttribute<i32> changes the value this way.
    tAttribute<i32>& seenByTheTask = mode;
    mode.setObserver(&observer);
    mode.setCommittalStrategy(&commit);
    tStatus2 status;
    mode.setDefaultValue(none, status);
    // A plain setDefaultValue does not tell the observer; setDefaultAndNotify further down does.
    EXPECT_EQ(observer.calls, 0);
    EXPECT_EQ(seenByTheTask.setValue(byUser, once, status), 7u);
    EXPECT_EQ(observer.before, none);
    EXPECT_EQ(observer.after, once);

    observer.outcome = -200459;
    // Three ways to change the value, each with a status of its own, since an earlier error would
    // hide the result of the next one. After each the value, the default and the state must be
    // those from before.
    for (const auto& change : std::initializer_list<std::function<void(tStatus2&)>>{
             [&](tStatus2& refused) { EXPECT_EQ(seenByTheTask.setValue(byExpert, 1, refused), 0u); },
             [&](tStatus2& refused) { EXPECT_EQ(seenByTheTask.restoreDefault(refused), 0u); },
             [&](tStatus2& refused) { mode.setDefaultAndNotify(1, refused); }}) {
        tStatus2 refused;
        change(refused);
        EXPECT_EQ(refused.getCode(), -200459);
        EXPECT_EQ(mode.getActualValue(), once);
        EXPECT_EQ(mode.getDefaultValue(), none);
        EXPECT_EQ(mode.getState(), byUser);
    }
    // Still the one call from the first setValue: the refused changes never got as far as the
    // commit.
    EXPECT_EQ(commit.calls, 1);

    observer.outcome = 0;
    commit.outcome = kGroundCannotChangeNow;
    // The observer accepts 3 and then the commit fails. Unlike in the refusals above, the value is
    // not taken back.
    mode.setValue(byUser, 3, status);
    EXPECT_EQ(status.getCode(), -200971);
    EXPECT_EQ(mode.getActualValue(), 3) << "the observer has acted on the new value";
}

// A task that hears of a change by the user may refuse it, such as when the hardware cannot be given back.
TEST(Attribute, TellsItsTaskOfANewValueAndIsAsBeforeWhenThatRefuses) {
    // Counts the changes that it hears of, and refuses them as soon as outcome is not 0.
    struct tRefusingTask final : nZVORB100::tDerived<tRefusingTask, tTask> {
        void afterUserChange(const nZVMEL200::iAttribute&, tStatus2& status) override {
            ++calls;
            if (outcome) raise(status, outcome);
        }
        int calls = 0;
        i32 outcome = 0;
    };
    tCountingObserver observer;
    tAttribute<i32> plain{kAutoZeroMode};
    tAttributeObservable<i32> observable{kAutoZeroMode};
    observable.setObserver(&observer);
    // Both kinds of attribute go through the same steps, because the one with an observer must
    // behave towards its task just as the plain one does.
    for (tAttribute<i32>* attribute : {&plain, static_cast<tAttribute<i32>*>(&observable)}) {
        tRefusingTask task;
        tStatus2 status, refused;
        attribute->setDefaultValue(1, status);
        attribute->setOwner(&task);
        attribute->setActualValue(5); // which the task has chosen
        // The state is the default already, so nothing is restored: the 5 stays and the task hears
        // nothing.
        EXPECT_EQ(attribute->restoreDefault(status), 0u);
        EXPECT_EQ(attribute->getActualValue(), 5);
        EXPECT_EQ(task.calls, 0) << "it has its default already";
        attribute->setValue(byUser, 2, status);
        attribute->setValue(byUser, 2, status);
        EXPECT_EQ(task.calls, 1) << "the second time nothing is new";
        // Without this the mark left by setting 2 would still be there, and the check of
        // hasChanged below could not show that a refused change leaves none.
        attribute->markUnchanged();

        task.outcome = kNoDevice;
        EXPECT_EQ(attribute->setValue(byUser, 3, refused), 0u);
        EXPECT_EQ(refused.getCode(), kNoDevice);
        // The error of the first refusal has to go, so that the code checked next can only come
        // from restoreDefault.
        refused.clear();
        EXPECT_EQ(attribute->restoreDefault(refused), 0u);
        EXPECT_EQ(refused.getCode(), kNoDevice);
        EXPECT_EQ(attribute->getRequestedValue(), 2);
        EXPECT_EQ(attribute->getActualValue(), 2);
        EXPECT_EQ(attribute->getState(), byUser);
        EXPECT_FALSE(attribute->hasChanged());
        EXPECT_EQ(status.getCode(), 0);
    }
    // The last refused change went from 2 to the default 1. Undoing it is told to the observer as
    // well, with 1 as the old value and 2 as the new one.
    EXPECT_EQ(observer.before, 1) << "the refused value";
    EXPECT_EQ(observer.after, 2);
}

// A cast succeeds for the class itself and for the classes it builds on, and gives null for the
// others, even where they differ only in the value type or the serialization strategy.
TEST(Attribute, IsKnownByItsClassAndByThoseItBuildsOn) {
    tAttributeObservable<tCaseInsensitiveBasicString, nZVMEL200::tChannelNameAttributeSerializationStrategy> source{1};
    nZVMEL200::iAttribute* anyAttribute = &source;
    EXPECT_TRUE(castTo<tAttribute<tCaseInsensitiveBasicString>>(anyAttribute));
    EXPECT_TRUE(castTo<tChannelNameAttribute>(anyAttribute));
    EXPECT_FALSE(castTo<tScaleNameAttribute>(anyAttribute));
    EXPECT_FALSE(castTo<tAttribute<i32>>(anyAttribute));

    tAttributeEnum<tSlope> slope{2};
    // An enumeration attribute can be used as an attribute of i32, so code for plain numbers works
    // on it too.
    EXPECT_TRUE(castTo<tAttribute<i32>>(static_cast<nZVMEL200::iAttribute*>(&slope)));
    tStatus2 status;
    // Unlike castTo without a status, castToAttribute also reports the mismatch as an error.
    EXPECT_FALSE(castToAttribute<tAttribute<double>>(&slope, status));
    EXPECT_EQ(status.getCode(), kWrongInterface);
}

}
