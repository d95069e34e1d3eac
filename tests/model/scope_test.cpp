// Tasks of the lab board's scope in the model test. Each input has a voltage of its own, which a read gives or refuses
// in every state.

#include "framework/attributes/catalogue/lab_board.h"
#include "plugin/digitizer/graph/attribute_ids.h"
#include "simulation/digitizer/digitizer.h"
#include "tests/model/task_model.h"
#include "tests/plugin/module/machine.h"

namespace {

using enum tModelAttribute::tScope;

// Runs the common task model with tasks that read the two scope inputs. The constructor puts a
// constant voltage on each input and lists the attributes to vary; the base class then picks
// operations and calls transfer for reads. Transfer compares each value with the voltage of its
// physical input, whose signs differ so that swapped channels show. A count of compared values,
// kept over all sequences, proves in the end that some reads gave data.
constexpr double kVolts[]{0.03, -0.04};

class tScopeModel final : public tTaskModel {
  public:
    explicit tScopeModel(const tContext& where)
        : tTaskModel(where, {u"scopeCh0", u"scopeCh1"},
                     {{kMaximum, ofChannel, {0.5, 2.0, 10.0, 50.0}},
                      {kMinimum, ofChannel, {-0.5, -2.0, -10.0}},
                      {kProbeAttenuation, ofChannel, {1.0, 10.0, 10.0, 0.0}},
                      {kFilterEnable, ofChannel, {0u, 1u}},
                      {kAutoTriggerEnable, ofTask, {0u, 1u}},
                      {kMaximumSampleRate, ofTask, {0.0}, true},
                      {kSampleClockRate, ofTask, {1e6, 7e6, 2e8}},
                      {kSamplesPerChannel, ofTask, {u64{20}, u64{200}}},
                      {kPretriggerSamples, ofTask, {1u, 10u, 100u}},
                      {kReferenceTriggerType, ofTask, {i32(tTriggerType::immediate), i32(tTriggerType::digitalEdge)}},
                      {kFetchDataType, ofTask, {i32(tHsdReadDataType::asStored), i32(tHsdReadDataType::twoBytes)}},
                      {kActualRecordLength, ofTask, {0u}, true}}) {
        for (u32 input = 0; input < 2; ++input)
            where.board.getAnalog().drive(nSimulation::kFirstScopeTerminal + input,
                                          nSimulation::constant(kVolts[input]));
    }

    // Static, because each sequence creates and destroys its own models while the test looks at
    // the total.
    static inline u32 measured = 0;

  private:
    void transfer() override {
        tStatus2 status, asking;
        // Half of the reads on an uncommitted task get a commit first; the others meet the task in
        // whatever state it is.
        if (!task.isCommitted() && context.random() % 2)
            advance("commit", &tMeasurementTask::commit, tTaskState::committed);
        context.board.terminals.pulse(u"TXF1");
        std::vector<double> values(15 * channels.size());
        // Keeps what the read returned: 15 samples of two channels make 30 values, and a result of
        // 0 leaves nothing to compare.
        values.resize(task.read(15, 1, values, nullptr, status) * channels.size());
        note("read", status);
        for (std::size_t i = 0; i < values.size(); ++i, ++measured) {
            // The values of one sample stand together, in the order in which the channels were
            // added.
            const tChannel& channel = channels[i % channels.size()];
            // The tolerance follows the limits in effect: from -0.5 to 0.5 it is 0.005, far less
            // than the 0.07 between the inputs.
            const double span = task.get(kMaximum, channel.name, asking) - task.get(kMinimum, channel.name, asking);
            // Null means that the user has set none, which counts as 1. With 10, an input of 0.03
            // has to read as 0.3.
            const tModelValue* const probe = findSetting(kProbeAttenuation, channel.name);
            const double attenuation = probe ? std::get<double>(*probe) : 1.0;
            ASSERT_NEAR(values[i], attenuation * kVolts[channel.physical == u"scopeCh1"], span / 200);
        }
    }
};

using ScopeModel = Machine;

TEST_F(ScopeModel, TasksSurviveAnyHistory) {
    runTaskModel({nSimulation::kProductWithDigitizer},
                 [](const auto& where) { return std::make_unique<tScopeModel>(where); });
    // Without this, the test would also pass if every read were refused.
    EXPECT_GT(tScopeModel::measured, 0u);
}

}
