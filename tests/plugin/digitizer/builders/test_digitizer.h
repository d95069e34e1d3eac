/*
 * Sets up a digitizer's configuration over an EEPROM held in memory, so that tests can store
 * attributes and look at the outcome. tTestBoard prepares the device entry, the terminals and an
 * EEPROM map reset to its defaults; tTestDigitizer is then built from it and starts with a copy of
 * its status. User values travel as tStore items, which pair a typed setting with a channel, and
 * land in the attribute block of that channel or of the device. Verification runs on a copy of the
 * digitizer's status, while errors from stores and reads stay in the status itself.
 */
#pragma once
// A digitizer's configuration with all that it works on, and the values that a user stores in it.

#include "framework/devices/configuration_store.h"
#include "framework/runtime/task.h"
#include "plugin/digitizer/builders/configuration.h"
#include "tests/plugin/digitizer/builders/synchronized_digitizer.h"
#include "tests/plugin/digitizer/eeprom/digitizer_settings.h"
#include "tests/plugin/digitizer/eeprom/memory_eeprom.h"
#include "tests/plugin/experts/user_settings.h"

using namespace nZVHSDE4QLR100;
using namespace nZVHSDR4QLR100;

struct tStore : tUserSetting {
    // Lies below the channel indexes, which start at 0, so blockOf can tell the device's own
    // attributes from a channel's.
    static constexpr i32 kDevice = -1;

    // The type comes from the attribute alone, as type_identity_t takes the value out of
    // deduction; u"scopeCh0" thus converts to the attribute's text type.
    template <class T> tStore(i32 channelIndex, tAttributeID<T> attribute, std::type_identity_t<T> stored)
        : tUserSetting(attribute, stored), channel(channelIndex) {}
    template <class T> tStore(tAttributeID<T> attribute, std::type_identity_t<T> stored)
        : tStore(kDevice, attribute, stored) {}

    i32 channel;
};
using tStores = std::vector<tStore>;

enum class tModel {
    scope,
    scopeOfAllGroups, // the scope's wiring on the other device, so that no attribute is refused as unsupported
    synchronized,
};

// The device "Dev1" on this machine, with the default constants in its EEPROM.
struct tTestBoard {
    explicit tTestBoard(tModel kind = tModel::scope) : model(kind) {
        // scopeOfAllGroups counts as synchronized here, but as a scope when tTestDigitizer picks
        // the wiring.
        const bool isScope = model == tModel::scope;
        devices.addDevice({.guid = guid,
                           .name = u"Dev1",
                           .topographyClass = isScope ? "nharlo2::tTopography" : tSynchronizedTopography::kClassName,
                           .busType = kUSBBusType});
        eeprom = isScope ? std::make_unique<tLanvexEepromMap>(0x73E7, status)
                         : std::make_unique<tSynchronizedEepromMap>(0x73E7, status);
        open(*eeprom, memory, status);
        eeprom->resetAllToDefaults(status);
    }

    const tModel model;
    const nZVORB100::tGUID guid{{7}};
    tStatus2 status;
    tDigitizerSettings settings;
    tConfigurationStore devices;
    const std::unique_ptr<iTerminalUtilities> terminals =
        nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities("");
    // Declared before the map that is opened on it, so that it is destroyed after the map.
    tMemoryEeprom memory;
    std::unique_ptr<tLanvexEepromMap> eeprom;
};

// A digitizer with the channels "scopeCh0" and "scopeCh1".
struct tTestDigitizer {
    explicit tTestDigitizer(const tTestBoard& board, bool isWithoutHardware = false)
        : status(board.status),
          configuration({task, board.guid, *board.terminals, *board.eeprom, k, u, isWithoutHardware},
                        board.model == tModel::scope ? describeUSB4471() : describeSynchronizedDigitizer(), status) {
        configuration.wire(board.model == tModel::synchronized ? wireSynchronizedDigitizer : wireScope, status);
        attributes.triggerDacCommit.bind({.task = &task, .disabled = true});
        attributes.phaseDacRetrieval.bind({.task = &task, .disabled = true});
        if (status.isNotFatal()) store({{0, kChannelName, u"scopeCh0"}, {1, kChannelName, u"scopeCh1"}});
    }

    tAttributeBlock& blockOf(const tStore& stored) {
        if (stored.channel == tStore::kDevice) return attributes;
        return attributes.channel(stored.channel);
    }
    void store(const tStores& stores) {
        for (const tStore& stored : stores)
            std::visit(
                [&]<class T>(const T& value) {
                    // The variant's current type rebuilds the typed ID from the bare number in the
                    // setting.
                    blockOf(stored).get(tAttributeID<T>{stored.id}).setValue(tAttributeState::byUser, value, status);
                },
                stored.value);
    }
    // Uses the stored value for its type alone; the value itself is ignored.
    void restoreDefaults(const tStores& stores) {
        for (const tStore& stored : stores)
            std::visit(
                [&]<class T>(const T&) { blockOf(stored).get(tAttributeID<T>{stored.id}).restoreDefault(status); },
                stored.value);
    }

    // Makes the stores, then verifies configuration and fetch.
    tStatus2 verify(const tStores& stores = {}) {
        store(stores);
        // A copy, so that a failed verification does not spoil the next one; the stores themselves
        // remain.
        tStatus2 outcome = status;
        configuration.verifyConfiguration(outcome);
        configuration.verifyFetch(outcome);
        return outcome;
    }

    template <class T> T get(tAttributeID<T> id) { return attributes[id].getValue(status); }
    template <class T> T get(u32 channel, tAttributeID<T> id) {
        return attributes.channel(channel)[id].getValue(status);
    }
    std::string sourceOf(tRoute route) { return toUtf8(configuration.routes[route].getSource()); }
    std::string destinationsOf(tRoute route) {
        std::string names;
        for (const tText& name : configuration.routes[route].getDestinations())
            names += (names.empty() ? "" : " ") + toUtf8(name);
        return names;
    }

    tStatus2 status; // of all but the verifications
    // The configuration is built from task, k and u, so these must come before it; attributes
    // refers into it and must come after.
    tTask task;
    tGroupedKFields k;
    tGroupedUFields u;
    tDigitizerConfiguration configuration;
    tAttributes& attributes = configuration.attributes;
};
