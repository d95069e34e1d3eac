// Tasks on the lab board's multimeter, generator and supplies in the model test.
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/sensors.h"
#include "simulation/lab_board/instruments.h"
#include "tests/model/task_model.h"
#include "tests/plugin/module/machine.h"

namespace {

using enum tModelAttribute::tScope;

u32 checked = 0;

class tMultimeterModel final : public tTaskModel {
  public:
    explicit tMultimeterModel(const tContext& where)
        : tTaskModel(where, {u"dmm"},
                     {{kMeasurementType, ofChannel,
                       numbersOf(tUsageTypeAI::voltage, tUsageTypeAI::current, tUsageTypeAI::resistance)},
                      {kMinimum, ofChannel, {0.0, -1.0, -70.0}},
                      {kMaximum, ofChannel, {0.09, 1.0, 50.0}},
                      {kRangeHigh, ofChannel, {1.0, 200.0}},
                      {kRangeLow, ofChannel, {0.0}, true},
                      {kExcitationSource, ofChannel, numbersOf(tExcitationSource::internal, tExcitationSource::none)},
                      {kExcitationValue, ofChannel, {1e-3, 1e-4}},
                      {kCurrentShuntResistance, ofChannel, {1.0, 0.0}},
                      {kCoupling, ofChannel, numbersOf(tCoupling::dc, tCoupling::ac)}}) {
        where.board.getAnalog().drive(18, nSimulation::constant(0.05));
        where.board.instruments->multimeter.current = nSimulation::constant(0.25);
    }

  private:
    void transfer() override {
        tStatus2 status;
        double value = 0.0;
        task.read(1, 1000, {&value, 1}, nullptr, status);
        note("read", status);
        ASSERT_EQ(status.isNotFatal(), task.isCommitted());
        if (status.isFatal()) return;
        const tUsageTypeAI type = task.get(kMeasurementType, channels.front().name, status);
        const double excitation = task.get(kExcitationValue, channels.front().name, status);
        const double applied = type == tUsageTypeAI::voltage   ? 0.05
                               : type == tUsageTypeAI::current ? 0.25
                                                               : 0.05 / excitation;
        EXPECT_NEAR(value, applied, 1e-3 * applied);
        ++checked;
    }
};

class tGeneratorModel final : public tTaskModel {
  public:
    explicit tGeneratorModel(const tContext& where)
        : tTaskModel(where, {u"fgen", u"fgenBNC"},
                     {{kGeneratorFunction, ofChannel,
                       numbersOf(tFunctionType::sine, tFunctionType::triangle, tFunctionType::square)},
                      {kGeneratorFrequency, ofChannel, {50.0, 2e4, 3e6, 0.1}},
                      {kGeneratorAmplitude, ofChannel, {1.0, 3.3, 6.0}},
                      {kGeneratorAmplitudeCode, ofChannel, {100u, 900u}},
                      {kGeneratorOffset, ofChannel, {-2.0, 0.7}},
                      {kGeneratorDutyCycle, ofChannel, {0.0, 0.2}},
                      {kGeneratorDutyCycleCode, ofChannel, {300u}}}) {}

  private:
    void transfer() override {
        const auto& waveform = context.board.instruments->generator.getWaveform();
        ASSERT_EQ(waveform.has_value(), task.getState() == tTaskState::running);
        if (!waveform) return;
        tStatus2 status;
        const std::u16string& name = channels.front().name;
        EXPECT_DOUBLE_EQ(waveform->frequency, task.get(kGeneratorFrequency, name, status));
        EXPECT_NEAR(waveform->amplitude, task.get(kGeneratorAmplitude, name, status), 0.01);
        EXPECT_NEAR(waveform->offset, task.get(kGeneratorOffset, name, status), 0.01);
        if (task.get(kGeneratorFunction, name, status) == tFunctionType::square) {
            EXPECT_NEAR(waveform->dutyCycle, task.get(kGeneratorDutyCycle, name, status), 0.001);
        }
        ++checked;
    }
};

class tSupplyModel final : public tTaskModel {
  public:
    explicit tSupplyModel(const tContext& where)
        : tTaskModel(where, {u"vpsPos", u"vpsNeg"},
                     {{kOutputMaximum, ofChannel, {5.0, 12.0}}, {kOutputMinimum, ofChannel, {-5.0, -12.0}}}) {}

  private:
    // Each output goes to its limit.
    void transfer() override {
        tStatus2 status;
        std::vector<double> values;
        for (const tChannel& channel : channels)
            values.push_back(
                task.get(channel.physical == u"vpsPos" ? kOutputMaximum : kOutputMinimum, channel.name, status));
        task.write(values, 0, status);
        note("write", status);
        if (status.isFatal()) return;
        for (std::size_t i = 0; i < values.size(); ++i)
            EXPECT_NEAR(context.board.instruments->supplies[channels[i].physical == u"vpsPos"].getVolts(0.0), values[i],
                        1e-6);
        ++checked;
    }
};

class LabInstrumentsModel : public Machine {
  protected:
    template <class Model> void run() {
        checked = 0;
        runTaskModel({0x73A6, 0x73E7}, [](const auto& where) { return std::make_unique<Model>(where); });
        EXPECT_GT(checked, 0u);
    }
};

TEST_F(LabInstrumentsModel, MultimeterTasksSurviveAnyHistory) { run<tMultimeterModel>(); }
TEST_F(LabInstrumentsModel, GeneratorTasksSurviveAnyHistory) { run<tGeneratorModel>(); }
TEST_F(LabInstrumentsModel, SupplyTasksSurviveAnyHistory) { run<tSupplyModel>(); }

}
