// Measures the function generator with the board's own analog input.
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/calibration/analysis.h"
#include "framework/calibration/procedure_values.h"
#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/devices.h"
#include "framework/status/report.h"
#include "plugin/boards/instrument_items.h"
#include "plugin/calibration/procedure/data_supplier.h"
#include "plugin/module/lab_board.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace nZVQLR100 {
namespace {

using namespace nInstrumentItem;
using namespace nZVCALPR4QLR100;

// The amplitude is zero somewhere among the low codes; the high one gives the gain.
constexpr u32 kFirstLowCode = 10, kLastLowCode = 50, kHighCode = 922;
constexpr double kFirstMinimum = 5.0, kLargestMinimum = 0.015, kLowestTop = 4.7, kHighestTop = 7.7; // volts
constexpr double kInputLimit = 10.0; // volts; a sample beyond it may be clipped
// Two points of a line that lie closer together show a dead DAC.
constexpr double kOffsetNoise = 0.03, kDutyCycleNoise = 0.02; // volts, and a share of the period

// A fault in the board's state word takes precedence.
void reportFault(const tDriverProxy& device, const tReport& report, tStatus2& status) {
    checkHarlo2DeviceState(&device, status);
    raise(status, kUnexpectedCalibrationData, report);
}

// The two tasks of one step.
struct tTaskPair {
    tSampleLists measureOnce(tStatus2& status) {
        if (status.isFatal()) return {};
        output.configure(outputContext, status);
        output.start(status);
        input.configure(inputContext, status);
        input.commit(status);
        tSampleLists samples =
            input.readMeasurement(inputContext.getValue<u32>(kSamplesPerChannel.number, status), status);
        input.stop(status);
        output.stop(status);
        if (status.isFatal()) return {};
        const auto beyond =
            std::ranges::find_if(samples.front(), [](double volts) { return std::abs(volts) > kInputLimit; });
        if (beyond != samples.front().end())
            reportFault(device, tReport().refused(*beyond).between(-kInputLimit, kInputLimit), status);
        return samples;
    }

    std::vector<double> measureAt(tAttributeID<u32> dac, u32 code, tStatus2& status) {
        outputContext.setValue(dac, code, status);
        tSampleLists samples = measureOnce(status);
        return status.isFatal() ? std::vector<double>() : std::move(samples.front());
    }

    const tDriverProxy& device;
    tAITaskFacade& input;
    tAOTaskFacade& output;
    const tCalibrationContext& inputContext;
    tCalibrationContext outputContext;
};

class tHarlo2FGenDataSupplier final : public tRegisteredDerived<tHarlo2FGenDataSupplier, tBaseDataSupplier> {
    void _acquire(const tCalibrationContext& context, tCalibrationDataMap& data, tStatus2& status) override {
        const tCalibrationContext inputContext = getInputContext(context, status);
        const auto input =
            createFacade<tAITaskFacade>(inputContext, inputContext.getValue(kPhysicalChannel, status), status);
        if (input) input->configure(inputContext, status);
        const u32 item = context.getValue(kCalibrationItem, status);
        const tText channel = context.getValue(kPhysicalChannel, status);
        const auto output =
            createFacade<tAOTaskFacade>(context, channel == u"fgen" ? u"_fgenImpedance" : channel, status);
        if (!output) return;

        tTaskPair tasks{getProxy(), *input, *output, inputContext, context};
        if (item == kOffset || item == kSquareOffset)
            storeFloatPair(data, context, findZeroOffset(tasks, status), 0.0, status);
        else if (item == kAmplitude || item == kSquareAmplitude)
            calibrateAmplitude(tasks, item, context, data, status);
        else
            calibrateGeneric(tasks, item, context, data, status);
        output->destroyTask(status);
        input->destroyTask(status);
    }

    tCalibrationContext getInputContext(const tCalibrationContext& context, tStatus2& status) const {
        tDeviceLink device;
        device.connect(getProxy(), status);
        if (status.isFatal()) return {};
        return device.getProvider().getCalDataContext(context, nRelatedContext::kMeasurement, status);
    }

    // One point of a line.
    void calibrateGeneric(tTaskPair& tasks, u32 item, const tCalibrationContext& context, tCalibrationDataMap& data,
                          tStatus2& status) const {
        tSampleLists samples = tasks.measureOnce(status);
        if (item != kOffsetGain && item != kSquareOffsetGain && item != kDutyCycle) raise(status, kOutOfRange);
        const double code =
            context.getValue(item == kDutyCycle ? kGeneratorDutyCycleCode : kGeneratorOffsetCode, status);
        const double noise = item == kDutyCycle ? kDutyCycleNoise : kOffsetNoise;
        tPoints points = tPoints::read(data, context, status);
        points.dropReference(code);
        points.store(data, context, status);
        appendToDataMap(data, context, {&code, 1}, kReferenceIndex, status);
        appendToDataMap(data, context, {&noise, 1}, kNoiseIndex, status);
        processAndStore(context, data, std::move(samples), kMeasuredIndex, status);

        const std::vector<double> line = data.getValueAt(context, kMeasuredIndex, status);
        if (line.size() < 2) return;
        if (const double change = std::abs(line.back() - line[line.size() - 2]); change < noise)
            reportFault(tasks.device, tReport().refused(change).add(tReportKey::lowerBound, noise), status);
    }

    // A bisection; higher codes give lower voltages. Of the last two codes the better one is taken.
    static u32 findZeroOffset(tTaskPair& tasks, tStatus2& status) {
        tasks.outputContext.setValue(kGeneratorOffsetCode, 0, status); // a board without constants needs every code
        tasks.output.configure(tasks.outputContext, status);
        const double bits = tasks.output.getOutputResolution(status);
        if (!(bits >= -0x1p31 && bits < 0x1p32)) raise(status, kUndefined);
        if (status.isFatal()) return 0;
        struct {
            u32 code = 0;
            double mean = 0.0;
        } last, previous;
        const u32 codes = 1u << (static_cast<i64>(bits) & 31);
        u32 low = 0, high = codes;
        while (high - low >= 2 && status.isNotFatal()) {
            previous = last;
            last.code = low + (high - low) / 2;
            last.mean = nZVCALG100::getMean(tasks.measureAt(kGeneratorOffsetCode, last.code, status));
            (last.mean < 0.0 ? high : low) = last.code;
        }
        // An end that has not moved means that all readings had the same sign.
        if (low == 0 || high == codes)
            reportFault(tasks.device, about(kGeneratorOffset).value(last.mean).allowed(std::vector{0.0}), status);
        return std::abs(last.mean) > std::abs(previous.mean) ? previous.code : last.code;
    }

    void calibrateAmplitude(tTaskPair& tasks, u32 item, const tCalibrationContext& context, tCalibrationDataMap& data,
                            tStatus2& status) const {
        double minimum = kFirstMinimum;
        u32 zeroCode = 0;
        for (u32 code = kFirstLowCode; code <= kLastLowCode && status.isNotFatal(); ++code)
            if (const double volts = measureAmplitude(tasks, item, code, status); volts < minimum) {
                minimum = volts;
                zeroCode = code;
            }
        if (minimum > kLargestMinimum)
            reportFault(tasks.device,
                        about(kGeneratorAmplitude).refused(minimum).add(tReportKey::upperBound, kLargestMinimum),
                        status);
        const double top = measureAmplitude(tasks, item, kHighCode, status);
        if (top < kLowestTop || top > kHighestTop)
            reportFault(tasks.device, about(kGeneratorAmplitude).refused(top).between(kLowestTop, kHighestTop), status);
        if (status.isNotFatal())
            storeFloatPair(data, context, zeroCode, (kHighCode - zeroCode) / (top - minimum), status);
    }

    // From the middle to the peak.
    double measureAmplitude(tTaskPair& tasks, u32 item, u32 code, tStatus2& status) const {
        const std::vector<double> samples = tasks.measureAt(kGeneratorAmplitudeCode, code, status);
        double volts = 0.0;
        if (item == kAmplitude) {
            volts = nZVCALG100::estimateACDC(samples).ac * std::numbers::sqrt2;
        } else {
            const auto [low, high] = nZVCALG100::findStateLevels(samples);
            volts = (high - low) / 2;
        }
        if (!(volts > 0.0)) reportFault(tasks.device, about(kGeneratorAmplitude).refused(volts), status);
        return volts;
    }
};

}
}

REGISTER_CLASS(nZVQLR100, tHarlo2FGenDataSupplier);
