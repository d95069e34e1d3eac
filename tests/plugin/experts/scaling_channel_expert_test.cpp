// The base of the channel experts that scale values.

#include "plugin/experts/scaling_channel_expert.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/runtime/task.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

// Towards the user: times a factor, plus an offset.
class tLinearExpert final : public nZVORB100::tDerived<tLinearExpert, tScalingChannelExpert> {
  public:
    // Both scalings use these: a value v becomes v * factor + offset towards the user, and the way
    // back undoes it. The factor must not be 0.
    double factor = 1, offset = 0;
    tAttribute<double> minimum{kMinimum}, maximum{kMaximum};
    tScaleNameAttribute scaleName{kInputScaleName};

    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, tStatus2&) override {
        for (nZVMEL200::tAttributeBase* own :
             std::initializer_list<nZVMEL200::tAttributeBase*>{&minimum, &maximum, &scaleName})
            if (own->getID() == id) return own;
        // An unknown ID gives null and leaves the status alone.
        return nullptr;
    }
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, std::u16string_view, tStatus2& status) override {
        return queryChannelAttributePtr(id, status);
    }
    void exportChannelAttributes(nZVORB100::iObjectWriter&, tStatus2&) override {}

    void check(const tAttribute<double>& attribute, u32 counterpart, tStatus2& status) {
        _checkValueInRange(attribute, {-10.0, 10.0}, 1e-7, counterpart, true, status);
        // Comes second because it completes the report that the range check may just have put into
        // the status.
        _addChannelNameToStatus(status);
    }

  protected:
    double _scaleTowardsChild(double value, u32, u32, u32* indicator, tStatus2&) override {
        // A negative factor turns the order of values round, so a lower limit on one side is an
        // upper limit on the other. The caller may pass null if it does not care.
        if (indicator) *indicator = factor < 0;
        return value * factor + offset;
    }
    double _scaleTowardsParent(double value, u32, u32, u32*, tStatus2&) override { return (value - offset) / factor; }
};

class tChannelTask final : public nZVORB100::tDerived<tChannelTask, tTask, nZVMEL200::iChannelTaskFacade> {
  public:
    // The expert at the user's end of the chain, through which a check on the board's expert finds
    // the user's own limits. Null stands for a channel that cannot be found.
    nZVMEL200::iChannelExpert* users = nullptr;
    nZVMEL200::iChannelExpert* getChannelExpert(std::u16string_view name, tStatus2&) override {
        return name == u"pressure" ? users : nullptr;
    }
    void createChannel(const nZVMEL200::tLocalChannelSpecification&, std::u16string_view, tStatus2&) override {}
    void addOwner(std::u16string_view, std::u16string_view, tStatus2&) override {}
    void removeOwner(std::u16string_view, std::u16string_view, tStatus2&) override {}
};

// The board's expert, the sensor's and that of the user's scale.
struct ScalingChannelExpert : testing::Test {
    ScalingChannelExpert() {
        board.initialize(u"pressure", task, nullptr, status);
        sensor.initialize(u"pressure", task, &board, status);
        user.initialize(u"pressure", task, &sensor, status);
        // initialize gives an expert only its parent, so the links towards the user have to be
        // added separately for scaling in that direction.
        board.setChildChannelExpert(&sensor, status);
        sensor.setChildChannelExpert(&user, status);
        sensor.factor = 2;
        user.offset = 100;
        task.users = &user;
        user.scaleName.setDefaultValue(u"", status);
        // Matches the board's minimum below: -10 * 2 + 100 = 80.
        user.minimum.setDefaultValue(80, status);
        board.minimum.setDefaultValue(-10, status);
    }
    tChannelTask task;
    tLinearExpert board, sensor, user;
    tStatus2 status;
};

TEST_F(ScalingChannelExpert, ScalesAlongTheChainInBothDirections) {
    const auto scale = [&](tLinearExpert& expert, double value, tScaling scaling) {
        return expert.scale(value, 0, scaling, 0, nullptr, status);
    };
    // 5 V passes the board unchanged, becomes 10 at the sensor and 110 with the user's offset. The
    // next line goes back: (110 - 100) / 2 = 5.
    EXPECT_EQ(scale(board, 5, tScaling::fromHereToLastChild), 110);
    EXPECT_EQ(scale(user, 110, tScaling::fromHereToFirstParent), 5);
    EXPECT_EQ(scale(user, 5, tScaling::fromFirstParentToHere), 110);
    EXPECT_EQ(scale(board, 110, tScaling::fromLastChildToHere), 5);
    // The value of an expert is the one on its parent's side, so its own factor is included: 5 * 2
    // + 100. The next line stops after the sensor's own step, at 10.
    EXPECT_EQ(scale(sensor, 5, tScaling::fromHereToLastChild), 110);
    EXPECT_EQ(scale(sensor, 5, tScaling::fromFirstParentToHere), 10);
    EXPECT_EQ(status.getCode(), 0);
}

double shown(const tStatus2& status, tReportKey key) {
    return castTo<nZVMDBG100::tIntrinsicTypeReportable<double>>(status.getDescription()->find(key))->getValues().at(0);
}

TEST_F(ScalingChannelExpert, ReportsALimitInTheUnitOfTheUser) {
    // Only 1e-8 below the bound, while check allows 1e-7.
    board.minimum.setDefaultValue(-10.00000001, status);
    board.check(board.minimum, kMaximum, status);
    EXPECT_EQ(status.getCode(), 0) << "within the tolerance";

    board.minimum.setDefaultValue(-11, status);
    // -11 on the board is -11 * 2 + 100 = 78 for the user. The bounds of -10 and 10 turn into 80
    // and 120 in the same way.
    user.minimum.setDefaultValue(78, status);
    board.check(board.minimum, kMaximum, status);
    EXPECT_EQ(status.getCode(), kValueNotAllowed);
    EXPECT_EQ(shown(status, tReportKey::refusedValue), 78);
    EXPECT_EQ(shown(status, tReportKey::lowerBound), 80);
    EXPECT_EQ(shown(status, tReportKey::upperBound), 120);
    const auto* name = castTo<nZVMDBG100::tIntrinsicTypeReportable<std::u16string>>(
        status.getDescription()->find(tReportKey::channelName));
    ASSERT_TRUE(name);
    EXPECT_EQ(name->getValues().at(0), u"pressure");
}

TEST_F(ScalingChannelExpert, NamesTheOtherLimitWhenTheScaleFallsFromLeftToRight) {
    sensor.factor = -2;
    // With the factor -2 the user's maximum becomes the board's minimum: (125 - 100) / -2 = -12.5.
    // The report must therefore show 125 under the maximum's ID although the board's minimum was
    // checked.
    user.maximum.setDefaultValue(125, status);
    board.minimum.setDefaultValue(-12.5, status);
    board.check(board.minimum, kMaximum, status);
    EXPECT_EQ(status.getCode(), kValueNotAllowed);
    EXPECT_EQ(castTo<nZVMDBG100::tPropertyIDReportable>(status.getDescription()->find(tReportKey::attributeID))
                  ->getAttributeID(),
              6109u);
    EXPECT_EQ(shown(status, tReportKey::refusedValue), 125);
}

TEST_F(ScalingChannelExpert, SaysWhenTheScaleIsToBlame) {
    const struct {
        const char16_t* scaleName;
        double actual;
        // A named scale has its own code, whatever the value. Without a name the user's value
        // makes the difference: 11 lies outside the board's -10 to 10, and 10 is just inside.
        i32 code;
    } cases[]{{u"bar", 0, -200537}, {u"", 11, -200535}, {u"", 10, -200536}};
    for (const auto& [scaleName, actual, code] : cases) {
        // New for each case, because the failure of one case would otherwise carry over into the
        // next.
        tStatus2 refused;
        user.scaleName.setDefaultValue(scaleName, refused);
        // Sets the actual value, whereas in the tests above the user's limit has only a default
        // and the check gives kValueNotAllowed.
        user.minimum.setActualValue(actual);
        board.minimum.setDefaultValue(-11, refused);
        board.check(board.minimum, kMaximum, refused);
        EXPECT_EQ(refused.getCode(), code);
    }
}

TEST_F(ScalingChannelExpert, RefusesWhatIsNoNumberAndLimitsThatMeet) {
    tStatus2 noNumber, noWidth, noChannel;
    board.minimum.setDefaultValue(std::numeric_limits<double>::quiet_NaN(), status);
    user.minimum.setDefaultValue(std::numeric_limits<double>::quiet_NaN(), status);
    board.check(board.minimum, kMaximum, noNumber);
    EXPECT_EQ(noNumber.getCode(), kValueNotAllowed);
    // From here on the task finds no expert for the channel, so the refused value cannot be put in
    // the user's unit and the missing expert is the error.
    task.users = nullptr;
    board.check(board.minimum, kMaximum, noChannel);
    EXPECT_EQ(noChannel.getCode(), kNullPointer);
    // The bounds now scale to 100 - 1e-8 and 100 + 1e-8, too close together to be a range. This is
    // reported although the channel's expert is still missing, so the width is judged before that
    // expert is needed.
    sensor.factor = 1e-9;
    board.check(board.minimum, kMaximum, noWidth);
    EXPECT_EQ(noWidth.getCode(), -200357);
}

}
}
