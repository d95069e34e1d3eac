// Finding an expert's attribute by its ID.

#include "plugin/experts/attribute_map.h"

#include "framework/attributes/attribute.h"
#include "framework/broker/byte_stream.h"
#include "framework/runtime/task.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

// Checks the lookup from an attribute's ID to its place in a fixed list, and the map that keeps
// attributes at those places. The list given to initialize decides which IDs the map accepts and
// in which order it exports them. The attributes belong to the test and are added afterwards; the
// map hands back their addresses.
constexpr tAttributeList kFew({0x186C, 0x230A, 0x1211, 0x2232});
constexpr tAttributeList kMany({
    0x187F, 0x695,  0x29F9, 0x1760, 0x87,   0x17EC, 0x94,   0x21D5, 0x64,   0x230C, 0x1821, 0x188B,
    0x1930, 0x68,   0x1883, 0x17FB, 0x17F4, 0x17FC, 0x17F5, 0x17F6, 0x18F8, 0x1818, 0x2198, 0x1803,
    0x1802, 0x17DD, 0x188C, 0x17DE, 0x3194, 0x50,   0x22DA, 0x1881, 0x1765, 0x1764, 0x1815, 0x1816,
});

TEST(AttributeHash, GivesEachIDItsPlaceInTheListAndKnowsNoOther) {
    const tAttributeHash hash = kMany;
    std::size_t known = 0;
    // Goes past 0xFFFF so that an ID cut to 16 bits would be noticed. A wrong hit fails the
    // comparison inside, and a missing ID fails the count after the loop.
    for (u32 id = 0; id < 0x20000; ++id)
        if (const u32 index = hash.indexOf(id); index != kNoAttribute) {
            EXPECT_EQ(hash.getIDs()[index], id);
            ++known;
        }
    EXPECT_EQ(known, hash.getIDs().size());
    EXPECT_EQ(hash.indexOf(0x187F), 0u);
    EXPECT_EQ(hash.indexOf(0x1816), 35u);
    EXPECT_EQ(tAttributeHash().indexOf(0), kNoAttribute);
}

TEST(AttributeMap, FindsWhatWasAddedAndNothingElse) {
    tTask task;
    task.lock(true);
    tQIOAttributeMap map;
    tAttribute<u32> first{0x186C}, again{0x186C}, stranger{0x695}, last{0x2232};
    tStatus2 status;
    // Before initialize the map has no list, yet a lookup gives null without an error, as the
    // check of the status further down confirms.
    EXPECT_EQ(map.getAttribute(0x186C, status), nullptr);

    map.initialize(&task, kFew);
    map.addAttributes({&first, &last}, status);
    EXPECT_EQ(map.getAttribute(0x186C, status), &first);
    EXPECT_EQ(map.getAttribute(0x2232, u"ai0", status), &last);
    // 0x1211 is in the list but was not added, and 0x695 is not in the list. Both are simply
    // absent, which is no error.
    EXPECT_EQ(map.getAttribute(0x1211, status), nullptr);
    EXPECT_EQ(map.getAttribute(0x695, status), nullptr);
    EXPECT_EQ(status.getCode(), 0);

    // One repeats an ID that is taken, the other has an ID outside the list. Each gets its own
    // status, because a failed one makes even the lookup of a known ID return null.
    for (auto* refused : {&again, &stranger}) {
        tStatus2 failure;
        map.addAttribute(*refused, failure);
        EXPECT_EQ(failure.getCode(), kUndefined);
        EXPECT_EQ(map.getAttribute(0x186C, failure), nullptr);
    }
    EXPECT_EQ(map.getAttribute(0x186C, status), &first);

    // The map was given the locked task, so an attribute added to it can no longer be set by the
    // user. Adding was still possible.
    first.setValue(tAttributeState::byUser, 1, status);
    EXPECT_EQ(status.getCode(), kLocked);
}

TEST(AttributeMap, ExportsInTheOrderOfTheList) {
    tQIOAttributeMap map;
    map.initialize(nullptr, kFew);
    tAttribute<double> rate{0x1211};
    tAttribute<tCaseInsensitiveBasicString> source{0x230A};
    tStatus2 status;
    map.addAttributes({&rate, &source}, status);
    rate.setValue(tAttributeState::byUser, 2.5, status);
    source.setDefaultValue(u"OnboardClock", status);
    EXPECT_EQ(map.getAttribute(0x1211, u"any channel", status), &rate);

    nZVORB100::tByteWriter writer;
    map.exportAttributes(writer, status);
    ASSERT_EQ(status.getCode(), 0);

    tAttribute<double> newRate{0x1211};
    tAttribute<tCaseInsensitiveBasicString> newSource{0x230A};
    nZVORB100::tByteReader reader(writer.getBytes());
    // The list has 0x230A before 0x1211, so the source is read first although the rate was added
    // first. The two IDs without an attribute leave nothing to skip.
    newSource.importUserDesiredValue(reader, status);
    newRate.importUserDesiredValue(reader, status);
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_EQ(newRate.getActualValue(), 2.5);
    EXPECT_EQ(newRate.getState(), tAttributeState::byUser);
    EXPECT_EQ(newSource.getState(), tAttributeState::neverSet) << "only what the user had set is taken over";
}

}
}
