// Output tasks from end to end: what appears at the terminals of a simulated board, and when.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/experts/timing_expert.h"
#include "framework/status/catalogue/output.h"
#include "framework/streaming/buffer_stream_settings.h"
#include "framework/tasks/device_reset.h"
#include "tests/allocations.h"
#include "tests/plugin/analog_output/output_task.h"

#include <numeric>

namespace nZVQLX100 {
namespace {

using tValues = std::vector<double>;

// 20 / 65536 is about 0.000305, the step that results when a span of 20 is divided into 16-bit
// codes. It serves as the tolerance when output values are compared.
constexpr double kOneCode = 20.0 / 65536;

// Holds the task under test on a simulated board. A test calls make, writes, takes the origin from
// start, lets time pass and then compares the recorded updates with a list of times and values.
// The status is shared by all these helpers, so an expected error has to be removed with takeCode
// before the next step.
class Generation : public OutputBoard {
  protected:
    // Can be called again within a test, as the loops over products do. The old task is destroyed
    // before another board is plugged in. Channels keep the order given here, which is also the
    // order of the values within a scan.
    void make(u32 productID, std::initializer_list<const char16_t*> channels = {u"ao0"}) {
        task.reset();
        plug(productID);
        watch();
        task = makeTask(channels, status);
    }
    // Gives the number of scans accepted, not of values: four values for two channels count as 2.
    u32 write(const tValues& values) { return task->write(values, 1000, status); }
    // Leaves an empty status behind, so that the next step starts without the error. Whatever else
    // is wanted from the status, such as the attributes it names, has to be read first.
    i32 takeCode() { return std::exchange(status, {}).getCode(); }
    // Gives the time of the start.
    double start() {
        // The time is taken after the start has returned, in seconds. It is the origin to which
        // expectUpdates relates the recorded times.
        task->start(status);
        return board->getTime();
    }
    // Of one output, in milliseconds from that moment.
    void expectUpdates(u32 output, double origin, const tValues& times, const tValues& values) {
        // An error left in the status ends the comparison at once. The values repeat as often as
        // the times require: seven times with the values 1, 2, 3 expect 1, 2, 3, 1, 2, 3, 1. The
        // number of updates must match exactly, so a surplus one fails as well. An ASSERT leaves
        // just this helper, and the test goes on after it.
        ASSERT_EQ(textOf(status), "");
        std::vector<tUpdate> own;
        std::ranges::copy_if(updates, std::back_inserter(own),
                             [&](const tUpdate& one) { return one.output == output; });
        ASSERT_EQ(own.size(), times.size());
        for (std::size_t i = 0; i < own.size(); ++i) {
            // Seconds become milliseconds here, and the tolerance of 5e-4 is therefore half a
            // microsecond.
            ASSERT_NEAR((own[i].time - origin) * 1e3, times[i], 5e-4) << i;
            ASSERT_NEAR(own[i].value, values[i % values.size()], kOneCode) << i;
        }
    }
    static tValues everyMillisecond(std::size_t count) {
        tValues times(count);
        std::iota(times.begin(), times.end(), 0.0);
        return times;
    }

    // A member of the derived class, so it is destroyed before the board that the base class
    // holds.
    std::unique_ptr<tMeasurementTask> task;
};

TEST_F(Generation, EveryBoardWritesOnDemand) {
    for (const tDeviceDescriptor& each : nBoards::getDeviceDescriptors()) {
        if (!each.analogOutput) continue;
        SCOPED_TRACE(each.productID);
        // The channels are in reverse order to show that values follow the order in the task: the
        // last scan gives 0.25 of the highest value to ao1 and 0.6 to ao0.
        make(each.productID, {u"ao1", u"ao0"});
        const double highest = each.analogOutput->highest;
        EXPECT_EQ(write({0.0, 0.0, 0.25 * highest, 0.6 * highest}), 2u);
        // The outputs are read after the task is gone: they have to keep their last values, while
        // nothing may remain held on the board.
        task.reset();
        ASSERT_EQ(textOf(status), "");
        EXPECT_NEAR(getOutput(1), 0.25 * highest, highest / 32768);
        EXPECT_NEAR(getOutput(0), 0.6 * highest, highest / 32768);
        EXPECT_EQ(board->getHeldCount(), 0u);
    }
}

// The first write commits the task and may allocate and send requests. The second has to do
// without either, which is why the requests are counted, and the failing allocation is set up,
// between the two.
TEST_F(Generation, AWriteToACommittedTaskAllocatesAndAsksNothing) {
    for (const u32 productID : {kPlugIn, kUSB}) {
        plug(productID);
        task = makeTask({u"ao0", u"ao1"}, status);
        const double values[]{1.25, 2.5};
        task->write(values, 0, status);
        const std::size_t requests = board->log.getRequests().size();
        const tFailingAllocation failure(0);
        task->write(values, 0, status);
        EXPECT_FALSE(failure.hasHappened());
        EXPECT_EQ(board->log.getRequests().size(), requests);
    }
}

// The same task goes through three stages: with an output it refuses to read, with an input added
// it is refused for mixing channel types, and with the output removed it refuses to write.
TEST_F(Generation, ATaskEitherReadsOrWrites) {
    make(kPlugIn);
    double value = 0.0;
    task->commit(status);
    task->read(1, 0, {&value, 1}, nullptr, status);
    EXPECT_EQ(takeCode(), -200455);
    task->addChannel(deviceName + u"/ai0", u"in", status);
    write({1.0, 1.0});
    EXPECT_EQ(getAttributesNamedIn(status), std::vector<u32>{kChannelType});
    EXPECT_EQ(takeCode(), -200106);
    task->removeChannel(u"ao0", status);
    write({1.0});
    EXPECT_EQ(takeCode(), -200455);
}

// The first task holds ao0 and the clock. Another can still write to ao1 on demand, but fails once
// it wants the clock too. When the first is gone, the task with both channels can commit, which
// also shows that the failed commit of the other did not keep ao1.
TEST_F(Generation, DACsAndTheClockBelongToOneTask) {
    for (const u32 productID : {kPlugIn, kUSB}) {
        make(productID);
        setClock(*task, 0, 0, status);
        task->commit(status);
        const auto same = makeTask({u"ao1", u"ao0"}, status), other = makeTask({u"ao1"}, status);
        same->commit(status);
        EXPECT_EQ(takeCode(), -50006);
        other->write(tValues{2.5}, 0, status);
        EXPECT_EQ(getOutput(1), 2.5);
        setClock(*other, 0, 0, status);
        other->commit(status);
        EXPECT_EQ(takeCode(), -50006);
        task.reset();
        same->commit(status);
        EXPECT_EQ(takeCode(), 0);
    }
}

struct tPath {
    const char* name;
    u32 product;
    tMechanism mechanism;

    // GoogleTest finds this overload by the type of its argument and uses it to print the
    // parameter; otherwise it would show the bytes of the struct.
    friend void PrintTo(const tPath& path, std::ostream* target) { *target << path.name; }
};

// With two channels, and a buffer of three scans.
class Buffered : public Generation, public testing::WithParamInterface<tPath> {
  protected:
    // GoogleTest sets the parameter before it constructs the fixture, so GetParam can be used
    // here. As ao1 comes first in the task, the first value of each pair goes to output 1 and the
    // second to output 0.
    Buffered() {
        make(GetParam().product, {u"ao1", u"ao0"});
        for (const char16_t* channel : {u"ao0", u"ao1"})
            task->set(kAOTransferMechanism, channel, GetParam().mechanism, status);
    }

    // Output 1 gets 1, 2, 3 and output 0 the same with a minus sign, so channels that were swapped
    // would show.
    const tValues waveform{1, -1, 2, -2, 3, -3};
};
// The last argument turns the names into parts of the test names, for which GoogleTest demands
// that they are unique and consist of letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(, Buffered,
                         testing::Values(tPath{"DMA", kPlugIn, tMechanism::dma},
                                         tPath{"Interrupts", kPlugIn, tMechanism::interrupts},
                                         tPath{"USB", kUSB, tMechanism::usb},
                                         tPath{"SmallUSB", kSmallUSB, tMechanism::usb}),
                         [](const auto& path) { return path.param.name; });

TEST_P(Buffered, AFiniteWaveformEndsWithItsLastUpdateAndCanBeRepeatedOrReplaced) {
    // A buffer of 3 scans and 7 samples per channel, so the waveform has to repeat and stop within
    // its third pass: 1, 2, 3, 1, 2, 3, 1.
    setClock(*task, 3, 7, status);
    EXPECT_EQ(write(waveform), 3u);
    for (const bool isReplaced : {false, false, true}) {
        // Two scans in a buffer of three: the repetition follows what was written, so 5, 6, 5, 6,
        // 5, 6, 5 is expected without a gap or an old value in the third place.
        if (isReplaced) write({5, -5, 6, -6});
        updates.clear();
        const double origin = start();
        // The seventh update is due at 6 ms, so this wait runs out before the end.
        task->waitUntilDone(2, status);
        EXPECT_EQ(takeCode(), -88700);
        task->waitUntilDone(100, status);
        // Gives surplus updates time to appear; expectUpdates would count them.
        pass(20);
        expectUpdates(1, origin, everyMillisecond(7), isReplaced ? tValues{5, 6} : tValues{1, 2, 3});
        expectUpdates(0, origin, everyMillisecond(7), isReplaced ? tValues{-5, -6} : tValues{-1, -2, -3});
        // The generation is complete but not stopped, and a write is refused in that state. The
        // stop below makes the task ready for the next round, which repeats the waveform without a
        // new write.
        write({1, 1});
        EXPECT_EQ(takeCode(), -200278);
        task->stop(status);
    }
}

TEST_P(Buffered, AContinuousWaveformRepeatsUntilTheStop) {
    setClock(*task, 3, 0, status);
    for (const u32 onboardOnly : {0, 1}) {
        for (const char16_t* channel : {u"ao0", u"ao1"}) task->set(kAOOnboardMemoryOnly, channel, onboardOnly, status);
        write(waveform);
        updates.clear();
        const double origin = start();
        // Updates fall on 0, 1, up to 9 ms, which makes ten. Ending halfway between two of them
        // keeps the count clear.
        pass(9.5);
        const auto stream = getSettings<nZVLMSRL100::tBufferOutputStreamUserModeFields>(*task, "UserModeSettings");
        tFixedSizeControlParameterBlock count(8);
        // With onboard memory only, no one answers the request for the produced count and the
        // block keeps its 0; otherwise it reports the ten scans.
        EXPECT_EQ(task->control({stream.producedPrimitiveID, stream.producedRequest}, nullptr, &count, status),
                  !onboardOnly);
        EXPECT_EQ(count.readU32(status), onboardOnly ? 0u : 10u);
        if (onboardOnly) {
            // A waveform that repeats from onboard memory can't be changed while it runs. The
            // refusal must not disturb the updates that are compared below.
            write({4, -4});
            EXPECT_EQ(takeCode(), -200557);
        }
        task->stop(status);
        pass(5);
        expectUpdates(1, origin, everyMillisecond(10), {1, 2, 3});
    }
}

// The new waveform takes over at the end of a pass, never within one: written after 3.5 ms, it
// first appears at 6 ms, when the second 1, 2, 3 is complete.
TEST_P(Buffered, AWaveformIsReplacedWhileItRepeats) {
    setClock(*task, 3, 0, status);
    write(waveform);
    const double origin = start();
    pass(3.5);
    EXPECT_EQ(write({5, -5, 6, -6, 7, -7}), 3u);
    // The write may take some of the board's time, so the wait is measured from the origin. It
    // ends at 11.5 ms, after the twelfth update.
    pass(11.5 - (board->getTime() - origin) * 1e3);
    expectUpdates(1, origin, everyMillisecond(12), {1, 2, 3, 1, 2, 3, 5, 6, 7, 5, 6, 7});
}

TEST_P(Buffered, WithoutRegenerationNothingIsLostOrRepeated) {
    setClock(*task, 8, 0, status);
    task->set(kRegenerationMode, tRegenerationMode{10381}, status);
    tValues ramp, scans;
    // One channel gets the ramp 0, 0.1, up to 4.9 and the other zeros; emplace_back returns the
    // new element, so both vectors grow in one step.
    for (int i = 0; i < 50; ++i) scans.insert(scans.end(), {ramp.emplace_back(0.1 * i), 0.0});
    // 16 values are 8 scans, which fill the buffer before the start. The other 42 scans fit in
    // only as updates make room, so the second write has to wait for the running task.
    task->write(std::span(scans).first(16), 0, status);
    const double origin = start();
    EXPECT_EQ(task->write(std::span(scans).subspan(16), 1000, status), 42u);
    pass(20);
    expectUpdates(1, origin, everyMillisecond(50), ramp);

    // After 50 updates there is nothing left to put out. From then on both a write and a wait
    // report the same error, and the output stays at the last value, 0.1 * 49 = 4.9. A stop clears
    // this state and the task can be used again.
    write({0, 0});
    EXPECT_EQ(getAttributesNamedIn(status), std::vector<u32>{kOutputBufferSize});
    EXPECT_EQ(takeCode(), -200010);
    task->waitUntilDone(0, status);
    EXPECT_EQ(takeCode(), -200010);
    EXPECT_NEAR(getOutput(1), 4.9, kOneCode);
    task->stop(status);
    write(waveform);
    updates.clear();
    const double again = start();
    pass(2.5);
    expectUpdates(1, again, everyMillisecond(3), {1, 2, 3});
}

// Two of three scans are in the buffer. The first refused block has one bad value in its second
// channel, the next has two scans where one fits, and {3} is half a scan. Had any part of them
// been stored, the final {3, -3} would not complete the sequence 1, 2, 3.
TEST_P(Buffered, ABlockThatIsRefusedChangesNothing) {
    setClock(*task, 3, 3, status);
    write({1, -1, 2, -2});
    for (const tValues& refused : {tValues{3, 10.5}, tValues{3, -3, 4, -4}}) {
        EXPECT_EQ(write(refused), 0u);
        EXPECT_EQ(takeCode(), -200077);
    }
    write({3});
    EXPECT_EQ(takeCode(), -50003);
    write({3, -3});
    const double origin = start();
    task->waitUntilDone(100, status);
    expectUpdates(1, origin, everyMillisecond(3), {1, 2, 3});
}

TEST_P(Buffered, AnInputOnTheOutputsClockReadsTheWaveformBack) {
    // Output 1 is wired to input 0, so the input reads what ao1 puts out.
    board->getAnalog().connect(1, 0);
    tMeasurementTask input;
    input.addChannel(deviceName + u"/ai0", u"in", status);
    input.set(kTimingType, tSampleTimingType::sampleClock, status);
    input.set(kSampleClockSource, u"ao/SampleClock", status);
    input.set(kAcquisitionType, tAcquisitionType::finite, status);
    input.set(kSamplesPerChannel, u64(300), status);
    // The input starts before the output so that it takes part from the first edge of the clock
    // they share. Scan 0 must already read 1: what an edge puts out is what the input sees for
    // that same edge.
    input.start(status);
    setClock(*task, 3, 300, status);
    write(waveform);
    start();
    clock.sleep(400'000'000); // both have to catch up
    tValues read(300);
    EXPECT_EQ(input.read(300, 100, read, nullptr, status), 300u);
    ASSERT_EQ(textOf(status), "");
    for (std::size_t i = 0; i < read.size(); ++i) ASSERT_NEAR(read[i], double(i % 3 + 1), 2 * kOneCode) << i;
}

// The change at 1.5 ms leaves the current period alone, so the third update still comes at 2 ms.
// From there the distance is 0.25 ms. The divisor follows from the timebase: 20 MHz / 4000 = 5000.
TEST_P(Buffered, TheRateChangesAtTheEndOfAPeriod) {
    setClock(*task, 3, 6, status);
    write(waveform);
    const double origin = start();
    pass(1.5);
    task->set(kSampleClockRate, 4000.0, status);
    EXPECT_EQ(task->get(kSampleClockDivisor, status), 5000u);
    task->waitUntilDone(100, status);
    expectUpdates(1, origin, {0, 1, 2, 2.25, 2.5, 2.75}, {1, 2, 3});
}

TEST_P(Buffered, TheWaveformOutlastsARateThatChangedWhileItRan) {
    setClock(*task, 3, 4, status);
    write(waveform);
    start();
    // The rate is changed while the task runs and the task is then stopped, so the next start has
    // to use the new rate with the waveform already written. Updates of the interrupted run are
    // dropped.
    const auto changeAndStop = [&](double rate) {
        task->set(kSampleClockRate, rate, status);
        task->stop(status);
        updates.clear();
    };
    const auto expectRun = [&](const tValues& times, const tValues& values) {
        const double origin = start();
        task->waitUntilDone(100, status);
        expectUpdates(1, origin, times, values);
    };
    changeAndStop(4000.0);
    expectRun({0, 0.25, 0.5, 0.75}, {1, 2, 3});

    changeAndStop(2000.0);
    task->verify(status);
    // The 11 is out of range, so the whole block is refused, and the run below must still show 1,
    // 2, 3.
    EXPECT_EQ(write({5, -5, 11, 0}), 0u);
    EXPECT_EQ(takeCode(), -200077);
    expectRun({0, 0.5, 1, 1.5}, {1, 2, 3});

    changeAndStop(1000.0);
    write({5, -5, 6, -6});
    expectRun({0, 1, 2, 3}, {5, 6});

    // Codes that were made for other settings are not put out.
    changeAndStop(2000.0);
    task->verify(status);
    // A lower maximum can lead to another output range, in which the stored codes would stand for
    // other values. The start must therefore fail before anything is put out.
    task->set(kOutputMaximum, u"ao1", 1.0, status);
    start();
    EXPECT_EQ(takeCode(), -50006);
    EXPECT_TRUE(updates.empty());
}

TEST_P(Buffered, TheWaveformOutlastsAChangeOfTimingOrTriggers) {
    setClock(*task, 3, 0, status);
    // The output is continuous, so the run is cut off 0.1 ms after the last expected time, before
    // the next update is due.
    const auto expectRun = [&](const tValues& times, const tValues& values) {
        updates.clear();
        const double origin = start();
        pass(times.back() + 0.1);
        task->stop(status);
        expectUpdates(1, origin, times, values);
    };
    write({1, -1, 2, -2});
    task->set(kSampleClockRate, 2000.0, status);
    // Two of three scans were written before the rate changed. This one has to be appended, not
    // taken as the start of a new waveform, so 1, 2, 3 comes out.
    write({3, -3}); // the rest of it
    task->set(kPauseTriggerType, tTriggerType::digitalLevel, status);
    expectRun({0, 0.5, 1, 1.5}, {1, 2, 3});

    task->set(kSampleClockRate, 4000.0, status);
    expectRun({0, 0.25, 0.5, 0.75}, {1, 2, 3});

    write(waveform);
    task->set(kSampleClockRate, 1000.0, status);
    write({5, -5, 6, -6}); // in place of a complete one
    expectRun({0, 1, 2, 3}, {5, 6});
}

TEST_P(Buffered, AfterTheWaveformWasDroppedTheStartFailsUntilTheNextWrite) {
    // Each case pairs a way to lose the waveform with the words that the error at the start must
    // contain. The second lowers the maximum relative to its present value, so it is a real change
    // again when the outer loop comes round.
    const std::pair<const char*, std::function<void()>> cases[]{
        {"uncommitted", [&] { task->uncommit(status); }},
        {"was changed",
         [&] { task->set(kOutputMaximum, u"ao0", task->get(kOutputMaximum, u"ao0", status) - 1, status); }},
        {"reset", [&] { nZVMEL200::resetDevice(proxyOf(*board), status); }}};
    for (const u64 samples : {0, 3})
        for (const auto& [reason, drop] : cases) {
            setClock(*task, 3, samples, status);
            write(waveform);
            drop();
            // The second attempt shows that a failed start doesn't use up the reason: it has to be
            // reported again until new values are written.
            for (int attempts = 0; attempts < 2; ++attempts) {
                start();
                EXPECT_NE(textOf(status).find(reason), std::string::npos) << textOf(status);
                EXPECT_EQ(takeCode(), -50006);
            }
            write({5, -5, 6, -6});
            updates.clear();
            const double origin = start();
            pass(2.5);
            task->stop(status);
            expectUpdates(1, origin, everyMillisecond(3), {5, 6});
        }
}

TEST_F(Generation, ARefusedAttributeOrChannelLeavesHardwareWaveformAndGroundAsTheyAre) {
    make(kPlugIn);
    setClock(*task, 2, 0, status);
    task->set(kOutputReferenceMayBeGround, u"ao0", 1u, status);
    write({2.5, 2.5});
    start();
    pass(1);
    task->stop(status);
    // Grounding the reference takes the output from 2.5 to 0. The refused rate and the channel
    // added twice must then leave the task committed, the output at 0 and the waveform ready for
    // another start.
    task->set(kOutputReferenceIsGround, u"ao0", 1u, status);
    task->set(kSampleClockRate, -1.0, status);
    EXPECT_EQ(takeCode(), -200077);
    task->addChannel(deviceName + u"/ao0", u"again", status);
    EXPECT_EQ(takeCode(), -200371);
    EXPECT_EQ(task->getState(), tTaskState::committed);
    EXPECT_EQ(getOutput(0), 0.0);
    start();
    EXPECT_EQ(takeCode(), 0);
}

// The 11 is in the second scan, yet not even the valid first scan may reach the outputs.
TEST_F(Generation, ARefusedValueChangesNoOutputOnDemand) {
    make(kPlugIn, {u"ao0", u"ao1"});
    EXPECT_EQ(write({1, 2, 3, 11}), 0u);
    EXPECT_EQ(takeCode(), -200077);
    EXPECT_TRUE(updates.empty());
}

TEST_F(Generation, AnInputsClockCanDriveTheOutputThatItReads) {
    make(kPlugIn);
    board->getAnalog().connect(0, 0);
    setClock(*task, 3, 0, status);
    task->set(kSampleClockSource, u"ai/SampleClock", status);
    write({1, 2, 3});
    // The output waits for the input's clock, so it is started first. Otherwise it could miss the
    // first edges, and read[0] would not be the first value of the waveform.
    start();
    tMeasurementTask input;
    input.addChannel(deviceName + u"/ai0", u"in", status);
    input.set(kTimingType, tSampleTimingType::sampleClock, status);
    input.start(status);
    clock.sleep(50'000'000);
    tValues read(20);
    input.read(20, 100, read, nullptr, status);
    ASSERT_EQ(textOf(status), "");
    for (std::size_t i = 0; i < read.size(); ++i) ASSERT_NEAR(read[i], double(i % 3 + 1), 2 * kOneCode) << i;
}

TEST_F(Generation, TriggersAndExternalClocksDecideOnTheTimes) {
    using nSimulation::highBetween, nSimulation::highFrom, nSimulation::square;
    const struct {
        const char* name;
        // Gets the origin in seconds and builds its signals relative to it, while the expected
        // times are in milliseconds from the same moment.
        std::function<void(double)> setUp;
        tValues times;
    } cases[]{
        {"start trigger with a delay",
         [&](double origin) {
             // The edge comes at 5 ms and the delay adds 2.5 ms, so the first update is at 7.5 ms.
             task->set(kStartTriggerType, tTriggerType::digitalEdge, status);
             task->set(kStartDelayUnits, tDigitalWidthUnits::seconds, status);
             task->set(kStartDelay, 0.0025, status);
             board->terminals.drive(u"TXF6", highFrom(origin + 0.005));
         },
         {7.5, 8.5, 9.5, 10.5}},
        {"analog start trigger",
         [&](double origin) {
             // The signal rises by 1 per millisecond from 0 and so crosses the level of 2.5 after
             // 2.5 ms.
             task->set(kStartTriggerType, tTriggerType::analogEdge, status);
             task->set(kStartTriggerAnalogLevel, 2.5, status);
             board->getAnalog().drive(nSimulation::kFirstTriggerInput,
                                      [=](double time) { return (time - origin) * 1000; });
         },
         {2.5, 3.5, 4.5, 5.5}},
        {"pause trigger",
         [&](double origin) {
             // The pause from 1.5 to 4.5 ms suppresses the edges at 2, 3 and 4 ms. They don't
             // count as samples: the four updates come at 0, 1, 5 and 6 ms.
             task->set(kPauseTriggerType, tTriggerType::digitalLevel, status);
             board->terminals.drive(u"TXF1", highBetween(origin + 0.0015, origin + 0.0045));
         },
         {0, 1, 5, 6}},
        {"falling edges of an external clock",
         [&](double origin) {
             // 250 Hz is a period of 4 ms. High from 1 ms for half a period, the signal falls at 3
             // ms and every 4 ms after that.
             task->set(kSampleClockSource, u"TXF3", status);
             task->set(kSampleClockEdge, tEdge::falling, status);
             board->terminals.drive(u"TXF3", square(250, origin + 0.001));
         },
         {3, 7, 11, 15}},
        {"slow timebase",
         [&](double) {
             // 200 ticks of 100 kHz are 2 ms. The first update comes two ticks, or 0.02 ms, after
             // the start.
             task->set(kTimebaseSource, u"100kHzTimebase", status);
             task->set(kSampleClockDivisor, 200u, status);
         },
         {0.02, 2.02, 4.02, 6.02}},
    };
    for (const u32 productID : {kBest, kBestUSB})
        for (const auto& [name, setUp, times] : cases) {
            SCOPED_TRACE(name);
            make(productID);
            setClock(*task, 2, 4, status);
            // Taken before setUp, as the driven signals depend on it; the time that start returns
            // is not used here.
            const double origin = board->getTime();
            setUp(origin);
            write({1, 2});
            start();
            task->waitUntilDone(100, status);
            expectUpdates(0, origin, times, {1, 2});
        }
}

// 20 MHz / 8 ticks is 2.5 MHz, the highest rate for two channels. 2.9 MHz is refused even while
// running, and the next start must still find the 2.5 MHz accepted before.
TEST_F(Generation, ARunningTaskRefusesARateThatItsNextStartWouldRefuse) {
    make(kUSB, {u"ao0", u"ao1"}); // which take 8 ticks of 20 MHz
    setClock(*task, 2, 0, status);
    write({1, 2});
    start();
    task->set(kSampleClockRate, 2.5e6, status);
    EXPECT_EQ(textOf(status), "");
    task->set(kSampleClockRate, 2.9e6, status);
    EXPECT_EQ(takeCode(), -200490);
    task->stop(status);
    start();
    EXPECT_EQ(task->get(kSampleClockRate, status), 2.5e6);
    EXPECT_TRUE(status.isNotFatal()) << textOf(status);
}

// A new rate has to be turned into a divisor. That fails while just the source of the timebase is
// given; once its rate is known to be 1 MHz, 5000 Hz gives 1e6 / 5000 = 200.
TEST_F(Generation, ARunningTaskChangesItsRateOnlyWhenThatOfTheTimebaseIsKnown) {
    for (const u32 productID : {kPlugIn, kUSB}) {
        make(productID);
        board->terminals.drive(u"TXF0", nSimulation::square(1e6, board->getTime()));
        setClock(*task, 2, 0, status);
        task->set(kTimebaseSource, u"TXF0", status);
        task->set(kSampleClockDivisor, 100u, status);
        write({1, 2});
        start();
        task->set(kSampleClockRate, 5000.0, status);
        EXPECT_EQ(takeCode(), -200557);

        task->stop(status);
        task->set(kTimebaseRate, 1e6, status);
        start();
        task->set(kSampleClockRate, 5000.0, status);
        EXPECT_EQ(task->get(kSampleClockDivisor, status), 200u);
        EXPECT_EQ(textOf(status), "");
    }
}

TEST_F(Generation, WithoutABufferEachValueWaitsForTheSampleClock) {
    for (const u32 productID : {kPlugIn, kUSB, kSmallUSB}) {
        make(productID);
        setClock(*task, 0, 0, status);
        // Without a buffer there is room for one value before the start, so two are refused and
        // one is accepted.
        write({1, 2});
        EXPECT_EQ(takeCode(), -200455);
        write({3});
        const double origin = start();
        // The edges at 1 and 2 ms find no new value and cause no update. The three values written
        // at 2.5 ms then go out one per edge, at 3, 4 and 5 ms.
        pass(2.5);
        EXPECT_EQ(write({4, 5, 6}), 3u);
        task->waitUntilDone(100, status);
        pass(3);
        expectUpdates(0, origin, {0, 3, 4, 5}, {3, 4, 5, 6});
    }
}

// Each value written between two edges appears at the next, so unlike buffered output there is no
// update at 0.
TEST_F(Generation, SinglePointOutputWaitsForTheSampleClock) {
    make(kPlugIn);
    setClock(*task, 0, 0, status);
    task->set(kAcquisitionType, tAcquisitionType::singlePoint, status);
    task->set(kNextSampleWaitCount, 3u, status);
    const double origin = start();
    EXPECT_EQ(task->get(kNextSampleWaitCount, status), 10u);
    auto* waiter = task->queryExpert<nZVMEL200::iWaitForNextSampleClockExpert>(status);
    ASSERT_TRUE(waiter);
    pass(0.5);
    for (const double value : {1, 2, 3}) {
        write({value});
        EXPECT_FALSE(waiter->waitForNextSampleClock(1.0, status));
    }
    expectUpdates(0, origin, {1, 2, 3}, {1, 2, 3});
    // Passing 1.2 ms between waits of a 1 ms clock falls behind. How many late edges it takes is
    // left open: the loop ends with the first fatal status, or after ten attempts.
    for (int late = 0; late < 10 && status.isNotFatal(); ++late) {
        pass(1.2);
        waiter->waitForNextSampleClock(1.0, status);
    }
    EXPECT_EQ(takeCode(), -209802);

    task->uncommit(status); // the new primitive has to learn the timeout again
    waiter->waitForNextSampleClock(1.0, status);
    EXPECT_EQ(takeCode(), -50006);
    task->commit(status);
    // The task is committed but not started, so no edge arrives and each wait must last its full
    // timeout, in seconds. The values cover a repeated timeout as well as a changed one.
    for (const double timeout : {1.0, 1.0, 2.0}) {
        const double before = board->getTime();
        raise(status, kAboveUpdateRate); // an earlier warning changes nothing
        waiter->waitForNextSampleClock(timeout, status);
        EXPECT_EQ(takeCode(), -200475);
        EXPECT_NEAR(board->getTime() - before, timeout, 1e-3);
    }
}

// Two writes to two channels make four updates, of which the last two belong to the write after
// the start. These must share one time exactly when the update is simultaneous.
TEST_F(Generation, ASimultaneousUpdateChangesAllChannelsAtOnce) {
    for (const u32 productID : {kPlugIn, kUSB, kSmallUSB})
        for (const u32 isSimultaneous : {0, 1}) {
            make(productID, {u"ao0", u"ao1"});
            task->set(kSimultaneousUpdate, isSimultaneous, status);
            write({1.25, 2.5});
            start();
            write({5, 7.5});
            pass(5);
            ASSERT_EQ(textOf(status), "");
            ASSERT_EQ(updates.size(), 4u);
            EXPECT_EQ(updates[2].time == updates[3].time, isSimultaneous);
            EXPECT_EQ(updates[3].value, 7.5);
        }
}

TEST_F(Generation, TheReferenceIsGroundedBeforeTheCommitAndWhileRunning) {
    for (const u32 productID : {kPlugIn, kUSB}) {
        make(productID);
        task->verify(status);
        task->set(kOutputReferenceMayBeGround, u"ao0", 1u, status);
        task->set(kOutputReferenceIsGround, u"ao0", 1u, status);
        // Uncommitting and writing again must not lift the ground: the written 2.5 stays hidden
        // behind 0 both times.
        for (int commits = 0; commits < 2; ++commits) {
            task->uncommit(status);
            write({2.5});
            EXPECT_EQ(getOutput(0), 0.0);
        }
        start();
        // The request that lifts the ground fails. The loop below begins with the same value, 0,
        // so the failed change must not be remembered as done, or the output would stay at 0.
        board->log.failRequest(0, -4711);
        task->set(kOutputReferenceIsGround, u"ao0", 0u, status);
        EXPECT_EQ(takeCode(), -4711);
        for (const u32 isGrounded : {0, 1, 0}) {
            task->set(kOutputReferenceIsGround, u"ao0", isGrounded, status);
            EXPECT_EQ(getOutput(0), isGrounded ? 0.0 : 2.5);
        }
        task->stop(status);
        task->set(kOutputReferenceMayBeGround, u"ao0", 0u, status);
        start();
        EXPECT_EQ(textOf(status), "");
        task->set(kOutputReferenceIsGround, u"ao0", 1u, status);
        EXPECT_EQ(takeCode(), -200669);
    }
}

// The channels have one reference in common. Opposite explicit values are refused, and a channel
// that was left alone follows the other.
TEST_F(Generation, ChannelsShareAGroundedReferenceAndHaveToAgreeOnIt) {
    constexpr u32 kLeftAlone = 2;
    const struct {
        u32 first, second;
        i32 code;
        u32 isGrounded;
    } cases[]{{1, 0, -200106, 0},    {0, 1, -200106, 0},    {1, 1, 0, 1}, {1, kLeftAlone, 0, 1},
              {kLeftAlone, 1, 0, 1}, {0, kLeftAlone, 0, 0}, {0, 0, 0, 0}, {kLeftAlone, kLeftAlone, 0, 0}};
    for (const u32 productID : {kPlugIn, kUSB})
        for (const auto& [first, second, code, isGrounded] : cases) {
            SCOPED_TRACE(std::to_string(first) + " and " + std::to_string(second));
            make(productID, {u"ao0", u"ao1"});
            for (const auto& [channel, value] : {std::pair{u"ao0", first}, {u"ao1", second}}) {
                task->set(kOutputReferenceMayBeGround, channel, 1u, status);
                if (value != kLeftAlone) task->set(kOutputReferenceIsGround, channel, value, status);
            }
            task->write(std::array{2.0, 2.0}, 0, status);
            ASSERT_EQ(takeCode(), code);
            // A refused combination leaves no committed task whose changes could be followed.
            if (code != 0) continue;
            const auto expectInForce = [&](u32 value) {
                for (const u32 output : {0, 1}) {
                    EXPECT_NEAR(getOutput(output), value ? 0.0 : 2.0, 1e-3);
                    EXPECT_EQ(task->get(kOutputReferenceIsGround, output ? u"ao1" : u"ao0", status), value);
                }
            };
            expectInForce(isGrounded);
            // The committed task follows each change at once.
            task->set(kOutputReferenceIsGround, u"ao0", 1 - isGrounded, status);
            expectInForce(1 - isGrounded);
            // With ao0 back at its default, the explicit value of ao1 counts again. For {1, 1},
            // setting ao0 to 0 lifts the ground for both, and the restore brings it back.
            castToAttribute<tAttribute<u32>>(task->getAttribute(kOutputReferenceIsGround, u"ao0", status), status)
                ->restoreDefault(status);
            expectInForce(second == kLeftAlone ? 0 : second);
            EXPECT_EQ(textOf(status), "");
        }
}

TEST_F(Generation, ACommittedTaskGroundsItsReferenceAtOnceAndStaysCommitted) {
    for (const u32 productID : {kPlugIn, kUSB}) {
        make(productID);
        task->set(kOutputReferenceMayBeGround, u"ao0", 1u, status);
        write({2.5});
        for (const u32 isGrounded : {1, 0}) {
            task->set(kOutputReferenceIsGround, u"ao0", isGrounded, status);
            EXPECT_EQ(task->getState(), tTaskState::committed);
            EXPECT_EQ(getOutput(0), isGrounded ? 0.0 : 2.5);
        }
        start();
        // Grounded while running, the output stays at 0 through the stop and a verify.
        // Uncommitting gives back the 2.5, and the next commit grounds it again, so the attribute
        // itself is kept.
        task->set(kOutputReferenceIsGround, u"ao0", 1u, status);
        task->stop(status);
        task->verify(status);
        EXPECT_EQ(getOutput(0), 0.0);
        task->uncommit(status);
        EXPECT_EQ(getOutput(0), 2.5);
        task->commit(status);
        EXPECT_EQ(getOutput(0), 0.0);
        EXPECT_EQ(textOf(status), "");
    }
}

// ao1 is told that its reference is 10, but it is fed by ao0 with 5. The code for 2.5 is a quarter
// of the reference, and a quarter of 5 is 1.25.
TEST_F(Generation, AnOutputCanBeTheReferenceOfAnother) {
    make(kBest, {u"ao0", u"ao1"});
    task->set(kOutputReferenceSource, u"ao1", tSourceSelection::external, status);
    task->set(kOutputReferenceValue, u"ao1", 10.0, status);
    task->set(kOutputReferenceTerminal, u"ao1", u"ao0", status);
    write({5.0, 2.5});
    EXPECT_EQ(getOutput(1), 1.25);
}

TEST_F(Generation, TheDACsReportTheirConditionsWithTheNamesOfChannels) {
    make(kUSB, {u"ao1", u"ao0"});
    // One pair for each output, in the order of their numbers: output 0 has 4 and 1, output 1 has
    // 0 and 2. Together this gives 4 for the first condition, from ao0 alone, and 3 for the
    // second, from both.
    board->analogOutput->conditions = {{{4, 1}, {0, 2}}};
    start();
    EXPECT_EQ(task->get(kOutputConditionA, status), 4u);
    EXPECT_EQ(task->get(kOutputConditionB, status), 3u);
    EXPECT_TRUE(task->get(kOutputConditionAChannels, status) == tTexts{u"ao0"});
    EXPECT_TRUE(task->get(kOutputConditionBChannels, status) == (tTexts{u"ao1", u"ao0"}));
    EXPECT_EQ(textOf(status), "");
    // The names belong to a condition that was read before. They were already fetched once above,
    // so asking again without a new reading is an error.
    task->get(kOutputConditionAChannels, status);
    EXPECT_EQ(takeCode(), -201194);
}

TEST_F(Generation, AContinuousOutputKeepsNoHistory) {
    // Set up without watch, as a record of the updates would itself grow with each scan.
    plug(kPlugIn);
    task = makeTask({u"ao0"}, status);
    setClock(*task, 3, 0, status);
    task->set(kSampleClockRate, 1e5, status);
    const auto follower = std::make_unique<tMeasurementTask>();
    follower->addChannel(deviceName + u"/ai0", u"in", status);
    follower->set(kTimingType, tSampleTimingType::sampleClock, status);
    follower->set(kSampleClockSource, u"ao/SampleClock", status);
    // No one reads this input, so its old samples have to be overwritten for it to keep up with
    // the output's clock.
    follower->set(kOverwriteMode, tOverwriteMode::allowed, status);
    follower->start(status);
    write({1, 2, 3});
    start();
    pass(400);
    // The first 400 ms let buffers reach their final size; the maximum is then measured afresh
    // over as long a time again. 800 ms at 100 kHz are 80000 scans, and the division by 1000
    // leaves room for a few more.
    largestAllocation = 0;
    pass(400);
    EXPECT_EQ(textOf(status), "");
    EXPECT_EQ(board->analogOutput->getScanCount() / 1000, 80u);
    EXPECT_LT(largestAllocation, 1000u);
}

}
}
