// When the board asks for a transfer into a buffer, and what users hear who ask for what the FIFO can't do.

#include "plugin/analog_input/device/fifo_requests.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

const nBoards::tAnalogInput kInput{.ranges = {}}; // 8190 bytes, two for each sample

struct tAsked {
    std::optional<tCondition> condition = {};
    u64 buffer = 10'000, block = 0, samples = 100, pretrigger = 0;
    double rate = 10'000.0;
    bool isContinuous = false;
    u32 channels = 2;
};

struct tCase {
    explicit tCase(const tAsked& asked) {
        plan.bufferSize = asked.buffer;
        timing.sampleRate = asked.rate;
        timing.transferBlock = asked.block;
        timing.isContinuous = asked.isContinuous;
        timing.samples = asked.samples;
        timing.pretriggerSamples = asked.pretrigger;
        if (asked.condition) shared.requestCondition = {static_cast<i32>(*asked.condition), true};
        transfer.channelCount = asked.channels;
        transfer.bytesPerScan = 2 * asked.channels;
    }
    tTransferPlan plan;
    tScanTiming timing;
    tInputTaskSettings shared;
    tTransfer transfer{plan, timing, shared};
};

TEST(FIFORequests, ByInterrupts) {
    using enum tCondition;
    const struct {
        tAsked asked;
        tCondition condition;
        i32 first, second;
        u32 threshold;
    } cases[]{
        {{}, halfFull, 1, 1, 2048},
        {{.buffer = 1023}, notEmpty, 0, 0, 1}, // a buffer that does not hold half of the FIFO
        {{.buffer = 1024}, halfFull, 1, 1, 2048},
        {{.block = 500}, halfFull, 1, 1, 1000},
        {{.block = 500, .rate = 1000.0}, notEmpty, 0, 0, 1},
        {{.condition = tCondition{10236}}, tCondition{10236}, 2, 2, 1},
        {{.condition = halfFull, .buffer = 1}, halfFull, 1, 1, 2048},
        {{.condition = tCondition{10238}}, tCondition{10238}, 1, 0, 2048},
        {{.condition = notEmpty}, notEmpty, 0, 0, 1},
        {{.condition = complete}, complete, 3, 0, 1},
        {{.condition = threshold, .isContinuous = true}, threshold, 1, 1, 2048},
        {{.condition = threshold}, threshold, 0, 0, 1},
    };
    for (const auto& [asked, condition, first, second, threshold] : cases) {
        const tFIFORequests requests = planInterrupts(kInput, tCase(asked).transfer);
        EXPECT_EQ(requests.condition, condition);
        EXPECT_EQ(requests.settings.requestCondition, first);
        EXPECT_EQ(requests.settings.secondaryCondition, second);
        EXPECT_EQ(requests.settings.transferThreshold, threshold);
    }
}

TEST(FIFORequests, ByDMA) {
    using enum tCondition;
    const struct {
        tAsked asked;
        i32 code, first;
        tCondition condition;
    } cases[]{
        {{}, 0, 0, notEmpty},
        {{.condition = halfFull}, 0, 0, notEmpty},
        {{.condition = complete, .samples = 1000, .pretrigger = 10, .channels = 1}, 0, 3, complete},
        {{.condition = complete, .samples = 1000}, -200864, 3, complete},
        {{.condition = complete, .samples = 5000, .pretrigger = 10, .channels = 1}, -200865, 3, complete},
    };
    for (const auto& [asked, code, first, condition] : cases) {
        tStatus2 status;
        const tFIFORequests requests = planDMA(kInput, {}, tCase(asked).transfer, status);
        EXPECT_EQ(status.getCode(), code);
        EXPECT_EQ(requests.settings.requestCondition, first);
        EXPECT_EQ(requests.condition, condition);
    }
}

}
}
