/*
 * Drives the calibration manager through a whole session against a simulated digitizer. A test
 * changes the public arguments and the hidden constants first, then calls connect() and open(),
 * runs steps, and ends with commit() or cancel(). run() leaves its outcome in the step and source
 * statuses; runAndReport() also has the manager turn them into `status`, and takeCode() reads that
 * and clears all of them for the next step. The arguments are plain fields, so a test can spoil
 * one and leave the rest valid.
 */
#pragma once
// A client that calibrates the simulated digitizer, with the arguments that it gives to the steps.

#include "framework/broker/instance.h"
#include "plugin/digitizer/eeprom/driver_eeprom_proxy.h"
#include "tests/plugin/digitizer/calibration/steps/family_map.h"
#include "tests/plugin/digitizer/eeprom/digitizer_settings.h"
#include "tests/plugin/digitizer/experts/test_devices.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>
#include <utility>

// Opens the constants, the map and the logger of the manager to the tests.
class tFamilyManager final : public tRegisteredDerived<tFamilyManager, tYurnCalibrationManager> {
  public:
    // Reads the digitizer that is current at this moment, so one must exist, with its final
    // channel count, before the manager is created.
    tFamilyManager() { channelCount = tFamilyDigitizer::current->model.channelCount; }

    using tYurnCalibrationManager::calConstants, tYurnCalibrationManager::eepromMap, tYurnCalibrationManager::hwsLogger;

  private:
    std::optional<tCalConstants> createConstants(u32 selector) const override {
        return getLanvexCalConstants(selector);
    }
};

// Puts the class under the name by which connect() asks for it. Being inline, it is one object
// however many tests include the header.
inline const nZVORB100::tRegistration<tFamilyManager> familyManager("tFamilyManager");

// listSteps() casts the numbers from 0 to `processing`, so the values must stay without gaps and
// `processing` must stay last.
enum class tStep {
    vcxo,
    source,
    varicap,
    matching,
    offsetDacRange,
    ranges,
    triggerLevel,
    tdc,
    triggerTimes,
    immediate,
    jClk,
    processing,
};

// Lists the steps in an order in which they build on each other.
inline auto listSteps() {
    // The end of iota is exclusive, hence the 1 that is added.
    return std::views::iota(0, static_cast<int>(tStep::processing) + 1) |
           std::views::transform([](int index) { return static_cast<tStep>(index); });
}

struct tFamilyClient {
    using tEntries = std::map<std::string, double>;

    // Plugs the device as `digitizer` describes it, with the image of the factory, and creates its manager.
    void connect() {
        board = &plugTestDevice(computer, {.productID = 0x7314, .scopeExpert = "tFamilyDeviceExpert"}, status);
        const tDriverProxy driver(board->getGUID());
        tFamilyMap image(eeprom.emplace(&driver), status);
        // Defaults come first, since they would overwrite the range scales, which have to agree
        // with the simulated hardware.
        image.resetAllToDefaults(status);
        for (const u32 channel : {0, 1})
            image.setFloatValue(getRangeScaleEntry(channel), digitizer.hidden.channels[channel].rangeScale, status);
        // Written before the manager is created and gets its driver.
        image.commit(status);

        session = createInstanceOf<nZVCAL100::iCalibrationManager>("tFamilyManager", status);
        castTo<nZVDSS4QLR100::iDriverRecipient>(session.get())->setDriver(driver, status);
        // Points into the object that `session` owns and is valid no longer than that.
        manager = castTo<tYurnCalibrationManager>(session.get());
    }
    // Fills the token that commit() and cancel() hand back to close the same session.
    void open() {
        session->openExternalSession(u"SI", token, status);
        manager->acquireRuntime(status);
    }
    void commit() { session->closeExternalSession(nZVCAL100::kCommitSession, token, status); }
    void cancel() { session->closeExternalSession(nZVCAL100::kDiscardSession, token, status); }

    // The outcome is in `stepStatus` and `sourceStatuses`.
    void run(tStep step) {
        using tMode = tYurnCalibrationManager::tImmediateMode;
        // A test lowers statusCount to pass too short a list. It may not exceed the three statuses
        // that exist.
        const auto statuses = std::span(sourceStatuses).first(statusCount);
        switch (step) {
        case tStep::vcxo:
            digitizer.externalVolts = 0.1;
            digitizer.sineAmplitude = sineAmplitude;
            manager->adjustVCXO(statedFrequency, 1.0, 0.1, stepStatus);
            // With no waveform set, the first channel would otherwise show this sine in later
            // steps too.
            digitizer.sineAmplitude = 0;
            return;
        case tStep::source:
            // One call per reference, with the voltage on the input before the manager is told its
            // value. A test can let the two differ. Both calls share stepStatus.
            for (const auto& [applied, stated] : references) {
                digitizer.externalVolts = applied;
                manager->adjustRange(referenceChannel, stated, stepStatus);
            }
            return;
        case tStep::varicap:
            return manager->calibrateVaricap(varicapRange, 4.0, 5e7, std::span(kVaricapEntries, nameCount), stepStatus);
        case tStep::matching:
            return manager->matchVaricap(1.0, 10.0, 10.0, std::span(kMatchingEntries, nameCount), stepStatus);
        case tStep::offsetDacRange:
            return manager->calibrateOffsetDacRange(4000, kFamilyRanges, 2e7, 1e6, 50, isInverted, statuses,
                                                    stepStatus);
        case tStep::ranges:
            // Several lists run in parallel, such as the low ranges and their levels, so a test
            // that shortens one makes them disagree.
            searchTime = manager->calibrateRangeAndOffset({kFamilyBandwidths,
                                                           impedances,
                                                           1e6,
                                                           {kFamilyRanges, highLevels},
                                                           {lowRanges, lowLevels},
                                                           dacSteps,
                                                           0.5},
                                                          statuses, stepStatus);
            return;
        case tStep::triggerLevel:
            return manager->calibrateTriggerLevel(channelLevels, triggerLevels, statuses, stepStatus);
        case tStep::tdc: return manager->calibrateTDC(tdcRange, stepStatus);
        case tStep::triggerTimes: return manager->calibrateTriggerTimes(3.75, statuses, stepStatus);
        case tStep::immediate: return manager->calibrateImmediateTriggerTime(tMode::immediate, stepStatus);
        case tStep::jClk: return manager->calibrateImmediateTriggerTime(tMode::jClk, stepStatus);
        case tStep::processing: return manager->calibrateOspTriggerTime(5e7, 1e6, 10.0, 0, 1, stepStatus);
        }
    }
    // Gives the code that `status` then holds.
    i32 runAndReport(tStep step) {
        constexpr std::string_view kSections[]{kSelfCalSection, kSelfCalSection, kSelfCalSection};
        run(step);
        // Merges the results of the sources and of the step into `status`, with one section for
        // each source.
        manager->reportStepStatus(kSections, sourceStatuses, stepStatus, status);
        return status.getCode();
    }
    // Gives the code of `status` alone; those of the step and of the sources are lost unless they
    // were read or reported before.
    i32 takeCode() {
        stepStatus.clear();
        sourceStatuses = {};
        return std::exchange(status, {}).getCode();
    }

    // The cast holds because connect() creates the manager under the name of this very class.
    tFamilyManager& inside() { return static_cast<tFamilyManager&>(*manager); }
    bool isLogged(std::string_view text) const { return manager->getLogText().find(text) != std::string::npos; }
    std::array<u8, 768>& bytes() { return board->digitizerEEPROM->bytes; }
    static tEntries listEntries(const iEepromMap& map) {
        tStatus2 outcome;
        tEntries entries;
        for (const std::string& name : map.getEntryNames(outcome)) entries[name] = map.getDoubleValue(name, outcome);
        return entries;
    }
    // Reads the entries as the device holds them, under valid checksums.
    tEntries readStored() {
        tStatus2 outcome;
        // A new map over the device's memory, so values that the session has changed but not
        // stored do not show.
        tFamilyMap map(*eeprom, outcome);
        map.verifyChecksums(outcome);
        EXPECT_EQ(outcome.getCode(), 0);
        return listEntries(map);
    }

    double statedFrequency = 1e7, sineAmplitude = 0.3;
    std::u16string_view referenceChannel = u"SCOPECH1";
    std::vector<std::pair<double, double>> references{{4.0, 4.0}, {-3.5, -3.5}}; // applied and stated
    double varicapRange = 10.0, tdcRange = 4.0;
    bool isInverted = false;
    std::vector<double> impedances{1e6, 50}, dacSteps{1.0, 1.0};
    std::vector<double> highLevels{0.404, 4.0}, lowRanges{1.0}, lowLevels{0.8};
    std::vector<double> channelLevels{0.0, -4.5, 3.75}, triggerLevels{0.0, -4.0, 4.0};
    std::size_t statusCount = 3, nameCount = 2;

    // Members are destroyed in reverse order, so the session goes before the EEPROM proxy, the
    // digitizer, the computer and the clock that are declared above it.
    tVirtualClock clock{200'000}; // time passes while a step polls
    tDigitizerSettings settings;
    nSimulation::tComputer computer;
    nSimulation::tBoard* board = nullptr;
    tFamilyDigitizer digitizer;
    std::optional<tDriverEepromProxy> eeprom;
    tOwned<nZVCAL100::iCalibrationManager> session;
    tYurnCalibrationManager* manager = nullptr;
    u32 token = 0;
    tStatus2 status, stepStatus;
    std::array<tStatus2, 3> sourceStatuses;
    double searchTime = 0;
};
