// Random sequences of what a user can do with the calibration manager of the scope. The offsets are right after a
// self-calibration that succeeded, and only a commit changes that.

#include "tests/model/task_model.h"
#include "tests/plugin/digitizer/calibration/calibrated_scope.h"

namespace {

using ScopeCalibrationModel = CalibratedScope;

TEST_F(ScopeCalibrationModel, FollowsItsStates) {
    const auto factoryImage = bytes();
    int sequencesLeft = 8; // a self-calibration takes 200,000 samples
    runSequences([&](std::mt19937& random, std::string& calls) {
        if (sequencesLeft-- <= 0) return;
        bytes() = factoryImage;
        createManager();
        token = 0;
        bool isRight = false, isRightInSession = false;
        for (int step = 0; step < 25 && !HasFailure(); ++step) {
            const u32 operation = random() % 8;
            const bool isSound = random() % 3 != 0;
            calls += std::to_string(operation) + (isSound ? " " : "! ");
            setErrors({isSound ? 0.05 : 0.5, 0.05});
            i32 expected = 0;
            if (operation == 0) {
                expected = token ? -224107 : isSound ? 0 : -234115;
                manager->selfCalibrate(status);
                isRight |= expected == 0;
            } else if (operation <= 2) {
                expected = token ? -224107 : isSound ? 0 : -200110;
                u32 opened = 0;
                manager->openExternalSession(isSound ? u"SI" : u"NO", opened, status);
                if (opened) token = opened, isRightInSession = false;
            } else if (operation == 3) {
                expected = !token ? -200112 : isSound ? 0 : -234115;
                manager->selfCalibrateInSession(token, status);
                isRightInSession = expected == 0;
            } else if (operation == 4) {
                expected = !token ? -200112 : isSound ? 0 : -200579;
                manager->calAdjustOffsetRange(token, kBoth, isSound ? 2.0 : 100.0, apply(0.3), status);
            } else if (operation == 5) {
                manager->setInformationText(isSound ? u"one" : u"two", status);
            } else {
                expected = token ? 0 : -200112;
                if (token && isSound) isRight = isRightInSession;
                manager->closeExternalSession(isSound ? kCommit : kCancel, token, status);
            }
            EXPECT_EQ(takeCode(), expected);
            EXPECT_EQ(getStored(entryOf("OffsetDac;", 0, 2.0)) != 2048, isRight);
            if (token) continue;
            EXPECT_EQ(board->getHeldCount(), 0u);
            setErrors({0.05, 0.05});
            EXPECT_NEAR(measure(0, 0.8), isRight ? 0.8 : 0.85, 0.005);
        }
    });
}

}
