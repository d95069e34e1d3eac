// Analog-output tasks in the model test. What a task has taken appears at the outputs of its channels, or
// the start fails; a committed task whose reference is grounded puts out its offsets.

#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "tests/model/task_model.h"
#include "tests/plugin/module/machine.h"

#include <cmath>

namespace {

using enum tModelAttribute::tScope;
using tMechanism = tDataTransferActiveTransferMode;

// Writes values to analog-output tasks amid random changes of attributes and checks that the
// simulated outputs show them. transfer commits an emptied task, writes one value for each channel
// and starts it; when it leaves before the start, other operations may come in between. What the
// next start owes is therefore kept in waveform: write sets it, the hooks for releases and changes
// mark it as droppable, and afterStart checks and settles it. Grounding the reference replaces the
// written values by the offsets.
std::vector<tModelAttribute> listAttributes() {
    const std::vector<tModelValue> timingTypes{i32(tSampleTimingType::sampleClock), i32(tSampleTimingType::sampleClock),
                                               i32(tSampleTimingType::onDemand)};
    return {
        {kTimingType, ofTask, timingTypes},
        {kTimingType, ofTask, timingTypes},
        {kAcquisitionType, ofTask, {i32(tAcquisitionType::finite), i32(tAcquisitionType::singlePoint)}},
        {kSampleClockRate, ofTask, {2000.0, 3000.0, 5e6, -1.0}},
        {kSamplesPerChannel, ofTask, {u64(1), u64(5), u64(2000)}},
        {kSimultaneousUpdate, ofTask, {0u, 1u}},
        {kOutputBufferSize, ofTask, {u64(0), u64(4), u64(4)}},
        {kRegenerationMode, ofTask, {i32(tRegenerationMode::allowed), i32(tRegenerationMode::forbidden)}},
        {kOutputMinimum, ofChannel, {-1.0, -5.0, 20.0}},
        {kOutputMaximum, ofChannel, {1.0, 2.0, 10.0}},
        {kOutputMaximum, ofChannel, {1.0, 5.0}},
        {kOutputReferenceValue, ofChannel, {2.0, 10.0}},
        {kOutputOffsetValue, ofChannel, {0.0, 5.0}},
        {kAOOnboardMemoryOnly, ofAllChannels, {0u, 1u}},
        {kOutputReferenceMayBeGround, ofAllChannels, {1u}},
        {kOutputReferenceIsGround, ofAllChannels, {0u, 1u}},
        {kAOTransferMechanism,
         ofAllChannels,
         {i32(tMechanism::interrupts), i32(tMechanism::immediate), i32(tMechanism::usb)}},
        {kAOMemoryMapped, ofAllChannels, {0u, 1u}},
        {kAOTransferCondition, ofChannel, {i32()}, true},
        {kOutputRangeHigh, ofChannel, {0.0}, true},
        {kOutputFIFOSize, ofTask, {u64()}, true},
        {kSampleClockDivisor, ofTask, {0u}, true},
        {kMaximumSampleRate, ofTask, {0.0}, true},
    };
}

class tAnalogOutputModel final : public tTaskModel {
  public:
    explicit tAnalogOutputModel(const tContext& where)
        : tTaskModel(where, {u"ao0", u"ao1", u"ao9"}, listAttributes()) {}

    // Writes that were seen at the outputs, by the way in which they travelled.
    static inline std::map<std::string, u32> checkedWrites;

  private:
    void transfer() override {
        if (task.getState() == tTaskState::running) {
            tStatus2 stopped;
            task.stop(stopped);
            note("stop", stopped);
        }
        if (context.random() % 3 == 0) {
            const tModelValue type = i32(tSampleTimingType::sampleClock), size = u64(context.random() % 2 * 4);
            change(kTimingType, {}, &type);
            change(kOutputBufferSize, {}, &size);
        }
        // Drawn once for the whole transfer, because the permission to ground is set before the
        // commit, while groundOrRelease acts on it after the write.
        const bool mayGround = context.random() % 4 == 0;
        if (mayGround) setForAll(kOutputReferenceMayBeGround, 1u);
        tStatus2 status;
        task.uncommit(status); // a buffer begins empty
        // The task is released directly here, so the hook is called by hand. Should the commit
        // fail, a waveform of an earlier write stays due, but the next start may fail for want of
        // it.
        afterRelease();
        advance("commit", &tMeasurementTask::commit, tTaskState::committed);
        if (!task.isCommitted()) return;

        write();
        if (context.random() % 3 == 0) return; // any operation may come between the write and the start
        if (mayGround) groundOrRelease();
        const u64 bufferSize = task.get(kOutputBufferSize, status);
        const tModelValue rate = pick(std::array{2000.0, 3000.0});
        // With a buffer, afterChange doesn't mark the waveform as droppable for a new rate, so the
        // start still has to succeed and put it out.
        if (bufferSize != 0 && context.random() % 2) change(kSampleClockRate, {}, &rate);
        advance("start", &tMeasurementTask::start, tTaskState::running);
        // afterStart looks at clocked values alone, so those on demand are checked here.
        if (!isClocked()) expectValues();
        ++checkedWrites[bufferSize != 0 ? "buffer" : isClocked() ? "sample clock" : "on demand"];
        if (mayGround) groundOrRelease();
        // Still due after the start means a buffer whose samples may be regenerated.
        if (!waveform.isDue) return;

        // A waveform comes again without a write, whether or not its rate has changed while it ran.
        if (context.random() % 2) change(kSampleClockRate, {}, &rate);
        task.stop(status);
        note("stop", status);
        advance("start", &tMeasurementTask::start, tTaskState::running);
    }

    void write() {
        tStatus2 status;
        values.clear();
        // The value lies at 0.1 to 0.9 of the way from minimum to maximum, so the limits
        // themselves are not written: between -1 and 1 V a draw of 3 gives 0.4 of the way, -0.2 V.
        for (const tChannel& channel : channels)
            values.push_back(std::lerp(task.get(kOutputMinimum, channel.name, status),
                                       task.get(kOutputMaximum, channel.name, status),
                                       0.1 + 0.1 * double(context.random() % 9)));
        EXPECT_EQ(task.write(values, 0, status), 1u);
        note("write", status);
        // What isn't named here falls back to its default, so each write clears mayBeDropped.
        waveform = {.isDue = isClocked(), .bufferSize = task.get(kOutputBufferSize, status)};
    }

    // One draw serves all channels. On demand the outputs have to follow: to the offsets when
    // grounded, back to the last written values when released.
    void groundOrRelease() {
        setForAll(kOutputReferenceIsGround, u32(context.random() % 2));
        if (!isClocked()) expectValues();
    }
    void setForAll(u32 id, const tModelValue& value) {
        for (const tChannel& channel : channels) change(id, channel.name, &value);
    }

    void afterRelease() override { waveform.mayBeDropped = true; }
    void afterChange(u32 id) override {
        constexpr u32 ofTiming[]{kSampleClockRate, kSamplesPerChannel};
        // A new rate or number of samples leaves a buffered waveform in place. Any other change,
        // or any at all without a buffer, may cost it, and a start may then fail.
        if (waveform.bufferSize == 0 || std::ranges::count(ofTiming, id) == 0) waveform.mayBeDropped = true;
    }

    void beforeStart() override {
        if (!waveform.isDue || waveform.bufferSize == 0 || !isClocked()) return;
        // Zeroed so that the values seen after the start come from that start. Otherwise a
        // waveform that failed to repeat would go unnoticed, as the outputs would still hold the
        // old values.
        for (const tChannel& channel : channels) context.board.getAnalog().setOutput(getIndex(channel), 0);
    }
    // A start puts out the waveform, or fails for a reason.
    void afterStart(const tStatus2& outcome) override {
        // A start may fail only with -50006, and only when something since the write may have cost
        // the waveform.
        if (outcome.isFatal()) { EXPECT_TRUE(outcome.getCode() == -50006 && waveform.mayBeDropped); }
        if (outcome.isFatal() || !waveform.isDue || !isClocked()) return;
        expectValues();
        tStatus2 status;
        waveform.isDue = waveform.bufferSize != 0 && task.get(kRegenerationMode, status) == tRegenerationMode::allowed;
    }

    // Holds whether the task runs or not: once committed and grounded, the outputs show the
    // offsets and not the written values.
    void checkInvariant() override {
        if (!task.isCommitted() || !isGrounded()) return;
        for (const tChannel& channel : channels) EXPECT_NEAR(getOutput(channel), getOffset(channel), kTolerance);
    }
    void expectValues() {
        // The clock runs on first, so that clocked samples have time to come out.
        getClock().sleep(1'000'000);
        // Compared first, as the loop would read past the end if values were the shorter one.
        ASSERT_EQ(values.size(), channels.size());
        for (std::size_t i = 0; i < channels.size(); ++i)
            EXPECT_NEAR(getOutput(channels[i]), isGrounded() ? getOffset(channels[i]) : values[i], kTolerance);
    }

    bool isClocked() const {
        const tModelValue* const type = findSetting(kTimingType);
        return type && std::get<i32>(*type) == i32(tSampleTimingType::sampleClock);
    }
    bool isGrounded() const {
        // The last channel stands for all: setForAll reaches it last, so when it turns grounded
        // the ones before it have been set.
        const tModelValue* const value = findSetting(kOutputReferenceIsGround, channels.back().name);
        return value && std::get<u32>(*value) != 0;
    }
    double getOffset(const tChannel& channel) const {
        const tModelValue* const offset = findSetting(kOutputOffsetValue, channel.name);
        return offset ? std::get<double>(*offset) : 0.0;
    }
    double getOutput(const tChannel& channel) const { return context.board.getAnalog().getOutput(getIndex(channel)); }
    // Takes the last character alone, so ao9 gives 9 and names may have one digit only.
    static u32 getIndex(const tChannel& channel) { return channel.physical.back() - u'0'; }

    static constexpr double kTolerance = 4e-4;

    std::vector<double> values; // of the last write
    struct {
        bool isDue = false; // the next start on the sample clock has to put out the values
        u64 bufferSize = 0;
        bool mayBeDropped = false;
    } waveform;
};

using Model = Machine;

TEST_F(Model, AnalogOutputTasksSurviveAnyHistory) {
    runTaskModel({0x70AF, 0x70BD, 0x72DC, 0x733F, 0x7270, 0x73A6},
                 [](const auto& where) { return std::make_unique<tAnalogOutputModel>(where); });
    for (const auto& [path, writes] : tAnalogOutputModel::checkedWrites)
        std::cout << writes << " writes: " << path << '\n';
    if (!std::getenv("MODEL_SEQUENCES")) { EXPECT_EQ(tAnalogOutputModel::checkedWrites.size(), 3u); }
}

}
