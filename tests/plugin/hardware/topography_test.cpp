// The terminals and connections of each family of boards.

#include "plugin/hardware/topographies/topography.h"

#include "framework/values/utf.h"
#include "plugin/boards/device_descriptor.h"
#include "tests/copy_of.h"

#include <gtest/gtest.h>
#include <set>

namespace {

using nZVMRU210::tRouteEnd;
using nZVMRU230::iReferenceCountingTopography;

TEST(Topography, IsExpandedOnceForAllUsers) {
    tStatus2 status;
    const auto first = createInstanceOf<iReferenceCountingTopography>("nPXITessalySeries::tTopography", status);
    const auto second = copyOf(*first, status);
    ASSERT_TRUE(second);
    EXPECT_EQ(first->getTopographyInformation(), nullptr);
    first->acquire(status);
    second->acquire(status);
    const auto* information = first->getTopographyInformation();
    ASSERT_TRUE(information);
    EXPECT_EQ(second->getTopographyInformation(), information);
    for (const char16_t* terminal :
         {u"ai/sampleclock", u"ai/ConvertClockTimebase", u"TXF15", u"PXI_Star", u"ctr1/Gate"})
        EXPECT_TRUE(information->hasTerminal(terminal, tRouteEnd::destination));
    for (const char16_t* terminal : {u"TXF16", u"VRSB0", u"ai/", u""})
        EXPECT_FALSE(information->hasTerminal(terminal, tRouteEnd::source));

    first->release(status);
    EXPECT_TRUE(second->getTopographyInformation());
    second->release(status);
    EXPECT_EQ(second->getTopographyInformation(), nullptr);
    second->release(status); // one too many counts for nothing
    first->acquire(status);
    EXPECT_TRUE(first->getTopographyInformation());
    first->release(status);
    EXPECT_EQ(status.getCode(), 0);
}

// What the table of boards names as a terminal has to be there for the routing library too, and no other terminal for
// digital signals: users could name it, and nothing would happen.
TEST(Topography, HasTheTerminalsOfItsBoards) {
    for (const tDeviceDescriptor& board : nBoards::getDeviceDescriptors()) {
        if (!board.analogInput) continue;
        SCOPED_TRACE(board.getDisplayName() + ": " + std::string(board.getTopographyClass()));
        tStatus2 status;
        const auto topography = createInstanceOf<iReferenceCountingTopography>(board.getTopographyClass(), status);
        ASSERT_TRUE(topography);
        topography->acquire(status);
        const auto* information = topography->getTopographyInformation();
        std::set<i32> expected;
        for (const auto& line : board.channels.digital) expected.insert(line.txf);
        // The entry boards have terminals without a port: the frequency output is at one of them.
        if (board.series == "B")
            for (i32 txf = 8; txf < 16; ++txf) expected.insert(txf);
        for (i32 txf = 0; txf < 32; ++txf)
            EXPECT_EQ(information->hasTerminal(u"TXF" + toUtf16(std::to_string(txf)), tRouteEnd::destination),
                      expected.contains(txf))
                << txf;
        if (const auto* trigger = board.getAnalogTrigger()) {
            EXPECT_TRUE(information->hasTerminal(u"AnalogComparisonEvent", tRouteEnd::source));
            for (const std::string_view terminal : trigger->terminals)
                EXPECT_TRUE(information->hasTerminal(toUtf16(terminal), tRouteEnd::source)) << terminal;
        }
        topography->release(status);
        EXPECT_EQ(status.getCode(), 0);
    }
}

TEST(Topography, IsTriedAgainAfterAFailure) {
    std::string_view text = "TXF0..";
    nTopographies::tSharedTopography shared({&text, 1});
    tStatus2 status;
    shared.acquire(status);
    EXPECT_EQ(status.getCode(), kUndefined);
    text = "TXF0..1";
    tStatus2 next;
    shared.acquire(next);
    ASSERT_TRUE(shared.getInformation());
    EXPECT_EQ(shared.getInformation()->getTerminals(tRouteEnd::source).size(), 2u);
    shared.release(next);
    EXPECT_TRUE(shared.getInformation()) << "the failed one counts too";
    shared.release(next);
    EXPECT_FALSE(shared.getInformation());
}

TEST(Topography, RefusesMalformedTexts) {
    for (std::string_view text : {"TXF3..1", "..5", "a..b", "ai/{Start", "ai}", "{a,b"}) {
        tStatus2 status;
        EXPECT_FALSE(nZVMRU230::tDecompressor::decompressTopography({&text, 1}, status)) << text;
        EXPECT_EQ(status.getCode(), kUndefined) << text;
    }
}

}
