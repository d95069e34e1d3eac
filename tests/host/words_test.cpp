// Takes the words of a user apart.

#include "host/words.h"

#include <gtest/gtest.h>

namespace {

TEST(Words, AreTakenOnce) {
    tWords words({"0x70AF", "--input", "ai0=1", "ai0", "--log", "--input", "ai1=2"});
    EXPECT_EQ(words.takeOption("--input"), "ai0=1");
    EXPECT_EQ(words.takeOption("--input"), "ai1=2");
    EXPECT_FALSE(words.takeOption("--input"));
    EXPECT_TRUE(words.takeFlag("--log"));
    EXPECT_FALSE(words.takeFlag("--log"));
    EXPECT_EQ(words.take("a product"), "0x70AF");
    EXPECT_THROW(words.end(), tUsageError);
    EXPECT_EQ(words.takeNext(), "ai0");
    words.end();
    EXPECT_THROW(words.take("a product"), tUsageError);
    EXPECT_THROW(tWords({"--input"}).takeOption("--input"), tUsageError);
    EXPECT_THROW(tWords({"--imput", "ai0=1"}).takeNext(), tUsageError); // no name of a channel
}

}
