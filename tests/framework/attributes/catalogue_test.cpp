// The catalogue of attributes, as the compiler and a running program see it.

#include "framework/attributes/attribute_info.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/tasks/measurement_task.h"

#include <gtest/gtest.h>

namespace {

// Each lookup has to lead back to the very same entry, which is why addresses are compared. If two
// entries shared a number or a name, the lookup could find only one of them, and the check would
// fail for the other.
TEST(AttributeCatalogue, HasEachNumberAndEachNameOnce) {
    for (const tAttributeInfo& info : getAllAttributes()) {
        EXPECT_EQ(findAttribute(info.number), &info) << info.name << " has the number of another attribute";
        EXPECT_EQ(findAttribute(info.name), &info) << info.number << " has the name of another attribute";
        // A name that starts with "option" must end in the attribute's own number: entry 1234 has
        // to be "option1234".
        if (info.name.starts_with("option")) { EXPECT_EQ(info.name, "option" + std::to_string(info.number)); }
    }
}

TEST(AttributeCatalogue, KnowsNamesAndValues) {
    for (const auto& [number, name] : {std::pair{4932u, "sampleClockRate"},
                                       {6109, "maximum"},
                                       {6110, "minimum"},
                                       {10745, "adcTimingMode"},
                                       {6177, "aiTransferMechanism"}})
        EXPECT_EQ(findAttribute(number)->name, name);
    EXPECT_EQ(findAttribute("rate"), nullptr);
    // Attribute names are found whatever their case.
    const tAttributeInfo& edge = *findAttribute("SAMPLECLOCKEDGE");
    EXPECT_EQ(edge.findValue("falling"), 10171);
    EXPECT_EQ(edge.findValue("low"), std::nullopt);
    EXPECT_EQ(edge.nameOf(10280), "rising");
    // A number without a name is given as its digits, whereas an unknown name above gives no
    // value.
    EXPECT_EQ(edge.nameOf(10214), "10214");
}

// True if set compiles for this attribute and this type of value. Nothing is run; the parameters
// exist only for the compiler.
template <auto id, class Value> constexpr bool kCanSet = requires(tMeasurementTask task, Value value, tStatus2 status) {
    task.set(id, value, status);
};
// An enumeration attribute takes its own type alone, so neither another enumeration nor a bare
// number can slip in.
static_assert(kCanSet<kSampleClockEdge, tEdge> && !kCanSet<kSampleClockEdge, tLevel> &&
              !kCanSet<kSampleClockEdge, i32>);
static_assert(kCanSet<kSamplesPerChannel, u32> && !kCanSet<kSamplesPerChannel, double>);
static_assert(kCanSet<kSampleClockSource, const char16_t*> && !kCanSet<kSampleClockRate, const char16_t*>);

}
