#include "framework/status/describe.h"
#include "framework/status/report.h"
#include "framework/values/case_insensitive_string.h"
#include "framework/values/utf.h"

#include <gtest/gtest.h>

namespace {

std::string say(i32 code, const tStatus2Description& description = {}) {
    tStatus2 status;
    raise(status, code, description);
    return toUtf8(describe(status));
}

TEST(Describe, SaysWhatAFailureIsAbout) {
    EXPECT_EQ(say(kValueNotAllowed, about(6216).refused(2e7).between(0.005, 1e6).onChannel(u"ai0")),
              "The value is not allowed: attribute 6216 = 20000000; at most 1000000; at least 0.005; channel \"ai0\" "
              "(code -200077).");
    EXPECT_EQ(say(-200077, about(6411).refused(i64(4294967297)).allowed(std::vector<i64>{0, -4294967297})),
              "The value is not allowed: attribute 6411 = 4294967297; allowed: 0, -4294967297 (code -200077).");
    EXPECT_EQ(say(-200077, about(8754).refused(tCaseInsensitiveBasicString(u"TXF0")).allowed(std::vector<u32>())),
              "The value is not allowed: attribute 8754 = \"TXF0\"; allowed: none (code -200077).");
    EXPECT_EQ(say(-200974, conflict(6192, 1u).with(306, tEnumValue{10167})),
              "The reference cannot be external and connected to ground at once: attribute 6192 = 1; attribute 306 = "
              "10167 (code -200974).");
    EXPECT_EQ(say(kNoDevice, aboutDevice(u"Dev1")), "There is no such device: device \"Dev1\" (code -50002).");
    EXPECT_EQ(say(kCannotOpen, aboutName("a.cfg")), "A file or a setting cannot be opened: \"a.cfg\" (code -50204).");
    EXPECT_EQ(say(-999999), "The operation failed (code -999999).");
    EXPECT_EQ(toUtf8(describe(tStatus2())), "No error.");
}

TEST(Describe, SaysWhatAnAttributeIsForWhenThatIsKnown) {
    tStatus2 status;
    raise(status, -1, about(4932).refused(0.0).between(2.3e-308, 1e6).attributeID(5));
    EXPECT_EQ(toUtf8(describe(status, [](u32 id) { return std::string_view(id == 4932 ? "rate" : ""); })),
              "The operation failed: attribute 4932 (rate) = 0; at most 1000000; at least a little more than 0; "
              "attribute 5 (code -1).");
}

}
