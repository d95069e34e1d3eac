// Every request on the way fails once, one after the other. Each time the error has to come back, nothing may stay
// held, no good EEPROM may change, no bad one may pass for a good one, and the next try has to succeed.

#include "framework/devices/eeprom_requests.h"
#include "framework/runtime/primitive_supervisor.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/module/machine.h"

#include <algorithm>

namespace {

using namespace nSimulation;

constexpr i32 kFailure = -4711;

struct tSweep {
    const char* name;
    tBoardOptions board;
    u32 harmless; // how many failures are not reported
};

class FailureSweep : public Machine, public testing::WithParamInterface<tSweep> {
  protected:
    static i32 startAndCheck(const tBoard& board) {
        tStatus2 status;
        tDriverBroker::startDevice(proxyOf(board), status);
        if (const auto client = tDriverBroker::createDriverClient(proxyOf(board), status))
            client->checkDeviceIdentity(status);
        return status.getCode();
    }
};

using AllocationSweep = Machine;

TEST_F(AllocationSweep, ABringUpGivesAnErrorOrWorks) {
    for (const u32 product : {0x70AFu, 0x726Fu}) {
        tBoard& board = computer.plug({.productID = product});
        const tDriverProxy proxy = proxyOf(board);
        sweepAllocations(
            [&](tStatus2& status) {
                tDriverBroker::startDevice(proxy, status);
                if (const auto client = tDriverBroker::createDriverClient(proxy, status))
                    client->checkDeviceIdentity(status);
            },
            [&](bool) {
                EXPECT_EQ(board.getHeldCount(), 0u);
                board.clearRecords();
            });
    }
}

// Steps after the work of a session is done: bring-up does not mind when they fail.
bool endsSession(const tRequest& request) {
    using nZVMRL100::tPhase;
    const u32 ends[] = {nEEPROMRequest::kEndAccess, nEEPROMRequest::kCloseSession, tPhase::kUncommit,
                        tPhase::kUnreserve, tPhase::kDetach};
    return request.receiver == tRequest::tReceiver::eeprom && std::ranges::find(ends, request.number) != std::end(ends);
}

TEST_P(FailureSweep, LeavesNothingHalfDone) {
    const tBoard& good = computer.plug(GetParam().board);
    ASSERT_EQ(startAndCheck(good), 0);
    const std::size_t count = good.log.getRequests().size();

    u32 harmless = 0;
    for (std::size_t i = 0; i < count; ++i) {
        tBoard& board = computer.plug(GetParam().board);
        board.log.failRequest(i, kFailure);
        const i32 code = startAndCheck(board);
        const tRequest failed = board.log.getRequests()[i];
        SCOPED_TRACE(std::to_string(i) + ", " + failed.toString());

        EXPECT_TRUE(code == kFailure || (code == 0 && endsSession(failed))) << code;
        harmless += code == 0;
        EXPECT_EQ(board.getHoldCount(), 0u);
        if (!GetParam().board.blankEEPROM || !board.eeprom.isBlank()) {
            EXPECT_EQ(board.eeprom.bytes, good.eeprom.bytes);
        }

        EXPECT_EQ(startAndCheck(board), 0);
        EXPECT_EQ(board.eeprom.bytes, good.eeprom.bytes);
        EXPECT_EQ(board.getHoldCount(), 0u);
    }
    EXPECT_EQ(harmless, GetParam().harmless);
}

const tSweep sweeps[] = {
    {"blankPlugInBoard", {.productID = 0x70AF, .blankEEPROM = true}, 19},
    {"plugInBoard", {.productID = 0x70AF}, 4},
    {"blankSmallUSBBoard", {.productID = 0x726F, .blankEEPROM = true}, 19},
    {"withoutHardware", {.productID = 0x70AF, .withoutHardware = true}, 0},
};
INSTANTIATE_TEST_SUITE_P(Boards, FailureSweep, testing::ValuesIn(sweeps),
                         [](const auto& sweep) { return std::string(sweep.param.name); });

}
