#include "host/scope_calibration.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/calibration/analysis.h"
#include "framework/calibration/calibration_manager.h"
#include "framework/calibration/digitizer_calibration.h"
#include "framework/tasks/measurement_task.h"
#include "simulation/digitizer/digitizer.h"

namespace {

void drive(tSimulatedBoard& simulated, u32 channel, double volts) {
    simulated.getBoard().digitizer->getInputs().drive(nSimulation::kFirstScopeTerminal + channel,
                                                      nSimulation::constant(volts));
}

void adjust(nZVCAL100::iDigitizerAdjustments& scope, u32 token, tSimulatedBoard& simulated, double stimulus,
            tStatus2& status) {
    constexpr std::u16string_view both = u"scopeCh0,scopeCh1";
    const auto apply = [&](double volts) {
        drive(simulated, 0, volts);
        drive(simulated, 1, volts);
        return volts;
    };
    scope.selfCalibrateInSession(token, status); // else the offsets would saturate the small ranges
    for (const double range : {0.04, 0.1, 0.2, 0.4, 1.0, 2.0, 4.0, 10.0, 20.0, 40.0})
        for (const double sign : {-1.0, 1.0})
            scope.calAdjustRange(token, both, range, apply(sign * stimulus * range / 10), status);
    for (const double range : {0.2, 2.0, 20.0})
        for (const double sign : {-1.0, 1.0})
            scope.calAdjustOffsetRange(token, both, range, apply(sign * stimulus * range / 20), status);
    for (const double range : {2.0, 10.0}) scope.calAdjustCompensationAttenuator(token, both, range, status);
    scope.selfCalibrateInSession(token, status);
}

}

void setScopeErrors(tSimulatedBoard& simulated, double gain, double offset) {
    nSimulation::tFrontEndErrors& errors = simulated.getBoard().digitizer->errors;
    errors.ofRange = [=](u32, u32 inputRangeCode, u32) -> nSimulation::tFrontEndErrors::tOfRange {
        return {1 / gain, -offset * nSimulation::tFrontEnd::getOffsetRange(inputRangeCode) / 1.1};
    };
    errors.noise = 1;
}

double readScope(tSimulatedBoard& simulated, u32 channel, double volts, tStatus2& status) {
    constexpr u32 count = 4000;
    drive(simulated, channel, volts);
    tMeasurementTask task;
    task.addChannel(u"Dev1/scopeCh" + toUtf16(std::to_string(channel)), u"input", status);
    task.set(kMinimum, u"input", -1.0, status);
    task.set(kMaximum, u"input", 1.0, status);
    task.set(kSamplesPerChannel, u64{count}, status);
    task.start(status);
    std::vector<double> values(count);
    task.read(count, 1000, values, nullptr, status);
    return nZVCALG100::getMean(values);
}

void calibrateScope(tSimulatedBoard& simulated, std::optional<double> stimulus, tStatus2& status) {
    const auto manager =
        createInstanceOf<nZVCAL100::iCalibrationManager>("nZVHSDC4QLR100::tLanvexCalibrationManager", status);
    auto* const recipient = castTo<nZVDSS4QLR100::iDriverRecipient>(manager.get(), status);
    auto* const adjustments = castTo<nZVCAL100::iDigitizerAdjustments>(manager.get(), status);
    if (status.isFatal()) return;
    recipient->setDriver(tDriverProxy(simulated.getBoard().getGUID()), status);
    if (!stimulus) return manager->selfCalibrate(status);

    u32 token = 0;
    manager->openExternalSession(nSimulation::kScopeFactoryPassword, token, status);
    adjust(*adjustments, token, simulated, *stimulus, status);
    manager->closeExternalSession(nZVCAL100::kCommitSession, token, status);
}
