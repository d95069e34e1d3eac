// The operations of the mega primitive, and how its supervisor finds the device.

#include "plugin/digitizer/runtime/mega_primitive.h"
#include "tests/plugin/digitizer/runtime/scope_runtime.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>

namespace {

using namespace nDigitizerRequest;

// Exercises the mega primitive on a simulated digitizer whose time passes only as the virtual
// clock is moved on. Some tests take the primitive that the runtime has built, another builds one
// by hand and leads it through initialize, commit, start and uncommit, and the last one watches
// how the runtime reserves the board. Errors collect in the scope's status, which takeCode() reads
// and clears, so an expected error has to be taken before the next step is checked.
struct MegaPrimitive : testing::Test {
    // What an operation with one result gives.
    template <class T> T ask(void (iMegaPrimitive::*operation)(T&, tStatus2&)) {
        // A preset that none of the expected results equals, so an operation that writes nothing
        // is noticed.
        T result = 77;
        (scope.getPrimitive().*operation)(result, scope.status);
        return result;
    }

    // Declared before the scope, so it exists while the scope is built and is destroyed after it.
    tVirtualClock clock;
    tScopeRuntime scope;
    tStatus2& status = scope.status;
};

TEST_F(MegaPrimitive, TellsHowFarTheAcquisitionHasCome) {
    scope.k.trigger.triggerTypeCode = nTriggerType::kSoftware;
    clock.sleep(7'000'000);
    scope.start();
    EXPECT_NEAR(scope.getPrimitive().getStartTimestamp(status).toSeconds(), 0.007, 1e-9);
    EXPECT_NEAR(scope.getPrimitive().getStartOffset(status), 0.007, 1e-9);
    EXPECT_EQ(ask(&iMegaPrimitive::getActualCount), 1000u);
    EXPECT_EQ(ask(&iMegaPrimitive::getAvailableSamples), 0);
    // Before the trigger there is no record to tell about, so this is an error and its result is
    // ignored.
    ask(&iMegaPrimitive::getRecordInfo);
    EXPECT_EQ(scope.takeCode(), -223424);

    // The odd 300 ns are 30 counts of 10 ns and put the trigger between two samples, which come
    // 100 counts apart.
    clock.sleep(1'000'300);
    scope.control(nMegaRequest::kSendReferenceTrigger);
    clock.sleep(200'000);
    EXPECT_EQ(ask(&iMegaPrimitive::getRecordInfo), 72u) << "samples come at 1, 101 ... and the trigger at 30 counts";
    // The 200 µs since the trigger give 200 samples at 1 µs each; the other 100 are those kept
    // from before it.
    EXPECT_EQ(ask(&iMegaPrimitive::getAvailableSampleCount), 300u);
    EXPECT_EQ(ask(&iMegaPrimitive::isDone), 0);
    EXPECT_EQ(ask(&iMegaPrimitive::getRecordsDone), 0u);
    scope.stop();
    // A stop after the trigger counts as done, with one record, although 300 of 1000 samples were
    // there just before. Without a trigger the result is -1, as shown below.
    EXPECT_EQ(ask(&iMegaPrimitive::isDone), 1);
    EXPECT_EQ(ask(&iMegaPrimitive::getRecordsDone), 1u);
    EXPECT_EQ(ask(&iMegaPrimitive::getAutoTriggerTimedOut), 0u);
    scope.start();
    scope.stop();
    EXPECT_EQ(ask(&iMegaPrimitive::isDone), -1) << "stopped before its trigger";
    EXPECT_EQ(scope.takeCode(), 0);
}

TEST_F(MegaPrimitive, ReachesTheWordsOfTheDevice) {
    scope.commit();
    iMegaPrimitive& primitive = scope.getPrimitive();
    u32 low = 0, high = 0;
    primitive.writeDeviceU32(1, 2, 12, status);
    primitive.writeDeviceU32(2, 1, 21, status);
    // The first word is read after the second was written, which shows that the two addresses do
    // not share storage.
    primitive.readDeviceU32(1, 2, low, status);
    EXPECT_EQ(low, 12u);
    primitive.writeDeviceU64(3, 4, {1, 2, 3, 4, 5, 1}, status);
    primitive.writeDeviceU64(5, 6, {1, 2, 3, 4, 5, 2}, status);
    // The two writes differ only in the last part of the address. The read leaves that part out
    // and gets the words of the first write.
    primitive.readDeviceU64(low, high, {1, 2, 3, 4, 5}, status);
    EXPECT_EQ(std::pair(low, high), std::pair(3u, 4u));
    std::vector<u8> bytes(3);
    primitive.writeDeviceBytes(8, 9, std::vector<u8>{5, 6, 7}, status);
    primitive.readDeviceBytes(8, 9, bytes, status);
    EXPECT_EQ(bytes, (std::vector<u8>{5, 6, 7}));
    scope.digitizer.words.buffer = {9, 8, 7, 6};
    scope.digitizer.words.deviceValue = 4711;
    // The buffer holds four bytes, but the span has room for three: 9, 8 and 7 arrive.
    primitive.readBuffer(1, 2, 3, bytes, status);
    primitive.sendCommand(4, 5, 6, status);
    EXPECT_EQ(ask(&iMegaPrimitive::getDeviceValue), 4711u);
    EXPECT_EQ(scope.digitizer.words.commands, (std::vector<tDeviceCommand>{{4, 5, 6}}));
    EXPECT_EQ(scope.takeCode(), 0);

    // Makes the next request fail. The read must then leave the bytes as they are.
    scope.board.log.failRequest(0, -12345);
    primitive.readDeviceBytes(8, 9, bytes, status);
    EXPECT_EQ(scope.takeCode(), -12345);
    EXPECT_EQ(bytes, (std::vector<u8>{9, 8, 7})) << "as the buffer has left them";
}

struct tNotingPrimitive final : iDevicePrimitive {
    void setSettings(std::span<const u8>, tStatus2&) override {}
    // Notes the request codes alone and leaves the parameter blocks untouched, so the results have
    // to come from the board.
    void control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*, tStatus2&) override {
        requests.push_back(request);
    }
    std::vector<u32> requests;
};

TEST_F(MegaPrimitive, GoesThroughItsStatesWithASecondaryPrimitive) {
    scope.k.trigger.triggerTypeCode = nTriggerType::kSoftware;
    scope.u.fetch.fetchSampleCountB = 10;
    scope.ship();
    tYurnMegaPrimitive primitive;
    tNotingPrimitive secondary;
    tFetched<i8> fetched(2, 10);
    const u32 channels[]{0, 1};
    // A leftover value: even a fetch refused for want of initialization has to clear the infos.
    fetched.infos[0].gain = 1;
    primitive.fetch(channels, 1, fetched.targets, fetched.infos, status);
    EXPECT_EQ(scope.takeCode(), -223437);
    EXPECT_EQ(fetched.infos[0].gain, 0);
    primitive.initialize(true, scope.runtime->getDeviceAccesses(), status);
    primitive.commit(scope.u, status);
    primitive.initialize(false, scope.runtime->getDeviceAccesses(), status);
    primitive.commit(scope.u, status);
    EXPECT_EQ(scope.takeCode(), -223400) << "the new kernel has no device";

    // Initializing again has replaced the kernel, so the device primitives must be handed over
    // before the next commit can succeed.
    primitive.setDevicePrimitives(scope.runtime->findPrimitive(scope.kBoard), &secondary, status);
    primitive.commit(scope.u, status);
    primitive.start(status);
    primitive.sendSoftwareTrigger(nSoftwareTrigger::kReference, status);
    primitive.fetch(channels, 1, fetched.targets, fetched.infos, status);
    // The secondary primitive hears of the trigger and of the fetch's query, but not of the start.
    EXPECT_EQ(secondary.requests, (std::vector{kSoftwareTrigger, kQuery}));
    u32 result = 0;
    primitive.getRecordsDone(result, status);
    primitive.fetchRecords(channels, 1, 0, fetched.targets, fetched.infos, {&result, 1}, status);
    // Counting the records and fetching one add three queries between them.
    EXPECT_EQ(secondary.requests, (std::vector{kSoftwareTrigger, kQuery, kQuery, kQuery, kQuery}));
    EXPECT_EQ(scope.takeCode(), 0);
    primitive.sendSoftwareTrigger(4, status);
    EXPECT_EQ(scope.takeCode(), -223400);

    // This failure hits the stop within uncommit, which must go through with releasing the board
    // all the same.
    scope.board.log.failRequest(0, -12345);
    primitive.uncommit(status);
    EXPECT_EQ(scope.takeCode(), 0) << "the stop's error is dropped";
    primitive.start(status);
    EXPECT_EQ(scope.takeCode(), -50006) << "the board has let go";
}

TEST_F(MegaPrimitive, NeedsItsDevicePrimitivesAndTheBoardForItself) {
    const tGroupedUSettings usual = scope.u;
    const std::pair<std::function<void()>, i32> cases[]{
        {[&] { scope.u.configurationPrimitiveId = 99; }, -223408},
        {[&] { scope.u.timing.ospMode = 1; }, -223408},
        {[&] { scope.u.timing.acquisitionType = tUserModeSettings::tAcqType{1}; }, -223400},
        {[&] { scope.u.timing.word68 = 0; }, -223400},
        {[&] { scope.u.timing.acquisitionType = tUserModeSettings::tAcqType{1003}; }, 0},
    };
    for (const auto& [arrange, code] : cases) {
        // Without its runtime the scope builds a new one at the next start, so no case inherits
        // the primitives or the reservation of the one before.
        scope.runtime.reset();
        scope.u = usual;
        arrange();
        scope.start();
        EXPECT_EQ(scope.takeCode(), code);
    }
    // The first runtime lives on here and keeps the board, so a second one is refused until the
    // first is destroyed.
    auto first = std::move(scope.runtime);
    scope.start();
    EXPECT_EQ(scope.takeCode(), -50006);
    first.reset();
    scope.start();
    EXPECT_EQ(scope.read(0, 10).size(), 10u);

    // The board's primitive goes first: the mega primitive is still found, but has no device
    // (-223400). Once it is released as well, the read fails with -50004.
    scope.runtime->unreserve(status);
    scope.runtime->releasePrimitiveID(scope.kBoard, status);
    scope.read(0, 10);
    EXPECT_EQ(scope.takeCode(), -223400);
    scope.runtime->releasePrimitiveID(scope.kMega, status);
    scope.read(0, 10);
    EXPECT_EQ(scope.takeCode(), -50004);
}

}
