// Analog-input tasks end to end: from what a user asks for to volts.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/experts/timing_expert.h"
#include "framework/status/catalogue/timing.h"
#include "plugin/support/terminal_names.h"
#include "tests/plugin/analog_input/device/acquisition.h"

#include <cmath>
#include <numbers>
#include <set>

namespace nZVQLX100 {
namespace {

// Runs whole measurement tasks against a simulated board on a virtual clock. A test plugs a board,
// drives its inputs, makes a task, sets attributes, starts or commits it and compares what it
// reads with the signal. The board has to be plugged first, because driving inputs and making
// tasks both go through it. Where timing matters, the input is a ramp whose volts equal the
// seconds of the board, so a value read is also the moment it was taken. Other tests look at
// reserved supervisors, the order of control operations or routes instead of volts. The step is
// one code of 16 bits over 20 V, about 0.3 mV, and serves as tolerance.
constexpr double kStep = 20.0 / 65536;

TEST_F(Acquisition, OnDemandGivesVoltsAndTheirTimes) {
    for (const u32 product : {0x70AF, 0x7171, 0x70B6, 0x726F}) {
        SCOPED_TRACE(product);
        plug(product);
        drive(0, nSimulation::constant(2.5));
        drive(1, nSimulation::constant(-2.5));
        // Counted before the task exists, so that the comparison at the end covers what making,
        // starting and reading it took, whatever the board held already.
        const std::size_t before = getHeld();
        tStatus2 status;
        auto task = makeTask({u"ai0", u"ai1"}, status);
        task->start(status);
        ASSERT_EQ(status.getCode(), 0);
        tTimes first, second;
        for (tTimes* times : {&first, &second}) {
            const auto values = read(*task, 1, 2, status, times);
            ASSERT_EQ(status.getCode(), 0);
            EXPECT_NEAR(values.at(0), 2.5, kStep);
            EXPECT_NEAR(values.at(1), -2.5, kStep);
        }
        // A read on demand converts anew, so its time has to move on; an equal time would point to
        // a repeated result.
        EXPECT_GT(second.first, first.first);
        // Destroying the task without stopping it first must be enough to give everything back.
        task.reset();
        EXPECT_EQ(getHeld(), before);
    }
}

// Five volts and fifty hertz.
double sine(double time) { return 5.0 * std::sin(2 * std::numbers::pi * 50.0 * time); }
// A number that tells which millisecond it is.
double ramp(double time) { return std::fmod(time, 10.0); }

TEST_F(Acquisition, OfAHundredScansGivesExactlyThese) {
    for (const u32 product : {0x70AF, 0x7171, 0x70B6, 0x726F}) {
        SCOPED_TRACE(product);
        plug(product);
        drive(0, nSimulation::constant(2.5));
        drive(1, [](double time) { return 0.9 * sine(time); });
        tStatus2 status;
        auto task = makeTask({u"ai0", u"ai1"}, status);
        setClock(*task, 1000.0, kFinite, 100, status);
        task->start(status);
        ASSERT_EQ(status.getCode(), 0);
        tTimes times;
        const auto values = read(*task, 100, 2, status, &times);
        ASSERT_EQ(status.getCode(), 0);
        ASSERT_EQ(values.size(), 200u);
        EXPECT_DOUBLE_EQ(times.interval, 0.001);
        // Reads the value in use of an attribute that is either u32 or u64. The first cast gives
        // null for a u64, and the second is then dereferenced unchecked, so an id of another type
        // must not be passed.
        const auto shown = [&](u32 id) {
            auto* attribute = task->getAttribute(id, status);
            auto* number = castTo<tAttribute<u32>>(attribute);
            return number ? number->getActualValue() : castTo<tAttribute<u64>>(attribute)->getActualValue();
        };
        EXPECT_EQ(shown(kInputBufferSize), 100u);
        // A divisor of 20000 at 1000 scans a second means a timebase of 20 MHz.
        EXPECT_EQ(shown(kSampleClockDivisor), 20000u) << "divisor of the sample clock";
        if (product == kBoard) { EXPECT_EQ(shown(kConvertClockDivisor), 280u) << "and of the convert clock"; }
        for (u32 scan = 0; scan < 100; ++scan) {
            EXPECT_NEAR(values[2 * scan], 2.5, kStep);
            // The sine of 4.5 V at 50 Hz rises by at most 4.5 * 2 * pi * 50, about 1414 V/s, so
            // 0.08 V leaves room for a delay of some 57 microseconds between the two channels.
            // Scan times are counted from the first timestamp, converted to the time of the board.
            EXPECT_NEAR(values[2 * scan + 1], 0.9 * sine(toBoardTime(times.first) + scan * 0.001), 0.08)
                << scan << ": the second channel comes a little later";
        }
        // The task was for 100 scans and they have been read, so one more gives no values and an
        // error instead of waiting for a scan that cannot come.
        EXPECT_TRUE(read(*task, 1, 2, status).empty());
        EXPECT_EQ(status.getCode(), -200278);
    }
}

TEST_F(Acquisition, WithoutAnEndLosesAndRepeatsNothing) {
    for (const tMechanism mechanism : {tMechanism::dma, tMechanism::interrupts}) {
        SCOPED_TRACE(i32(mechanism));
        plug();
        drive(0, ramp);
        tStatus2 status;
        auto task = makeTask({u"ai0"}, status);
        setClock(*task, 1000.0, kContinuous, 100, status);
        task->set(kAITransferMechanism, u"ai0", mechanism, status);
        task->start(status);
        std::vector<double> all;
        // The check of the status ends the loop on an error; without it, empty reads would repeat
        // forever. Reads of 70 scans do not line up with a round buffer size: with 1000 scans, for
        // example, the fifteenth read would cover 980 to 1049 and cross the end of the buffer.
        while (all.size() < 4500 && status.getCode() == 0) { // more than four buffers
            const auto some = read(*task, 70, 1, status);
            all.insert(all.end(), some.begin(), some.end());
        }
        ASSERT_EQ(status.getCode(), 0);
        // Neighbours have to be 1 ms apart, so a lost scan shows as 0.002 and a repeated one as 0.
        // Adding 10 before fmod covers the wrap of the ramp: from 9.9995 to 0.0005 the difference
        // is -9.999, which becomes 0.001. Two steps are allowed because both values are rounded to
        // codes.
        for (std::size_t i = 1; i < all.size(); ++i)
            ASSERT_NEAR(std::fmod(all[i] - all[i - 1] + 10.0, 10.0), 0.001, 2 * kStep) << i;

        // In these three seconds 3000 scans arrive that nobody reads, more than the buffer can
        // keep.
        clock.sleep(3'000'000'000);
        EXPECT_TRUE(read(*task, 10, 1, status).empty()) << "rather nothing than wrong data";
        EXPECT_EQ(status.getCode(), -200010);
        ASSERT_TRUE(status.getDescription());
        // The code alone would not tell the user what to change; the description has to name the
        // buffer size as the attribute concerned.
        const auto* attribute =
            castTo<nZVMDBG100::tPropertyIDReportable>(status.getDescription()->find(tReportKey::attributeID));
        ASSERT_TRUE(attribute);
        EXPECT_EQ(attribute->getAttributeID(), kInputBufferSize);
    }
}

TEST_F(Acquisition, OfSinglePointsGivesThemOneByOneAndReportsALateRead) {
    plug();
    drive(0, ramp);
    tStatus2 status;
    auto task = makeTask({u"ai0"}, status);
    setClock(*task, 100.0, kSinglePoint, 100, status);
    task->set(kNextSampleWaitFlag, 1u, status); // late reads are reported
    task->set(kNextSampleWaitCount, 10u, status);
    task->start(status);
    // The ramp stays between 0 and 10, so a negative value marks that there is no earlier point to
    // compare with.
    double last = -1.0;
    for (int i = 0; i < 20; ++i) {
        const auto value = read(*task, 1, 1, status);
        ASSERT_EQ(status.getCode(), 0) << i;
        if (last >= 0.0) { EXPECT_NEAR(std::fmod(value.at(0) - last + 10.0, 10.0), 0.01, 2 * kStep) << i; }
        last = value.at(0);
    }
    // 35 ms are more than three periods of the 100 Hz clock, so the next read comes too late for
    // its point.
    clock.sleep(35'000'000);
    read(*task, 1, 1, status);
    // The sign tells an error from a warning, and either counts as a report here.
    EXPECT_EQ(std::abs(status.getCode()), 209800);
}

TEST_F(Acquisition, KeepsReservedOnlyWhatItsWayOfReadingNeeds) {
    plug();
    tStatus2 status;
    auto task = makeTask({u"ai0"}, status);
    // Names what the task has reserved, without namespaces: rfind gives npos if there is no colon,
    // and npos + 1 is 0, which keeps the whole name. A supervisor in the process of the user gets
    // " here" appended, so a class that exists on both sides makes two entries of the set.
    const auto getReserved = [&] {
        std::set<std::string> names;
        for (const auto& primitive : task->getPrimitives())
            names.insert(primitive.supervisorClass.substr(primitive.supervisorClass.rfind(':') + 1) +
                         (primitive.environment.kind == tEnvironmentID::kProcess ? " here" : ""));
        return names;
    };
    const std::set<std::string> always{"tBaseAIScanningFrontEndSupervisor", "tBaseAI_ADCSupervisor",
                                       "tBaseAIDeviceFIFOSupervisor", "tBaseAISubsystemSupervisor",
                                       "tBaseAITimingControllerSupervisor"};
    const auto with = [&](std::set<std::string> more) {
        more.insert(always.begin(), always.end());
        return more;
    };
    const auto single = with({"tAIImmediateTransferSupervisor", "tAIImmediateTransferSupervisor here"});
    const std::set<std::string> stream{"tBufferInputStreamUserModeSupervisor here",
                                       "tBufferInputStreamKernelModeSupervisor"};
    // Changes the same task to another way of reading, commits it and returns what is reserved
    // then. Routes are left out, as the expected sets do not list them.
    const auto reservedFor = [&](tSampleTimingType timing, tAcquisitionType acquisition,
                                 std::optional<tMechanism> mechanism) {
        task->set(kTimingType, timing, status);
        task->set(kAcquisitionType, acquisition, status);
        // Without a mechanism the attribute goes back to its default; otherwise the interrupts of
        // an earlier call would still be in force.
        if (mechanism)
            task->set(kAITransferMechanism, u"ai0", *mechanism, status);
        else
            castTo<tAttribute<i32>>(task->getAttribute(kAITransferMechanism, u"ai0", status))->restoreDefault(status);
        task->commit(status);
        EXPECT_EQ(status.getCode(), 0);
        auto names = getReserved();
        std::erase_if(names, [](const std::string& name) { return name.find("Route") != name.npos; });
        return names;
    };
    constexpr auto onDemand = tSampleTimingType::onDemand;
    auto byDMA = with(stream), byInterrupts = with(stream);
    byDMA.insert("tBaseAI_DMATransferSupervisor");
    byInterrupts.insert("tBaseAIInterruptTransferSupervisor");
    const auto onePoint = with(
        {"tAIImmediateDMATransferSupervisor", "tAIImmediateDMATransferSupervisor here", "tBaseAI_WFNSCSupervisor"});
    // Each call starts from what the one before left, so a supervisor that is not given back shows
    // up as an extra name. The second round adds the change from a continuous task by interrupts
    // back to reading on demand.
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(reservedFor(onDemand, kFinite, {}), single);
        EXPECT_EQ(reservedFor(kClocked, kFinite, {}), byDMA);
        EXPECT_EQ(reservedFor(kClocked, kFinite, tMechanism::interrupts), byInterrupts);
        EXPECT_EQ(reservedFor(onDemand, kFinite, {}), single);
        EXPECT_EQ(reservedFor(kClocked, kSinglePoint, {}), onePoint);
        EXPECT_EQ(reservedFor(kClocked, kContinuous, tMechanism::interrupts), byInterrupts);
    }
}

TEST_F(Acquisition, IsUncommittedInReverseOrder) {
    plug();
    tStatus2 status;
    for (const tSampleTimingType timing : {tSampleTimingType::onDemand, kClocked}) {
        auto task = makeTask({u"ai0"}, status);
        task->set(kTimingType, timing, status);
        // The task is verified but not committed: the operations are gathered into lists and
        // compared, not carried out here.
        task->verify(status);
        nZVMEL200::tControlOperations commit, uncommit;
        auto* provider = task->queryExpert<iControlProviderExpert>(status);
        provider->addCommitControlOperations(commit, status);
        provider->addUncommitControlOperations(uncommit, status);
        ASSERT_EQ(status.getCode(), 0);
        ASSERT_EQ(commit.list.size(), uncommit.list.size());
        // With one operation or none, the order could not be told from its reverse.
        ASSERT_GT(commit.list.size(), 2u);
        // The first operation to commit is matched with the last to uncommit: of three, 0 goes
        // with 2, 1 with 1 and 2 with 0.
        for (std::size_t i = 0; i < commit.list.size(); ++i)
            EXPECT_EQ(commit.list[i].primitiveID, uncommit.list[commit.list.size() - 1 - i].primitiveID) << i;
    }
}

TEST_F(Acquisition, ObeysTriggersAndExternalClocks) {
    using nSimulation::highBetween, nSimulation::highFrom, nSimulation::square;
    constexpr u32 kTrigger = 0x70B8; // with a comparator
    using enum tTriggerType;
    const auto text = [](const char16_t* name) { return tCaseInsensitiveBasicString(name); };
    // Plugs a new board for a scenario, makes a finite task at 1 kHz and lets prepare add triggers
    // or another clock before the start. The moments come back in seconds since just before
    // prepare ran. This relies on the time of the board staying below 10 s, since the ramp wraps
    // there while now does not.
    const auto acquire = [&](auto prepare, u32 scans, std::vector<double>& moments) {
        plug(kTrigger);
        drive(0, ramp);
        tStatus2 status;
        auto task = makeTask({u"ai0"}, status);
        setClock(*task, 1000.0, kFinite, scans, status);
        // Taken before the start, so that edges planned relative to it still lie ahead when the
        // task begins to wait for them.
        const double now = board->getTime();
        prepare(*task, now, status);
        task->start(status);
        EXPECT_EQ(status.getCode(), 0);
        moments = read(*task, scans, 1, status);
        EXPECT_EQ(status.getCode(), 0);
        for (double& moment : moments) moment -= now;
        return moments.size() == scans;
    };
    std::vector<double> scans;
    constexpr double kExact = 2 * kStep;

    ASSERT_TRUE(acquire(
        [&](tMeasurementTask& task, double now, tStatus2& status) {
            board->terminals.drive(u"TXF0", highFrom(now + 0.25));
            task.set(kStartTriggerType, digitalEdge, status);
            task.set(kStartTriggerDigitalSource, text(u"TXF0"), status);
        },
        50, scans));
    EXPECT_NEAR(scans.front(), 0.25, kExact) << "digital start trigger";
    // The last of 50 scans comes 49 periods after the first: 0.25 + 0.049 = 0.299.
    EXPECT_NEAR(scans.back(), 0.299, kExact);

    ASSERT_TRUE(acquire(
        [&](tMeasurementTask& task, double now, tStatus2& status) {
            task.set(kStartTriggerType, analogEdge, status);
            task.set(kStartTriggerAnalogSource, text(u"ai0"), status);
            // The level is in volts, but the ramp reaches now + 0.5 volts just when half a second
            // has passed.
            task.set(kStartTriggerAnalogLevel, now + 0.5, status);
        },
        50, scans));
    EXPECT_NEAR(scans.front(), 0.5, 0.03) << "analog start trigger: the comparator has steps of 20 mV";

    ASSERT_TRUE(acquire(
        [&](tMeasurementTask& task, double now, tStatus2& status) {
            board->terminals.drive(u"TXF1", highFrom(now + 0.4));
            task.set(kReferenceTriggerType, digitalEdge, status);
            task.set(kReferenceTriggerDigitalSource, text(u"TXF1"), status);
            task.set(kPretriggerSamples, 30u, status);
        },
        50, scans));
    // With 30 scans before the trigger, index 30 is the first one after it. The scan clock does
    // not wait for the edge, so that scan may come up to one period, 1 ms, later.
    EXPECT_NEAR(scans[30], 0.4, 0.001 + kExact) << "reference trigger";
    EXPECT_NEAR(scans[30] - scans[0], 0.03, kExact);
    // From index 30 to 49 there are 19 periods; a gap at the trigger would make this longer.
    EXPECT_NEAR(scans[49] - scans[30], 0.019, kExact);

    ASSERT_TRUE(acquire(
        [&](tMeasurementTask& task, double now, tStatus2& status) {
            board->terminals.drive(u"TXF2", highBetween(now + 0.01, now + 0.2));
            task.set(kPauseTriggerType, digitalLevel, status);
            task.set(kPauseTriggerDigitalSource, text(u"TXF2"), status);
        },
        50, scans));
    // The pause lasts from 0.01 to 0.2, so about ten scans come before it and the rest after it.
    // No moment may lie in between, and the last one has to show that the task went on.
    for (const double moment : scans) EXPECT_TRUE(moment < 0.01 + kExact || moment > 0.2 - kExact) << moment;
    EXPECT_GT(scans.back(), 0.2) << "pause trigger";

    ASSERT_TRUE(acquire(
        [&](tMeasurementTask& task, double now, tStatus2& status) {
            board->terminals.drive(u"TXF3", square(200.0, now + 0.1));
            task.set(kSampleClockSource, text(u"TXF3"), status);
        },
        50, scans));
    // The scans follow the 200 Hz of the terminal and not the 1000 Hz set before: scan i comes at
    // 0.1 + i * 0.005, the last at 0.345.
    for (u32 i = 0; i < 50; ++i) EXPECT_NEAR(scans[i], 0.1 + i / 200.0, kExact) << "external clock";
}

TEST_F(Acquisition, ScalesEachScanWithItsOwnRange) {
    for (const bool isClocked : {true, false}) {
        plug();
        drive(0, nSimulation::constant(0.7));
        tStatus2 status;
        auto task = makeTask({u"ai0"}, status);
        if (isClocked) setClock(*task, 1000.0, kContinuous, 100, status);
        task->start(status);
        ASSERT_EQ(read(*task, 10, 1, status).size(), 10u);
        // 0.7 V fits into each of these ranges, so the expected value stays the same while the
        // codes change. Scaled with the wrong range, a scan would be far off: a code taken at 1 V
        // and scaled for 10 V would read 7 V.
        for (const double range : {1.0, 5.0, 10.0, 1.0}) {
            // At 1 kHz about 20 scans are taken in each range before the next change and wait
            // unread, so the read of 200 scans below goes through data of several ranges.
            clock.sleep(20'000'000);
            task->set(kRangeLow, u"ai0", -range, status);
            task->set(kRangeHigh, u"ai0", range, status);
            ASSERT_EQ(status.getCode(), 0) << range;
        }
        for (const double value : read(*task, 200, 1, status)) ASSERT_NEAR(value, 0.7, kStep);
        EXPECT_EQ(status.getCode(), 0);
    }
}

TEST_F(Acquisition, MovesAChannelToAnotherInputBeforeAndWhileItRuns) {
    plug();
    drive(0, nSimulation::constant(1.0));
    drive(2, nSimulation::constant(2.0));
    tStatus2 status;
    auto task = makeTask({u"ai0"}, status);
    setClock(*task, 1000.0, kContinuous, 100, status);
    // Only the input changes. The channel is still called ai0 in the task, which is why later
    // calls address it by that name.
    task->set(kPhysicalChannel, u"ai0", tCaseInsensitiveBasicString(u"Dev1/ai2"), status);
    task->start(status);
    EXPECT_NEAR(read(*task, 1, 1, status).at(0), 2.0, kStep);
    task->set(kPhysicalChannel, u"ai0", tCaseInsensitiveBasicString(u"ai0"), status);
    // Scans taken from the former input may still be waiting in the buffer, so just the last of
    // the ten is compared.
    EXPECT_NEAR(read(*task, 10, 1, status).back(), 1.0, kStep);
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Acquisition, LetsItsUserWaitForTheNextSampleClock) {
    plug();
    tStatus2 status;
    auto task = makeTask({u"ai0"}, status);
    setClock(*task, 100.0, kSinglePoint, 100, status);
    task->start(status);
    auto* const next = task->queryExpert<nZVMEL200::iWaitForNextSampleClockExpert>(status);
    ASSERT_TRUE(next);
    double last = 0.0;
    for (int i = 0; i < 5; ++i) {
        EXPECT_FALSE(next->waitForNextSampleClock(1.0, status)) << "in time";
        const double now = board->getTime();
        // The first wait begins at an arbitrary point of the period, so distances are checked from
        // the second on: 10 ms at 100 Hz.
        if (i > 0) { EXPECT_NEAR(now - last, 0.01, 0.001); }
        last = now;
    }
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(Acquisition, AWaitForASampleClockThatDoesNotComeEndsWithItsTimeout) {
    plug();
    tStatus2 status;
    auto task = makeTask({u"ai0"}, status);
    setClock(*task, 100.0, kSinglePoint, 100, status);
    // Nothing drives this terminal yet, so no sample clock comes and the waits run into their
    // timeouts.
    task->set(kSampleClockSource, tCaseInsensitiveBasicString(u"TXF0"), status);
    // The second pass commits the task again after uncommit, so the timeouts have to hold for a
    // new runtime too.
    for (int commits = 0; commits < 2; ++commits) {
        task->start(status);
        auto* const next = task->queryExpert<nZVMEL200::iWaitForNextSampleClockExpert>(status);
        ASSERT_EQ(status.getCode(), 0);
        // Covers a timeout that stays the same, one that grows and one that shrinks again; a wait
        // that kept the previous value would fail the check of the elapsed time.
        for (const double timeout : {0.5, 0.5, 1.0, 0.5}) {
            tStatus2 outcome;
            raise(outcome, kAboveSettlingRate); // an earlier warning changes nothing
            const double before = board->getTime();
            EXPECT_FALSE(next->waitForNextSampleClock(timeout, outcome));
            EXPECT_EQ(outcome.getCode(), -200475);
            EXPECT_NEAR(board->getTime() - before, timeout, 1e-3);
        }
        // The last wait succeeds, with a timeout that the next runtime has to be told again.
        board->terminals.drive(u"TXF0", nSimulation::square(100.0, board->getTime() + 1e-3));
        EXPECT_FALSE(next->waitForNextSampleClock(0.5, status));
        // Ends the square wave, as the waits of the next pass have to find no clock again.
        board->terminals.setLevel(u"TXF0", false);
        task->uncommit(status);
    }
}

TEST_F(Acquisition, ConnectsTheResistorThatAllChannelsOfTheAnalyzerAgreeOn) {
    constexpr u32 kLabBoard = 0x73E7;
    plug(kLabBoard);
    tStatus2 status;
    auto task = makeTask({u"_dutPos", u"_base"}, status);
    // Both channels ask for the same resistor, which lets them share a single connection.
    for (const char16_t* channel : {u"_dutPos", u"_base"}) task->set(kInputShunt, channel, 100.0, status);
    task->commit(status);
    ASSERT_EQ(status.getCode(), 0);
    const auto* connection = board->router.find(std::u16string(nTerminals::kLabAnalyzerShunt));
    ASSERT_TRUE(connection);
    EXPECT_EQ(connection->source.name, nTerminals::kLabShuntB);
    task->uncommit(status);
    // The other channel still asks for 100, so the two no longer agree and the commit has to fail.
    task->set(kInputShunt, u"_base", 1.0, status);
    task->commit(status);
    EXPECT_EQ(status.getCode(), -200128);
}

TEST_F(Acquisition, ReadsOnTheKernelSideWhenTheUserWantsIt) {
    plug();
    drive(0, nSimulation::constant(2.5));
    tStatus2 status;
    auto task = makeTask({u"ai0"}, status);
    task->set(kAIMemoryMapped, u"ai0", 0u, status);
    task->start(status);
    EXPECT_NEAR(read(*task, 1, 1, status).at(0), 2.5, kStep);
    // The voltage would be the same either way; that no registers are mapped is what shows that
    // the read went through the kernel side.
    EXPECT_EQ(board->slot->getMappings(), 0) << "nothing else touches the registers";
}

}
}
