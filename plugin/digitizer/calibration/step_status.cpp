// What the manager does when a step has failed on some channels.

#include "framework/status/always.h"
#include "framework/status/catalogue/digitizer_calibration.h"
#include "plugin/digitizer/calibration/calibration_manager.h"

namespace nZVHSDC4QLR100 {

void tCalibrationManager::setSectionFailurePolicy(tSectionFailurePolicy wanted, tStatus2& status) {
    if (wanted > tSectionFailurePolicy::skip) raise(status, kUnknownFailurePolicy);
    if (status.isFatal()) return;
    policy = wanted;
    failuresAreErrors = policy == tSectionFailurePolicy::fail;
}

void tCalibrationManager::reportStepStatus(std::span<const std::string_view> sections,
                                           std::span<tStatus2> channelStatuses, tStatus2& stepStatus,
                                           tStatus2& status) {
    if (channelStatuses.size() < sections.size() || channelStatuses.size() <= channelCount) return;
    for (u32 index = 0; index < sections.size(); ++index) {
        tStatus2& ofChannel = channelStatuses[index];
        ofChannel.merge(stepStatus);
        if (ofChannel.getCode() == 0) continue;
        guarded(status, [&] {
            logText(status, "\n-- Step Status ---------------------------------------------\n** ");
            if (sections.size() >= channelCount) logText(status, "Ch%d: ", index);
            logStatus(ofChannel);
            handleFailedSection(sections[index], ofChannel, status);
        });
    }
    for (const tStatus2& ofChannel : channelStatuses.first(sections.size())) status.merge(ofChannel);

    const tStatus2 forNextStep = status.isFatal() ? status : tStatus2();
    std::ranges::fill(channelStatuses.first(channelCount + 1), forNextStep);
    stepStatus = forNextStep;

    if (status.getCode() == 0 || status.getCode() == lastReportedCode) return;
    lastReportedCode = status.getCode();
    always(status, [&](tStatus2& own) {
        logText(own, "\n-- Cal Status ----------------------------------------------\n** ");
        logStatus(status);
    });
}

// The next step then runs on a device that was reset.
void tCalibrationManager::handleFailedSection(std::string_view section, tStatus2& sectionStatus, tStatus2& status) {
    const bool clears = policy == tSectionFailurePolicy::clear;
    if ((!clears && policy != tSectionFailurePolicy::skip) || sectionStatus.isNotFatal() || !isReady(status)) return;
    sectionStatus = tStatus2(kSectionNotCalibrated);
    if (clears) {
        logText(status,
                "*****************************\n** Failure. Clearing section!\n*****************************\n");
        eepromMap->resetAreaToDefaults(section, status);
    } else {
        logText(status,
                "*****************************\n\n** Failure. Skipping section.\n*****************************\n\n");
        eepromMap->revertAreaToStored(section, status);
    }
    resetDevice(status);
    if (status.isNotFatal()) beforeRuntimeReacquired(status);
    acquireRuntime(status);
    if (status.isNotFatal()) afterRuntimeAcquired(status);
}

}
