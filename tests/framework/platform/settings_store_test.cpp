// Reading the settings of the machine.

#include "framework/platform/log.h"
#include "framework/platform/settings_store.h"
#include "framework/values/utf.h"

#include <fstream>
#include <future>
#include <gtest/gtest.h>
#include <sstream>

namespace {

// Loads settings from streams and reads them back through the free find functions, which use the
// store that is alive at the time. A setting that isn't there gives an empty result without an
// error; a setting of the wrong kind, or a line that can't be understood, gives an error code. The
// last test destroys stores while another thread reads, since a lookup must cope with that.
TEST(SettingsStore, TellsWhatIsThereFromWhatIsNot) {
    // Key and value names ignore case, and a line may end in a carriage return. Only the outer
    // quotes of a text are taken off; the inner ones belong to it.
    std::istringstream file("# a comment\n"
                            "[SOFTWARE\\Vendor\\Current Version]\r\n"
                            "  Path = \"/opt/M\xC3\xBCller \"1\" = x/\" \n"
                            "Count=4294967295\n"
                            "\n"
                            "[Empty]\n"
                            "[software\\vendor]\n"
                            "Mask = 0x1F\n");
    tStatus2 status;
    const tSettingsStore store(file, status);
    const std::u16string_view key = u"Software\\Vendor\\Current Version";
    EXPECT_EQ(findTextSetting(key, u"PATH", status), u"/opt/M\u00FCller \"1\" = x/");
    EXPECT_EQ(findNumberSetting(key, u"Count", status), 4294967295u);
    EXPECT_EQ(findNumberSetting(u"SOFTWARE\\Vendor", u"Mask", status), 31u);
    // Mask belongs to the key above this one in the path, and lookups don't climb.
    EXPECT_FALSE(findNumberSetting(key, u"Mask", status));
    EXPECT_FALSE(findTextSetting(u"No key", u"Path", status));
    EXPECT_EQ(status.getCode(), 0);

    EXPECT_FALSE(findNumberSetting(key, u"Path", status)) << "a text is no number";
    EXPECT_EQ(status.getCode(), kUndefined);
}

TEST(SettingsStore, RefusesLinesThatMakeNoSense) {
    std::string log;
    // Must exist before the stores, because the message is written while a store reads its file.
    const tLogCapture capture([&](const tLogLine& written) { log += written.text; });
    // Among them are a text without its quotes, 4294967296, which is one more than 32 bits hold,
    // and a byte that is not valid UTF-8.
    for (const char* line : {"Path", "Path = /opt", "Path = \"/opt", "Path = \"", "N = 1x", "N = -1", "N = 4294967296",
                             "N =", "N = 0x", "[Key", "Path = \"\xFF\""}) {
        log.clear();
        std::istringstream file("[Key]\n" + std::string(line));
        tStatus2 status;
        const tSettingsStore store(file, status);
        EXPECT_EQ(status.getCode(), -50202) << line;
        EXPECT_NE(log.find("line 2 "), std::string::npos) << log;
    }
    // The number is well formed but stands before any key.
    std::istringstream withoutKey("N = 1");
    std::ifstream folder("/"); // which can be opened, but not read
    for (std::istream* file : std::initializer_list<std::istream*>{&withoutKey, &folder}) {
        tStatus2 status;
        const tSettingsStore store(*file, status);
        EXPECT_EQ(status.getCode(), -50202);
    }
}

TEST(SettingsStore, CanGoWhileAnotherThreadReadsASetting) {
    // Kept on the heap because of its length, so a reader left with a destroyed store would touch
    // freed memory.
    const std::string text = "which is too long for the string object itself";
    std::atomic<bool> isDone = false;
    const auto reader = std::async(std::launch::async, [&] {
        tStatus2 status;
        while (!isDone)
            if (const auto found = findTextSetting(u"Key", u"Text", status)) { EXPECT_EQ(toUtf8(*found), text); }
        EXPECT_EQ(status.getCode(), 0);
    });
    tStatus2 status;
    for (int i = 0; i < 1000; ++i) {
        std::istringstream file("[Key]\nText = \"" + text + '"');
        // Lives for one pass only. The reader may find no text in between, but never part of one.
        const tSettingsStore store(file, status);
    }
    // Has to come before the end of the test: the future waits for its thread when destroyed, and
    // that thread runs until this is set.
    isDone = true;
    EXPECT_EQ(status.getCode(), 0);
}

}
