// Gives a simulated board errors, calibrates it, and tells what ordinary tasks measure before and after.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/calibration/data_collector.h"
#include "framework/runtime/driver_broker.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/devices.h"
#include "framework/status/catalogue/timing.h"
#include "framework/tasks/measurement_task.h"
#include "framework/values/utf.h"
#include "host/free_clock.h"
#include "host/lab_calibration.h"
#include "host/numbers.h"
#include "host/scope_calibration.h"
#include "host/simulated_board.h"
#include "host/verb.h"
#include "plugin/public/zvqlru_service.h"
#include "simulation/eeprom/factory_image.h"

#include <cmath>
#include <iostream>
#include <sstream>

namespace {

using nZVCAL110::iCalibrationManager;

constexpr double kUsualScopeOffset = 0.05; // volts

double readInput(tSimulatedBoard& simulated, double limit, double volts, tStatus2& status) {
    simulated.getBoard().getAnalog().drive(0, nSimulation::constant(volts));
    tMeasurementTask task;
    task.addChannel(u"Dev1/ai0", u"input", status);
    // With a shunt of one ohm, a current input reads the volts that its ranges are calibrated in.
    if (simulated.getProduct().analogInput->shunt != 0.0) task.set(kCurrentShuntResistance, u"input", 1.0, status);
    task.set(kMinimum, u"input", -limit, status);
    task.set(kMaximum, u"input", limit, status);
    task.start(status);
    if (status.getCode() == kAboveSettlingRate) status.clear(); // there is no second channel
    double value = 0.0;
    task.read(1, 1000, {&value, 1}, nullptr, status);
    return value;
}

double writeOutput(tSimulatedBoard& simulated, u32 output, double value, tStatus2& status) {
    tMeasurementTask task;
    task.addChannel(u"Dev1/ao" + toUtf16(std::to_string(output)), u"output", status);
    task.set(kOutputMinimum, u"output", simulated.getProduct().analogOutput->lowest, status);
    task.set(kOutputMaximum, u"output", simulated.getProduct().analogOutput->highest, status);
    task.start(status);
    task.write({&value, 1}, 1000, status);
    return simulated.getBoard().getAnalog().getOutput(output);
}

std::vector<tProbe> makeProbes(tSimulatedBoard& simulated) {
    const tDeviceDescriptor& product = simulated.getProduct();
    std::vector<tProbe> probes;
    for (const tSIRange& range : product.analogInput->ranges) {
        const double limit = siValueToDouble(range.maximum), volts = 0.8 * limit;
        probes.push_back({(std::ostringstream() << "ai0 " << -limit << ".." << limit << " V").str(), volts,
                          [=, &simulated](tStatus2& status) { return readInput(simulated, limit, volts, status); }});
    }
    for (u32 output = 0; output < product.outputCount; ++output) {
        const double value = product.analogOutput->highest / 2;
        probes.push_back({"ao" + std::to_string(output), value,
                          [=, &simulated](tStatus2& status) { return writeOutput(simulated, output, value, status); }});
    }
    return probes;
}

std::vector<tProbe> makeScopeProbes(tSimulatedBoard& simulated) {
    constexpr double volts = 0.8;
    std::vector<tProbe> probes;
    for (const u32 channel : {0, 1})
        probes.push_back({"scopeCh" + std::to_string(channel), volts,
                          [=, &simulated](tStatus2& status) { return readScope(simulated, channel, volts, status); }});
    return probes;
}

// A calibration that fails is reported too, since it should leave the values as they were.
void measureAround(std::vector<tProbe> probes, const std::function<void()>& runCalibration, tStatus2& status) {
    for (tProbe& probe : probes) probe.before = probe.measure(status);
    if (status.isFatal()) return;
    runCalibration();
    always(status, [&](tStatus2& own) {
        for (const tProbe& probe : probes) {
            const double after = probe.measure(own);
            if (own.isFatal()) return;
            std::cout << std::showpoint << probe.name << ": expected " << probe.expected << ", before " << probe.before
                      << ", after " << after << '\n';
        }
    });
}

void adjust(iCalibrationManager& manager, tSimulatedBoard& simulated, double volts, tStatus2& status) {
    simulated.getBoard().getAnalog().drive(0, nSimulation::constant(volts));
    u32 token = 0;
    manager.openExternalSession(nSimulation::kFactoryPassword, token, status);
    tCalibrationContext step;
    step.setValue(kCalibrationKind, nBoards::kAcquireContextKind, status);
    step.setValue(kCalibrationItem, nBoards::kExternalAdjustmentItem, status);
    step.setValue(kCalibrationReference, volts, status);
    if (auto* collector = nZVCAL110::findDataCollector(manager, status)) collector->acquire(step, status);
    manager.closeExternalSession(nZVCAL100::kCommitSession, token, status);
}

// No operation of a manager tells the reference, so it is read as a service tool would.
void printStored(iCalibrationManager& manager, tSimulatedBoard& simulated, tStatus2& status) {
    const u32 address = simulated.getBoard().eeprom.layout.selfBase + locateItem(kReferenceVoltage, status).address;
    float reference = 0.0f;
    if (const auto read = simulated.getPlugin().find<decltype(readEEPROM_MultiByte)>("readEEPROM_MultiByte", status))
        status.merge(tStatus2(read("Dev1", address, reinterpret_cast<u8*>(&reference), sizeof reference)));
    if (status.isNotFatal()) std::cout << "reference: " << reference << " V\n";
    if (!simulated.getProduct().calibration->hasTemperature) return;
    const double degrees = manager.getLastCalibrationTemperature(nZVCAL100::kOfSelfCalibration, status);
    std::cout.precision(1);
    if (status.isNotFatal()) std::cout << "temperature: " << std::fixed << degrees << " C\n";
}

double takeNumber(tWords& words, const char* option, const char* usual) {
    return toNumber(words.takeOption(option).value_or(usual));
}

nSimulation::tAnalogErrors takeErrors(tWords& words) {
    nSimulation::tAnalogErrors errors;
    errors.input = {1.0 + takeNumber(words, "--gain-error", "-2") / 100, takeNumber(words, "--offset-error", "0.002")};
    errors.reference = takeNumber(words, "--reference-error", "0");
    errors.outputs.fill({1.01, 0.0});
    return errors;
}

void calibrateScopeAlone(tWords& words, std::optional<double> external, tStatus2& status) {
    const double gain = 1.0 + takeNumber(words, "--gain-error", "0") / 100;
    const auto offsetOption = words.takeOption("--offset-error");
    const double offset = offsetOption ? toNumber(*offsetOption) : kUsualScopeOffset;
    if (gain <= 0) throw tUsageError("--gain-error must be above -100");
    if (external == 0.0)
        throw tUsageError(
            "--external must not be 0 with --scope: a range is adjusted at both signs of it, as with --external 4.5");
    if (external && std::abs(*external) > 5.0)
        throw tUsageError((std::ostringstream() << "--external " << *external).str() +
                          " lies outside the scope's 10 V range; expected: a voltage from -5 to 5, such as 4.5");
    const tFreeClock clock;
    tSimulatedBoard simulated(words, status);
    words.end();
    if (!simulated.getBoard().digitizer) throw tUsageError("This board has no scope");
    setScopeErrors(simulated, gain, offset);
    measureAround(
        makeScopeProbes(simulated), [&] { calibrateScope(simulated, external, status); }, status);
    if (status.isNotFatal() && !external && gain != 1.0)
        std::cout
            << "The gain error remains: the scope's self-calibration mends offsets, and only --external its gain.\n";
}

void calibrate(tWords words, tStatus2& status) {
    std::optional<double> external;
    if (const auto volts = words.takeOption("--external")) external = toNumber(*volts);
    if (words.takeFlag("--scope")) return calibrateScopeAlone(words, external, status);
    const nSimulation::tAnalogErrors errors = takeErrors(words);
    const tFreeClock clock;
    tSimulatedBoard simulated(words, status);
    words.end();

    const auto client = tDriverBroker::createDriverClient(tDriverProxy(simulated.getBoard().getGUID()), status);
    auto* const broker = castTo<nZVCAL100::iCalibrationManagerBroker>(client.get(), status);
    iCalibrationManager* const manager = broker ? broker->createCalibrationManager(status) : nullptr;
    if (!manager) return raise(status, kCalibrationNotSupported);

    simulated.getBoard().getAnalog().setErrors(errors);
    std::vector<tProbe> probes = makeProbes(simulated);
    const bool isLabBoard = simulated.getProduct().isLabBoard();
    if (isLabBoard) {
        setInstrumentErrors(simulated);
        std::ranges::move(makeInstrumentProbes(simulated, external.has_value()), std::back_inserter(probes));
    }
    if (simulated.getBoard().digitizer) {
        setScopeErrors(simulated, 1.0, kUsualScopeOffset);
        if (!external) std::ranges::move(makeScopeProbes(simulated), std::back_inserter(probes));
    }
    const auto runCalibration = [&] {
        if (!external) return manager->selfCalibrate(status);
        adjust(*manager, simulated, *external, status);
        // A session of its own, since the instruments are measured with the board's committed constants.
        if (isLabBoard) calibrateInstruments(*client, *manager, simulated, status);
    };
    measureAround(std::move(probes), runCalibration, status);
    always(status, [&](tStatus2& own) { printStored(*manager, simulated, own); });
}

const tVerb
    verb("calibrate",
         "PRODUCT [--external VOLTS] [--gain-error PERCENT] [--offset-error VOLTS] [--reference-error VOLTS]\n"
         "           [--scope]",
         "gives a simulated board errors and calibrates it, against its own reference or against a voltage at ai0.\n"
         "    With --scope it is the oscilloscope of 0x73E7, and the voltage is the stimulus of its 10 V range.\n"
         "    The scope's self-calibration mends offsets, and only --external its gain",
         calibrate);

}
