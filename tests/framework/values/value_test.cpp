// The value that holds any of the framework's types.

#include "framework/broker/byte_stream.h"
#include "framework/values/value.h"
#include "tests/copy_of.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

using tTexts = std::vector<tCaseInsensitiveBasicString>;

template <class To, class From> void expectTaken(From from, To expected) {
    tStatus2 status;
    EXPECT_EQ(tValue<To>(tValue(from), status).get(), expected);
    EXPECT_EQ(status.getCode(), 0);
}

template <class To, class From> void expectRefused(From from) {
    tStatus2 status;
    tValue<To> value;
    const To before = value.get();
    value.assign(tValue(from), status);
    EXPECT_EQ(status.getCode(), kUndefined);
    EXPECT_EQ(value.get(), before);
}

TEST(Value, TakesFromAnotherTypeWhatItCanHold) {
    const tCaseInsensitiveBasicString name = u"ai0";
    expectTaken<u32>(i32(5), 5u);
    expectTaken<i32>(3.0, 3);
    expectTaken<double>(4294967295u, 4294967295.0);
    expectTaken<u64>(9007199254740992.0, u64(9007199254740992));
    expectTaken<std::vector<double>>(std::vector<i32>{-1, 2}, std::vector<double>{-1, 2});
    expectTaken<std::vector<i32>>(std::vector<double>{}, std::vector<i32>{});
    expectTaken<tCaseInsensitiveBasicString>(0.1, tCaseInsensitiveBasicString(u"0.1"));

    expectRefused<u32>(i32(-1));
    expectRefused<i32>(4294967295u);
    expectRefused<i32>(2.5);
    expectRefused<u64>(18446744073709551616.0);
    expectRefused<i32>(std::numeric_limits<double>::quiet_NaN());
    expectRefused<u32>(name);
    expectRefused<u32>(std::vector<u32>{1});
    expectRefused<std::vector<u32>>(std::vector<i32>{1, -1});
}

TEST(Value, ComparesByWhatItHolds) {
    EXPECT_TRUE(tValue(u32(5)) == tValue(5.0));
    EXPECT_TRUE(tValue(i32(-1)) < tValue(u32(1)));
    EXPECT_TRUE(tValue<tCaseInsensitiveBasicString>(u"AI0") == tValue<tCaseInsensitiveBasicString>(u"ai0"));
    EXPECT_TRUE(tValue(u32(7)) < tValue<tCaseInsensitiveBasicString>(u"7"));
    EXPECT_TRUE(tValue(std::vector<i32>{9}) < tValue(std::vector<i32>{1, 2}));
    EXPECT_TRUE(tValue(std::vector<i32>{1, 3}) > tValue(std::vector<double>{1, 2}));
}

// Through a stream and through a clone every type keeps what it holds.
TEST(Value, KeepsItsContentThroughStreamAndClone) {
    const auto check = [](const iValue& value) {
        i32 code = 0;
        nZVORB100::tByteWriter writer;
        writer.writeObject(&value, code);
        nZVORB100::tByteReader reader(writer.getBytes());
        const tOwned<nZVORB100::iExternalizable> object(reader.readObject(code));
        ASSERT_EQ(code, 0) << value.getClass(code).getName();
        tStatus2 status;
        const tOwned<iValue> copy = copyOf(*castTo<iValue>(object.get()), status);
        ASSERT_TRUE(copy);
        EXPECT_TRUE(*copy == value) << value.getClass(code).getName();
        EXPECT_EQ(copy->getClass(code), value.getClass(code));
    };
    check(tValue(i32(-7)));
    check(tValue(std::numeric_limits<u64>::max()));
    check(tValue(2.5f));
    check(tValue(-0.0001));
    check(tValue(tCaseInsensitiveBasicString(u"Dev1/ai0")));
    check(tValue(std::vector<double>{0.2, -0.2}));
    check(tValue(tTexts{u"TXF0", u""}));
    check(tValue(tTexts{}));
}

}
