// The temperature sensors of a digitizer, read through a task.

#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/temperature_sensor.h"
#include "framework/broker/byte_stream.h"
#include "framework/experts/timing_expert.h"
#include "simulation/digitizer/temperature_sensors.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/digitizer/experts/scope_fixture.h"

namespace {

using tSensors = nSimulation::tTemperatureSensors;

const std::string kGavrik = "nZVHSDE4QLR100::tGavrikTemperatureSensorDeviceExpert",
                  kUSB = "nZVHSDE4QLR100::tUSBTemperatureSensorDeviceExpert";

// Measures through a task that has a temperature channel and no scope channels.
class Temperature : public ScopeFixture {
  protected:
    // The sensors belong to this class and are destroyed before the task, which belongs to the
    // base. The task therefore has to give up what it has reserved here, while they still exist.
    ~Temperature() override { task.uncommit(status); }

    void openSensor(const std::string& expert) {
        // The expert named here reaches the channel through the supplier of the test device.
        plug({.temperatureExpert = expert});
        sensors.emplace(*board, status);
        task.addChannel(u"Dev1/TemperatureSensor", u"t", status);
        ASSERT_EQ(takeCode(), 0);
    }
    // An error stays in the status for the test to take, and the result is then 0 unless the read
    // has stored a value.
    double measure(u32 selection) {
        double degrees = 0.0;
        task.set(kTemperatureSensor, selection, status);
        task.start(status);
        task.read(1, 1000, {&degrees, 1}, nullptr, status);
        task.stop(status);
        return degrees;
    }

    std::optional<tSensors> sensors;
};

TEST_F(Temperature, ExportsNothingOfWhatTheUserHasSet) {
    openSensor(kGavrik);
    task.set(kTemperatureSensor, 2u, status);
    nZVORB100::tByteWriter exported;
    // The timing expert is also the device expert, so it is asked to export through both
    // interfaces. The channel expert follows, and the one writer shows that none of the three has
    // written a byte.
    auto* const timing = task.queryExpert<nZVMEL200::iTimingExpert>(status);
    timing->exportAttributes(exported, status);
    castTo<iDeviceExpert>(timing)->exportDeviceAttributes(exported, status);
    task.getChannelExpert(u"t", status)->exportChannelAttributes(exported, status);
    EXPECT_TRUE(exported.getBytes().empty());
    EXPECT_EQ(takeCode(), 0);
}

TEST_F(Temperature, TheSelectionChoosesOneSensorAndLeavesTheOthersFree) {
    openSensor(kGavrik);
    // The readings are whole degrees, rounded to the nearest: 41.4 gives 41, 42.6 gives 43 and
    // -5.2 gives -5. Selections 0 and 1 lead to the same sensor, and the last case returns to it
    // after the others.
    const std::tuple<u32, tSensors::tName, double, double> cases[]{
        {0, tSensors::kQXMCore, 41.4, 41.0},      {1, tSensors::kQXMCore, 42.6, 43.0},
        {2, tSensors::kKRVLM183, -5.2, -5.0},     {3, tSensors::kThessel0Core, 60.0, 60.0},
        {4, tSensors::kThessel1Core, 70.0, 70.0}, {0, tSensors::kQXMCore, 20.0, 20.0}};
    for (const auto& [selection, sensor, degrees, expected] : cases) {
        sensors->setTemperature(sensor, degrees);
        EXPECT_EQ(measure(selection), expected);
        // One primitive after every measurement means that the sensor of the previous case was not
        // kept. The current one stays reserved after the stop.
        EXPECT_EQ(task.getPrimitives().size(), 1u);
        EXPECT_TRUE(sensors->isReserved(sensor));
    }
    EXPECT_EQ(task.get(kMeasurementType, u"t", status), tUsageTypeAI::builtInTemperatureSensor);
    EXPECT_EQ(takeCode(), 0);
    // The selections end at 4.
    measure(5);
    EXPECT_EQ(takeCode(), -50150);
}

TEST_F(Temperature, TheCarrierHasOneSensorWithFinerSteps) {
    openSensor(kUSB);
    sensors->setTemperature(tSensors::kCarrier, 30.0);
    // The result is a binary fraction that a double holds exactly, so it can be compared without a
    // tolerance.
    EXPECT_EQ(measure(0), 29.8828125);
    // The next request fails, and its code has to arrive unchanged. A selection that this carrier
    // doesn't have is then refused and leaves the sensor free, and neither failure prevents the
    // last measurement.
    board->log.failRequest(0, -4711);
    measure(0);
    EXPECT_EQ(takeCode(), -4711);
    measure(1);
    EXPECT_EQ(takeCode(), -50150);
    EXPECT_FALSE(sensors->isReserved(tSensors::kCarrier));
    EXPECT_EQ(measure(0), 29.8828125);
}

TEST_F(Temperature, ThereIsOneChannelOfOneName) {
    openSensor(kUSB);
    task.addChannel(u"Dev1/TemperatureSensor", u"u", status);
    EXPECT_EQ(takeCode(), -200072);
    EXPECT_EQ(task.get(kBuiltInSensor, u"t", status), tBuiltInSensor::thermistor);

    // From here on an expert is used directly, without the task calling it, to reach states that
    // depend on the order of calls. Before initialize() it refuses to give out an attribute.
    const auto expert = createInstanceOf<iDeviceExpert>(kGavrik, status);
    castTo<nZVMEL200::iTimingExpert>(expert.get())->getAttribute(kTimingType, status);
    EXPECT_EQ(takeCode(), -224209);
    const auto create = [&](const char16_t* physical) {
        const tPhysicalChannelConfiguration path[]{{board->getGUID(), {physical}}};
        expert->createChannel(u"t", tPhysicalChannelConfigurationItr(path), status);
        return takeCode();
    };
    expert->initialize(task, {computer.configuration, board->getGUID()}, status);
    // The physical name is compared with its capitals.
    EXPECT_EQ(create(u"temperaturesensor"), -214202);
    EXPECT_EQ(create(u"TemperatureSensor"), 0);
    // Disabling the channel leaves nothing to compile, but makes room for a new one of the same
    // name.
    expert->disableChannel(u"t", status);
    expert->compile(status);
    EXPECT_EQ(takeCode(), -50150);
    EXPECT_EQ(create(u"TemperatureSensor"), 0);
    // A second initialization is refused, even with the same arguments.
    expert->initialize(task, {computer.configuration, board->getGUID()}, status);
    EXPECT_EQ(takeCode(), -224202);
}

TEST_F(Temperature, EveryAllocationFailsOnce) {
    openSensor(kUSB);
    double degrees = 0.0;
    sweepAllocations(
        [&](tStatus2& outcome) {
            // The task is local to the attempt, so its destructor has released the sensor by the
            // time the reservation is checked.
            tMeasurementTask own;
            own.addChannel(u"Dev1/TemperatureSensor", u"t", outcome);
            own.start(outcome);
            own.read(1, 1000, {&degrees, 1}, nullptr, outcome);
        },
        [&](bool hasSucceeded) {
            // An attempt that fails must not have stored a reading. The exchange sets the value
            // back to 0 for the next attempt.
            EXPECT_NEAR(std::exchange(degrees, 0.0), hasSucceeded ? 25.0 : 0.0, 0.125);
            EXPECT_FALSE(sensors->isReserved(tSensors::kCarrier));
            board->log.clear();
        });
}

}
