/*
 * Reads the gain and offset of the outputs from a property of the device and turns them into the
 * coefficients of a straight line. initialize comes first, then loadCalibrationData fills the
 * channels, and computeCoefficients picks the line for a reference. Without hardware nothing is
 * loaded, and the middle of the board's limits stands in. computeCoefficients also notes whether
 * the reference was external; getGain and getOffset answer for the latest such call, so they
 * belong after it.
 */
#include "plugin/analog_output/dcal_calibration_data_retriever.h"

#include "framework/status/catalogue/devices.h"
#include "framework/values/byte_order.h"
#include "plugin/experts/calibrated_device.h"
#include "plugin/settings/fields/ao_codes.h"

#include <algorithm>
#include <bit>

REGISTER_CLASS(nZVQLX100, iAOCalibrationDataRetriever);
REGISTER_CLASS(nZVQLX100, tDCalAOCalibrationDataRetriever);

namespace nZVQLX100 {
namespace {

using nZVQLR100::tDACSource;

// A channel's words begin with a polynomial that is not used; a gain and a constant term for each reference follow.
constexpr u32 kChannelWords = 13, kFirstLineWord = 5;
// A code's position here is the index into a channel's array of lines, so the order must match the
// order in which the constants are stored.
constexpr i32 kStoredReferences[]{tDACSource::k1Volt, tDACSource::k2Volts, tDACSource::k5Volts, tDACSource::k10Volts};

// Words are counted from the start of the block, four bytes each: word 5 starts at byte 20.
double readFloat(std::span<const u8> block, u32 word) {
    return std::bit_cast<float>(readLittleEndian<u32>(block.subspan(4 * word)));
}

// Both limits are accepted.
double limit(double stored, const nBoards::tConstantLimits& limits, tStatus2& status) {
    // A NaN fails both comparisons and is therefore replaced as well.
    if (stored >= limits.lowest && stored <= limits.highest) return stored;
    // A code that is already in the status is kept, so several replaced constants give one warning
    // and never hide an earlier one.
    if (status.getCode() == 0) raise(status, kConstantReplaced);
    return limits.middle;
}

}

void tDCalAOCalibrationDataRetriever::initialize(const IwqsObjectEZPtr& source, const tDeviceDescriptor& product,
                                                 tStatus2& status) {
    if (status.isFatal()) return;
    // The board pointer marks the object as initialized, so a second call gives kInternal.
    if (board) return raise(status, kInternal);
    board = &product;
    device = source;
    isWithoutHardware = checkCalibratedDevice(device, status);
}

void tDCalAOCalibrationDataRetriever::loadCalibrationData(tStatus2& status) {
    if (status.isFatal() || isWithoutHardware) return;
    if (!board) return raise(status, kNullPointer);
    const std::vector<u8> block = device.getProperty(kCalibrationCapability, kCalibrationConstants, status);
    if (status.isFatal()) return;
    if (block.size() < 4 * (nBoards::kInputBlobWords + nBoards::kOutputBlobWords))
        return raise(status, kUnexpectedCalibrationData);

    // The count is also capped by how many whole groups of 13 words fit, which keeps the reads
    // below inside the size checked above. An output beyond the cap has no stored line, and
    // _getStoredLine raises an error for it.
    channels.resize(std::min(board->outputCount, nBoards::kOutputBlobWords / kChannelWords));
    for (u32 channel = 0; channel < channels.size(); ++channel) {
        // Channel 1 starts 13 words after the inputs and its first line at 13 + 5 = 18; four lines
        // of two words then end at word 25, the last of that channel.
        u32 word = nBoards::kInputBlobWords + kChannelWords * channel + kFirstLineWord;
        for (tLine& line : channels[channel]) {
            line.gain = readFloat(block, word++);
            line.offset = readFloat(block, word++);
        }
    }
}

void tDCalAOCalibrationDataRetriever::computeCoefficients(std::vector<double>& coefficients, i32 referenceCode,
                                                          u32 channel, tStatus2& status) {
    if (status.isFatal()) return;
    if (!board) return raise(status, kNullPointer);
    if (channel >= board->outputCount) return raise(status, kOutOfRange);
    usesNominalScale = tDACSource::isExternal(referenceCode);

    // This identity line, with gain 1 and offset 0, is what an external reference gets; its scale
    // comes from getGain and getOffset.
    tLine line{.gain = 1.0};
    if (!usesNominalScale) {
        if (!isWithoutHardware) line = _getStoredLine(referenceCode, channel, status);
        const auto* const limits = _findLimits(referenceCode, status);
        if (!limits) return;
        if (isWithoutHardware) {
            line = {limits->gain.middle, limits->offset.middle};
        } else {
            // The limits apply to the constants as stored, so they are checked before the nominal
            // offset value is folded in. With gain 2, offset 1 and offsetValue 3, the offset
            // becomes 1 - 2 * 3 = -5, and 2x - 5 equals 2(x - 3) + 1.
            line = {limit(line.gain, limits->gain, status), limit(line.offset, limits->offset, status)};
            line.offset -= line.gain * nominal.offsetValue;
        }
    }
    // The constant term goes before the gain, and both are added behind what the vector already
    // holds.
    coefficients.insert(coefficients.end(), {line.offset, line.gain});
}

tDCalAOCalibrationDataRetriever::tLine tDCalAOCalibrationDataRetriever::_getStoredLine(i32 referenceCode, u32 channel,
                                                                                       tStatus2& status) const {
    const auto* const place = std::ranges::find(kStoredReferences, referenceCode);
    if (place == std::end(kStoredReferences)) raise(status, kUnexpectedCalibrationData);
    if (channel >= channels.size()) raise(status, kNullPointer);
    return status.isFatal() ? tLine() : channels[channel][static_cast<std::size_t>(place - kStoredReferences)];
}

const nBoards::tOutputRangeLimits* tDCalAOCalibrationDataRetriever::_findLimits(i32 referenceCode,
                                                                                tStatus2& status) const {
    if (status.isNotFatal() && !board->calibration) raise(status, kNullPointer);
    if (status.isFatal()) return nullptr;
    // The limits are kept by voltage, so the code is converted to volts for the comparison.
    for (const auto& limits : board->calibration->outputLimits)
        if (limits.reference == findVolts(nZVQLR100::kDACReferences, referenceCode)) return &limits;
    raise(status, kUndefined);
    return nullptr;
}

double tDCalAOCalibrationDataRetriever::getGain(tStatus2& status) const {
    if (status.isFatal()) return 0.0;
    return usesNominalScale ? nominal.gain : 1.0;
}

// Together with getGain this gives the identity, 1 and 0, for an internal reference, whose scale
// is already in the coefficients. For an external one, nominal gain 2, offset 1 and offsetValue 3
// give 1 - 3 * 2 = -5.
double tDCalAOCalibrationDataRetriever::getOffset(tStatus2& status) const {
    return status.isNotFatal() && usesNominalScale ? nominal.offset - nominal.offsetValue * nominal.gain : 0.0;
}

}
