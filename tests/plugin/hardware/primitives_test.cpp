// What single primitives write to the chip.

#include "plugin/boards/device_descriptor.h"
#include "plugin/hardware/analog_input/adc_primitive.h"
#include "plugin/hardware/analog_input/device_fifo.h"
#include "plugin/hardware/analog_input/timing_controller.h"
#include "plugin/hardware/device/device.h"
#include "tests/plugin/hardware/fake_board.h"

#include <gtest/gtest.h>

namespace {

using namespace nZVQLP100;
using tWritten = std::vector<tFakeBoard::tAccess>;

// The chip's constructor gets the board's number and the status, so both members have to stand
// before it.
class Primitives : public testing::Test {
  protected:
    tFakeBoard board;
    tStatus2 status;
    tTarsk chip{tFakeBoard::kNumber, status};
};

TEST_F(Primitives, StartConversionsInThreeWays) {
    tTarskAITimingControllerPrimitive timing(chip);
    nZVQLR100::tAITimingConfiguration wanted;
    timing.configure(wanted);
    timing.strobe(status);
    EXPECT_EQ(status.getCode(), kInternal) << "not configured";
    status.clear();
    // Indexed by the mode's value; each entry gives offset, size in bytes and value of a write.
    // The last two are equal because mode 4 is ignored and the sample clock set before it stays in
    // force.
    const tWritten ways[]{{}, {{0x110, 2, 1}}, {{0x108, 2, 4}}, {{0x108, 2, 1}}, {{0x108, 2, 1}}};
    using tMode = nZVQLR100::tAITimingMode;
    // The last one does not exist and leaves the way as it was.
    for (const i32 mode : {tMode::kByCommand, tMode::kBySoftware, tMode::kBySampleClock, 4}) {
        wanted.timingMode = mode;
        timing.configure(wanted);
        timing.strobe(status);
        EXPECT_EQ(board.takeWritten(), ways[mode]);
    }
    timing.setHold(true);
    // The order counts: the write to 0x11A has to lie between the two to 0x190.
    EXPECT_EQ(board.takeWritten(), (tWritten{{0x190, 2, 0x10}, {0x11A, 2, 0xC000}, {0x190, 2, 0x100}}));
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Primitives, ResetAConverterThatNeedsIt) {
    nBoards::tAnalogInput input{};
    tAI_ADCPrimitive(input, chip, status);
    // Without the need for a reset, construction must leave the chip alone.
    EXPECT_EQ(board.takeWritten(), tWritten());
    input.needsReset = true;
    tAI_ADCPrimitive adc(input, chip, status);
    // The reset line goes to 0 and back to 1 before three conversions are commanded, each by
    // writing 1 to 0x110.
    EXPECT_EQ(board.takeWritten(), (tWritten{{0x64, 1, 0}, {0x64, 1, 1}, {0x110, 2, 1}, {0x110, 2, 1}, {0x110, 2, 1}}));
    adc.acknowledgeOverrun();
    EXPECT_EQ(board.takeWritten(), (tWritten{{0x104, 2, 0x800}}));
}

TEST_F(Primitives, TakeSamplesOfBothWidths) {
    // Lowest byte first, as the chip's window is read: two bytes give 0x5678 and four give
    // 0x345678. The fake memory does not move on, so every sample is the same.
    board.memory[0x1C] = 0x78, board.memory[0x1D] = 0x56, board.memory[0x1E] = 0x34;
    for (const u32 width : {2, 4}) {
        tAIDeviceFIFOPrimitive fifo({.ranges = {}, .sampleBytes = width}, chip);
        std::array<u8, 8> bytes{};
        // Fills the space up to the end pointer, four samples at width 2 or two at width 4, and
        // returns where it stopped.
        EXPECT_EQ(fifo.take(bytes.data(), bytes.data() + 8), bytes.data() + 8);
        EXPECT_EQ(bytes, width == 2 ? (std::array<u8, 8>{0x78, 0x56, 0x78, 0x56, 0x78, 0x56, 0x78, 0x56})
                                    : (std::array<u8, 8>{0x78, 0x56, 0x34, 0, 0x78, 0x56, 0x34, 0}));
        fifo.clear();
        EXPECT_EQ(board.takeWritten(), (tWritten{{0x1A6, 2, 1}}));
    }
}

TEST(Device, RefusesBoardsThatItCannotReach) {
    using tKind = decltype(tFakeBoard::kind);
    const struct {
        u32 product;
        tKind kind;
        i32 code;
    } cases[]{{0x70AF, tFakeBoard::complete, 0},
              {0x726F, tFakeBoard::complete, kUndefined}, // on USB
              {0x1234, tFakeBoard::complete, kUnknownProduct},
              {0x70AF, tFakeBoard::withoutNode, kNoDevice},
              {0x70AF, tFakeBoard::withoutBus, kNoDevice},
              {0x70AF, tFakeBoard::withoutWindow, kOutOfMemory}};
    // Each case gets its own fake board, set up before `create` looks for it. A device must come
    // back exactly when the code is 0, so an error never comes with a usable pointer.
    for (const auto& [product, kind, code] : cases) {
        tFakeBoard board;
        board.product = product;
        board.kind = kind;
        tStatus2 status;
        EXPECT_EQ(tTessalySeriesDevice::create(tFakeBoard::kNumber, {}, status) != nullptr, code == 0);
        EXPECT_EQ(status.getCode(), code) << std::hex << product;
    }
}

}
