// The external form that a settings object gets from its list of fields.

#include "framework/broker/byte_stream.h"
#include "framework/platform/fixed_time.h"
#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"
#include "tests/external_form.h"

#include <gtest/gtest.h>

namespace {

// Settings objects are written to bytes and read back through one function, external, which names
// the fields for both directions and so keeps them in the same order. tPlainSettings adds the
// primitive ID, behind the fields unless the form rules put it first. The tests cover the round
// trip, reading after a failure, the two form rules, and identifiers as keys of their class.
struct tElement {
    u16 unit = 0;
    std::vector<u32> words;
    // The sample holds 0xFFFF here, a value whose signed and unsigned readings differ, to show
    // that it comes back unchanged.
    template <class List> void external(List& list) { list(asSigned(unit), words); }
    friend bool operator==(const tElement&, const tElement&) = default;
};

struct tSampleFields {
    u32 code = 3, mode = 0;
    i32 level = -1;
    tFixedTime interval;
    std::string name;
    std::vector<tElement> elements;
    tGeneralIdentifier identifier;
    // Each call of list is a group, and a failure lets its own group run to the end but keeps
    // later ones from being read. The order is that of the calls, not of the declarations: mode
    // comes first and is listed again in the second group.
    template <class List> void external(List& list) {
        list(mode, asByte(code), interval, name);
        list(elements, writtenSigned(mode), level, identifier);
    }
};

struct tOtherFields {
    // Here the ID stands before the fields, and the reader is used even if the status has failed
    // already.
    static constexpr tFormRules kFormRules{.baseFirst = true, .readsOnError = true};
    u32 word = 7;
    template <class List> void external(List& list) { list(word); }
};

using tSample = tPlainSettings<tSampleFields>;
using tOther = tPlainSettings<tOtherFields>;

tSample makeSample() {
    tSample sample;
    // Too wide for the single byte it is written as, so 0x1FF comes back as 0xFF.
    sample.code = 0x1FF;
    sample.mode = 0xFFFFFFF0;
    sample.level = -5;
    sample.interval = {-2, 0x0000000300000004};
    sample.name = "stream";
    sample.elements = {{0xFFFF, {1, 2}}, {1, {}}};
    sample.identifier = tGeneralIdentifier({{1, 2, 3}}, "AISubsystem", 4);
    tStatus2 status;
    sample.setRuntimePrimitiveID(17, status);
    return sample;
}

}

TEST(Settings, ComeBackAsTheyWent) {
    const tSample sample = makeSample();
    const std::vector<u8> bytes = formOf(sample);
    tSample copy;
    // More elements than the sample has; reading must leave two and not append to these five.
    copy.elements.resize(5);
    nZVORB100::tByteReader reader(bytes);
    // A positive status is a warning: it must neither stop the reading nor be lost.
    i32 status = 50;
    copy.readExternal(reader, status);
    EXPECT_EQ(status, 50);
    EXPECT_TRUE(reader.isAtEnd());
    EXPECT_EQ(copy.code, 0xFFu);
    EXPECT_EQ(copy.mode, 0xFFFFFFF0);
    EXPECT_EQ(copy.level, -5);
    EXPECT_EQ(copy.interval, sample.interval);
    EXPECT_EQ(copy.name, "stream");
    EXPECT_EQ(copy.elements, sample.elements);
    EXPECT_TRUE(copy.identifier.equalTo(sample.identifier));
    tStatus2 asking;
    EXPECT_EQ(copy.getRuntimePrimitiveID(asking), 17u);
}

// What is read behind a failure: the group in which it happened is read to its end, later groups and the ID stay.
TEST(Settings, KeepTheGroupsBehindAFailure) {
    const std::vector<u8> bytes = formOf(makeSample());
    tSample target;
    target.name = "before";
    target.level = 11;
    // Enough for mode, but the first group cannot be completed. So name is read as empty, while
    // level, in the second group, keeps its 11 and the ID stays unset.
    nZVORB100::tByteReader reader{std::span(bytes).first(5)}; // the first value
    i32 status = 0;
    target.readExternal(reader, status);
    EXPECT_EQ(status, kUndefined);
    EXPECT_EQ(target.mode, 0xFFFFFFF0);
    EXPECT_EQ(target.name, "");
    EXPECT_EQ(target.level, 11);
    tStatus2 asking;
    EXPECT_EQ(target.getRuntimePrimitiveID(asking), kNoPrimitive);
}

TEST(Settings, FollowTheRulesOfTheirForm) {
    tOther other;
    tStatus2 setting;
    other.setRuntimePrimitiveID(5, setting);
    const std::vector<u8> bytes = formOf(other);
    i32 status = 0;
    nZVORB100::tByteReader reader(bytes);
    EXPECT_EQ(reader.readU32(status), 5u);
    EXPECT_EQ(reader.readU32(status), 7u);

    for (const bool reads : {true, false}) {
        // The status has failed before the reading starts, so the form rules decide whether the
        // reader is used at all.
        status = -1;
        nZVORB100::tByteReader again(bytes);
        if (reads)
            other.readExternal(again, status);
        else
            tSample().readExternal(again, status);
        EXPECT_EQ(status, -1);
        status = 0;
        // The reader remembers a failure it was called with. Asked again with a status of 0, it
        // returns -1 if readExternal used it, and 0 if it was left alone.
        again.readU32(status);
        EXPECT_EQ(status, reads ? -1 : 0) << "the reader was asked, or not";
    }
    // What is read under a failure is zero, so the 7 is gone.
    EXPECT_EQ(other.word, 0u);
}

// An identifier made by name, sent over, is the same key; one of another class with the same value is not.
TEST(Identifiers, AreKeysOfTheirClass) {
    using namespace nZVMRL100;
    // The two differ in the last number alone, which must count for equality and for the hash
    // code.
    const tGeneralIdentifier one({{1}}, "AI_ADC", 0), next({{1}}, "AI_ADC", 1);
    EXPECT_FALSE(one.equalTo(next));
    EXPECT_NE(one.getHashCode(), next.getHashCode());

    tStatus2 status;
    const auto made = createInstanceOf<iResourceIdentifier>("nZVMRL100::tGeneralIdentifier", status);
    ASSERT_TRUE(made);
    const std::vector<u8> bytes = formOf(one);
    nZVORB100::tByteReader reader(bytes);
    made->readExternal(reader, status.plain());
    // Copied through the interface, without naming the class, and still equal to the identifier
    // that was written.
    const auto copy = copyOf(*made, status);
    ASSERT_TRUE(status.isNotFatal() && copy);
    EXPECT_TRUE(one.equalTo(*copy));
    EXPECT_EQ(one.getHashCode(), copy->getHashCode());

    EXPECT_FALSE(tNumberIdentifier(0).equalTo(tGUIDIdentifier()));
    // A number identifier made without a number holds -1, so 0 remains a usable number.
    EXPECT_TRUE(tNumberIdentifier(-1).equalTo(tNumberIdentifier()));
}
