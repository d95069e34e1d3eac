// Boards with errors read and write the right values after a calibration.

#include "framework/devices/eeprom_requests.h"
#include "tests/plugin/calibration/calibrated_board.h"

#include <set>

namespace {

using Accuracy = CalibratedBoard;

TEST_F(Accuracy, EveryKindOfBoardIsRightAfterwards) {
    // Products that share their calibration, input and output data and are both plug-in boards or
    // both not are tried once. The addresses of the data are compared, not the contents.
    std::set<std::tuple<const void*, const void*, const void*, bool>> seen;
    for (const tDeviceDescriptor& kind : nBoards::getDeviceDescriptors()) {
        if (!kind.calibration || kind.isLabBoard() ||
            !seen.emplace(kind.calibration, kind.analogInput, kind.analogOutput, kind.isPlugIn()).second)
            continue;
        SCOPED_TRACE(kind.getDisplayName());
        plug({.productID = kind.productID});
        // Without a calibration the error is far above the limit of 4 codes used below, so the
        // later checks can't pass by chance.
        EXPECT_GT(getInputError(5.0, 0.8), 100);
        // The second run starts from the constants that the first one has stored, and must not
        // drift away from them.
        manager->selfCalibrate(status);
        manager->selfCalibrate(status);
        EXPECT_LE(getInputError(5.0, 0.8), 4);
        runSession(status);
        ASSERT_EQ(status.getCode(), 0);
        // After a committed session both areas agree byte for byte, dates included.
        EXPECT_EQ(getArea(kSelf), getArea(kExternal));
        EXPECT_EQ(board->getHeldCount(), 0u);

        for (const tSIRange& range : kind.analogInput->ranges)
            for (const double share : {-0.8, 0.8})
                EXPECT_LE(getInputError(siValueToDouble(range.maximum), share), 4) << range.maximum.mantissa;
        for (u32 output = 0; output < kind.outputCount; ++output)
            for (const auto& limits : kind.calibration->outputLimits) {
                // A current output is tried at its highest value and counted in 65536 codes, a
                // voltage output at each calibrated range and in 32768 codes. Hence the two
                // limits.
                const bool isCurrent = kind.analogOutput->isCurrent;
                const double limit =
                    isCurrent ? kind.analogOutput->highest : siValueToDouble(limits.getRange().maximum);
                EXPECT_LE(getOutputError(output, limit), isCurrent ? 13 : 4) << "ao" << output << ' ' << limit;
            }
    }
}

TEST_F(Accuracy, ABentConverterIsStraightened) {
    plug({.productID = kGood});
    auto errors = getUsualErrors();
    // Gain and offset can't take away a square term. A reading could then be right at one point
    // and wrong elsewhere, so five points of each range are checked.
    errors.square = 0.001;
    board->getAnalog().setErrors(errors);
    manager->selfCalibrate(status);
    for (const double limit : {10.0, 5.0, 1.0, 0.2})
        for (const double share : {-0.9, -0.4, 0.0, 0.5, 0.9})
            EXPECT_LE(getInputError(limit, share), 6) << limit << ' ' << share;
}

TEST_F(Accuracy, BothPathsOfABoardWithAFilterAreRight) {
    plug({.productID = kBest});
    auto errors = getUsualErrors();
    // At 0.8 of a range this alone makes the filtered path read 0.4 % of the range too low, so it
    // can't share the constants of the direct path.
    errors.filterGain = 0.995;
    board->getAnalog().setErrors(errors);
    manager->selfCalibrate(status);
    EXPECT_EQ(count(tReceiver::eeprom, nEEPROMRequest::kStageCoefficient), 60u);
    for (const double limit : {10.0, 1.0})
        for (const bool isFiltered : {false, true})
            EXPECT_LE(getInputError(limit, 0.8, isFiltered), 4) << limit << ' ' << isFiltered;
}

}
