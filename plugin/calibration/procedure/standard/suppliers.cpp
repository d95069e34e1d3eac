// The data suppliers that any procedure can name, and the processors of their samples.
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/calibration/analysis.h"
#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/devices.h"
#include "framework/status/report.h"
#include "plugin/calibration/procedure/data_supplier.h"

#include <algorithm>
#include <cmath>

namespace nZVCALPR100 {
namespace {

using namespace nZVCALPR4QLR100;

// The part of a converter's span within which readings may differ by noise alone: 16 codes of a 16-bit converter.
constexpr double kNoiseShare = 1.0 / 4096;

class tInputSupplier : public nZVORB100::tDerived<tInputSupplier, tBaseDataSupplier> {
  protected:
    struct tReading {
        tSampleLists samples;
        double noise = 0.0; // in the unit of the samples
    };

    // Raises kReferenceOutOfRange when the signal is beyond what the converter can measure.
    tReading measure(const tCalibrationContext& context, tStatus2& status) const {
        const auto input = createFacade<tAITaskFacade>(context, context.getValue(kPhysicalChannel, status), status);
        if (!input) return {};
        if (isUnscaled(context, status)) input->useUnscaledCodes(status);
        input->configure(context, status);
        const u32 count =
            context.contains(kSamplesPerChannel) ? context.getValue<u32>(kSamplesPerChannel.number, status) : 1;
        tReading reading{input->readMeasurement(count, status)};
        for (std::size_t i = 0; i < reading.samples.size() && status.isNotFatal(); ++i) {
            const tConverterSpan span = input->getSpan(i, status);
            const auto clipped = std::ranges::find_if(
                reading.samples[i], [&](double sample) { return sample < span.low || sample > span.high; });
            if (clipped != reading.samples[i].end()) refuseClipped(context, *clipped, span, status);
            reading.noise = std::max(reading.noise, kNoiseShare * (span.high - span.low));
        }
        input->destroyTask(status);
        return reading;
    }

    static bool isUnscaled(const tCalibrationContext& context, tStatus2& status) {
        return context.contains(kCalibrationDataForm) &&
               context.getValue(kCalibrationDataForm, status) == tCalibrationDataForm::unscaled;
    }

    // Codes tell the user nothing, so the stated reference and the limits of the step stand for them.
    static void refuseClipped(const tCalibrationContext& context, double value, tConverterSpan span, tStatus2& status) {
        if (isUnscaled(context, status) && context.contains(kCalibrationReference) && context.contains(kMinimum) &&
            context.contains(kMaximum)) {
            value = context.getValue(kCalibrationReference, status);
            span = {context.getValue(kMinimum, status), context.getValue(kMaximum, status)};
        }
        raise(status, kReferenceOutOfRange,
              tReport()
                  .onChannel(context.getValue(kPhysicalChannel, status))
                  .refused(value)
                  .between(span.low, span.high));
    }

    // Processors are optional here.
    static tCalibrationContext withProcessors(tCalibrationContext context, tStatus2& status) {
        if (!context.contains(kDataProcessorClassNames)) context.setValue(kDataProcessorClassNames, {}, status);
        return context;
    }
};

class tAIDataSupplier final : public tRegisteredDerived<tAIDataSupplier, tInputSupplier> {
    void _acquire(const tCalibrationContext& context, tCalibrationDataMap& data, tStatus2& status) override {
        const tCalibrationContext filing = withProcessors(context, status);
        tReading reading = measure(context, status);
        if (givesQuotient(context, status)) {
            if (!statesFaintSignal(context, reading.noise, status))
                for (const std::vector<double>& list : reading.samples)
                    requireSignal(context, list, reading.noise, status);
            for (const std::size_t index : {kMeasuredIndex, kReferenceIndex, kNoiseIndex})
                removeFromDataMap(data, context, index, status);
        }
        appendToDataMap(data, filing, {&reading.noise, 1}, kNoiseIndex, status);
        processAndStore(filing, data, std::move(reading.samples), kMeasuredIndex, status);
    }

    // A line may have a point at zero, so only its fit can tell a dead input. A quotient has one point, which needs a
    // signal: the last one that was measured.
    static bool givesQuotient(const tCalibrationContext& context, tStatus2& status) {
        return context.contains(kFormattingStrategyClassName) &&
               context.getValue(kFormattingStrategyClassName, status) ==
                   u"nZVCALPR100::tDivideMeasuredByActualStorageStrategy";
    }

    // The smallest shunt is calibrated with less than one code, which only the mean of many samples resolves.
    static bool statesFaintSignal(const tCalibrationContext& context, double noise, tStatus2& status) {
        return context.contains(kCalibrationReference) &&
               std::abs(context.getValue(kCalibrationReference, status)) < 4 * noise;
    }

    static void requireSignal(const tCalibrationContext& context, std::span<const double> samples, double noise,
                              tStatus2& status) {
        const double size = std::abs(nZVCALG100::getMean(samples));
        if (size >= noise) return;
        raise(status, kUnexpectedCalibrationData,
              tReport()
                  .onChannel(context.getValue(kPhysicalChannel, status))
                  .refused(size)
                  .add(tReportKey::lowerBound, noise));
    }
};

// Files exactly one value: the mean of what the processors leave. The values of its set-up count by their place, so a
// repeated set-up begins the list anew.
class tAIReferenceDataSupplier final : public tRegisteredDerived<tAIReferenceDataSupplier, tInputSupplier> {
    void _acquire(const tCalibrationContext& context, tCalibrationDataMap& data, tStatus2& status) override {
        tCalibrationContext filing = withProcessors(context, status);
        tTexts processors = filing.getValue(kDataProcessorClassNames, status);
        processors.emplace_back(u"nZVCALPR100::tAveragingDataProcessor");
        filing.setValue(kDataProcessorClassNames, processors, status);
        removeFromDataMap(data, filing, kReferenceIndex, status);
        processAndStore(filing, data, measure(context, status).samples, kReferenceIndex, status);
    }
};

// Puts out volts if the context has limits, and else a code. The task runs on, since the user measures afterwards.
class tAODataSupplier final : public tRegisteredDerived<tAODataSupplier, tBaseDataSupplier> {
    void _acquire(const tCalibrationContext& context, tCalibrationDataMap& data, tStatus2& status) override {
        if (const auto last = std::move(running)) last->destroyTask(status);
        const double value = context.getValue(kCalibrationOutput, status);
        auto output = createFacade<tAOTaskFacade>(context, context.getValue(kPhysicalChannel, status), status);
        if (!output) return;
        if (!context.contains(kOutputMaximum) || !context.contains(kOutputMinimum)) output->useUnscaledCodes(status);
        output->configure(context, status);
        output->start(status);
        output->write(value, status);
        const tCalibrationContext filing = tPoints::toFilingContext(context, status);
        tPoints points = tPoints::read(data, filing, status);
        points.addOutput(value);
        points.store(data, filing, status);
        if (status.isNotFatal()) running = std::move(output);
    }

    tOwned<tAOTaskFacade> running;
};

// Files the value that the user states.
class tCalInputDataSupplier final : public tRegisteredDerived<tCalInputDataSupplier, tBaseDataSupplier> {
    void _acquire(const tCalibrationContext& context, tCalibrationDataMap& data, tStatus2& status) override {
        const double value = context.getValue(kCalibrationReference, status);
        if (!std::isfinite(value)) raise(status, kValueNotAllowed, about(kCalibrationReference).refused(value));
        appendToDataMap(data, context, {&value, 1}, kReferenceIndex, status);
    }
};

// In volts. Two levels that lie closer together are the noise of one.
constexpr double kSmallestPulse = 0.03;

std::optional<double> getDutyCycle(std::span<const double> volts) {
    return nZVCALG100::getDutyCycle(volts, kSmallestPulse);
}

// Replaces each list by one number; raises kUnexpectedCalibrationData for a list that gives none.
template <auto reduce> class tReducingProcessor final
    : public tRegistered<tReducingProcessor<reduce>, nZVCAL110::iCalibrationDataProcessor> {
    void process(std::vector<tCalibrationContext>&, tSampleLists& samples, tStatus2& status) override {
        guarded(status, [&] {
            for (std::vector<double>& list : samples) {
                const std::optional<double> number = reduce(list);
                if (!number) return raise(status, kUnexpectedCalibrationData);
                list = {*number};
            }
        });
    }
};
using tAveragingDataProcessor = tReducingProcessor<nZVCALG100::getMean>;
using tDutyCycleDataProcessor = tReducingProcessor<getDutyCycle>;

}
}

REGISTER_CLASS(nZVCALPR100, tAIDataSupplier);
REGISTER_CLASS(nZVCALPR100, tAIReferenceDataSupplier);
REGISTER_CLASS(nZVCALPR100, tAODataSupplier);
REGISTER_CLASS(nZVCALPR100, tCalInputDataSupplier);
REGISTER_CLASS(nZVCALPR100, tAveragingDataProcessor);
REGISTER_CLASS(nZVCALPR100, tDutyCycleDataProcessor);
