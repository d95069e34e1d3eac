// Random sequences of what a user can do with the calibration manager of a board whose converter drifts. The constants
// change only by a self-calibration outside a session, a restore, or the commit of a good adjustment.

#include "tests/model/task_model.h"
#include "tests/plugin/calibration/calibrated_board.h"

namespace {

// Runs random operations on a calibration manager and, beside it, on a small model of its states,
// expected. An operation works out from the model which code the manager has to give, makes the
// call and moves the model on. After each step runSequence compares the stored areas, the accuracy
// of the input, the text and the hold on the board with the model. An operation must raise
// mayChange for an area that it may alter, or the comparison fails.
class CalibrationModel : public CalibratedBoard {
  protected:
    void runSequence(std::mt19937& source, std::string& log) {
        random = &source;
        calls = &log;
        expected = {};
        plug({.productID = kBasic});
        for (int step = 0; step < 40 && !HasFailure(); ++step) {
            const tBytes self = getArea(kSelf), external = getArea(kExternal);
            mayChange[kSelf] = mayChange[kExternal] = false;
            operate();
            // A raised flag permits a change and doesn't demand one; without it the bytes have to
            // be equal.
            EXPECT_TRUE(mayChange[kSelf] || getArea(kSelf) == self);
            EXPECT_TRUE(mayChange[kExternal] || getArea(kExternal) == external);
            // The input is accurate exactly when the constants in use were measured at the present
            // drift. Before the first calibration the expected area is empty, which equals no
            // drift, so the error has to be above 4.
            EXPECT_EQ(getInputError(5.0, 0.8) <= 4, expected.areas[kSelf] == expected.drift);
            EXPECT_EQ(manager->getInformationText(status), expected.text);
            EXPECT_EQ(board->getHeldCount() != 0, expected.token != 0);
        }
    }

  private:
    static constexpr i32 kInjected = -4711;
    static constexpr std::u16string_view kVendorPassword = u"SIM", kTexts[]{kVendorPassword, u"sim", u"abcd", u""};

    // Constants are named by the drift that they were measured at.
    struct tExpected {
        u32 drift = 0;
        std::optional<u32> areas[2], staged;
        // 0 while no session is open. No assignment here gives it another value; it is
        // openExternalSession that fills it in.
        u32 token = 0;
        bool hasFailed = false;  // the last adjustment of the session
        bool hasDropped = false; // a successful one by that
        std::u16string_view password = kVendorPassword, text;
    };

    u32 choose(u32 count) { return static_cast<u32>((*random)() % count); }
    std::u16string_view chooseText() { return kTexts[choose(std::size(kTexts))]; }
    bool isAccepted(std::u16string_view password) const {
        return password == expected.password || password == kVendorPassword;
    }

    // Gives whether the call is one that succeeds.
    template <class Operation> bool call(const std::string& name, i32 code, Operation operation) {
        *calls += name + ": " + std::to_string(code) + '\n';
        // The call is logged before it is made, so the log ends with the one that failed. What is
        // returned follows the predicted code, not the one that came.
        EXPECT_EQ(codeOf(operation), code);
        return code == 0;
    }
    // Now and then a request fails while the calibration measures.
    i32 injectFailure() {
        if (choose(3) != 0) return 0;
        board->log.failRequest(choose(600), kInjected);
        return kInjected;
    }

    void operate() {
        switch (choose(14)) {
        case 0: return selfCalibrate();
        case 1:
        case 2:
        case 3: return openSession();
        case 4:
        case 5:
        case 6: return adjustExternal();
        case 7:
        case 8: return closeSession();
        case 9: return restore();
        case 10: return changePassword();
        case 11: return setText();
        case 12: return drift();
        default: return choose(3) == 0 ? replaceManager() : closeSession();
        }
    }

    void selfCalibrate() {
        // The failure is armed only when the manager is about to measure. Armed before a refused
        // call, it could be left over for a later operation that expects to succeed.
        const i32 code = expected.token ? -224628 : injectFailure();
        mayChange[kSelf] = call("self-calibrate", code, [&](tStatus2& outcome) { manager->selfCalibrate(outcome); });
        if (code == 0) expected.areas[kSelf] = expected.drift;
    }

    void openSession() {
        const std::u16string_view password = choose(2) ? expected.password : chooseText();
        // The password is judged before the session: a wrong one gives -200110 even while a
        // session is open.
        call("open with " + toUtf8(password),
             !isAccepted(password) ? -200110
             : expected.token      ? -224628
                                   : 0,
             [&](tStatus2& outcome) { manager->openExternalSession(password, expected.token, outcome); });
    }

    void adjustExternal() {
        const bool isInRange = choose(5) != 0;
        const i32 code = !expected.token ? -200112 : isInRange ? injectFailure() : -200153;
        call("adjust", code, [&](tStatus2& outcome) { adjust(isInRange ? 3.75 : 5.0, outcome); });
        // These calls leave the session as it was: without one there is nothing to change, and a
        // value out of range keeps an adjustment that is already staged.
        if (!expected.token || (!isInRange && expected.staged)) return;
        // Worked out before staged is overwritten. A good adjustment followed by a failed one sets
        // it, and a commit then gives -200546; another good one clears it.
        expected.hasDropped = code != 0 && (expected.hasDropped || expected.staged);
        expected.hasFailed = code != 0;
        expected.staged = code == 0 ? std::optional(expected.drift) : std::nullopt;
    }

    void closeSession() {
        const bool commits = choose(4) != 0, isWrongToken = choose(8) == 0;
        u32 token = expected.token + isWrongToken;
        const auto close = [&](tStatus2& outcome) {
            manager->closeExternalSession(commits ? kCommit : kDiscard, token, outcome);
        };
        const i32 code = !expected.token || isWrongToken ? -200112 : commits && expected.hasDropped ? -200546 : 0;
        call(commits ? "commit" : "discard", code, close);
        // A refused token keeps the session open. With either other outcome it ends, also when the
        // commit gives -200546.
        if (code == -200112) return;
        mayChange[kExternal] = commits && !expected.hasFailed; // the date at least
        mayChange[kSelf] = commits && expected.staged;
        if (mayChange[kSelf]) expected.areas[kSelf] = expected.areas[kExternal] = expected.staged;
        forgetSession();
    }

    void restore() {
        mayChange[kSelf] = call("restore", 0, [&](tStatus2& outcome) { manager->restoreCalibration(outcome); });
        // Goes through with a session open as well. If no adjustment has been committed yet, the
        // self area counts as empty again and the input as inaccurate.
        expected.areas[kSelf] = expected.areas[kExternal];
    }

    void changePassword() {
        const std::u16string_view old = chooseText(), next = chooseText();
        if (call("change password " + toUtf8(old) + " to " + toUtf8(next), isAccepted(old) ? 0 : -200110,
                 [&](tStatus2& outcome) { manager->changePassword(old, next, outcome); }))
            expected.password = next;
    }

    void setText() {
        expected.text = chooseText();
        call("set text", 0, [&](tStatus2& outcome) { manager->setInformationText(expected.text, outcome); });
    }

    void drift() {
        *calls += "drift\n";
        // Goes 0, 1, 2 and back to 0, so constants measured earlier can fit again. The errors
        // start from the usual ones each time and don't add up: the gain is lowered by 0.005 at
        // drift 1 and by 0.010 at drift 2.
        expected.drift = (expected.drift + 1) % 3;
        nSimulation::tAnalogErrors errors = getUsualErrors();
        errors.input.gain -= 0.005 * expected.drift;
        board->getAnalog().setErrors(errors);
    }

    void replaceManager() {
        call("replace the manager", 0, [&](tStatus2& outcome) {
            auto* const broker = castTo<nZVCAL100::iCalibrationManagerBroker>(client.get());
            // The old manager is released before a new one is created. An open session ends with
            // it, but areas, password and text stay, which is why forgetSession leaves them alone.
            broker->releaseCalibrationManager(outcome);
            manager = broker->createCalibrationManager(outcome);
        });
        forgetSession();
    }

    void forgetSession() {
        expected.token = 0;
        expected.hasFailed = expected.hasDropped = false;
        expected.staged.reset();
    }

    std::mt19937* random = nullptr;
    std::string* calls = nullptr;
    tExpected expected;
    bool mayChange[2]{}; // by the last operation
};

TEST_F(CalibrationModel, FollowsTheTableOfItsStates) {
    runSequences([&](std::mt19937& source, std::string& log) {
        if (source() % 3 == 0) runSequence(source, log); // a calibration takes half a million samples
    });
}

}
