// Analog-output tasks in the model test. What a task has taken appears at the outputs of its channels.

#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "tests/model/task_model.h"
#include "tests/plugin/module/machine.h"

#include <cmath>

namespace {

using enum tModelAttribute::tScope;
using tMechanism = tDataTransferActiveTransferMode;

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
        tStatus2 status;
        task.uncommit(status); // a buffer begins empty
        advance("commit", &tMeasurementTask::commit, tTaskState::committed);
        if (!task.isCommitted()) return;

        values.clear();
        for (const tChannel& channel : channels)
            values.push_back(std::lerp(task.get(kOutputMinimum, channel.name, status),
                                       task.get(kOutputMaximum, channel.name, status),
                                       0.1 + 0.1 * double(context.random() % 9)));
        EXPECT_EQ(task.write(values, 0, status), 1u);
        note("write", status);
        startAndCheck();
        const bool isClocked = task.get(kTimingType, status) == tSampleTimingType::sampleClock;
        const bool isBuffered = task.get(kOutputBufferSize, status) != 0;
        ++checkedWrites[isBuffered ? "buffer" : isClocked ? "sample clock" : "on demand"];
        if (!isBuffered || task.get(kRegenerationMode, status) != tRegenerationMode::allowed) return;

        // A waveform comes again without a write, whether or not its rate has changed while it ran.
        const tModelValue rate = pick(std::array{2000.0, 3000.0});
        if (context.random() % 2) change(kSampleClockRate, {}, &rate);
        task.stop(status);
        note("stop", status);
        for (const tChannel& channel : channels) context.board.getAnalog().setOutput(getIndex(channel), 0);
        startAndCheck();
    }

    void startAndCheck() {
        advance("start", &tMeasurementTask::start, tTaskState::running);
        getClock().sleep(1'000'000);
        tStatus2 status;
        const bool isGrounded = task.get(kOutputReferenceIsGround, channels.back().name, status);
        for (std::size_t i = 0; i < channels.size(); ++i) {
            const tModelValue* const offset = findSetting(kOutputOffsetValue, channels[i].name);
            const double whenGrounded = offset ? std::get<double>(*offset) : 0.0;
            EXPECT_NEAR(context.board.getAnalog().getOutput(getIndex(channels[i])),
                        isGrounded ? whenGrounded : values[i], 4e-4);
        }
    }

    static u32 getIndex(const tChannel& channel) { return channel.physical.back() - u'0'; }

    std::vector<double> values; // of the last write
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
