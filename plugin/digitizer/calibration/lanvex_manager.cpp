#include "plugin/digitizer/calibration/lanvex_manager.h"

#include "plugin/digitizer/eeprom/usb4471_map.h"

REGISTER_CLASS(nZVHSDC4QLR100, tLanvexCalibrationManager);

namespace nZVHSDC4QLR100 {

using nZVHSDR4QLR100::nChecksum::kCalTable1, nZVHSDR4QLR100::nChecksum::kPrefix1;

tCalibrationManager::tFactoryChecksums tLanvexCalibrationManager::getFactoryChecksums() const {
    return {{kPrefix1, kCalTable1}, kCalTable1};
}

// The scope keeps the interval in seconds.
u32 tLanvexCalibrationManager::getCalibrationRecordValue(tStatus2& status) {
    constexpr u64 kSecondsOfYear = 365 * 24 * 3600;
    isReady(status);
    const u64 seconds = guarded(status, [&] { return eepromMap->getU32Value("RecommendedCalInterval;", status); });
    return static_cast<u32>(seconds * 12 / kSecondsOfYear);
}

// The factory area holds serial numbers, passwords and the user's text, so it is reset only when it is damaged.
void tLanvexCalibrationManager::resetCalibrationAreas(tStatus2& status) {
    if (!isReady(status)) return;
    if (!eepromMap->isChecksumValid(kPrefix1, status) || !eepromMap->isChecksumValid(kCalTable1, status))
        eepromMap->resetAreaToDefaults("kFactoryArea;", status);
    acceptChecksums({kPrefix1, kCalTable1}, status);
    tYurnCalibrationManager::resetCalibrationAreas(status);
}

void tLanvexCalibrationManager::onExternalSessionOpened(tStatus2& status) {
    tYurnCalibrationManager::onExternalSessionOpened(status);
    gainMeasurements.clear();
    offsetDacMeasurements.clear();
    // Else a step that changes none of them would measure with the constants from before the session.
    restoreCommonAttributes(status);
}

void tLanvexCalibrationManager::onEepromReset(tStatus2& status) {
    tYurnCalibrationManager::onEepromReset(status);
    gainMeasurements.clear();
    offsetDacMeasurements.clear();
}

std::vector<u32> tLanvexCalibrationManager::parseChannels(std::u16string_view text, tStatus2& status) const {
    std::vector<u32> channels;
    for (std::size_t begin = 0; begin <= text.size();) {
        const std::size_t end = std::min(text.find(u',', begin), text.size());
        channels.push_back(_channelIndex(text.substr(begin, end - begin), status));
        begin = end + 1;
    }
    return status.isFatal() ? std::vector<u32>() : channels;
}

void tLanvexCalibrationManager::mergeChannelStatuses(tStatuses channelStatuses, tStatus2& status) {
    for (u32 channel = 0; channel < channelStatuses.size(); ++channel) {
        const tStatus2& ofThisChannel = channelStatuses[channel];
        if (ofThisChannel.getCode() == 0) continue;
        logText({}, "** Ch%d status: ", channel);
        logStatus(ofThisChannel);
        status.merge(ofThisChannel);
    }
}

}
