// The parameters of both sides of a driver.

#include "plugin/module/driver_parameters.h"

#include "framework/platform/settings_store.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

// Whichever side's module name is given, the parameters come from the section whose name ends in
// k: "zvqlru", "zvqlrk" and "zvqlr" all read the one of zvqlrk, and "abc" reads that of abck.
TEST(DriverParameters, BelongToBothSidesOfADriver) {
    std::stringstream file(R"([SYSTEM\CurrentControlSet\Services\zvqlrk\Parameters]
Retries = 3
Mode = "fast"
[SYSTEM\CurrentControlSet\Services\abck\Parameters]
Retries = 4
)");
    tStatus2 status;
    const tSettingsStore settings(file, status);
    struct tCase {
        const char* module;
        const char16_t* name;
        std::optional<u32> value;
        i32 code;
    };
    // A missing parameter or section gives no value and no error. A text where a number is wanted
    // is an error, as is a module name that is empty or contains a path separator.
    const tCase cases[] = {
        {"zvqlru", u"Retries", 3, 0},       {"zvqlrk", u"Retries", 3, 0},  {"zvqlr", u"Retries", 3, 0},
        {"abc", u"Retries", 4, 0},          {"zvqlru", u"Missing", {}, 0}, {"unknown", u"Retries", {}, 0},
        {"zvqlru", u"Mode", {}, -50150},    {"", u"Retries", {}, -50003},  {"..\\abc", u"Retries", {}, -50003},
        {"../abc", u"Retries", {}, -50003},
    };
    for (const auto& [module, name, value, code] : cases) {
        tStatus2 own;
        const nZVMRTB100::tRegistryDriverParametersDataProvider parameters;
        EXPECT_EQ(parameters.getParameter(module, name, own), value) << module;
        EXPECT_EQ(own.getCode(), code) << module;
    }
}

}
