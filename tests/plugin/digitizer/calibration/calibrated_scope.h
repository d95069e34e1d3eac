/*
 * Runs a calibration manager against a simulated board whose analog errors a test can choose, then
 * lets the test check the result by measuring and by reading the EEPROM. createManager has to come
 * before openSession, the adjustments and isLogged, since these use the manager it makes. The
 * adjustments drive the inputs and hand the driven voltage to the manager as the reference;
 * measure reads through a task of its own. Calls gather their errors in the fixture's status until
 * takeCode collects and clears it.
 */
#pragma once
// The lab board's scope with its calibration manager, and ways to see what the calibration has done.

#include "plugin/digitizer/calibration/lanvex_manager.h"
#include "plugin/digitizer/eeprom/lanvex_map.h"
#include "simulation/digitizer/digitizer.h"
#include "tests/board_fixture.h"
#include "tests/plugin/digitizer/eeprom/memory_eeprom.h"

#include <numeric>

using namespace nZVHSDC4QLR100;

class CalibratedScope : public BoardFixture {
  protected:
    using tOfRange = nSimulation::tFrontEndErrors::tOfRange;
    static constexpr u32 kCommit = 0, kCancel = 1;
    static constexpr std::u16string_view kBoth = u"scopeCh0,scopeCh1";
    static constexpr double kRanges[]{0.04, 0.1, 0.2, 0.4, 1.0, 2.0, 4.0, 10.0, 20.0, 40.0};

    CalibratedScope() { plug(nSimulation::kProductWithDigitizer); }
    ~CalibratedScope() override { manager.reset(); }

    template <class Manager = tLanvexCalibrationManager> Manager& createManager() {
        // The former manager is gone before the next one is made, and references from earlier
        // calls end with it.
        manager.reset();
        auto created = std::make_unique<Manager>();
        Manager& result = *created;
        manager = std::move(created);
        manager->setDriver(proxyOf(*board), status);
        EXPECT_EQ(takeCode(), 0);
        return result;
    }
    void openSession() { manager->openExternalSession(u"SI", token, status); }
    // Leaves an empty status behind, so that one step's error does not reach the next.
    i32 takeCode() { return std::exchange(status, {}).getCode(); }
    bool isLogged(std::string_view text) const { return manager->getLogText().find(text) != std::string::npos; }

    // The offsets are those of the 2 V range, in volts.
    void setErrors(std::array<double, 2> offsets, double gain = 1.0) {
        errors().ofRange = [=](u32 channel, u32 range, u32) {
            // A gain of 1.25 is entered as 0.8. Where getOffsetRange gives 1.1 the factor is 1, so
            // an offset of 0.05 is entered as -0.05; other ranges scale in proportion.
            return tOfRange{1 / gain, -offsets[channel] * nSimulation::tFrontEnd::getOffsetRange(range) / 1.1};
        };
        // A test without noise has to clear this after the call.
        errors().noise = 1;
    }
    nSimulation::tFrontEndErrors& errors() { return board->digitizer->errors; }
    double apply(double volts) {
        for (const u32 channel : {0, 1})
            board->getAnalog().drive(nSimulation::kFirstScopeTerminal + channel, nSimulation::constant(volts));
        // Returned so that the call can stand as an argument: the inputs are then driven before
        // the adjustment starts.
        return volts;
    }

    // In the open session: each input range, then the offset DAC.
    void adjustAllRanges() {
        // Two points that span 90 % of the range: -0.9 V and 0.9 V for 2 V.
        for (const double range : kRanges)
            for (const double part : {-0.45, 0.45})
                manager->calAdjustRange(token, kBoth, range, apply(part * range), status);
        for (const double range : {0.2, 2.0, 20.0})
            for (const double part : {-0.225, 0.225})
                manager->calAdjustOffsetRange(token, u"0,1", range, apply(part * range), status);
    }

    // The mean that a new task reads in a window of this range.
    double measure(u32 channel, double volts, double range = 2.0, double centre = 0.0, bool isFiltered = true) {
        apply(volts);
        tMeasurementTask task;
        const std::u16string name = channel == 0 ? u"scopeCh0" : u"scopeCh1";
        add(task, name, status);
        task.set(kMinimum, name, centre - range / 2, status);
        task.set(kMaximum, name, centre + range / 2, status);
        task.set(kFilterEnable, name, u32{isFiltered}, status);
        task.start(status);
        std::vector<double> values(200);
        task.read(200, 1000, values, nullptr, status);
        // Keeps the former code when no settings were sent. Trim codes 3 and 2 give 3 + 32 * 2 =
        // 67.
        if (const auto sent = board->digitizer->getSettings())
            programmedTrimCode = sent->channels[channel].trimCap1Code + 32 * sent->channels[channel].trimCap2Code;
        return std::accumulate(values.begin(), values.end(), 0.0) / 200;
    }

    std::array<u8, 768>& bytes() { return board->digitizerEEPROM->bytes; }
    // Works on the EEPROM through a map of its own.
    template <class Use> auto withMap(Use use) {
        tMemoryEeprom eeprom;
        eeprom.bytes = bytes();
        nZVHSDR4QLR100::tLanvexEepromMap map(nSimulation::kProductWithDigitizer, status);
        open(map, eeprom, status);
        const auto result = use(map);
        bytes() = eeprom.bytes;
        return result;
    }
    double getStored(const std::string& entry) {
        return withMap([&](iEepromMap& map) { return map.getDoubleValue(entry, status); });
    }
    void store(const std::string& entry, u64 number) {
        // The 0 is there because withMap keeps its callback's result in a variable, which cannot
        // be void.
        withMap([&](iEepromMap& map) { return map.setUnsignedValue(entry, number, status), map.commit(status), 0; });
    }
    std::string entryOf(std::string_view name, u32 channel, double range, double bandwidth = 2e7) {
        return tInputPath{bandwidth, channel, 1e6, range}.getEntryName(name, status);
    }

    std::unique_ptr<tLanvexCalibrationManager> manager;
    u32 token = 0, programmedTrimCode = 0;
};
