#pragma once
// A lab board whose instruments have errors, with its calibration manager and the steps of a technician.

#include "framework/attributes/catalogue/calibration_procedure.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/routing/facade.h"
#include "framework/status/catalogue/devices.h"
#include "plugin/boards/instrument_items.h"
#include "simulation/lab_board/instruments.h"
#include "tests/plugin/calibration/calibrated_board.h"
#include "tests/plugin/calibration/context_of.h"

#include <bit>

class CalibratedLab : public CalibratedBoard {
  protected:
    static constexpr u32 kLab = 0x73A6, kLabWithDigitizer = 0x73E7;

    // The analog inputs have no errors, so that the instruments can be calibrated without them.
    void plugLab(u32 productID = kLab) {
        plug({.productID = productID});
        ASSERT_TRUE(manager) << status.getCode();
        setInputError({});
        collector = nZVCAL110::findDataCollector(*manager, status);
        setErrors(1);
    }
    void replaceManager() {
        client = tDriverBroker::createDriverClient(*device, status);
        manager = castTo<nZVCAL100::iCalibrationManagerBroker>(client.get())->createCalibrationManager(status);
        collector = nZVCAL110::findDataCollector(*manager, status);
    }
    // A perfect output would reach the end of its codes, which the calibration of the board refuses.
    void setInputError(nSimulation::tLinearError error) {
        board->getAnalog().setErrors({.input = error, .outputs = {{{1.01, 0.0}, {1.01, 0.0}}}});
    }
    nSimulation::tLabInstruments& lab() { return *board->instruments; }
    void setErrors(double size) {
        const auto by = [=](double gain, double offset) {
            return nSimulation::tLinearError{1 + size * gain, size * offset};
        };
        lab().generator.errors = {by(0.03, 0.02), by(0.04, 0.1), by(-0.04, -0.03), by(-0.03, -0.08), by(0.02, 0.02)};
        lab().multimeter.errors = {.common = by(0.01, 0.002), .inputOhms = 1e7 - size * 5e5};
        lab().supplies[0].error = by(-0.02, 0.05);
        lab().supplies[1].error = by(0.02, 0.1);
    }

    void setUp(tContextEntries entries, tStatus2& outcome) { collector->setContext(contextOf(entries), outcome); }
    void acquire(tContextEntries entries, tStatus2& outcome) { collector->acquire(contextOf(entries), outcome); }

    void calibrateSupply(u32 number, tStatus2& outcome) {
        setUp({{kPhysicalChannel, number == 0 ? u"vpsNeg" : u"vpsPos"}}, outcome);
        for (const double code : {102, 922}) {
            acquire({{kCalibrationOutput, code}}, outcome);
            acquire({{kCalibrationReference, lab().supplies[number].getVolts(0)}}, outcome);
        }
    }
    void calibrateTenVolts(tStatus2& outcome) {
        setUp({{kPhysicalChannel, u"dmm"}, {kCalibrationItem, nInstrumentItem::kRange10Volts}}, outcome);
        for (const double volts : {-9, 9}) {
            board->getAnalog().drive(18, nSimulation::constant(volts));
            acquire({{kCalibrationReference, volts}}, outcome);
        }
    }

    // These go through new tasks, and give how far the instrument is off.
    double getSupplyError(u32 number) {
        const double volts = number == 0 ? -6 : 6;
        tMeasurementTask task;
        task.addChannel(nameOf(number == 0 ? "vpsNeg" : "vpsPos"), u"output", status);
        task.set(number == 0 ? kOutputMinimum : kOutputMaximum, u"output", 2 * volts, status);
        task.write({&volts, 1}, 1000, status);
        return std::abs(lab().supplies[number].getVolts(0) - volts);
    }
    double getMultimeterError(double applied = 5.0) {
        board->getAnalog().drive(18, nSimulation::constant(applied));
        tMeasurementTask task;
        task.addChannel(nameOf("dmm"), u"input", status);
        task.set(kMinimum, u"input", -10.0, status);
        task.set(kMaximum, u"input", 10.0, status);
        task.start(status);
        double volts = 0;
        task.read(1, 1000, {&volts, 1}, nullptr, status);
        return std::abs(volts - applied);
    }
    nSimulation::tWaveform generate(tFunctionType function, double amplitude, double offset, double dutyCycle) {
        tMeasurementTask task;
        task.addChannel(nameOf("fgen"), u"output", status);
        task.set(kGeneratorFunction, u"output", function, status);
        task.set(kGeneratorFrequency, u"output", 1000.0, status);
        task.set(kGeneratorAmplitude, u"output", amplitude, status);
        task.set(kGeneratorOffset, u"output", offset, status);
        task.set(kGeneratorDutyCycle, u"output", dutyCycle, status);
        task.start(status);
        dropRangeWarning();
        return lab().generator.getWaveform().value();
    }
    double getGeneratorError() {
        double worst = 0;
        for (const auto function : {tFunctionType::sine, tFunctionType::square}) {
            const auto wave = generate(function, 3.0, -1.5, 0.3);
            worst = std::max({worst, std::abs(wave.amplitude - 3), std::abs(wave.offset + 1.5),
                              function == tFunctionType::square ? std::abs(wave.dutyCycle - 0.3) : 0});
        }
        return worst;
    }

    tBytes getBytes(u32 first, u32 end) const {
        return {board->eeprom.bytes.begin() + first, board->eeprom.bytes.begin() + end};
    }
    tBytes getInstrumentBytes() const { return getBytes(1536, 2048); }
    float getStored(u32 address) const {
        u32 bits = 0;
        for (const u8 byte : getBytes(address, address + 4)) bits = bits << 8 | byte;
        return std::bit_cast<float>(bits);
    }
    bool isRouteConnected() const {
        return nZVMRU220::tMRUFacade::getSingleton().isConnected({board->getGUID(), u"harlo2chip/TXF15_internalHarlo"},
                                                                 {board->getGUID(), u"harlo2chip/TXF15_internalTarsk"});
    }
    // Any task on the generator warns while the ends of a range are out of reach, also those of a calibration.
    void dropRangeWarning() {
        if (status.getCode() == kConstantReplaced) status.clear();
    }
    i32 takeCode() { return std::exchange(status, {}).getCode(); }

    nZVCAL110::iCalibrationDataCollector* collector = nullptr;
};
