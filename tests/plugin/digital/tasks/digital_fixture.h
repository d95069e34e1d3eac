#pragma once
// Digital tasks on simulated boards that are up.

#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/digital.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/status/describe.h"
#include "simulation/digital/digital_engine.h"
#include "tests/board_fixture.h"
#include "tests/task_inspection.h"

using tMechanism = tDataTransferActiveTransferMode;
using tValues = std::vector<double>;
using tNames = std::vector<std::u16string>;

constexpr u32 kNarrow = 0x70AF, kWide = 0x70AA, kUSB = 0x72DC, kDSub = 0x716B, kEntry = 0x7171, kSmallUSB = 0x7270;

#define ASSERT_OK(status) ASSERT_EQ((status).getCode(), 0) << toUtf8(describe(status))

class DigitalFixture : public BoardFixture {
  protected:
    using tTaskPointer = std::unique_ptr<tMeasurementTask>;

    void addLines(tMeasurementTask& task, const std::u16string& lines, bool isOutput, tStatus2& own) {
        add(task, lines, own);
        if (isOutput) task.set(kChannelType, lines, tChannelType::digitalOutput, own);
    }
    tTaskPointer makeTask(const tNames& channels, bool isOutput) {
        auto task = std::make_unique<tMeasurementTask>();
        for (const std::u16string& lines : channels) addLines(*task, lines, isOutput, status);
        return task;
    }
    tTaskPointer makeInput(const tNames& channels) { return makeTask(channels, false); }
    tTaskPointer makeOutput(const tNames& channels) { return makeTask(channels, true); }

    // Without a count there is no end.
    static void setClock(tMeasurementTask& task, u64 samples, tStatus2& own) {
        task.set(kTimingType, tSampleTimingType::sampleClock, own);
        task.set(kSampleClockSource, u"TXF0", own);
        if (samples == 0) return;
        task.set(kAcquisitionType, tAcquisitionType::finite, own);
        task.set(kSamplesPerChannel, samples, own);
    }
    // Lines of the first board; an empty list stays at its default.
    void watchLines(tMeasurementTask& task, const std::u16string& rising, const std::u16string& falling) {
        task.set(kTimingType, tSampleTimingType::changeDetection, status);
        if (!rising.empty()) task.set(kChangeDetectionRisingLines, tTexts{u"Dev1/" + rising}, status);
        if (!falling.empty()) task.set(kChangeDetectionFallingLines, tTexts{u"Dev1/" + falling}, status);
    }

    nSimulation::tPortLines& lines() { return board->digital->lines; }
    // Drives the lines of a port from outside.
    void apply(u32 port, u32 levels, u32 mask = 0xFF) {
        nSimulation::forEachLine(
            mask, [&](u32 line) { board->terminals.setLevel(lines().getLine(port, line).source, levels >> line & 1); });
    }
    u32 look(u32 port, u32 mask = 0xFF) {
        computer.catchUp();
        return lines().read(port, mask, board->terminals.clock.getNow());
    }
    // A period of the clock at TXF0.
    void tick(int count = 1) {
        while (count-- > 0)
            for (const bool level : {true, false}) board->terminals.setLevel(u"TXF0", level), pass(0.5);
    }
    void runClock(double hertz) {
        board->terminals.drive(u"TXF0", nSimulation::square(hertz, board->getTime() + 1e-6));
    }
    void pass(double milliseconds) { clock.sleep(static_cast<u64>(milliseconds * 1e6)); }

    tValues read(tMeasurementTask& task, u32 scans, u32 timeout = 10'000) {
        const std::size_t width = task.getChannelNames().size();
        tValues values(scans * width);
        values.resize(task.read(scans, timeout, values, nullptr, status) * width);
        return values;
    }
    void write(tMeasurementTask& task, const tValues& values) { task.write(values, 10'000, status); }
    // Notes what port 0 shows at each update from now on.
    void record(u32 mask = 0xFF) {
        lines().watch([=, this](u32, nSimulation::tBoardTime time) { updates.push_back(lines().read(0, mask, time)); });
    }
    i32 takeCode() { return std::exchange(status, {}).getCode(); }

    tValues updates;
};
