// The text of a status, and the catalogue of codes behind it.

#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/devices/configuration_store.h"
#include "framework/status/catalogue/channels.h"
#include "framework/status/code_text.h"
#include "framework/status/describe.h"
#include "framework/status/report.h"
#include "framework/values/case_insensitive_string.h"
#include "framework/values/utf.h"

#include <gtest/gtest.h>
#include <set>

namespace {

// A code and its description are raised into a new status, and the text made from it is compared
// as a whole. The text starts with the sentence for the code, goes on with the reported entries,
// and ends with the code in brackets. Attributes in the catalogue appear with name, number and
// meaning. Further tests look at failures of a configuration store and at the table of codes
// itself.
std::string say(i32 code, const tStatus2Description& description = {}) {
    tStatus2 status;
    raise(status, code, description);
    return toUtf8(describe(status));
}

TEST(Describe, SaysWhatAFailureIsAbout) {
    // Numbers are written out, 2e7 as 20000000, and the upper limit is named before the lower one.
    EXPECT_EQ(say(kValueNotAllowed, about(kConvertClockRate).refused(2e7).between(0.005, 1e6).onChannel(u"ai0")),
              "The value is not allowed: attribute convertClockRate (6216, rate of the convert clock, in Hz) = "
              "20000000; at most 1000000; at least 0.005; channel \"ai0\" "
              "(code -200077).");
    // Attribute 7 has no entry in the catalogue and keeps its bare number. 4294967297 is 2^32 + 1
    // and would turn into 1 if it were cut to 32 bits.
    EXPECT_EQ(say(kValueNotAllowed, about(7).refused(i64(4294967297)).allowed(std::vector<i64>{0, -4294967297})),
              "The value is not allowed: attribute 7 = 4294967297; allowed: 0, -4294967297 (code -200077).");
    // An empty list of allowed values is still reported, as "none", because it tells the reader
    // that no value would do.
    EXPECT_EQ(say(kValueNotAllowed,
                  about(kSampleClockSource).refused(tCaseInsensitiveBasicString(u"TXF0")).allowed(std::vector<u32>())),
              "The value is not allowed: attribute sampleClockSource (6226, source terminal of the sample clock) = "
              "\"TXF0\"; allowed: none (code -200077).");
    // Both sides of a conflict are listed with their values; the enumeration value appears by
    // name, the plain 1 as a number.
    EXPECT_EQ(
        say(kGroundAndExternalReference, conflict(kOutputReferenceMayBeGround, 1u)
                                             .with(kOutputReferenceSource, tEnumValue{tSourceSelection::external})),
        "The reference cannot be external and connected to ground at once: attribute outputReferenceMayBeGround "
        "(6192, reference: whether it may be ground) = 1; attribute outputReferenceSource (306, reference: "
        "internal or external) = external (code -200974).");
    EXPECT_EQ(say(kNoDevice, aboutDevice(u"Dev1")), "There is no such device: device \"Dev1\" (code -50002).");
    EXPECT_EQ(say(kCannotOpen, aboutName("a.cfg")), "A file or a setting cannot be opened: \"a.cfg\" (code -50204).");
    // The text given to because takes the place of the sentence for the code, while the code at
    // the end stays.
    EXPECT_EQ(say(kWrongState, because(u"It is busy").onChannel(u"a")), "It is busy: channel \"a\" (code -50006).");
    // A code without a sentence falls back to a general one, so the number is what identifies it.
    EXPECT_EQ(say(-999999), "The operation failed (code -999999).");
    EXPECT_EQ(toUtf8(describe(tStatus2())), "No error.");
}

TEST(Describe, NamesWhatTheCatalogueKnowsAndNumbersTheRest) {
    // 2.3e-308 lies just above the smallest normal double; as a lower limit it means "greater than
    // zero" and is put into words.
    EXPECT_EQ(say(-7, about(kSampleClockRate).refused(0.0).between(2.3e-308, 1e6).attributeID(5)),
              "The operation failed: attribute sampleClockRate (4932, rate of the sample clock, in Hz) = 0; at most "
              "1000000; at least a little more than 0; attribute 5 (code -7).");
    constexpr auto allowed = tReportKey::allowedValues;
    // The refused value belongs to another enumeration than the attribute, so it appears as the
    // number 10214, whereas the two edges get their names. Values added under the same key are
    // joined into one list.
    EXPECT_EQ(
        say(-7, about(kSampleClockEdge)
                    .refused(tEnumValue(tLevel::low))
                    .add(allowed, tEnumValue(tEdge::rising))
                    .add(allowed, tEnumValue(tEdge::falling))),
        "The operation failed: attribute sampleClockEdge (4865, edge of the sample clock) = 10214; allowed: rising, "
        "falling (code -7).");
}

TEST(Describe, NamesTheDeviceOrThePropertyThatTheStoreLacks) {
    tConfigurationStore store;
    const nZVORB100::tGUID device{{1}};
    store.addDevice({.guid = device, .name = u"Dev1"});
    tStatus2 noProperty, noDevice;
    // The device exists but has no such property, so the text names both, the device by the name
    // in the store and the property by its number.
    IwqsObjectEZPtr(store, device).getU32Property(tDeviceProperty::kCalibrationStatus, noProperty);
    store.findDevice(u"Dev2", noDevice);
    EXPECT_TRUE(describe(noProperty).ends_with(uR"(device "Dev1"; "property 0x5AC00024" (code -50401).)"));
    // The device is missing here, and the names that the store does have are offered as allowed.
    EXPECT_TRUE(describe(noDevice).ends_with(uR"(device "Dev2"; allowed: "Dev1" (code -50401).)"));
}

TEST(CodeCatalogue, HasEachNumberOnce) {
    std::set<i32> seen;
    // The insertion reports false for a code that is in the set already, which catches two
    // catalogues using one number.
    for (const auto& [code, sentence] : getAllCodes()) EXPECT_TRUE(seen.insert(code).second) << code;
    // Makes sure that the loop did not pass merely because there were no codes.
    EXPECT_TRUE(seen.contains(-200474));
}

}
