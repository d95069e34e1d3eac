// Tasks of a digitizer's temperature sensors in the model test. Each sensor has a temperature of its own.

#include "framework/attributes/catalogue/temperature_sensor.h"
#include "simulation/digitizer/temperature_sensors.h"
#include "tests/model/task_model.h"
#include "tests/plugin/digitizer/experts/test_devices.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>

namespace {

using tSensors = nSimulation::tTemperatureSensors;

// Lets two tasks on one board compete for temperature sensors and checks each reading against this
// table, whose index is the selected sensor. The test sets the simulated sensors from the same
// table, so both sides agree. Selections 0 and 1 name the same sensor. The model also offers 5,
// which has no entry, so the check relies on the task refusing it.
constexpr std::pair<tSensors::tName, double> kBySelection[]{{tSensors::kQXMCore, 41},
                                                            {tSensors::kQXMCore, 41},
                                                            {tSensors::kKRVLM183, -5},
                                                            {tSensors::kThessel0Core, 60},
                                                            {tSensors::kThessel1Core, 70}};

class tTemperatureModel final : public tTaskModel {
  public:
    explicit tTemperatureModel(const tContext& where)
        : tTaskModel(where, {u"TemperatureSensor"},
                     {{kTemperatureSensor, tModelAttribute::ofTask, {0u, 1u, 2u, 3u, 4u, 5u}}}) {}

    static inline u32 measured = 0;

  private:
    void transfer() override {
        tStatus2 status;
        double degrees = 0;
        // One sample of one channel. The count adds up over all sequences and shows at the end
        // that reads gave data.
        measured += task.read(1, 1, {&degrees, 1}, nullptr, status);
        note("read", status);
        // Only a failed read of a task that is not running is excused. If the task runs, the
        // temperature has to be right whatever the status says.
        if (status.isFatal() && task.getState() != tTaskState::running) return;
        const tModelValue* const selection = findSetting(kTemperatureSensor);
        // Without a setting, entry 0 applies. The comparison is exact: selection 2 has to read as
        // -5.
        EXPECT_EQ(degrees, kBySelection[selection ? std::get<u32>(*selection) : 0].second);
    }
};

// The two tasks compete for the sensors of one device.
TEST(TemperatureModel, TasksSurviveAnyHistory) {
    runSequences([](std::mt19937& random, std::string& calls) {
        tVirtualClock clock(1000);
        nSimulation::tComputer computer;
        tStatus2 status;
        nSimulation::tBoard& board = plugTestDevice(computer, {}, status);
        tSensors sensors(board, status);
        ASSERT_EQ(status.getCode(), 0);
        for (const auto& [sensor, degrees] : kBySelection) sensors.setTemperature(sensor, degrees);
        {
            // The context and the tasks live in an inner block, so both tasks are destroyed before
            // the reservations are checked.
            const tTaskModel::tContext context{computer, board, u"Dev1", random, calls};
            tTemperatureModel models[]{tTemperatureModel(context), tTemperatureModel(context)};
            for (int i = 0; i < 150 && !HasFailure(); ++i) models[random() % 2].step();
        }
        // A sensor still reserved here was left behind by a task that no longer exists.
        for (const auto& [sensor, degrees] : kBySelection) EXPECT_FALSE(sensors.isReserved(sensor));
    });
    EXPECT_GT(tTemperatureModel::measured, 0u);
}

}
