/*
 * Runs a board's calibration plan in a fixed order: input linearity, reference voltage, input
 * ranges and last the outputs, which are measured through the inputs and so need them calibrated.
 * The base class holds this sequence, and the small classes at the end differ only in the plan
 * they supply. The linearity found first travels in a signal path to the later steps, while the
 * reference voltage stays in a member to be asked for afterwards.
 */
#include "plugin/calibration/board/board_calibrator.h"

#include "framework/status/catalogue/devices.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLR100 {

void tDCalBoardCalibrator::initialize(tDCalSWCalibrationLib* steps, const tDeviceDescriptor* product,
                                      tStatus2& status) {
    if (!steps || !product) raise(status, kUnexpectedCalibrationData);
    if (status.isFatal()) return;
    library = steps;
    board = product;
}

void tDCalBoardCalibrator::calibrate(std::optional<double> externalVolts, tStatus2& status) {
    const tCalibrationPlan* const plan = _getPlan();
    if (status.isFatal() || !plan) return;
    // The board is set together with the library, so this one test covers both pointers.
    if (!library) return raise(status, kUnexpectedCalibrationData);
    // Each acquisition of the library uses this divisor, so it has to be set before the first one.
    library->sampleDivisor = plan->sampleDivisor;

    tSignalPath path{plan->hasFilter};
    library->calibrateLinearity(path, plan->widestRange, status);
    referenceVoltage = externalVolts ? library->measureReferenceVoltage(*externalVolts, path, plan->widestRange, status)
                                     : library->readReferenceVoltage(status);
    calibrateRanges(*plan, path, status);
    library->switchPWMOff(status);
    if (board->analogOutput) calibrateOutputs(*plan, path, status);
}

void tDCalBoardCalibrator::calibrateRanges(const tCalibrationPlan& plan, const tSignalPath& path, tStatus2& status) {
    // With a filter, the way around it has a curve of its own, which the rescale steps later fit
    // to the constants found through the filter.
    tSignalPath unfiltered;
    if (plan.hasFilter) library->calibrateLinearity(unfiltered, plan.widestRange, status);
    library->calibrateReferenceRange(referenceVoltage, path, plan.widestRange, status);
    // A slope holds until the next slope step, so a plan must list one ahead of the range and
    // rescale steps that build on it.
    double slope = 0.0;
    for (const tPlanStep& step : plan.steps) switch (step.kind) {
        case tPlanStep::slope: slope = library->measurePWMStepSlope(step, path, plan.widestRange, status); break;
        case tPlanStep::range: library->calibrateRangeFromPWMStep(slope, step, path, status); break;
        case tPlanStep::rescale:
            if (plan.hasFilter) library->rescaleLinearity(unfiltered, slope, step, status);
            break;
        }
}

// An output is calibrated in each range that its board has limits for.
void tDCalBoardCalibrator::calibrateOutputs(const tCalibrationPlan& plan, tSignalPath path, tStatus2& status) {
    // The path is a copy, so dropping the square and cubic terms here changes the output
    // measurements only.
    if (plan.isLoopbackLinear) path.polynomial[2] = path.polynomial[3] = 0.0;
    // Current outputs are swept over all 16-bit codes, whatever the plan says.
    const auto [first, last] =
        board->analogOutput->isCurrent ? std::pair(0, 65535) : std::pair(plan.firstCode, plan.lastCode);
    for (const nBoards::tOutputRangeLimits& range : board->calibration->outputLimits)
        for (u32 channel = 0; channel < board->outputCount; ++channel)
            library->calibrateAOChannel(channel, range, first, last, path, status);
}

float tDCalBoardCalibrator::measureBoardTemperature(tStatus2& status) {
    if (!library) raise(status, kUnexpectedCalibrationData);
    return status.isFatal() ? 0.0f : library->measureBoardTemperature(status);
}

namespace {

template <const tCalibrationPlan& plan> class tCalibratorOf final
    : public tRegisteredDerived<tCalibratorOf<plan>, tDCalBoardCalibrator> {
    const tCalibrationPlan* _getPlan() const override { return &plan; }
};

using tQLBasicBoardCalibrator = tCalibratorOf<kBasicPlan>;
using tQLGoodBoardCalibrator = tCalibratorOf<kGoodPlan>;
using tQLBetterBoardCalibrator = tCalibratorOf<kBetterPlan>;
using tQLBestBoardCalibrator = tCalibratorOf<kBestPlan>;

}

}

REGISTER_CLASS(nZVQLR100, iDCalBoardCalibrator);
REGISTER_CLASS(nZVQLR100, tDCalBoardCalibrator);
REGISTER_CLASS(nZVQLR100, tQLBasicBoardCalibrator);
REGISTER_CLASS(nZVQLR100, tQLGoodBoardCalibrator);
REGISTER_CLASS(nZVQLR100, tQLBetterBoardCalibrator);
REGISTER_CLASS(nZVQLR100, tQLBestBoardCalibrator);
