/*
 * Plugs a board when a test is constructed and wraps the steps that tests of its instruments
 * repeat: adding channels, reading a sample, storing constants and looking into the request log.
 * Helpers that take a status leave checking it to the caller. Constants go through a storage of
 * their own that is closed again before a task is made, since tasks take them up when they are
 * new. Expected failures go through CODE_OF, which keeps them out of the fixture's shared status.
 */
#pragma once
// A lab board that is up, with short ways to its tasks, its EEPROM and its driver client.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/calibration/calibration_context.h"
#include "plugin/hardware/eeprom/brackets.h"
#include "plugin/lab_board/storage/eeprom_runtime_manager.h"
#include "simulation/lab_board/instruments.h"
#include "tests/board_fixture.h"

class LabFixture : public BoardFixture {
  protected:
    using tStorage = nZVQLR100::tHarlo2EEPROMRuntimeManager;
    using tReceiver = nSimulation::tRequest::tReceiver;
    static constexpr u32 kDMMTerminal = 18, kOffset = kOffsetCoefficient, kGain = kGainCoefficient;

    // A test may plug another product later; board then has to point to the new one, as the
    // helpers go through it.
    LabFixture() { plug(0x73A6); }

    // Valid for boards with instruments, as the pointer is followed unchecked.
    nSimulation::tLabInstruments& lab() { return *board->instruments; }
    double getSupply(u32 number) { return lab().supplies[number].getVolts(0.0); }

    // Gives 0 if the read leaves the value alone, so callers have to look at the status as well.
    static double readOne(tMeasurementTask& task, tStatus2& outcome) {
        double value = 0.0;
        task.commit(outcome);
        task.read(1, 1000, {&value, 1}, nullptr, outcome);
        return value;
    }

    void addSupply(tMeasurementTask& task, const std::u16string& name, tStatus2& outcome) {
        add(task, name, outcome);
        // Each supply has one polarity, so it gets the limit on its own side: 12 V at most for
        // vpsPos, -12 V at least for any other name.
        name == u"vpsPos" ? task.set(kOutputMaximum, name, 12.0, outcome)
                          : task.set(kOutputMinimum, name, -12.0, outcome);
    }

    // Builds the key under which one coefficient of a channel is stored. Errors stay in the local
    // status and are not passed on.
    static tCalibrationContext constant(const char16_t* channel, u32 item, u32 kind) {
        tStatus2 outcome;
        tCalibrationContext context;
        context.setValue(kPhysicalChannel, channel, outcome);
        context.setValue(kCalibrationItem, item, outcome);
        context.setValue(kCoefficientKind, kind, outcome);
        return context;
    }

    // Stores the pair as a calibration would, so that new tasks use it.
    void storePair(const char16_t* channel, u32 item, float offset, float gain) {
        // The two writes lie between open and close, so offset and gain go in together within one
        // session.
        tStorage storage;
        storage.initialize(proxyOf(*board), status);
        storage.open(status);
        storage.writeValue(constant(channel, item, kOffset), tValue(offset), status);
        storage.writeValue(constant(channel, item, kGain), tValue(gain), status);
        storage.close(status);
        // Ends this function but not the calling test. The status is shared, so an earlier error
        // shows here too.
        ASSERT_EQ(status.getCode(), 0);
    }

    // Keeps the order of the log, so a test can compare sequences for one receiver.
    std::vector<u32> getRequests(tReceiver receiver) const {
        std::vector<u32> numbers;
        for (const auto& request : board->log.getRequests())
            if (request.receiver == receiver) numbers.push_back(request.number);
        return numbers;
    }

    // The first attribute that a failure names; 0 for none.
    static u32 getNamedAttribute(const tStatus2& outcome) {
        // A status may have no description, and a description no attribute, so both pointers are
        // checked before the cast.
        const auto* description = outcome.getDescription();
        const auto* item = description ? description->find(tReportKey::attributeID) : nullptr;
        return item ? castTo<nZVMDBG100::tPropertyIDReportable>(item)->getAttributeID() : 0;
    }

    template <class Operation> static i32 codeOf(Operation operation) {
        tStatus2 outcome;
        operation(outcome);
        return outcome.getCode();
    }
};

// Takes any number of arguments because the preprocessor splits at commas within braces or
// template arguments. The expression has to pass on the status named own; an error put elsewhere
// is not seen. It calls codeOf unqualified, so it works inside tests of this fixture and its
// descendants.
#define CODE_OF(...) codeOf([&](tStatus2& own) { __VA_ARGS__; })
