#include "host/lab_calibration.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/calibration_procedure.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/calibration/data_collector.h"
#include "framework/calibration/info_provider.h"
#include "framework/calibration/procedure_values.h"
#include "framework/tasks/measurement_task.h"
#include "plugin/boards/instrument_items.h"
#include "simulation/eeprom/factory_image.h"
#include "simulation/lab_board/instruments.h"

namespace {

using nSimulation::tSupply, nSimulation::tWaveform;

// clang-format off
constexpr struct {
    const char* name;
    tFunctionType function;
    tAttributeID<double> attribute;
    double tWaveform::*result;
    double value;
} kGeneratorLines[]{
    {"fgen sine amplitude",   tFunctionType::sine,   kGeneratorAmplitude, &tWaveform::amplitude, 2.0},
    {"fgen sine offset",      tFunctionType::sine,   kGeneratorOffset,    &tWaveform::offset,    1.0},
    {"fgen square amplitude", tFunctionType::square, kGeneratorAmplitude, &tWaveform::amplitude, 2.0},
    {"fgen square offset",    tFunctionType::square, kGeneratorOffset,    &tWaveform::offset,    1.0},
    {"fgen duty cycle",       tFunctionType::square, kGeneratorDutyCycle, &tWaveform::dutyCycle, 0.4}};

constexpr struct tSupplyLine {
    std::u16string_view name;
    u32 number;
    double volts;
} kSupplyLines[]{{u"vpsPos", tSupply::kPositive, 6.0}, {u"vpsNeg", tSupply::kNegative, -6.0}};
// clang-format on

nSimulation::tLabInstruments& getInstruments(tSimulatedBoard& simulated) { return *simulated.getBoard().instruments; }

double getSupplyVolts(tSimulatedBoard& simulated, const tSupplyLine& supply) {
    return getInstruments(simulated).supplies[supply.number].getVolts(simulated.getBoard().getTime());
}

void applyToMultimeter(tSimulatedBoard& simulated, bool isResistor, double value) {
    getInstruments(simulated).multimeter.resistor = isResistor ? std::optional(value) : std::nullopt;
    simulated.getBoard().getAnalog().drive(simulated.getInput("dmm").getFirstTerminal(),
                                           nSimulation::constant(isResistor ? 0.0 : value));
}

double readMultimeter(tSimulatedBoard& simulated, bool isResistor, double applied, tStatus2& status) {
    applyToMultimeter(simulated, isResistor, applied);
    tMeasurementTask task;
    task.addChannel(u"Dev1/dmm", u"input", status);
    task.set(kMinimum, u"input", isResistor ? 0.0 : -10.0, status);
    task.set(kMaximum, u"input", isResistor ? 1000.0 : 10.0, status);
    if (isResistor) {
        task.set(kMeasurementType, u"input", tUsageTypeAI::resistance, status);
        task.set(kExcitationSource, u"input", tExcitationSource::internal, status);
        task.set(kExcitationValue, u"input", 0.001, status);
    }
    task.start(status);
    double value = 0.0;
    task.read(1, 1000, {&value, 1}, nullptr, status);
    return value;
}

double writeSupply(tSimulatedBoard& simulated, const tSupplyLine& supply, tStatus2& status) {
    tMeasurementTask task;
    task.addChannel(std::u16string(u"Dev1/").append(supply.name), u"output", status);
    task.set(supply.volts > 0 ? kOutputMaximum : kOutputMinimum, u"output", 2 * supply.volts, status);
    task.start(status);
    task.write({&supply.volts, 1}, 1000, status);
    return getSupplyVolts(simulated, supply);
}

struct tTechnician {
    // Without an item, the attribute of each step selects the set-up.
    void setUp(std::u16string_view channel, std::optional<u32> item) {
        current.clear();
        current.setValue(kPhysicalChannel, channel, status);
        if (item) current.setValue(kCalibrationItem, *item, status);
        collector.setContext(current, status);
    }
    std::vector<double> getSuggestedValues() const {
        return provider.getCalDataContext(current, nRelatedContext::kMeasurement, status)
            .getValue(kSuggestedValues, status);
    }
    void acquire(tAttributeID<double> attribute, double value) {
        tCalibrationContext step;
        step.setValue(attribute, value, status);
        collector.acquire(step, status);
    }

    nZVCAL110::iCalibrationDataCollector& collector;
    nZVCAL110::iCalibrationInfoProvider& provider;
    tStatus2& status;
    tCalibrationContext current = {};
};

}

void setInstrumentErrors(tSimulatedBoard& simulated) {
    nSimulation::tLabInstruments& instruments = getInstruments(simulated);
    instruments.generator.errors = {.amplitude = {1.03, 0.02},
                                    .offset = {1.04, 0.1},
                                    .squareAmplitude = {0.96, -0.03},
                                    .squareOffset = {1.03, -0.12},
                                    .dutyCycle = {1.09, -0.005}};
    instruments.multimeter.errors = {.common = {1.01, 0.002}, .inputOhms = 9.5e6};
    instruments.supplies[tSupply::kPositive].error = {1.02, 0.1};
    instruments.supplies[tSupply::kNegative].error = {0.98, 0.05};
}

std::vector<tProbe> makeInstrumentProbes(tSimulatedBoard& simulated, bool isExternal) {
    std::vector<tProbe> probes;
    for (const auto& line : kGeneratorLines)
        probes.push_back({line.name, line.value, [&](tStatus2& status) {
                              tMeasurementTask task;
                              task.addChannel(u"Dev1/fgen", u"output", status);
                              task.set(kGeneratorFunction, u"output", line.function, status);
                              task.set(kGeneratorFrequency, u"output", 1000.0, status);
                              task.set(line.attribute, u"output", line.value, status);
                              task.start(status);
                              const auto& waveform = getInstruments(simulated).generator.getWaveform();
                              return waveform ? *waveform.*line.result : 0.0;
                          }});
    if (!isExternal) return probes;
    probes.push_back(
        {"dmm volts", 5.0, [&](tStatus2& status) { return readMultimeter(simulated, false, 5.0, status); }});
    probes.push_back(
        {"dmm ohms", 470.0, [&](tStatus2& status) { return readMultimeter(simulated, true, 470.0, status); }});
    for (const tSupplyLine& supply : kSupplyLines)
        probes.push_back({toUtf8(supply.name), supply.volts,
                          [&](tStatus2& status) { return writeSupply(simulated, supply, status); }});
    return probes;
}

void calibrateInstruments(nZVMRL120::iDriverClient& client, nZVCAL110::iCalibrationManager& manager,
                          tSimulatedBoard& simulated, tStatus2& status) {
    using namespace nInstrumentItem;
    auto* const provider =
        nZVMRL120::queryInterface<nZVCAL110::iCalibrationInfoProvider>(client, nZVCAL110::kInfoProviderClass, status);
    auto* const collector = nZVCAL110::findDataCollector(manager, status);
    if (!provider || !collector) return raise(status, kWrongInterface);
    u32 token = 0;
    manager.openExternalSession(nSimulation::kFactoryPassword, token, status);
    tTechnician technician{*collector, *provider, status};

    technician.setUp(u"fgen", kGenerator);
    collector->acquire({}, status);

    technician.setUp(u"dmm", kInputResistance);
    technician.acquire(kCalibrationReference, getInstruments(simulated).multimeter.errors.inputOhms);
    for (const u32 range : {kRange10Volts, kRange1Kilohm}) {
        technician.setUp(u"dmm", range);
        for (const double value : technician.getSuggestedValues()) {
            applyToMultimeter(simulated, range == kRange1Kilohm, value);
            technician.acquire(kCalibrationReference, value);
        }
    }

    for (const tSupplyLine& supply : kSupplyLines) {
        technician.setUp(supply.name, {});
        for (const double code : technician.getSuggestedValues()) {
            technician.acquire(kCalibrationOutput, code);
            technician.acquire(kCalibrationReference, getSupplyVolts(simulated, supply));
        }
    }
    manager.closeExternalSession(nZVCAL100::kCommitSession, token, status);
}
