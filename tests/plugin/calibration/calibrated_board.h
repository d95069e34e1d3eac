/*
 * Plugs a simulated board with known errors, and measures through ordinary tasks how far its
 * inputs and outputs are off. A test calls plug first, since board, product, client and manager
 * belong to the board plugged last. A session then runs through open, adjust and the manager's
 * close, or through runSession as a whole. Errors that nobody expects gather in status, which has
 * to be 0 at the end of a test. Refusals that a test wants to see go to a separate status, for
 * example through codeOf.
 */
#pragma once
// A simulated board that is up and has errors, with the calibration manager that its driver client gives.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/calibration/data_collector.h"
#include "framework/platform/current_host.h"
#include "framework/tasks/measurement_task.h"
#include "framework/values/utf.h"
#include "tests/plugin/module/machine.h"
#include "tests/virtual_clock.h"

class CalibratedBoard : public Machine {
  protected:
    using tBytes = std::vector<u8>;
    using tReceiver = nSimulation::tRequest::tReceiver;

    static constexpr u32 kBasic = 0x7171, kGood = 0x70AF, kBest = 0x70AC, kUSB = 0x7252;
    // The first two name a storage area, the other two say how a session is closed.
    static constexpr u32 kSelf = 0, kExternal = 1, kCommit = 0, kDiscard = 1;

    // Gives each range and output its own error, so that constants stored in the wrong place show
    // up: range 3 has a gain of 0.994 and an offset of 0.0003, output 1 a gain of 1.012.
    static nSimulation::tAnalogErrors getUsualErrors() {
        nSimulation::tAnalogErrors errors{.input = {0.98, 0.002}};
        for (u32 i = 0; i < errors.ranges.size(); ++i) errors.ranges[i] = {1.0 - 0.002 * i, 0.0001 * i};
        for (u32 i = 0; i < errors.outputs.size(); ++i) errors.outputs[i] = {1.01 + 0.002 * i, 0.0};
        return errors;
    }

    void plug(nSimulation::tBoardOptions options, nSimulation::tComputer* other = nullptr, const char* host = "") {
        // The old manager comes from this client, so its pointer is stale from here until it is
        // set again below.
        client.reset();
        board = &(other ? *other : computer).plug(options);
        product = findDeviceDescriptor(options.productID, status);
        device.emplace(board->getGUID(), host);
        if (board->analogInput) board->getAnalog().setErrors(getUsualErrors());
        {
            // The driver is started as on the given host. The block ends this before the client is
            // created.
            const tCurrentHost there(host);
            tDriverBroker::startDevice(proxyOf(*board), status);
        }
        client = tDriverBroker::createDriverClient(*device, status);
        ASSERT_EQ(status.getCode(), 0);
        manager = castTo<nZVCAL100::iCalibrationManagerBroker>(client.get())->createCalibrationManager(status);
        // Drops the requests of the start, so that counts and positions in the log begin with the
        // test's own calls.
        board->clearRecords();
    }

    // Returns 0 if the session wasn't opened.
    u32 open(tStatus2& outcome, std::u16string_view password = u"SIM") {
        u32 token = 0;
        manager->openExternalSession(password, token, outcome);
        return token;
    }
    // Applies the voltage, and states the same voltage to the adjustment.
    void adjust(double volts, tStatus2& outcome) {
        if (board->analogInput) board->getAnalog().drive(0, nSimulation::constant(volts));
        tCalibrationContext step;
        step.setValue(kCalibrationKind, 15854, outcome);
        step.setValue(kCalibrationItem, nBoards::kExternalAdjustmentItem, outcome);
        step.setValue(kCalibrationReference, volts, outcome);
        if (auto* collector = nZVCAL110::findDataCollector(*manager, outcome)) collector->acquire(step, outcome);
    }
    void runSession(tStatus2& outcome) {
        u32 token = open(outcome);
        adjust(product->calibration->highestReference, outcome);
        manager->closeExternalSession(kCommit, token, outcome);
    }
    // The code that one operation ends with.
    template <class Operation> static i32 codeOf(Operation operation) {
        tStatus2 outcome;
        operation(outcome);
        return outcome.getCode();
    }

    std::u16string nameOf(const std::string& channel) {
        return computer.configuration.getDeviceName(board->getGUID(), status) + u"/" + toUtf16(channel);
    }
    // Measures the error through an ordinary task, in codes of the range.
    double getInputError(double limit, double share, bool isFiltered = false) {
        // The voltage stays on the input after the return, and tests make use of that.
        board->getAnalog().drive(0, nSimulation::constant(share * limit));
        tStatus2 own;
        tMeasurementTask task;
        task.addChannel(nameOf("ai0"), u"input", own);
        // With a shunt of 1 ohm, a current and its voltage have the same number.
        if (product->analogInput->shunt != 0.0) task.set(kCurrentShuntResistance, u"input", 1.0, own); // reads volts
        task.set(kMinimum, u"input", -limit, own);
        task.set(kMaximum, u"input", limit, own);
        if (isFiltered) task.set(kFilterEnable, u"input", 1u, own);
        task.start(own);
        double volts = 0.0;
        task.read(1, 1000, {&volts, 1}, nullptr, own);
        EXPECT_TRUE(own.isNotFatal()) << own.getCode();
        // At 16 bits, reading 8.001 V for 8 V in the 10 V range gives 0.001 / 10 * 32768, or 3.3
        // codes.
        return std::fabs(volts - share * limit) / limit * (1 << (product->analogInput->bits - 1));
    }
    double getOutputError(u32 output, double limit) {
        const bool isCurrent = product->analogOutput->isCurrent;
        const double value = 0.7 * limit;
        tMeasurementTask task;
        task.addChannel(nameOf("ao" + std::to_string(output)), u"output", status);
        task.set(kOutputMinimum, u"output", isCurrent ? 0.0 : -limit, status);
        task.set(kOutputMaximum, u"output", limit, status);
        task.start(status);
        task.write({&value, 1}, 1000, status);
        // A current output spreads its codes from 0 to the limit, a voltage output from -limit to
        // limit, which leaves half of them for one side.
        return std::fabs(board->getAnalog().getOutput(output) - value) / limit * (isCurrent ? 65536 : 32768);
    }

    tBytes getArea(u32 area) const {
        // The areas adjoin: bytes 64 to 399 and 400 to 735. Each starts with its date.
        const auto first = board->eeprom.bytes.begin() + (area == kSelf ? 64 : 400);
        return {first, first + 336};
    }
    std::size_t count(tReceiver receiver, u32 request) const {
        return static_cast<std::size_t>(
            std::ranges::count(board->log.getRequests(), nSimulation::tRequest{receiver, request}));
    }

    // Tests that let something fail on purpose have to keep its code out of status, or take it out
    // again.
    void TearDown() override {
        client.reset();
        EXPECT_EQ(status.getCode(), 0);
    }

    // Declared first, so it is destroyed after the client and the other members.
    tVirtualClock clock{1};
    tStatus2 status;
    nSimulation::tBoard* board = nullptr;
    const tDeviceDescriptor* product = nullptr;
    std::optional<tDriverProxy> device;
    tOwned<nZVMRL120::iDriverClient> client;
    // Not owned. It is valid as long as the client it came from.
    nZVCAL110::iCalibrationManager* manager = nullptr;
};
