// GUIDs, and the descriptions of statuses as objects of the broker.

#include "framework/attributes/catalogue/timing.h"
#include "framework/broker/byte_stream.h"
#include "framework/broker/guid.h"
#include "framework/status/guard.h"
#include "framework/status/report.h"
#include "tests/allocation_sweep.h"
#include "tests/copy_of.h"

#include <gtest/gtest.h>

namespace {

using nZVORB100::tClass;

// A failure that went through a stream and a clone says the same as before.
TEST(Description, KeepsItsItemsThroughStreamAndClone) {
    // The failure is given items of several kinds: numbers, a text, an enumeration value and a
    // list that holds the largest u32. All of them have to survive the stream and the clone.
    tStatus2 status;
    raise(status, kValueNotAllowed,
          about(kConvertClockRate)
              .refused(2e7)
              .between(0.005, 1e6)
              .onChannel(u"ai0")
              .with(kTimingType, tEnumValue{tSampleTimingType::onDemand})
              .allowed(std::vector<u32>{1, 4294967295u}));
    ASSERT_TRUE(status.getDescription());
    EXPECT_EQ(status.getSourceFile(), "tests/framework/broker/broker_test.cpp");

    i32 code = 0;
    nZVORB100::tByteWriter writer;
    writer.writeObject(status.getDescription(), code);
    nZVORB100::tByteReader reader(writer.getBytes());
    const tOwned<nZVORB100::iExternalizable> object(reader.readObject(code));
    ASSERT_EQ(code, 0);
    EXPECT_TRUE(reader.isAtEnd());
    // The copy needs a fresh status. The first one holds the failure itself, and copyOf gives null
    // for a status that is already fatal.
    tStatus2 copying;
    const auto copy = copyOf(*castTo<tStatus2Description>(object.get()), copying);
    ASSERT_TRUE(copy);

    const auto& before = status.getDescription()->getItems();
    const auto& after = copy->getItems();
    ASSERT_EQ(after.size(), 8u);
    // Items are compared by index, so their order has to be kept as well as their keys and values.
    for (std::size_t i = 0; i < after.size(); ++i) {
        EXPECT_EQ(after[i].key, before[i].key);
        EXPECT_TRUE(after[i].value->equals(*before[i].value)) << i;
    }

    // Every shorter form, from no bytes at all to one byte too few, has to give null and an error,
    // never an object that is half filled.
    for (std::size_t size = 0; size < writer.getBytes().size(); ++size) {
        nZVORB100::tByteReader shortened(std::span(writer.getBytes()).first(size));
        code = 0;
        EXPECT_FALSE(shortened.readObject(code)) << size;
        EXPECT_EQ(code, kUndefined) << size;
    }
}

// Reading stops at each allocation in turn. The sweep compares the live allocations before and
// after, so an object that was read only in part must be freed with all its items.
TEST(Description, IsDestroyedWhenThereIsNoMemoryToReadAllOfIt) {
    tStatus2 status;
    // The name is long enough that the string needs memory of its own, which adds an allocation
    // that can fail.
    raise(status, kValueNotAllowed, about(kConvertClockRate).onChannel(u"a name that is too long for the text itself"));
    nZVORB100::tByteWriter writer;
    i32 code = 0;
    writer.writeObject(status.getDescription(), code);
    sweepAllocations(
        [&](tStatus2& outcome) {
            // Turns the exception of a failed allocation into the out-of-memory status that the
            // sweep expects.
            guarded(outcome, [&] {
                nZVORB100::tByteReader reader(writer.getBytes());
                const tOwned<nZVORB100::iExternalizable> object(reader.readObject(outcome.plain()));
            });
        },
        [](bool) {});
}

// Text that was read must come out again unchanged. Wrong text gives an empty GUID and an error.
TEST(Guid, ReadsItsOwnTextAndNothingElse) {
    i32 status = 0;
    const std::string text = "{00112233-4455-6677-8899-AABBCCDDEEFF}";
    EXPECT_EQ(nZVORB100::tGUID::fromString(text, status).toString(), text);
    EXPECT_EQ(status, 0);
    // Nothing at all, a last group one digit short, a form without braces and with a wrong
    // separator, and a G, which is no hexadecimal digit.
    for (const char* wrong : {"", "{00112233-4455-6677-8899-AABBCCDDEEF}", "00112233+4455-6677-8899-AABBCCDDEEFF",
                              "{00112233-4455-6677-8899-AABBCCDDEEFG}"}) {
        // Reset each time, so that the error checked below comes from this text and not from the
        // one before.
        status = 0;
        EXPECT_EQ(nZVORB100::tGUID::fromString(wrong, status), nZVORB100::tGUID()) << wrong;
        EXPECT_EQ(status, kUndefined) << wrong;
    }
}

}
