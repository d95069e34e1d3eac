// Frequency-output tasks in the model test. While one runs, its terminal has the frequency that it reports, and no
// other terminal has any.

#include "framework/attributes/catalogue/counter_output.h"
#include "framework/attributes/catalogue/timing.h"
#include "tests/model/task_model.h"
#include "tests/plugin/module/machine.h"

namespace {

using enum tModelAttribute::tScope;

class tFrequencyOutputModel final : public tTaskModel {
  public:
    explicit tFrequencyOutputModel(const tContext& where)
        : tTaskModel(where, {u"freqout"},
                     {{kPulseFrequency, ofChannel, {2.4e6, 2e5, 7e3, 5e3, 2e7}},
                      {kPulseTerminal, ofChannel, {u"TXF6", u"TXF7", u"", u"TXF99"}},
                      {kReferenceClockSource, ofTask, {u"OnboardClock", u"VRSB7", u"None"}},
                      {kReferenceClockRate, ofTask, {1e7, 2e7}}}) {}

    static inline u32 measured = 0;

  private:
    void transfer() override {
        tStatus2 status;
        const std::u16string chosen = task.get(kPulseTerminal, channels.front().name, status);
        const double hertz = task.get(kPulseFrequency, channels.front().name, status);
        note("measure", status);
        const nSimulation::tTerminals& terminals = context.board.terminals;
        for (const char16_t* terminal : {u"TXF6", u"TXF7", u"TXF14"}) {
            const auto first = terminals.findEdge({terminal}, terminals.clock.getNow());
            ASSERT_EQ(first != nSimulation::kNever,
                      task.getState() == tTaskState::running && chosen.ends_with(terminal));
            if (first == nSimulation::kNever) continue;
            EXPECT_EQ(terminals.findEdge({terminal}, first) - first, nSimulation::toBoardTime(1.0 / hertz));
            ++measured;
        }
    }
};

using FrequencyOutputModel = Machine;

TEST_F(FrequencyOutputModel, TasksSurviveAnyHistory) {
    runTaskModel({0x70AF, 0x7270}, [](const auto& where) { return std::make_unique<tFrequencyOutputModel>(where); });
    EXPECT_GT(tFrequencyOutputModel::measured, 0u);
}

}
