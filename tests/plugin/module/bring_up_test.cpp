// A board comes up: what it is sent, what it keeps, and what is left of it when something fails on the way.

#include "framework/devices/driver_requests.h"
#include "framework/devices/eeprom_requests.h"
#include "framework/routing/facade.h"
#include "framework/values/byte_order.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/module/lab_board.h"
#include "tests/plugin/module/machine.h"

#include <bit>

namespace {

using namespace nSimulation;
using enum tRequest::tReceiver;

// The first product comes up without any image, the second is sent two.
constexpr u32 kPlain = 0x70AF, kWithImages = 0x726F;

// Adds two shortcuts to the machine: one starts a board and gives the resulting code, the other
// reads back the calibration constants that were stored under the board's GUID.
class BringUp : public Machine {
  protected:
    static i32 start(const tBoard& board) {
        tStatus2 status;
        tDriverBroker::startDevice(proxyOf(board), status);
        return status.getCode();
    }

    // The status of the read is not passed on, so callers have to judge by the size and content of
    // the bytes.
    std::vector<u8> getConstants(const tBoard& board) {
        tStatus2 status;
        return computer.configuration.getProperty(board.getGUID(), kCalibrationCapability, kCalibrationConstants,
                                                  status);
    }
};

// Searches the log for EEPROM requests that change something. The receiver is compared as well
// because driver requests have numbers of their own. A new kind of writing request must be added
// to this list, or the tests that expect no write would pass without noticing it.
bool wrote(const tBoard& board) {
    return std::ranges::any_of(board.log.getRequests(), [](const tRequest& request) {
        using namespace nEEPROMRequest;
        const u32 writing[] = {kWrite,     kStage,     kCommit,   kCopyExternalToSelf, kStageCoefficient,
                               kWriteItem, kStageItem, kWriteText};
        return request.receiver == eeprom && std::ranges::find(writing, request.number) != std::end(writing);
    });
}

TEST_F(BringUp, GivesABlankBoardItsImagesHeaderAndTexts) {
    tBoard& board = computer.plug({.productID = kWithImages, .blankEEPROM = true});
    ASSERT_EQ(start(board), 0);
    // The two requests numbered 10 belong to the two images checked below; a board that gets none
    // has no 10 in its list.
    EXPECT_EQ(driverRequests(board), (std::vector<u32>{19, 11, 10, 10, 8, 32, 19, 11})); // the last two: EEPROM manager
    // An assertion, since the lines below index both images.
    ASSERT_EQ(board.getImages().size(), 2u);
    EXPECT_EQ(board.getImages()[0].kind, 3);
    // The sizes are those of the texts that Machine writes: "first" has 5 characters and "second
    // image" has 12. The digital variant has 21, so the 12 also shows which file was chosen.
    // Changing those texts means changing the sizes and the digest here.
    EXPECT_EQ(board.getImages()[0].size, 5u);
    EXPECT_EQ(board.getImages()[1].kind, 4);
    EXPECT_EQ(board.getImages()[1].size, 12u);
    EXPECT_EQ(board.getImages()[1].digest, 0x079D6A9C7B8A9B5Cu);

    // Reads 16 bits with the low byte first: 736 is 0x02E0, stored as 0xE0 at address 16 and 0x02
    // at 17.
    const auto word = [&](u32 address) { return board.eeprom.bytes[address] | board.eeprom.bytes[address + 1] << 8; };
    // Some words are addresses of others. The word at 16 holds 736, where the text "QZ" from the
    // settings begins, one character per word and closed by a zero at 740. "TEST" fills 746 to 753
    // with its zero at 754, and the word at 28 holds 756, just behind it.
    const std::pair<u32, int> words[] = {{0, 0x726F}, {2, 0},     {16, 736},  {18, 20}, {20, 64},   {22, 336},
                                         {24, 400},   {26, 336},  {28, 756},  {30, 10}, {736, 'Q'}, {738, 'Z'},
                                         {740, 0},    {746, 'T'}, {752, 'T'}, {754, 0}};
    for (const auto& [address, value] : words) EXPECT_EQ(word(address), value) << address;
    EXPECT_EQ(getConstants(board).size(), 86u * 4);

    // Clears the log so that only the second start counts. The board is no longer blank, so
    // nothing may be written again.
    board.log.clear();
    EXPECT_EQ(start(board), 0);
    EXPECT_FALSE(wrote(board));
    EXPECT_EQ(board.getHoldCount(), 0u);
}

TEST_F(BringUp, PublishesTheConstantsOfABoard) {
    tBoard& board = computer.plug({.productID = kPlain});
    ASSERT_EQ(start(board), 0);
    EXPECT_TRUE(board.getImages().empty());
    EXPECT_FALSE(wrote(board));

    const std::vector<u8> bytes = getConstants(board);
    ASSERT_EQ(bytes.size(), 86u * 4);
    // Constants are addressed by 32-bit index, so index 20 is read from byte 80. Integers and
    // floats share the array, and the caller has to know which of the two an index holds.
    const auto word = [&](u32 index) { return readLittleEndian<u32>(std::span(bytes).subspan(4 * index)); };
    const auto number = [&](u32 index) { return std::bit_cast<float>(word(index)); };
    EXPECT_EQ(word(0), 3u);                     // degree of the first polynomial
    EXPECT_EQ(number(1), 0.0f);                 // its constant
    EXPECT_EQ(number(2), 1.0f);                 // its linear factor
    // The range from -0.1 to 0.1 V spans 0.2 V over 65536 codes, about 3.05 microvolts per code.
    // Outputs go the other way, from volts to codes, hence the inverted fraction at index 84.
    EXPECT_FLOAT_EQ(number(20), 0.2f / 65536);  // gain of 100 mV
    EXPECT_FLOAT_EQ(number(32), 20.0f / 65536); // gain of 10 V
    EXPECT_EQ(word(34), 3u);                    // degree of the first output
    EXPECT_FLOAT_EQ(number(84), 65536 / 20.0f); // gain of the last output's 10 V
}

TEST_F(BringUp, AsksADeviceWithoutHardwareForNothing) {
    tBoard& board = computer.plug({.productID = kWithImages, .withoutHardware = true});
    ASSERT_EQ(start(board), 0);
    tStatus2 stopping;
    tDriverBroker::stopDevice(proxyOf(board), stopping);
    EXPECT_EQ(stopping.getCode(), 0);
    // Compares the whole log, receivers included, which proves that the EEPROM was not asked
    // either. The list covers both the start and the stop.
    EXPECT_EQ(board.log.getRequests(), (std::vector<tRequest>{{driver, 19}, {driver, 8}, {driver, 11}}));
}

TEST_F(BringUp, TakesEveryBoardOfTheTable) {
    // Runs through the descriptor table itself, so a product added there is tested with and
    // without hardware at once.
    for (const auto& product : nBoards::getDeviceDescriptors())
        for (const bool withoutHardware : {false, true}) {
            EXPECT_EQ(start(computer.plug({.productID = product.productID, .withoutHardware = withoutHardware})), 0)
                << std::hex << product.productID;
        }
    EXPECT_EQ(start(computer.plug({.productID = 0x7000})), kUnknownProduct);
}

TEST_F(BringUp, ConnectsTheTwoChipsOfTheLabBoard) {
    // Both terminals are qualified by the board's GUID, so a route on one board does not count for
    // the other.
    const auto isConnected = [](const tBoard& board) {
        return nZVMRU220::tMRUFacade::getSingleton().isConnected({board.getGUID(), u"harlo2chip/TXF15_internalHarlo"},
                                                                 {board.getGUID(), u"harlo2chip/TXF15_internalTarsk"});
    };
    // The first reference is still used after the second board is plugged in, so plugging in must
    // not move earlier boards.
    const tBoard &plain = computer.plug({.productID = kPlain}), &lab = computer.plug({.productID = 0x73E7});
    ASSERT_EQ(start(plain), 0);
    ASSERT_EQ(start(lab), 0);
    EXPECT_FALSE(isConnected(plain));
    EXPECT_TRUE(isConnected(lab));

    tStatus2 status;
    nZVQLR100::disconnectHarlo2InternalTxf15Route(lab.getGUID(), status);
    EXPECT_FALSE(isConnected(lab));
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(BringUp, SendsNoMoreThanTheBoardWants) {
    tBoard& loaded = computer.plug({.productID = kWithImages});
    // An answer of 1 to the first download ends the sending: one image arrives instead of two, and
    // the start still succeeds.
    loaded.setAnswer(nDriverRequest::kDownloadImage, 1);
    EXPECT_EQ(start(loaded), 0);
    EXPECT_EQ(loaded.getImages().size(), 1u);

    tBoard& ready = computer.plug({.productID = kPlain, .blankEEPROM = true});
    // The EEPROM is blank, yet a driver that needs no setup must not cause it to be filled. Four
    // driver requests and a log of four entries leave no room for an EEPROM request.
    ready.setAnswer(nDriverRequest::kNeedsNoSetup, 1);
    EXPECT_EQ(start(ready), 0);
    EXPECT_EQ(driverRequests(ready), (std::vector<u32>{19, 11, 8, 32}));
    EXPECT_EQ(ready.log.getRequests().size(), 4u);
}

TEST_F(BringUp, SendsNoImageThatItCannotReadWhole) {
    // The cases build on each other and must keep their order. The first deletes the file, the
    // second creates it again empty, and the third needs it to exist to stretch it to one byte
    // over 64 MiB. The last takes away the path setting.
    const std::pair<std::function<void()>, i32> cases[] = {
        {[&] { std::filesystem::remove(folder.path / "fpgaFiles/qiousb/PrelFpga.cfg"); }, -50204},
        {[&] { writeImage("PrelFpga.cfg", ""); }, -50207},
        {[&] { std::filesystem::resize_file(folder.path / "fpgaFiles/qiousb/PrelFpga.cfg", 64 * 1024 * 1024 + 1); },
         -50209},
        {[&] { useSettings("Path"); }, -50204},
    };
    for (const auto& [spoil, code] : cases) {
        spoil();
        tBoard& board = computer.plug({.productID = kWithImages});
        EXPECT_EQ(start(board), code);
        // The failure comes before any download, so the board does not end up with part of its
        // images.
        EXPECT_EQ(driverRequests(board), (std::vector<u32>{19, 11}));
    }
}

TEST_F(BringUp, WritesNothingWithoutItsSecrets) {
    // The blank EEPROM makes writing necessary. Each missing setting has to stop the start before
    // the first write, with nothing left held.
    for (const char* missing : {"CalibrationPassword", "MakerTag"}) {
        useSettings(missing);
        tBoard& board = computer.plug({.productID = kPlain, .blankEEPROM = true});
        EXPECT_EQ(start(board), -50204) << missing;
        EXPECT_FALSE(wrote(board));
        EXPECT_EQ(board.getHoldCount(), 0u);
    }
}

}
