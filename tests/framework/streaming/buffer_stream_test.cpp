// Buffered streams of a runtime, from the DMA expert that sets them up to the kernel side that moves the samples.

#include "framework/broker/byte_stream.h"
#include "framework/platform/clock.h"
#include "framework/runtime/task.h"
#include "framework/status/catalogue/transfer.h"
#include "framework/status/description.h"
#include "framework/streaming/buffer_stream.h"
#include "framework/streaming/dma_expert.h"
#include "framework/tasks/control_sequence.h"
#include "tests/virtual_clock.h"

#include <cstring>
#include <gtest/gtest.h>

namespace {

// One scan of 16 bits each millisecond, which is its own number.
class tClockedKernel final : public nZVMRL100::iKernel {
  public:
    // The number of scans after which the board stops; the largest u64 means that it does not
    // stop. Tests change it while a stream runs, and it takes effect at the next request to catch
    // up.
    u64 limit = ~u64(0);
    // The samples taken from an output buffer, in the order in which they were put out.
    std::vector<u16> putOut;

  private:
    struct tSupervisor final : nZVMRL100::iKernelSupervisor {
        explicit tSupervisor(tClockedKernel& owner, bool isForInput) : kernel(owner), isInput(isForInput) {}
        void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
            tPlainSettings<nZVLMSRL100::tBufferStreamKernelModeFields> settings;
            nZVORB100::tByteReader reader(externalForm);
            settings.readExternal(reader, status.plain());
            // The ID is the link between the two sides: the shared buffer of a stream is looked up
            // by it.
            id = settings.getRuntimePrimitiveID(status);
        }
        void control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                     tStatus2&) override {
            // Samples move on this request alone; the passing of time only makes scans due. The
            // requests for the phases are ignored.
            if (request == nZVLMSRL100::kCatchUp) kernel.move(*tSharedScanBuffer::find(id), isInput, done);
        }
        tClockedKernel& kernel;
        const bool isInput;
        u32 id = 0;
        // Starts at the current scan, so time that passed before the supervisor existed does not
        // count as scans to be delivered. It needs kernel, which is declared before it and thus
        // set.
        u64 done = kernel.getDue();
    };

    // The clock counts nanoseconds, and 1,000,000 of them make one scan.
    u64 getDue() const { return std::min(limit, getClock().getCounter() / 1'000'000); }

    // Brings the buffer up to the present: an input gets the scans that became due since the last
    // call, an output gives up as many as are due and there.
    void move(tScanBuffer& buffer, bool isInput, u64& done) {
        const u64 due = getDue();
        if (isInput) {
            const u64 wanted = due - done;
            const u64 written = buffer.write(wanted, [&](std::span<u8> place) {
                // Fills whatever piece it is given, going by the size of the piece and not by the
                // number wanted. Since done advances with each sample, the numbering goes on from
                // one piece to the next.
                for (std::size_t i = 0; i < place.size(); i += 2) {
                    const u16 number = static_cast<u16>(done++);
                    std::memcpy(&place[i], &number, 2);
                }
            });
            // Fewer scans fitted than were due, so the buffer was full and the stream ends with a
            // loss.
            if (written < wanted) buffer.finish(kSamplesLost);
            // Reaching the limit ends the stream with code 0, which lets a reader still fetch what
            // is in the buffer.
            if (due == limit) buffer.finish(0);
        } else {
            // Advances by what was really taken, so scans that were not there yet remain due.
            done += buffer.read(due - done, [&](std::span<const u8> place) {
                // Grows the vector by one u16 for two bytes and then copies the piece into the new
                // tail.
                putOut.resize(putOut.size() + place.size() / 2);
                std::memcpy(putOut.data() + putOut.size() - place.size() / 2, place.data(), place.size());
            });
        }
    }

    nZVMRL100::tDriverClasses getDriverClasses(const nZVORB100::tGUID&, tStatus2&) override { return {}; }
    void controlDriver(const nZVORB100::tGUID&, u32, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                       tStatus2&) override {}
    std::unique_ptr<nZVMRL100::iKernelSupervisor> createSupervisor(std::string_view className, u32,
                                                                   tStatus2&) override {
        // Any class name other than that of the input supervisor makes an output.
        return std::make_unique<tSupervisor>(*this, className == "nZVLMSRL100::tBufferInputStreamKernelModeSupervisor");
    }
};

// Couples a task, a DMA expert and a runtime. Settings go from the expert into the task by
// configure and from there to the runtime by apply, both at the first commit and at later updates.
template <class Expert> class tStreamTask {
  public:
    explicit tStreamTask(tStatus2& outcome) : status(outcome), runtime(tRuntime::create("", status)) {
        dma.initialize(task, status);
        // One 16-bit sample per scan and a buffer of 100 scans, which the clocked kernel fills in
        // 100 ms.
        dma.getStream().bytesPerScan = 2;
        dma.getStream().bufferScans = 100;
    }
    // The stream is found by the ID the expert gave it, after the settings were applied. It
    // belongs to the runtime, so the reference ends with this object.
    template <class Stream> Stream& commit() {
        dma.configure(status);
        task.apply(*runtime, status);
        runtime->reserve(status);
        runtime->commit(status);
        return *castTo<Stream>(runtime->getStream(dma.getStreamPrimitiveID(), status));
    }
    // Sends the settings to the stream as they are now.
    i32 update() {
        // Collected separately, so that settings which are refused do not spoil the status of the
        // whole test.
        tStatus2 outcome;
        dma.configure(outcome);
        task.apply(*runtime, outcome);
        return outcome.getCode();
    }
    // Needs a committed runtime, since the operations address primitives that exist there.
    void start() {
        nZVMEL200::tControlOperations operations;
        dma.addStartControlOperations(operations, status);
        nZVMEL200::tControlSequence().run(*runtime, operations, status);
    }

    tStatus2& status;
    tTask task;
    Expert dma;
    // Declared last and so destroyed first, while the task and the expert are still there.
    std::unique_ptr<tRuntime> runtime;
};

class BufferStream : public testing::Test {
  protected:
    BufferStream() : connection("", kernel) {}

    static std::vector<u16> read(nZVMSRL100::iInputStream& stream, u32 scans, u32 timeout, tStatus2& status,
                                 nZVMSRL100::iReadCallbacks* callbacks = nullptr) {
        std::vector<u16> values(scans);
        // Cut down to the scans that were delivered, so the size of the result tells how many
        // came.
        values.resize(
            stream.read(scans, timeout, {reinterpret_cast<u8*>(values.data()), scans * 2}, callbacks, status));
        return values;
    }

    tVirtualClock clock{5'000}; // coarse, since each yield can take long on a busy machine
    tClockedKernel kernel;
    // Connects the kernel before a test creates its runtime and outlasts that runtime, which is
    // local to the test.
    nZVMRL100::tKernelConnection connection;
    tStatus2 status;
};

TEST_F(BufferStream, GivesScansWhenTheyAreThere) {
    // The ways of waiting must not differ in what they deliver, so each goes through the same
    // reads.
    for (const u32 behavior : {2, 3, 4}) { // yield, sleep, poll
        tStreamTask<tInputDMADataTransferExpert> on(status);
        on.dma.getStream().wait.behavior = behavior;
        auto& stream = on.commit<nZVMSRL100::iInputStream>();
        on.start();
        const auto first = read(stream, 70, 1'000, status);
        ASSERT_EQ(first.size(), 70u);
        const auto second = read(stream, 70, 1'000, status);
        ASSERT_EQ(second.size(), 70u);
        // 140 scans passed through a buffer of 100, so it wrapped around; the last number being
        // the first plus 139 shows that none was lost or doubled.
        EXPECT_EQ(second.back(), first.front() + 139);
        ASSERT_EQ(status.getCode(), 0);
        tStatus2 late;
        // At one scan per millisecond, 20 ms bring about 20 scans. The bound of 25 leaves room for
        // the steps of the clock. A timeout delivers what has come, together with the error.
        EXPECT_LT(read(stream, 70, 20, late).size(), 25u);
        EXPECT_EQ(late.getCode(), -200474);
    }
}

TEST_F(BufferStream, TellsAReaderThatItIsTooSlow) {
    for (const bool mayOverwrite : {true, false}) {
        tStreamTask<tInputDMADataTransferExpert> on(status);
        on.dma.getStream().mayOverwrite = mayOverwrite;
        auto& stream = on.commit<nZVMSRL100::iInputStream>();
        on.start();
        EXPECT_EQ(read(stream, 5, 1'000, status).size(), 5u);
        ASSERT_EQ(status.getCode(), 0);
        // 500 scans become due, five times what the buffer holds.
        clock.sleep(500'000'000);
        tStatus2 late;
        // Asks for one scan more than the buffer can hold, so the read cannot be satisfied before
        // it meets the loss.
        const auto rest = read(stream, 101, 1'000, late);
        EXPECT_EQ(rest.size(), mayOverwrite ? 0u : 100u) << "what came before the buffer was full is good";
        EXPECT_EQ(late.getCode(), -200010);
        ASSERT_TRUE(late.getDescription());
        EXPECT_TRUE(late.getDescription()->find(tReportKey::attributeID));
        late.clear();
        // A stream that may overwrite goes on after the loss was told, with the newest 100 scans.
        // The other one has ended and gives nothing more.
        EXPECT_EQ(read(stream, 100, 1'000, late).size(), mayOverwrite ? 100u : 0u);
    }
}

struct tStamps final : nZVMSRL100::iReadCallbacks {
    void setTimestamp(const tFixedTime& first, tStatus2&) override { time = first.toSeconds(); }
    void setSampleInterval(const tFixedTime& scan, tStatus2&) override { interval = scan.toSeconds(); }
    double time = 0.0, interval = 0.0;
};

TEST_F(BufferStream, KnowsTheTimeOfWhatWasReadBeforeALoss) {
    tStreamTask<tInputDMADataTransferExpert> on(status);
    auto& settings = on.dma.getStream();
    // Times are worked out from the position and this interval, not measured: the kernel makes a
    // scan each millisecond, yet the stamps count in steps of 0.5 s.
    settings.scanInterval = tFixedTime::fromSeconds(0.5);
    settings.mayOverwrite = true;
    settings.wait.sleepTime = 500; // after which the buffer of 100 scans has overflown
    auto& stream = on.commit<nZVMSRL100::iInputStream>();
    on.start();
    // Ten scans come in; the next read takes 4 and leaves 6.
    clock.sleep(10'000'000);
    EXPECT_EQ(read(stream, 4, 0, status).size(), 4u);
    ASSERT_EQ(status.getCode(), 0);
    tStamps stamps;
    // Takes the 6 that are there, waits for more, and finds the buffer overwritten on waking. The
    // 6 are still delivered along with the error, and their time is 4 * 0.5 = 2.0.
    EXPECT_EQ(read(stream, 50, 10'000, status, &stamps).size(), 6u);
    EXPECT_EQ(status.getCode(), kSamplesLost);
    EXPECT_EQ(stamps.time, 2.0);
    // 4 + 6 scans were read; the lost ones do not move the position.
    EXPECT_EQ(stream.getPosition(), 10u);
}

TEST_F(BufferStream, TakesNewSettingsOrKeepsTheOldOnesWhileItIsReserved) {
    using tFields = nZVLMSRL100::tBufferInputStreamUserModeFields;
    // Refused settings leave the old buffer of 100 scans in force. Asking for 130 scans before the
    // trigger enlarges the buffer to 130 although its set size is 100. With overwriting, 150 due
    // less 100 kept makes 50 the first scan.
    const struct {
        const char* what;
        void (*change)(tFields&);
        i32 outcome;
        std::size_t scans; // that are there after 150 ms, of which a buffer of 100 scans keeps the first ones
        u16 first;
    } cases[]{
        {"no width", [](tFields& fields) { fields.bytesPerScan = 0; }, kOutOfRange, 100, 0},
        {"no scans", [](tFields& fields) { fields.bufferScans = 0; }, kOutOfRange, 100, 0},
        {"size", [](tFields& fields) { fields.bufferScans = 120; }, 0, 120, 0},
        {"scans before the trigger", [](tFields& fields) { fields.pretriggerScans = 130; }, 0, 130, 0},
        {"overwriting", [](tFields& fields) { fields.mayOverwrite = true; }, 0, 100, 50},
    };
    for (const auto& [what, change, outcome, scans, first] : cases) {
        SCOPED_TRACE(what);
        tStreamTask<tInputDMADataTransferExpert> on(status);
        auto& stream = on.commit<nZVMSRL100::iInputStream>();
        // Changed after the commit, so update meets a stream that already has its buffer.
        change(on.dma.getStream());
        EXPECT_EQ(on.update(), outcome);
        // Scans are numbered by the milliseconds of the clock, so subtracting this gives the place
        // of a scan after the start.
        const u64 start = getClock().getCounter() / 1'000'000;
        on.start();
        clock.sleep(150'000'000);
        // Both reads may end with an error that belongs to the case, and neither may reach the
        // status checked at the end.
        tStatus2 loss, late; // the first read tells that scans were overwritten
        auto values = read(stream, 150, 0, loss);
        if (values.empty()) values = read(stream, 150, 0, late);
        ASSERT_EQ(values.size(), scans);
        EXPECT_EQ(values.front() - start, first);
    }
    EXPECT_EQ(status.getCode(), 0);
}

TEST_F(BufferStream, EndsWithTheLastScanAndKnowsTheirTimes) {
    tStamps stamps;
    tStreamTask<tInputDMADataTransferExpert> on(status);
    on.dma.getStream().scanInterval = tFixedTime::fromSeconds(0.5);
    auto& stream = on.commit<nZVMSRL100::iInputStream>();
    on.start();
    // Set after the start; the kernel sees it when it next catches up and ends the stream at scan
    // 50.
    kernel.limit = 50;
    read(stream, 20, 1'000, status, &stamps);
    EXPECT_EQ(stamps.time, 0.0);
    // The last 30 scans come without an error although the stream has ended, and their time is 20
    // * 0.5 = 10.0. The read after them is the one that fails.
    EXPECT_EQ(read(stream, 30, 1'000, status, &stamps).size(), 30u);
    EXPECT_EQ(stamps.time, 10.0);
    EXPECT_EQ(stamps.interval, 0.5);
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_TRUE(read(stream, 1, 1'000, status).empty());
    EXPECT_EQ(status.getCode(), -200278);
}

TEST_F(BufferStream, PutsOutWhatWasWrittenAndAgainIfItMay) {
    tStreamTask<tOutputDMADataTransferExpert> on(status);
    on.dma.getStream().mayRegenerate = true;
    auto& stream = on.commit<nZVMSRL100::iOutputStream>();
    const u16 values[]{1, 2, 3};
    // Nothing is due while this is 0, so the samples can be written before the first one is taken.
    kernel.limit = 0;
    EXPECT_EQ(stream.write(3, 0, {reinterpret_cast<const u8*>(values), sizeof values}, status), 3u);
    on.start();
    // A second would make 1000 scans due; the limit cuts that to 5, which makes the result exact.
    kernel.limit = 5;
    clock.sleep(1'000'000'000);
    // Called for its effect: asking for the count makes the kernel side catch up, without which
    // putOut would stay empty.
    stream.getBufferedCount(status);
    // Three samples written and five due, so the output begins again with the first one.
    EXPECT_EQ(kernel.putOut, (std::vector<u16>{1, 2, 3, 1, 2}));
    EXPECT_EQ(status.getCode(), 0);
}

}
