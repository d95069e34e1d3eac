// Trims the capacitors of the scope's attenuators, until the internal square wave has no exponential tail. The code of
// the search is split between two DACs.

#include "plugin/digitizer/calibration/lanvex_manager.h"
#include "plugin/digitizer/calibration/successive_approximation.h"

namespace nZVHSDC4QLR100 {
namespace {

constexpr double kBandwidth = 1e6;
constexpr double kLargestTail = 3.0; // in codes of the converter

}

void tLanvexCalibrationManager::doCalAdjustCompensationAttenuator(std::u16string_view channelText, double range,
                                                                  tStatus2& status) {
    const std::vector<u32> channels = parseChannels(channelText, status);
    if (status.isFatal()) return;
    logText(status, kDashedLine);
    for (const u32 channel : channels)
        logText(status, "Cal Adjust Compensation Attenuator called range=%.3f, channel=%d\n", range, channel);
    _calibrateTrimCapacitors(channels, range, status);
    logText(status, kDashedLine);
}

void tLanvexCalibrationManager::_calibrateTrimCapacitors(tChannels channels, double range, tStatus2& status) {
    const tRecordTiming timing = beginCapacitanceStep(0.0, status);
    channelAttrs.set(kOfTiming, kPretriggerSamples, 1u, status);
    for (const u32 channel : channels)
        configureChannel({kBandwidth, channel, highImpedance, range}, 0.0, tCoupling::dc, status);

    for (const u32 channel : channels) trimChannel(channel, range, timing, status);

    hwsLogger.endStep();
    for (const u32 channel : channels) channelAttrs.reset(ofChannel(channel), kTrimCap1Code, status);
    channelAttrs.reset(kOfTiming, kReferenceTriggerDelay, status);
}

void tLanvexCalibrationManager::trimChannel(u32 channel, double range, const tRecordTiming& timing, tStatus2& status) {
    const u32 dacBits = calConstants->varicapBits, dacCodes = 1u << dacBits;
    const double timeConstant = range == 2.0 ? calConstants->tauRange2V : calConstants->tauOtherRanges;
    const auto measure = [&](u32 code, i32 bit) {
        channelAttrs.set(ofChannel(channel), kTrimCap1Code, code % dacCodes, status);
        channelAttrs.set(ofChannel(channel), kTrimCap2Code, code / dacCodes, status);
        const tTrial trial = measureTail(channel, code, bit, timing, timeConstant, status);
        logText(status, "Varicap %1.1fV ch%d-> Try DAC: 0x%02x Err: %2.4e\n", range, channel, code, trial.error);
        return trial;
    };

    channelAttrs.set(kOfTiming, kReferenceTriggerAnalogSource, channelNames[channel], status);
    tApproximation search = approximateSuccessively(
        2 * dacBits, measure, [](double tail) { return tail >= 0; }, status);
    if (search.code == 0) search.consider(measure(0, -1)); // the one code that no bit has tried
    const u32 code = search.best.code;
    logText(status, "Best DAC: 0x%02x Err: %2.4e\n", code, search.best.error);
    checkCompensation(channel, search, kLargestTail, status);

    logText(status, "Splitting DAC: 0x%02x -> DAC1: 0x%02x DAC2: 0x%02x\n", code, code % dacCodes, code / dacCodes);
    // The ranges up to 4 V share the codes of 2 V, the others those of 10 V.
    const std::string qualifiers = nZVHSDR4QLR100::channelKeyPart(channel, status) +
                                   nZVHSDR4QLR100::rangeKeyPart(range <= 4.0 ? 2.0 : 10.0, status);
    eepromMap->setUnsignedValue("TrimCap1;" + qualifiers, code % dacCodes, status);
    eepromMap->setUnsignedValue("TrimCap2;" + qualifiers, code / dacCodes, status);
    logText(status, "\n");
}

}
