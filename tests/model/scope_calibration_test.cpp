// Random sequences of what a user can do with the calibration manager of the scope. The offsets are right after a
// self-calibration that succeeded, and only a commit changes that.

#include "tests/model/task_model.h"
#include "tests/plugin/digitizer/calibration/calibrated_scope.h"

#include <set>
#include <sstream>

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

// A technician states the two points of each adjustment in any order. Now and then one is wrong, which he corrects
// later, or he forgets one. The commit fails with a reason, or everything reads right.
TEST_F(ScopeCalibrationModel, ATechniciansCorrectionsCount) {
    struct tStep {
        bool isOffset;
        double range, applied, stated;
    };
    const auto factoryImage = bytes();
    int sequencesLeft = 20, successes = 0, refusals = 0;
    runSequences([&](std::mt19937& random, std::string& calls) {
        if (sequencesLeft-- <= 0) return;
        bytes() = factoryImage;
        setErrors({0.05, -0.03}, 1.05);
        errors().offsetDacSlope = 0.96;
        const auto getShift = [](double range) { return range < 0.5 ? 0.045 : range < 5 ? 0.45 : 4.5; };
        const auto happens = [&](u32 oneIn) { return random() % oneIn == 0; };

        std::vector<tStep> steps;
        const auto insert = [&](const tStep& step, std::size_t end) {
            const std::size_t index = random() % (end + 1);
            steps.insert(steps.begin() + static_cast<std::ptrdiff_t>(index), step);
            return index;
        };
        std::set<std::pair<bool, double>> adjustments;
        while (adjustments.size() < 5) adjustments.emplace(happens(2), kRanges[random() % std::size(kRanges)]);
        bool isComplete = true;
        for (const auto& [isOffset, range] : adjustments) {
            const double volts = (happens(2) ? 1 : -1) * (isOffset ? getShift(range) : 0.45 * range);
            const std::size_t index = insert({isOffset, range, volts, volts}, steps.size());
            if (happens(2)) {
                const std::pair<double, double> mistakes[]{{1, 0.9}, {1, -1}, {0, 1}, {-1, 1}, {0.7, 1}};
                const auto& [applied, stated] = mistakes[random() % std::size(mistakes)];
                insert({isOffset, range, applied * volts, stated * volts}, index);
            }
            if (happens(20))
                isComplete = false;
            else
                insert({isOffset, range, -volts, -volts}, steps.size());
        }

        createManager();
        openSession();
        manager->selfCalibrateInSession(token, status);
        for (const auto& [isOffset, range, applied, stated] : steps) {
            const auto adjust =
                isOffset ? &tCalibrationManager::calAdjustOffsetRange : &tCalibrationManager::calAdjustRange;
            apply(applied);
            (*manager.*adjust)(token, kBoth, range, stated, status);
            calls += (std::ostringstream() << (isOffset ? "offset " : "range ") << range << ": " << applied
                                           << " stated as " << stated << ": " << takeCode() << '\n')
                         .str();
        }
        manager->selfCalibrateInSession(token, status);
        EXPECT_EQ(takeCode(), 0);
        manager->closeExternalSession(kCommit, token, status);
        if (const i32 code = takeCode()) {
            ++refusals;
            EXPECT_EQ(bytes(), factoryImage);
            return;
        }
        ++successes;
        EXPECT_TRUE(isComplete);
        for (const auto& [isOffset, range] : adjustments)
            for (const double part : {-1.0, 1.0}) {
                const double centre = isOffset ? part * getShift(range) : 0,
                             volts = isOffset ? centre : part * 0.4 * range;
                for (const u32 channel : {0, 1})
                    EXPECT_NEAR(measure(channel, volts, range, centre), volts, 3 * 1.1 * range / 256)
                        << range << " around " << centre;
            }
        EXPECT_EQ(takeCode(), 0);
    });
    std::printf("%d %d\n", successes, refusals);
    EXPECT_GT(successes, 0);
    EXPECT_GT(refusals, 0);
}

}
