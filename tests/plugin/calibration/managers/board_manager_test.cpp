// Sessions, what a board stores beside its constants, and calibrations that fail.

#include "framework/calibration/token_manager.h"
#include "framework/devices/eeprom_requests.h"
#include "framework/status/describe.h"
#include "plugin/calibration/managers/board_manager.h"
#include "tests/allocations.h"
#include "tests/plugin/calibration/calibrated_board.h"

#include <set>

namespace {

// The call has to name its status outcome, which is the parameter of the lambda around it. Each
// use starts with a fresh status, so an earlier error can't hide the result.
#define CODE_OF(call) codeOf([&](tStatus2& outcome) { call; })

using BoardManager = CalibratedBoard;

TEST_F(BoardManager, CommitsOnceWithItsChildrenDisabledAndWaitsForThePWM) {
    nSimulation::tBoard& child = computer.plug({.productID = kGood});
    plug({.productID = kBasic});
    // Set after plug, which creates the board. The child was plugged into the same computer
    // before, so its GUID is known.
    board->children = {child.getGUID()};
    const tBytes external = getArea(kExternal);
    // The clock is virtual, so the time is that of the waits and samples and not of the machine.
    // In the sum below, 0.608 s are 58 ms and 11 times 50 ms, and 0.026 s is the middle of the 0
    // to 52 ms that the reads may add.
    const u64 start = clock.getCounter();
    manager->selfCalibrate(status);

    EXPECT_EQ(count(tReceiver::eeprom, nEEPROMRequest::kStageCoefficient), 15u);
    // Puts the requests to the driver and the EEPROM into one list, as their order relative to
    // each other is what counts. Requests to the other receivers are left out, as are three groups
    // of EEPROM numbers: 274, 276 and those from 4096 up.
    std::vector<u32> order;
    for (const auto& [receiver, number] : board->log.getRequests())
        if (receiver == tReceiver::driver ||
            (receiver == tReceiver::eeprom && number < 4096 && number != 274 && number != 276))
            order.push_back(number);
    EXPECT_EQ(order, (std::vector<u32>{5, 1, 255, 280, 256, 278, 35, 36, 12, 262, 269, 263, 13, 35, 36, 255, 4, 6}));
    EXPECT_EQ(driverRequests(child), (std::vector<u32>{19, 11, 2, 19, 11, 3}));
    EXPECT_EQ(getArea(kExternal), external);
    // 58 ms for the linearity, 11 times 50 ms, and 424,000 samples at 10.55 us; each of the 52 reads may take 1 ms more
    EXPECT_NEAR(static_cast<double>(clock.getCounter() - start) * 1e-9, 0.608 + 4.48 + 0.026, 0.04);
    EXPECT_EQ(manager->getLastCalibrationDate(kSelf, status), (tFixedTime{2'082'844'805, 0}));
    // This board gives no temperature, so a calibration stores its date without one.
    EXPECT_EQ(CODE_OF(manager->getLastCalibrationTemperature(kSelf, outcome)), -200338);
}

TEST_F(BoardManager, ChangesNothingWhenAConstantIsRefused) {
    using tErrors = nSimulation::tAnalogErrors;
    // Each case spoils one value, and gives the code and a part of the message that names the
    // refused constant. With an input gain of 0, the offset of the 10 V range is the one that is
    // named.
    const std::tuple<void (*)(tErrors&), i32, std::u16string> cases[]{
        {[](tErrors& e) { e.ranges[3].gain = 0.6; }, -201294, u"channel 0; value \"k1V_1V_gain\""},
        {[](tErrors& e) { e.ranges[1].offset = 0.3; }, -201294, u"k5V_5V_offset"},
        {[](tErrors& e) { e.outputs[1].gain = 0.5; }, -201295, u"channel 1; value \"k10V_10V_gain\""},
        {[](tErrors& e) { e.outputs[0].offset = 0.5; }, -201295, u"k10V_10V_offset"},
        {[](tErrors& e) { e.outputs[0] = {}; }, -201295, u"k10V_10V_clipping"},
        {[](tErrors& e) { e.input.gain = 0.0; }, -201294, u"k10V_10V_offset"}};
    plug({.productID = kGood});
    const tBytes before = board->eeprom.bytes;
    for (const auto& [addError, code, text] : cases) {
        // Starts again from the usual errors, so the error of the case before doesn't add to this
        // one.
        tErrors errors = getUsualErrors();
        addError(errors);
        board->getAnalog().setErrors(errors);
        tStatus2 outcome;
        manager->selfCalibrate(outcome);
        EXPECT_EQ(outcome.getCode(), code);
        EXPECT_NE(describe(outcome).find(text), std::u16string::npos) << toUtf8(describe(outcome));
        // Constants that passed before the refused one may not be stored either.
        EXPECT_EQ(board->eeprom.bytes, before);
        EXPECT_EQ(board->getHeldCount(), 0u);
    }
}

TEST_F(BoardManager, TakesNoClippedReadingForAMeasurement) {
    using tErrors = nSimulation::tAnalogErrors;
    // Each error pushes one measuring point beyond the end of the converter. Averaged in, such
    // readings would look plausible and give wrong constants.
    const std::tuple<const char*, u32, void (*)(tErrors&)> cases[]{
        {"the low step of 100 mV", kBest, [](tErrors& e) { e.input.offset = -0.05; }},
        {"the high step of 200 mV", kGood, [](tErrors& e) { e.input.offset = 0.05; }},
        {"the ends of the linearity", kBest, [](tErrors& e) { e.input.gain = 1.1; }},
        {"the first point of an output", kGood, [](tErrors& e) { e.outputs[1].gain = 1.15; }}};
    for (const auto& [clipped, productID, addError] : cases) {
        SCOPED_TRACE(clipped);
        plug({.productID = productID});
        tErrors errors = getUsualErrors();
        addError(errors);
        board->getAnalog().setErrors(errors);
        const tBytes before = board->eeprom.bytes;
        tStatus2 refusal;
        manager->selfCalibrate(refusal);
        EXPECT_EQ(refusal.getCode(), -200545);
        EXPECT_NE(describe(refusal).find(u"beyond its input range: at most"), std::u16string::npos);
        // The same clipping has its own code when it happens in the adjustment of a session.
        EXPECT_EQ(CODE_OF(runSession(outcome)), -200546);
        EXPECT_EQ(board->eeprom.bytes, before);
    }

    // The board of the last case is still plugged in. Here the calibration has to succeed, since a
    // clipped point after the first one may not spoil the result: at 10 V this output would have
    // to give 11.2 V.
    tErrors errors = getUsualErrors();
    errors.outputs[1] = {1.1, 0.2}; // only the sixth point is clipped
    board->getAnalog().setErrors(errors);
    manager->selfCalibrate(status);
    EXPECT_LE(getOutputError(1, 10.0), 4);
}

TEST_F(BoardManager, ASecondOneFailsWithoutDisturbingTheFirst) {
    plug({.productID = kGood});
    // A client of its own gives a second manager for the same board, as another program would
    // have. It has to outlive that manager's use.
    const auto otherClient = tDriverBroker::createDriverClient(*device, status);
    auto* const other =
        castTo<nZVCAL100::iCalibrationManagerBroker>(otherClient.get())->createCalibrationManager(status);

    // Lets the other manager try in each of the fixed waits for the PWM.
    struct tInterruptingClock final : iClock {
        explicit tInterruptingClock(iClock& served) : clock(served) {}
        u64 getCounter() override { return clock.getCounter(); }
        void spin(u64 nanoseconds) override { clock.spin(nanoseconds); }
        void sleep(u64 nanoseconds) override {
            clock.sleep(nanoseconds);
            // Picks the waits from 45 to 50 ms. Shorter and longer ones pass without an attempt.
            if (nanoseconds < 45'000'000 || nanoseconds > 50'000'000) return;
            // The action is taken out while it runs, because a wait inside it would otherwise
            // start it again without end. Afterwards it is put back for the next wait.
            if (const auto action = std::exchange(interrupt, {})) action(), interrupt = action;
        }

        iClock& clock;
        std::function<void()> interrupt;
    } interrupting(clock);
    std::set<i32> codes;
    interrupting.interrupt = [&] { codes.insert(CODE_OF(other->selfCalibrate(outcome))); };
    {
        // The replacement lasts until the end of the block, so the measurements below no longer
        // trigger attempts.
        const tClockReplacement replacement(interrupting);
        manager->selfCalibrate(status);
    }
    // The set holds this one code, so there was at least one attempt and each was refused in the
    // same way.
    EXPECT_EQ(codes, std::set{-50006});
    // The refused attempts may not end a hold, as it belongs to the first manager.
    EXPECT_EQ(count(tReceiver::driver, nDriverRequest::kEndHold), 1u);
    EXPECT_LE(getInputError(5.0, 0.8), 4);
    // Once the first calibration is over, the board is free for the other manager. An error here
    // would show up in TearDown.
    other->selfCalibrate(status);
}

TEST_F(BoardManager, DoesNotDisturbARunningTask) {
    for (const u32 productID : {kGood, kUSB})
        for (const bool isOutput : {false, true}) {
            plug({.productID = productID});
            const tBytes before = board->eeprom.bytes;
            // The inputs get no error, the first output a gain of 1.01. So the input reads the
            // 3.03 V that drive it, the output turns 3.0 V into 3.03 V, and both kinds of task can
            // be checked against one number.
            board->getAnalog().setErrors({.outputs = getUsualErrors().outputs});
            board->getAnalog().drive(0, nSimulation::constant(3.03));
            double volts = 3.0;
            tMeasurementTask task;
            task.addChannel(nameOf(isOutput ? "ao0" : "ai0"), u"channel", status);
            task.set(isOutput ? kOutputMinimum : kMinimum, u"channel", -10.0, status);
            task.set(isOutput ? kOutputMaximum : kMaximum, u"channel", 10.0, status);
            task.start(status);
            if (isOutput) task.write({&volts, 1}, 1000, status);

            EXPECT_EQ(CODE_OF(manager->selfCalibrate(outcome)), -50006) << productID << ' ' << isOutput;
            EXPECT_EQ(board->eeprom.bytes, before);
            // Read after the refusal: the task has to go on with its own settings.
            if (!isOutput) task.read(1, 1000, {&volts, 1}, nullptr, status);
            EXPECT_NEAR(isOutput ? board->getAnalog().getOutput(0) : volts, 3.03, 0.001);
            task.stop(status);
            // A stopped task can still keep its resources. Uncommitting it lets go of them, and
            // the calibration below has to succeed.
            task.uncommit(status);
            manager->selfCalibrate(status);
        }
}

TEST_F(BoardManager, HoldsTheBoardAgainAfterTheEndOfAHoldHasFailed) {
    plug({.productID = kBasic});
    manager->selfCalibrate(status);
    // The last request of a run ends the hold. Its failure comes after everything is stored, so
    // the next run still counts as a success and status stays 0.
    board->log.failRequest(board->log.getRequests().size() - 1, -4711);
    manager->selfCalibrate(status);
    manager->setInformationText(u"text", status); // ends the hold
    board->clearRecords();
    manager->selfCalibrate(status);
    // A manager that took the board for still held would send no such request here.
    EXPECT_EQ(count(tReceiver::driver, nDriverRequest::kBeginHold), 1u);
}

TEST_F(BoardManager, NeedsNoMoreThan80KBOfSamples) {
    plug({.productID = kBest});
    manager->selfCalibrate(status); // the request log has its size now
    board->clearRecords();
    // Reset after the first run, so that the growth of the log doesn't count. The value is that of
    // the largest single allocation, not a sum.
    largestAllocation = 0;
    manager->selfCalibrate(status);
    EXPECT_LE(largestAllocation, 80u * 1024);
}

TEST_F(BoardManager, StoresOfASessionOnlyWhatItShould) {
    plug({.productID = kGood});
    const tBytes before = board->eeprom.bytes;
    u32 token = open(status);
    adjust(7.0, status);
    manager->closeExternalSession(kDiscard, token, status);
    EXPECT_EQ(board->eeprom.bytes, before);

    token = open(status);
    adjust(7.0, status);
    // The references have to lie within limits, and 5.0 V further below passes this check while
    // 4.99 V doesn't. NAN is among them because it compares false with both ends.
    const auto refuseReferences = [&] {
        for (const double volts : {4.99, 8.51, double(NAN)}) EXPECT_EQ(CODE_OF(adjust(volts, outcome)), -200153);
    };
    refuseReferences();
    // Input 8 is the return of input 0. It stays at 7 V for the rest of the test, so each later
    // adjustment with 7 V sees 0 V, and the one with 5 V sees 5 - 7 = -2 V.
    board->getAnalog().drive(8, nSimulation::constant(7.0)); // no voltage between the input and its return
    EXPECT_EQ(CODE_OF(adjust(7.0, outcome)), -200546);
    refuseReferences();
    EXPECT_EQ(CODE_OF(manager->closeExternalSession(kCommit, token, outcome)), -200546); // an adjustment was dropped
    EXPECT_EQ(board->eeprom.bytes, before);

    // Here no good adjustment came before the failed one, so nothing was dropped. The commit
    // succeeds and stores nothing.
    token = open(status);
    EXPECT_EQ(CODE_OF(adjust(7.0, outcome)), -200546);
    manager->closeExternalSession(kCommit, token, status);
    EXPECT_EQ(board->eeprom.bytes, before);

    // The same holds if references were refused before anything was measured.
    token = open(status);
    refuseReferences();
    manager->closeExternalSession(kCommit, token, status);
    EXPECT_EQ(board->eeprom.bytes, before);

    // A session without any attempt to adjust confirms the constants: its commit stores a new
    // date. With the old 8 bytes of the date put back, the EEPROM is as it was before.
    token = open(status);
    manager->closeExternalSession(kCommit, token, status);
    EXPECT_NE(manager->getLastCalibrationDate(kExternal, status), manager->getLastCalibrationDate(kSelf, status));
    std::copy_n(before.begin() + 400, 8, board->eeprom.bytes.begin() + 400);
    EXPECT_EQ(board->eeprom.bytes, before);

    token = open(status);
    EXPECT_EQ(CODE_OF(adjust(5.0, outcome)), -201294); // it sees -2 V
    // Giving up the client in an open session has to release the board and make the token invalid.
    client.reset();
    EXPECT_EQ(board->getHeldCount(), 0u);
    EXPECT_EQ(CODE_OF(nZVMSAI100::tTokenManager::getPointer(token, outcome)), -50150);
}

TEST_F(BoardManager, ARefusedReferenceLeavesTheAdjustmentBeforeIt) {
    plug({.productID = kGood});
    u32 token = open(status);
    adjust(7.0, status);
    // The reference is refused before it is measured, so the adjustment with 7 V stays in force. A
    // failed measurement would have dropped it.
    EXPECT_EQ(CODE_OF(adjust(70.0, outcome)), -200153);
    manager->closeExternalSession(kCommit, token, status);
    EXPECT_LE(getInputError(10.0, 0.8), 4);
}

TEST_F(BoardManager, CommitsWhileATaskUsesTheInputs) {
    plug({.productID = kGood});
    u32 token = open(status);
    adjust(7.0, status);
    {
        tMeasurementTask task;
        task.addChannel(nameOf("ai0"), u"input", status);
        // The adjustment has done its measuring by now. The commit may not need the inputs, which
        // the task has taken.
        task.start(status);
        manager->closeExternalSession(kCommit, token, status);
    }
    EXPECT_LE(getInputError(10.0, 0.8), 4);
    EXPECT_NEAR(manager->getLastCalibrationTemperature(kExternal, status), 25, 0.1);
}

TEST_F(BoardManager, LeavesAnOpenSessionAsItIs) {
    plug({.productID = kGood});
    auto errors = getUsualErrors();
    errors.reference = -0.02;
    board->getAnalog().setErrors(errors);
    // Differs from the 25 degrees stored at first, so it shows which temperature the session has
    // stored.
    board->getAnalog().setTemperature(40.0);
    u32 none = 0;
    EXPECT_EQ(CODE_OF(manager->closeExternalSession(kCommit, none, outcome)), -200112);
    EXPECT_EQ(CODE_OF(adjust(7.0, outcome)), -200112);

    // Differs from the valid token by one, and the close has to refuse it without ending the
    // session.
    u32 token = open(status), wrong = token + 1;
    adjust(7.0, status);
    const std::size_t held = board->getHeldCount();
    EXPECT_EQ(CODE_OF(open(outcome)), -224628);
    EXPECT_EQ(CODE_OF(manager->selfCalibrate(outcome)), -224628);
    EXPECT_EQ(CODE_OF(manager->closeExternalSession(kCommit, wrong, outcome)), -200112);
    EXPECT_EQ(manager->getLastCalibrationDate(kExternal, status).seconds, 3'782'844'800);
    EXPECT_EQ(manager->getLastCalibrationTemperature(kSelf, status), 25.0);
    // These calls are allowed during a session. They may neither end it nor release its hold nor
    // drop the adjustment with 7 V, which the commit below stores.
    manager->changePassword(u"SIM", u"abcd", status);
    manager->setInformationText(u"lab 4", status);
    manager->restoreCalibration(status);
    EXPECT_EQ(manager->getInformationText(status), u"lab 4");
    EXPECT_EQ(board->getHeldCount(), held);
    manager->closeExternalSession(kCommit, token, status);
    // The close sets the caller's token to 0, so it can't be used a second time by mistake.
    EXPECT_EQ(token, 0u);
    EXPECT_LE(getInputError(10.0, 0.8), 4);
    EXPECT_NEAR(manager->getLastCalibrationTemperature(kExternal, status), 40.0, 0.1);

    // A self-calibration uses the reference that the session has measured, whatever it is now.
    manager->selfCalibrate(status);
    EXPECT_LE(getInputError(10.0, 0.8), 4);
    // The stored reference is 2 % off from now on, so a self-calibration makes the readings wrong
    // by that much: at 16 bits and 0.8 of the range, about 520 codes.
    errors.reference = 0.0;
    board->getAnalog().setErrors(errors);
    manager->selfCalibrate(status);
    EXPECT_GT(getInputError(10.0, 0.8), 100);
    // Brings back the constants of the session, which were right for the voltage applied then and
    // don't depend on the reference of today.
    manager->restoreCalibration(status);
    EXPECT_LE(getInputError(10.0, 0.8), 4);
}

TEST_F(BoardManager, ComparesPasswordsExactly) {
    plug({.productID = kGood});
    // A token other than 0 means that the session is open. It is closed at once, or the next
    // attempt would be refused because of it.
    const auto tryPassword = [&](const char16_t* password) {
        tStatus2 outcome;
        if (u32 token = open(outcome, password)) manager->closeExternalSession(kDiscard, token, outcome);
        return outcome.getCode();
    };
    // The old password is wrong as well, but the length of the new one is checked first. Four
    // characters pass, five don't.
    EXPECT_EQ(CODE_OF(manager->changePassword(u"wrong", u"12345", outcome)), -200109);
    EXPECT_EQ(CODE_OF(manager->changePassword(u"sim", u"1234", outcome)), -200110);
    manager->changePassword(u"SIM", u"abcd", status);
    // The vendor's password still opens a session after the user's one was changed. Upper and
    // lower case differ, and a beginning of the password isn't enough.
    for (const auto& [password, code] :
         {std::pair{u"abcd", 0}, {u"SIM", 0}, {u"ABCD", -200110}, {u"abc", -200110}, {u"", -200110}})
        EXPECT_EQ(tryPassword(password), code) << toUtf8(password);
    // An empty password may not match a vendor text that isn't there. It opens a session only
    // after it was set as the user's password, as below.
    board->eeprom.bytes[746] = 0; // no vendor text
    EXPECT_EQ(tryPassword(u""), -200110);
    manager->changePassword(u"abcd", u"", status);
    EXPECT_EQ(tryPassword(u""), 0);
}

TEST_F(BoardManager, ReportsWhatWasNeverStored) {
    plug({.productID = kGood, .blankEEPROM = true});
    // Each area has its own codes for a missing date and a missing temperature. There is no area
    // 2, so both calls refuse its number.
    for (const auto& [area, date, temperature] :
         {std::tuple{0u, -200541, -200542}, {1u, -200543, -200544}, {2u, -50003, -50003}}) {
        EXPECT_EQ(CODE_OF(manager->getLastCalibrationDate(area, outcome)), date);
        EXPECT_EQ(CODE_OF(manager->getLastCalibrationTemperature(area, outcome)), temperature);
    }
    // A text that is too long is cut to five characters and stored, with a warning instead of an
    // error.
    EXPECT_EQ(CODE_OF(manager->setInformationText(u"123456", outcome)), 200013);
    EXPECT_EQ(manager->getInformationText(status), u"12345");
    EXPECT_EQ(board->getHeldCount(), 0u);
}

TEST_F(BoardManager, RefusesWhatItsBoardDoesNotSupport) {
    plug({.productID = kGood});
    // Copies of the real data with both kinds of calibration turned off. The managers are bound to
    // them, and the copies outlive the managers, which end with each pass of the loop.
    nBoards::tCalibration calibration = *product->calibration;
    calibration.supportsExternalCalibration = calibration.supportsSelfCalibration = false;
    tDeviceDescriptor madeUp = *product;
    madeUp.calibration = &calibration;
    for (const char* name : {"nZVQLR100::tDCalCalibrationManager", "nZVQLR100::tSimulatedCalibrationManager"}) {
        const auto own = createInstanceOf<nZVQLR100::tBaseQIOCalibrationManager>(name, status);
        own->bind(*device, madeUp, status);
        // open works on the fixture's manager, so it is pointed at this one. The pointer is stale
        // after the pass.
        manager = own.get();
        board->clearRecords();
        EXPECT_EQ(CODE_OF(open(outcome)), -200445);
        EXPECT_EQ(CODE_OF(manager->selfCalibrate(outcome)), -200445);
        EXPECT_EQ(CODE_OF(own->acquire({}, outcome)), -50150);
        // The refusals have to come before anything is sent to the board.
        EXPECT_TRUE(board->log.getRequests().empty());
    }
}

using SimulatedManager = CalibratedBoard;

TEST_F(SimulatedManager, KeepsTheRulesAndSendsNothing) {
    plug({.productID = kGood, .withoutHardware = true});
    u32 token = 0;
    EXPECT_EQ(CODE_OF(manager->closeExternalSession(kCommit, token, outcome)), -200112);
    // A manager without hardware has no stored password to compare with, so it takes what it gets.
    // It does keep the order of calls: no close before an open, and no second open.
    token = open(status, u"anything");
    EXPECT_EQ(CODE_OF(open(outcome)), -224628);
    // This voltage is far beyond what a real board accepts as a reference, but nothing is measured
    // here.
    adjust(100.0, status);
    tCalibrationContext context;
    auto* const collector = nZVCAL110::findDataCollector(*manager, status);
    // A kind other than that of an adjustment is refused, though not before acquire: setContext
    // takes the context without an error.
    context.setValue(kCalibrationKind, 0, status);
    context.setValue(kCalibrationItem, nBoards::kExternalAdjustmentItem, status);
    collector->setContext(context, status);
    EXPECT_EQ(CODE_OF(collector->acquire(context, outcome)), -200445);
    manager->closeExternalSession(kCommit, token, status);
    manager->selfCalibrate(status);
    manager->restoreCalibration(status);
    manager->changePassword(u"", u"12345", status);
    // Five characters still pass here, one more than on a board with hardware.
    EXPECT_EQ(CODE_OF(manager->changePassword(u"", u"123456", outcome)), -200109);
    // An unknown area gives empty values and no error, unlike on a board with hardware.
    EXPECT_EQ(manager->getLastCalibrationDate(7, status), tFixedTime());
    EXPECT_EQ(manager->getLastCalibrationTemperature(7, status), 0.0);
    manager->setInformationText(u"lost", status);
    EXPECT_EQ(manager->getInformationText(status), u"");
    EXPECT_TRUE(board->log.getRequests().empty());
}

using BoardCollector = CalibratedBoard;

TEST_F(BoardCollector, RefusesAllButTheAdjustment) {
    plug({.productID = kGood});
    auto* const collector = nZVCAL110::findDataCollector(*manager, status);
    tCalibrationContext context;
    // The session itself leads the collection for a board, so its collector accepts acquire and
    // refuses these six calls with the same code.
    for (const i32 code :
         {CODE_OF(collector->initializeCollector(*device, outcome)), CODE_OF(collector->setContext(context, outcome)),
          CODE_OF(collector->getContext(context, outcome)), CODE_OF(collector->clearCollectedData(outcome)),
          CODE_OF(collector->addDateAndTemperature(kExternal, outcome)), CODE_OF(collector->store(kExternal, outcome))})
        EXPECT_EQ(code, -50150);
}

TEST_F(BoardManager, ABoardWithoutConstantsUsesTheNominalOnesAndHasNoTemperature) {
    for (const u32 productID : {kBasic, kGood, kBest, kUSB}) {
        SCOPED_TRACE(productID);
        plug({.productID = productID, .blankEEPROM = true});
        // With nominal constants the usual output gain of 1.01 remains: at 0.7 of the limit it
        // makes 0.007 of the limit, well below 0.02.
        EXPECT_LT(getOutputError(0, product->analogOutput->highest) / 32768, 0.02);
        // The task has left a warning in status. This checks it and clears it, so that TearDown
        // finds 0.
        EXPECT_EQ(std::exchange(status, {}).getCode(), 200042);
        auto* const source = nZVMRL120::queryInterface<nZVCAL100::iCalibrationTemperature>(
            *client, "nZVCAL100::iCalibrationTemperature", status);
        // The temperature is worked out with stored constants, so even a board that otherwise has
        // one gives an error here.
        EXPECT_EQ(CODE_OF(source->getTemperature(outcome)), -200338);
    }
}

using Temperature = CalibratedBoard;

TEST_F(Temperature, IsReadHereAndOnAnotherComputer) {
    nSimulation::tComputer other("rack");
    // Each case gives the options, whether the board is in the other computer, the expected
    // temperature and the code. The board without a temperature reports an error, while the one
    // without hardware gives 0 and no error.
    const std::tuple<nSimulation::tBoardOptions, bool, double, i32> cases[]{
        {{.productID = kGood}, false, 47.5, 0},
        {{.productID = kBest}, true, 47.5, 0},
        {{.productID = kUSB}, true, 47.5, 0},
        {{.productID = kBasic}, false, 0.0, -200338},
        {{.productID = kGood, .withoutHardware = true}, false, 0.0, 0}};
    for (const auto& [options, isRemote, degrees, code] : cases) {
        plug(options, isRemote ? &other : nullptr, isRemote ? "rack" : "");
        if (board->analogInput) board->getAnalog().setTemperature(47.5);
        // The calibration uses the same inputs just before, and may not change how the temperature
        // is read.
        manager->selfCalibrate(status);
        tStatus2 outcome;
        auto* const source = nZVMRL120::queryInterface<nZVCAL100::iCalibrationTemperature>(
            *client, "nZVCAL100::iCalibrationTemperature", status);
        EXPECT_NEAR(source->getTemperature(outcome), degrees, 0.1) << options.productID;
        EXPECT_EQ(outcome.getCode(), code);
        EXPECT_EQ(board->getHeldCount(), 0u);
    }
    // The other computer ends with this function, before TearDown runs, so the client is released
    // first.
    client.reset();
}

}
