/*
 * Sets up a simulated board on a virtual clock and builds analog output tasks for it. plug() comes
 * first: it starts the device and fills in board, product and deviceName, from which makeTask()
 * takes its channel names and limits. setClock() then gives such a task sample timing and a
 * buffer, pass() moves the time on and lets the computer catch up, and watch() collects the
 * updates that the board reports. For tests that need no measurement task, tBareTask hands out the
 * experts put into its map and can fail a chosen reservation or update.
 */
#pragma once
// Analog output on a simulated board that is up, on a clock of its own.

#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/status/describe.h"
#include "framework/tasks/measurement_task.h"
#include "simulation/supervisors/sent_settings.h"
#include "tests/plugin/experts/user_settings.h"
#include "tests/plugin/module/machine.h"
#include "tests/task_inspection.h"
#include "tests/virtual_clock.h"

namespace nZVQLX100 {

using tMechanism = tDataTransferActiveTransferMode;
using tCondition = tOutputDataTransferCondition;

constexpr u32 kPlugIn = 0x70AF, kBest = 0x70BD, kEntry = 0x7171, kCurrents = 0x720B;
constexpr u32 kUSB = 0x72DC, kBestUSB = 0x733F, kSmallUSB = 0x7270;

// A task for experts that a test builds itself.
class tBareTask : public nZVORB100::tDerived<tBareTask, tTask, nZVMEL200::iChannelTaskFacade> {
  public:
    // A name that is not in the map yields null and leaves the status alone; operator[] also adds
    // the name with that null.
    nZVMEL200::iChannelExpert* getChannelExpert(std::u16string_view name, tStatus2&) override {
        return channels[std::u16string(name)];
    }
    void createChannel(const nZVMEL200::tLocalChannelSpecification&, std::u16string_view, tStatus2&) override {}
    void addOwner(std::u16string_view, std::u16string_view, tStatus2&) override {}
    void removeOwner(std::u16string_view, std::u16string_view, tStatus2&) override {}
    bool isSealed(tStatus2&) override { return sealed; }

    void reservePrimitive(const iPrimitiveSettings& settings, std::string_view supervisorClass,
                          const tEnvironmentID& environment, tStatus2& status) override {
        // The base class goes first, so the raised error meets a reservation that was already
        // passed on. updatePrimitiveSettings() raises before it calls the base.
        tTask::reservePrimitive(settings, supervisorClass, environment, status);
        if (untilFailure-- == 0) raise(status, kFailure);
    }
    void updatePrimitiveSettings(const iPrimitiveSettings& settings, const tEnvironmentID& environment, u32 flags,
                                 tStatus2& status) override {
        if (untilFailure-- == 0) raise(status, kFailure);
        tTask::updatePrimitiveSettings(settings, environment, flags, status);
    }

    static constexpr i32 kFailure = -4711;
    // Counts down over both kinds of call together: 0 fails the next one, 2 lets two pass and
    // fails the third, and -1 just moves further below zero.
    int untilFailure = -1; // reservations and updates
    bool sealed = false;
    std::map<std::u16string, nZVMEL200::iChannelExpert*> channels;
};

// Stores the value regardless of the attribute's range.
template <class T, class Value> void force(nZVMEL200::iAttribute* attribute, tAttributeID<T>, Value value) {
    tStatus2 status;
    auto* typed = castToAttribute<tAttribute<tStored<T>>>(attribute, status);
    // A failure here leaves force() alone; the calling test goes on.
    ASSERT_TRUE(typed);
    // Without a range setValue() has nothing to refuse by. The range is not put back afterwards.
    typed->setRange(nullptr);
    typed->setValue(tAttributeState::byUser, tStored<T>(T(value)), status);
    EXPECT_EQ(textOf(status), "");
}

class OutputBoard : public Machine {
  protected:
    struct tUpdate {
        u32 output;
        double time, value;
    };

    void plug(u32 productID, bool withoutHardware = false) {
        tStatus2 up;
        board = &computer.plug({.productID = productID, .withoutHardware = withoutHardware});
        tDriverBroker::startDevice(proxyOf(*board), up);
        ASSERT_EQ(textOf(up), "");
        product = *findDeviceDescriptor(productID, up);
        deviceName = computer.configuration.getDeviceName(board->getGUID(), up);
        updates.clear();
    }
    IwqsObjectEZPtr getStoreObject() const { return {computer.configuration, board->getGUID()}; }

    // Notes the updates of the outputs from now on.
    void watch() {
        // The callback keeps this, so the fixture has to live as long as the board may call it.
        board->getAnalog().watchOutputs([this](u32 output, nSimulation::tBoardTime when, double value) {
            updates.push_back({output, nSimulation::toSeconds(when), value});
        });
    }
    double getOutput(u32 output) { return board->getAnalog().getOutput(output); }
    void pass(double milliseconds) {
        // The factor turns milliseconds into nanoseconds: 0.5 becomes 500000. The value must not
        // be negative, as the cast to u64 would then be undefined.
        clock.sleep(static_cast<u64>(milliseconds * 1e6));
        computer.catchUp();
    }

    // Makes a task with channels that may put out all that the board can.
    std::unique_ptr<tMeasurementTask> makeTask(std::initializer_list<const char16_t*> channels, tStatus2& own) {
        auto task = std::make_unique<tMeasurementTask>();
        for (const char16_t* channel : channels) {
            task->addChannel(deviceName + u'/' + channel, channel, own);
            task->set(kOutputMinimum, channel, product.analogOutput->lowest, own);
            task->set(kOutputMaximum, channel, product.analogOutput->highest, own);
        }
        return task;
    }
    // 1000 updates a second; without a count there is no end.
    static void setClock(tMeasurementTask& task, u64 bufferSize, u64 samples, tStatus2& own) {
        // No rate is set here, so it rests on the attribute's default until a test sets
        // kSampleClockRate.
        task.set(kTimingType, tSampleTimingType::sampleClock, own);
        task.set(kOutputBufferSize, bufferSize, own);
        task.set(kAcquisitionType, samples ? tAcquisitionType::finite : tAcquisitionType::continuous, own);
        if (samples) task.set(kSamplesPerChannel, samples, own);
    }

    tVirtualClock clock{1};
    // Null until plug(), and the helpers use it without a check.
    nSimulation::tBoard* board = nullptr;
    // A copy, so changes stay out of the table of boards; makeTask() takes its limits from here.
    tDeviceDescriptor product; // may be altered
    std::u16string deviceName;
    std::vector<tUpdate> updates;
    tStatus2 status;
};

}
