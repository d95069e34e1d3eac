// Random sequences of what a user can do with the calibration manager of the scope. The offsets are right after a
// self-calibration that succeeded, and only a commit changes that.

#include "tests/model/task_model.h"
#include "tests/plugin/digitizer/calibration/calibrated_scope.h"

#include <set>
#include <sstream>

namespace {

using ScopeCalibrationModel = CalibratedScope;

// Keeps a small model of the manager in local flags and checks each status code and the board's
// readings against it. The first test mixes all operations at random and follows whether the
// stored and the session's offsets are right. The second builds a list of adjustments with
// mistakes in it, plays it in one session and measures after the commit. Both put the factory
// image back and create the manager anew for each sequence, so no sequence depends on an earlier
// one.
TEST_F(ScopeCalibrationModel, FollowsItsStates) {
    const auto factoryImage = bytes();
    // Counted outside the function, so it lasts across seeds: the first 8 seeds do the work and
    // later ones return at once.
    int sequencesLeft = 8; // a self-calibration takes 200,000 samples
    runSequences([&](std::mt19937& random, std::string& calls) {
        if (sequencesLeft-- <= 0) return;
        bytes() = factoryImage;
        createManager();
        token = 0;
        // The first flag describes what is stored, the second what the open session would store
        // with a commit.
        bool isRight = false, isRightInSession = false;
        // A set, so a voltage that is stated twice counts once. Size 1 means that one of the two
        // voltages is still lacking.
        std::set<double> stated; // for the offset DAC, which takes two voltages
        for (int step = 0; step < 25 && !HasFailure(); ++step) {
            // Opening and closing have two numbers of the eight each, so that sessions come and go
            // often enough.
            const u32 operation = random() % 8;
            const bool isSound = random() % 3 != 0;
            calls += std::to_string(operation) + (isSound ? " " : "! ");
            // An error of 0.5 on channel 0 is what makes a self-calibration fail with -234115
            // below; 0.05 can be corrected.
            setErrors({isSound ? 0.05 : 0.5, 0.05});
            i32 expected = 0;
            if (operation == 0) {
                // An open session is refused before the errors of the board matter, so the token
                // is looked at first.
                expected = token ? -224107 : isSound ? 0 : -234115;
                manager->selfCalibrate(status);
                // A failed self-calibration leaves earlier good offsets in place, so this can turn
                // the flag on but not off.
                isRight |= expected == 0;
            } else if (operation <= 2) {
                expected = token ? -224107 : isSound ? 0 : -200110;
                u32 opened = 0;
                manager->openExternalSession(isSound ? u"SI" : u"NO", opened, status);
                // A refused open leaves the token of a running session alone. A new session has
                // neither a self-calibration nor stated voltages yet.
                if (opened) token = opened, isRightInSession = false, stated.clear();
            } else if (operation == 3) {
                expected = !token ? -200112 : isSound ? 0 : -234115;
                manager->selfCalibrateInSession(token, status);
                // Assigned, not or-ed as above: a failed self-calibration spoils what an earlier
                // one in the same session achieved.
                isRightInSession = expected == 0;
            } else if (operation == 4) {
                expected = !token ? -200112 : isSound ? 0 : -200579;
                const double volts = apply(random() % 2 ? 0.3 : -0.3);
                manager->calAdjustOffsetRange(token, kBoth, isSound ? 2.0 : 100.0, volts, status);
                if (expected == 0) stated.insert(volts);
            } else if (operation == 5) {
                manager->setInformationText(isSound ? u"one" : u"two", status);
            } else {
                // Only a commit minds a half-finished adjustment. With no voltage or with both it
                // passes, and a cancel passes with one as well.
                expected = !token ? -200112 : isSound && stated.size() == 1 ? -200443 : 0;
                // This works in both directions: a commit without a successful self-calibration in
                // the session makes a board wrong that was right before.
                if (expected == 0 && isSound) isRight = isRightInSession;
                manager->closeExternalSession(isSound ? kCommit : kCancel, token, status);
            }
            EXPECT_EQ(takeCode(), expected);
            EXPECT_EQ(getStored(entryOf("OffsetDac;", 0, 2.0)) != 2048, isRight);
            // The checks below hold only without a session, because an open one may hold the
            // board.
            if (token) continue;
            EXPECT_EQ(board->getHeldCount(), 0u);
            // The step may have set an error of 0.5, which the expected values below do not allow
            // for. With 0.05, an input of 0.8 reads as 0.85 until it is corrected, and the
            // tolerance is a tenth of that difference.
            setErrors({0.05, 0.05});
            EXPECT_NEAR(measure(0, 0.8), isRight ? 0.8 : 0.85, 0.005);
        }
    });
}

// A technician adjusts ranges and offsets, and states the two voltages of each in any order. Now and then one is wrong,
// which he corrects some time later, or he forgets one. The commit fails with a reason, or everything reads right.
TEST_F(ScopeCalibrationModel, WhatATechnicianCorrectsIsRight) {
    // One call of an adjustment. The voltage at the input and the voltage that the call is told
    // differ only in a mistake.
    struct tStep {
        bool isOffset;
        double range, applied, stated;
    };
    // The size of the voltage to state. A range of 2 is adjusted with 0.9, its offset with 0.45.
    const auto getVolts = [](bool isOffset, double range) {
        return !isOffset ? 0.45 * range : range < 0.5 ? 0.045 : range < 5 ? 0.45 : 4.5;
    };
    const auto factoryImage = bytes();
    int sequencesLeft = 20;
    runSequences([&](std::mt19937& random, std::string& calls) {
        if (sequencesLeft-- <= 0) return;
        const auto happens = [&](u32 oneIn) { return random() % oneIn == 0; };
        std::vector<tStep> steps;
        // Puts a step at a random place up to and including the given index, and returns that
        // place.
        const auto insert = [&](const tStep& step, std::size_t end) {
            const std::size_t index = random() % (end + 1);
            steps.insert(steps.begin() + static_cast<std::ptrdiff_t>(index), step);
            return index;
        };
        // Five different adjustments, since the set drops repetitions. The loop ends only if there
        // are at least three ranges, which give six pairs.
        std::set<std::pair<bool, double>> adjustments;
        while (adjustments.size() < 5) adjustments.emplace(happens(2), kRanges[random() % std::size(kRanges)]);
        const bool repeatsAfterErrors = !happens(3), forgetsOne = happens(4);
        for (const auto& [isOffset, range] : adjustments) {
            const double volts = (happens(2) ? 1 : -1) * getVolts(isOffset, range);
            // The index is kept so that a mistake can go in at or before it. A mistake thus always
            // precedes its correction: with the right step at 3, it lands at 0 to 3 and moves the
            // right one to 4.
            const std::size_t index = insert({isOffset, range, volts, volts}, steps.size());
            if (happens(2)) {
                // Factors for the applied and the stated voltage. With 0.9, the last pair applies
                // 0.63 and states 0.9.
                constexpr std::pair<double, double> kMistakes[]{{1, 0.9}, {1, -1}, {0, 1}, {-1, 1}, {0.7, 1}};
                const auto& [applied, stated] = kMistakes[random() % std::size(kMistakes)];
                insert({isOffset, range, applied * volts, stated * volts}, index);
            }
            // Only the second voltage of the first adjustment in the set's order is left out; its
            // first voltage is still stated.
            if (!forgetsOne || std::pair(isOffset, range) != *adjustments.begin())
                insert({isOffset, range, -volts, -volts}, steps.size());
        }

        bytes() = factoryImage;
        setErrors({0.05, -0.03}, 1.05);
        errors().offsetDacSlope = 0.96;
        createManager();
        openSession();
        manager->selfCalibrateInSession(token, status);
        // Counts by index because the body appends to the list, which would invalidate iterators.
        for (std::size_t i = 0; i < steps.size(); ++i) {
            // A copy, since a reference into the list would dangle once an append moves it.
            const auto [isOffset, range, applied, stated] = steps[i];
            const auto adjust =
                isOffset ? &tCalibrationManager::calAdjustOffsetRange : &tCalibrationManager::calAdjustRange;
            apply(applied);
            (*manager.*adjust)(token, kBoth, range, stated, status);
            const i32 code = takeCode();
            calls += (std::ostringstream() << (isOffset ? "offset " : "range ") << range << ": " << applied
                                           << " stated as " << stated << ": " << code << '\n')
                         .str();
            // Both voltages are stated again at the end, after all mistakes. Not when one is
            // forgotten, as this could supply it.
            if (code != 0 && repeatsAfterErrors && !forgetsOne)
                for (const double volts : {-getVolts(isOffset, range), getVolts(isOffset, range)})
                    steps.push_back({isOffset, range, volts, volts});
        }
        manager->selfCalibrateInSession(token, status);
        EXPECT_EQ(takeCode(), 0);
        manager->closeExternalSession(kCommit, token, status);
        // A refused commit needs a cause in the sequence, and has to leave every stored byte as it
        // was.
        if (const i32 code = takeCode()) {
            EXPECT_TRUE(forgetsOne || !repeatsAfterErrors) << code;
            EXPECT_EQ(bytes(), factoryImage);
            return;
        }
        EXPECT_FALSE(forgetsOne);
        for (const auto& [isOffset, range] : adjustments)
            for (const double sign : {-1.0, 1.0}) {
                // An offset is measured at its own centre, a range at 40 % of it on both sides of
                // zero: a range of 2 at -0.8 and 0.8, to within about 0.026.
                const double centre = isOffset ? sign * getVolts(isOffset, range) : 0;
                const double volts = isOffset ? centre : sign * 0.4 * range;
                for (const u32 channel : {0, 1})
                    EXPECT_NEAR(measure(channel, volts, range, centre), volts, 3 * 1.1 * range / 256)
                        << range << " around " << centre;
            }
        EXPECT_EQ(takeCode(), 0);
    });
}

}
