// The exported functions, on simulated boards.

#include "plugin/public/zvqlru_service.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/calibration/memory/recording_kernel.h"
#include "tests/plugin/module/machine.h"

namespace {

using namespace nSimulation;

constexpr u8 kBytes[]{0xDE, 0xAD, 0x01};
u8 target[3];

// A call, the requests it adds to the common order, and how many of kBytes then stand at address
// 900.
struct tFunction {
    i32 (*call)();
    std::vector<u32> access;
    std::size_t written;
};
// The multi-byte write sends one 265 for each byte and then a single 269, while the single-byte
// write gets by with 264. Reads leave 0 bytes changed. One name is in lower case to show that case
// does not matter.
const tFunction kFunctions[]{
    {[] { return readEEPROM("Dev1", 900, target); }, {261, 268}, 0},
    {[] { return readEEPROM_MultiByte("Dev1", 900, target, 3); }, {261, 268}, 0},
    {[] { return writeEEPROM("Dev1", 900, kBytes[0]); }, {262, 264}, 1},
    {[] { return setEEPROM("dev1", 900, kBytes); }, {262, 265, 269}, 1},
    {[] { return writeEEPROM_MultiByte("Dev1", 900, kBytes, 3); }, {262, 265, 265, 265, 269}, 3},
};

class ServiceFunctions : public Machine {
  protected:
    // Without the phases of the supervisor.
    std::vector<u32> getRequests() const {
        std::vector<u32> numbers;
        for (const tRequest& request : board.log.getRequests())
            if (request.number < 4096) numbers.push_back(request.number);
        return numbers;
    }
    // Built from the factory content, not from the board, so changed(0) is the factory content and
    // the same checks serve reads.
    std::vector<u8> changed(std::size_t count) const {
        std::vector<u8> bytes = factory;
        std::copy_n(kBytes, count, bytes.begin() + 900);
        return bytes;
    }

    tBoard& board = computer.plug({.productID = 0x70AF});
    const std::vector<u8> factory = board.eeprom.bytes;
};

TEST_F(ServiceFunctions, KeepTheirOrderAndLeaveNothingHalfDone) {
    for (const tFunction& function : kFunctions) {
        SCOPED_TRACE(&function - kFunctions);
        board.clearRecords();
        ASSERT_EQ(function.call(), 0);
        std::vector<u32> order{19, 11, 1, 5, 12, 263, 13, 6, 4};
        // The access goes in after the first five: a read gives 19, 11, 1, 5, 12, 261, 268, 263,
        // 13, 6, 4.
        order.insert(order.begin() + 5, function.access.begin(), function.access.end());
        EXPECT_EQ(getRequests(), order);

        // Fails each request once, the last one first. The count comes from the good run above and
        // includes the supervisor's phases, which getRequests leaves out.
        for (std::size_t i = board.log.getRequests().size(); i-- > 0;) {
            board.eeprom.bytes = factory;
            board.log.failRequest(i, -4711);
            EXPECT_EQ(function.call(), -4711) << i;
            EXPECT_EQ(board.getHeldCount(), 0u) << i;
            // An error during closing may come after the write took effect, so old or new content
            // is right, but not a mixture such as one byte of three.
            EXPECT_TRUE(board.eeprom.bytes == factory || board.eeprom.bytes == changed(function.written)) << i;
            // The failure is spent, so this call shows that nothing was left behind to hinder it.
            EXPECT_EQ(function.call(), 0) << i;
            EXPECT_EQ(board.eeprom.bytes, changed(function.written)) << i;
        }
    }
}

TEST_F(ServiceFunctions, GiveAnErrorOrWorkWithoutMemory) {
    for (const tFunction& function : kFunctions)
        sweepAllocations([&](tStatus2& status) { status = tStatus2(function.call()); },
                         [&](bool hasSucceeded) {
                             EXPECT_EQ(board.getHeldCount(), 0u);
                             EXPECT_TRUE(board.eeprom.bytes == changed(function.written) ||
                                         (!hasSucceeded && board.eeprom.bytes == factory));
                             board.eeprom.bytes = factory;
                             board.clearRecords();
                         });
    sweepAllocations(
        [](tStatus2& status) {
            i32 code = 0;
            downloadFlash("Dev1", 1, kBytes, 3, &code);
            // Both calls share one code, so an error in the first also stops the echo of kBytes
            // into target.
            sendNessardMessage("Dev1", 0, 0, 0, 0, 3, 3, kBytes, target, &code);
            status = tStatus2(code);
        },
        [&](bool hasSucceeded) {
            EXPECT_EQ(std::ranges::equal(target, kBytes), hasSucceeded);
            // An echo from an earlier run would otherwise pass for a success.
            std::ranges::fill(target, 0);
            board.clearRecords();
        });
}

TEST_F(ServiceFunctions, RefuseWhatCannotBeDone) {
    i32 codes[4]{};
    downloadFlash("Dev1", 0, nullptr, 1, &codes[0]);
    sendNessardMessage("Dev1", 0, 0, 0, 0, 1, 0, nullptr, nullptr, &codes[1]);
    forceFirmwareUpdate(nullptr, &codes[2]);
    forceBootstrapUpdate("Dev2", &codes[3]);
    EXPECT_EQ(std::vector(codes, codes + 4), (std::vector{-50004, -50004, -50004, -50401}));
    EXPECT_EQ(readEEPROM("Dev2", 0, target), -50401);
    EXPECT_EQ(readEEPROM(nullptr, 0, target), -50004);
    EXPECT_EQ(setEEPROM("Dev1", 0, nullptr), -50004);
    EXPECT_EQ(writeEEPROM_MultiByte("Dev1", 65535, kBytes, 2), -50003);
    // 2 + 0xFFFFFFFF wraps to 1 in 32 bits, so the sum must not be formed that way.
    EXPECT_EQ(readEEPROM_MultiByte("Dev1", 2, target, 0xFFFFFFFF), -50003);
    EXPECT_TRUE(board.log.getRequests().empty());

    // The address is within 65536 here, so the refusal comes from the board's own size: 1023 + 2 =
    // 1025 exceeds 1024.
    EXPECT_EQ(writeEEPROM_MultiByte("Dev1", 1023, kBytes, 2), -50003);
    EXPECT_EQ(writeEEPROM_MultiByte("Dev1", 0, nullptr, 0), 0);
    EXPECT_EQ(board.eeprom.bytes, factory);

    computer.plug({.productID = 0x7269});
    computer.plug({.productID = 0x1234});
    EXPECT_EQ(readEEPROM("Dev2", 0, target), -200152);
    EXPECT_EQ(readEEPROM("Dev3", 0, target), -223747);
}

TEST_F(ServiceFunctions, FindANameBeyondASCII) {
    computer.configuration.addDevice({.guid = board.getGUID(), .name = u"Prüfling", .productNumber = 0x70AF});
    // Split after \xBC, because the f would be read as another hexadecimal digit of the escape.
    // The two bytes are ü in UTF-8.
    EXPECT_EQ(readEEPROM("Pr\xC3\xBC"
                         "fling",
                         0, target),
              0);
}

TEST_F(ServiceFunctions, StartFromTheCallersStatus) {
    // An error and a warning both survive the call, but just the warning lets the request through:
    // one 23 is logged for two calls.
    for (i32 code : {-1, 5}) {
        const i32 before = code;
        forceFirmwareUpdate("Dev1", &code);
        EXPECT_EQ(code, before);
    }
    forceBootstrapUpdate("Dev1", nullptr);
    EXPECT_EQ(getRequests(), (std::vector<u32>{23, 24}));
    EXPECT_EQ(board.firmware.firmwareUpdates, 1u);
    EXPECT_EQ(board.firmware.bootstrapUpdates, 1u);

    i32 code = 5;
    board.log.failRequest(0, -4711);
    forceBootstrapUpdate("Dev1", &code);
    EXPECT_EQ(code, -4711);
}

TEST_F(ServiceFunctions, SendImagesAndMessagesAsTheDriverTakesThem) {
    tRecordingKernel kernel(computer);
    i32 code = 0;
    downloadFlash("Dev1", -2, kBytes, 3, &code);
    EXPECT_EQ(kernel.blocks[10], withoutBlanks("FEFFFFFF 03000000 DEAD01"));
    downloadFlash("Dev1", 1, nullptr, 0, &code);
    EXPECT_EQ(kernel.blocks[10], withoutBlanks("01000000 00000000"));

    const u8 request[]{0xAA, 0xBB, 0xCC};
    std::vector<u8> reply(3, 9);
    board.firmware.answer = [](const tDeviceMessage& message) { return std::vector<u8>{message.headerByte}; };
    sendNessardMessage("Dev1", 0x81, 0x0102, 0x0304, 0x0506, 3, 2, request, reply.data(), &code);
    // Numbers go out low byte first, 0x0102 as 02 01.
    EXPECT_EQ(kernel.blocks[25], withoutBlanks("81 0201 0403 0605 0300 0200 AA BB CC"));
    // The board answers with one byte where two were asked for: the second becomes 0, and the
    // third, beyond the size, keeps its 9.
    EXPECT_EQ(reply, (std::vector<u8>{0x81, 0, 9}));
    sendNessardMessage("Dev1", 0, 0, 0, 0, 0, 4, nullptr, nullptr, &code);
    EXPECT_FALSE(kernel.hadAnswerBlock);
    EXPECT_EQ(code, 0);
}

}
