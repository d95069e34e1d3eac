// Tasks of a digitizer with onboard processing in the model test. A running board has the words of the task's values.

#include "tests/model/task_model.h"
#include "tests/plugin/digitizer/processing/osp_device.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>

namespace {

using enum tModelAttribute::tScope;

class tProcessingModel final : public tTaskModel {
  public:
    explicit tProcessingModel(const tContext& where)
        : tTaskModel(where, {u"scopeCh0", u"scopeCh1"},
                     {{kDdcEnable, ofChannel, {0u, 1u}},
                      {kNcoFrequency, ofChannel, {12.5e6, 25e6, 25e6, -1.0}},
                      {kOnboardGain, ofChannel, {0.5, 1.0, 1.5, 2.0}},
                      {kChannelProcessingEnable, ofChannel, {0u, 1u, 1u}},
                      {kMaximum, ofChannel, {5.0, 10.0}},
                      {kDdcCount, ofTask, {1u, 2u, 2u}},
                      {kIQRate, ofTask, {7e6, 1e7, 2.5e7, 2e8}},
                      {kResamplingEnable, ofTask, {0u, 1u}},
                      {kResamplingPermitted, ofTask, {1u}},
                      {kOspDataDelay, ofTask, {1.05e-6}},
                      {kDataProcessingMode, ofTask, {0, 1}},
                      {kSamplesPerChannel, ofTask, {u64{4}}},
                      {kDdcQSource, ofChannel, {tText(u"nothing")}},
                      {kSampleSize, ofTask, {0u}, true}}) {}

    static inline u32 converted = 0;

  private:
    // Single steps would hardly ever give a down-converter that runs.
    void beforeStart() override {
        const tModelValue on = 1u, two = 2u, four = u64{4};
        if (channels.empty()) return;
        change(kSamplesPerChannel, {}, &four);
        if (context.random() % 2) return;
        change(kDdcCount, {}, &two);
        change(kDdcEnable, pick(channels).name, &on);
        for (const tChannel& channel : channels) {
            const tModelValue name = tText(channel.name);
            change(kDdcQSource, channel.name, &name);
        }
    }
    void afterLiveChange() override { transfer(); }

    void transfer() override {
        if (task.getState() != tTaskState::running) return;
        tStatus2 status;
        const auto words = context.board.digitizer->getProcessingSettings().value();
        for (const tChannel& channel : channels) {
            const u32 index = channel.physical == u"scopeCh1";
            const double rangeError = task.get(kChannelProcessingEnable, channel.name, status) ? 1.107 : 1.0;
            if (words.channels[index].entry.pathEnabled) {
                EXPECT_NEAR(words.channels[index].entry.gain / 65536.0,
                            task.get(kOnboardGain, channel.name, status) * rangeError, 0.01);
            }
            ASSERT_EQ(words.ddcs[index].enabled, task.get(kDdcEnable, channel.name, status));
            if (!words.ddcs[index].enabled) continue;
            EXPECT_NEAR(words.ddcs[index].frequencyHigh * 1e8 / 65536, task.get(kNcoFrequency, channel.name, status),
                        2e3);
            ++converted;
        }
    }
};

TEST(ProcessingModel, TasksSurviveAnyHistory) {
    const tDriverFolder folder;
    runSequences([](std::mt19937& random, std::string& calls) {
        tVirtualClock clock(1000);
        nSimulation::tComputer computer;
        tStatus2 status;
        auto& board = plugOspDevice(computer, status);
        {
            tProcessingModel model({computer, board, u"Dev1", random, calls});
            for (int i = 0; i < 60 && !testing::Test::HasFailure(); ++i) model.step();
        }
        EXPECT_EQ(board.getHeldCount(), 0u);
    });
    EXPECT_GT(tProcessingModel::converted, 0u);
}

}
