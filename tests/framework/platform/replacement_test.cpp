// The clock, the log and the settings of a process can be replaced for a while, by several objects at a time.

#include "framework/platform/clock.h"
#include "framework/platform/log.h"
#include "framework/platform/settings_store.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

// Checks one rule for the clock, the log and the settings: a replacement holds while its object
// lives, and of those alive the newest counts. Each case supplies make, which creates a numbered
// replacement, and get, which tells the number of the one in force, so that the same sequence of
// creating and destroying runs on all three. The shared pointers to void hide the different types
// but still destroy each object properly.
struct tNumberedClock final : iClock {
    explicit tNumberedClock(u64 own) : number(own) {}
    u64 getCounter() override { return number; }
    void sleep(u64) override {}
    void spin(u64) override {}

    const u64 number;
    // Declared last, so the number is set before the clock comes into use and the replacement ends
    // before the number goes.
    const tClockReplacement replacement{*this};
};

TEST(Replacement, HoldsUntilANewerOneComesWhicheverGoesFirst) {
    u64 heard = 0;
    tStatus2 status;
    const struct {
        const char* what;
        std::function<std::shared_ptr<void>(u64 number)> make;
        std::function<u64()> get; // the number of the one that holds, or another one
    } cases[]{
        {"clock", [](u64 number) { return std::make_shared<tNumberedClock>(number); },
         [] { return getClock().getCounter(); }},
        {"log",
         [&](u64 number) { return std::make_shared<tLogCapture>([&, number](const tLogLine&) { heard = number; }); },
         [&] {
             // Cleared first, as the line reaches no capture once all are gone and an old number
             // would remain.
             heard = 0;
             writeLogLine(tLogChannel::trace, "");
             return heard;
         }},
        {"settings",
         [&](u64 number) {
             std::istringstream file("[Key]\nNumber = " + std::to_string(number));
             return std::make_shared<tSettingsStore>(file, status);
         },
         [&] { return findNumberSetting(u"Key", u"Number", status).value_or(0); }},
    };
    for (const auto& [what, make, get] : cases) {
        SCOPED_TRACE(what);
        auto first = make(1), second = make(2), third = make(3);
        EXPECT_EQ(get(), 3u);
        second.reset();
        EXPECT_EQ(get(), 3u);
        // The second one went earlier while it was covered, so the first has to follow directly.
        third.reset();
        EXPECT_EQ(get(), 1u);
        auto fourth = make(4);
        first.reset();
        EXPECT_EQ(get(), 4u);
        fourth.reset();
        // With none left, log and settings give 0, and the process's own clock may show a count
        // above 4.
        EXPECT_TRUE(get() == 0 || get() > 4);
    }
    EXPECT_EQ(status.getCode(), 0);
}

}
