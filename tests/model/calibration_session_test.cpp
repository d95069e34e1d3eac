// Random sequences of what a user can do with the calibration manager of a board. The constants change only by a
// self-calibration outside a session, a restore, or the commit of a good adjustment.

#include "tests/model/task_model.h"
#include "tests/plugin/calibration/calibrated_board.h"

namespace {

using CalibrationModel = CalibratedBoard;

TEST_F(CalibrationModel, FollowsTheTableOfItsStates) {
    u32 calibrationsLeft = 30; // each takes half a million samples
    runSequences([&](std::mt19937& random, std::string& calls) {
        if (calibrationsLeft == 0) return;
        plug({.productID = kBasic});
        u32 token = 0;
        bool isAdjusted = false, isRight[2]{}; // of both areas
        for (int step = 0; step < 20 && !HasFailure(); ++step) {
            tStatus2 outcome;
            i32 expected = 0;
            const u32 operation = random() % 8;
            calls += std::to_string(operation) + ' ';
            if (operation == 0) {
                expected = token ? -224628 : 0;
                calibrationsLeft -= calibrationsLeft > 0;
                manager->selfCalibrate(outcome);
                isRight[kSelf] |= !token;
            } else if (operation <= 2) {
                expected = token ? -224628 : 0;
                manager->openExternalSession(u"SIM", token, outcome);
            } else if (operation <= 4) {
                const bool isGood = random() % 4 != 0;
                expected = !token ? -200112 : isGood ? 0 : -200153;
                calibrationsLeft -= calibrationsLeft > 0;
                adjust(isGood ? 3.75 : 5.0, outcome);
                isAdjusted = expected == 0;
            } else if (operation <= 6) {
                const u32 action = random() % 3 == 0 ? kDiscard : kCommit;
                expected = token ? 0 : -200112;
                manager->closeExternalSession(action, token, outcome);
                if (std::exchange(isAdjusted, false) && action == kCommit) isRight[kSelf] = isRight[kExternal] = true;
            } else {
                manager->restoreCalibration(outcome);
                isRight[kSelf] = isRight[kExternal];
            }
            EXPECT_EQ(outcome.getCode(), expected);
            EXPECT_EQ(getInputError(5.0, 0.8) <= 4, isRight[kSelf]);
            EXPECT_EQ(board->getHeldCount() != 0, token != 0);
        }
    });
}

}
