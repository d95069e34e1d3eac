// When samples are taken: the timebase, the sample rate, the length of the record, and the auto trigger.

#include "plugin/digitizer/builders/general_builders.h"
#include "plugin/digitizer/builders/groups.h"
#include "plugin/digitizer/builders/sample_rate.h"
#include "plugin/digitizer/builders/terminal_names.h"

namespace nZVHSDE4QLR100 {
namespace {

// Onboard processing proposes the rate of an external timebase, unless the user has set one.
struct tGavrikSampleClockTimebaseBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tCoerces<double> rate = coerces(kTimebaseRate);
    tDesires<tText> source = desires(kTimebaseSource);
    tReads<u32> ospInUse = reads(attributes.ospInUse);
    tLinks link = waitsFor(attributes.timebaseLinkNode);
    tReads<double> ospRate = reads(attributes.ospTimebaseRate);

    void compute(tStatus2& status) override {
        const bool followsOsp =
            ospInUse.getValue(status) &&
            !isOnboardClock(source.getDesiredValue(status), deviceGuid, terminalUtilities, status) && !rate.isUserSet();
        rate.setValue(followsOsp ? ospRate.getValue(status) : rate.getDesiredValue(status), status);
    }
};

// On the carrier the board clock is the timebase.
struct tUSB4471BoardRateSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<double> onboardRate = reads(kOnboardTimebaseRate);
    tReads<tText> source = reads(kTimebaseSource);
    tReads<double> externalRate = reads(kTimebaseRate);
    tWrites<double> period = writes(attributes.clockPeriod), boardRate = writes(attributes.boardClockRate);
    tWrites<double> timebaseRate = writes(attributes.timebaseClockRate);

    void compute(tStatus2& status) override {
        const double highest = onboardRate.getValue(status);
        const bool isOnboard = isOnboardClock(source.getDesiredValue(status), deviceGuid, terminalUtilities, status);
        const double rate = isOnboard ? highest : externalRate.getValue(status);
        if (rate > highest)
            raise(status, kValueNotAllowed,
                  refusal(externalRate, externalRate.getDesiredValue(status)).atMost(highest));
        u.timing.timebaseFrequency = u.timing.boardClockFrequency = rate;
        u.timing.boardClockPeriod = 1.0 / rate;
        k.clocking.boardClockKilohertz = roundToU32(rate / 1000.0);
        period.setValue(u.timing.boardClockPeriod, status);
        boardRate.setValue(rate, status);
        timebaseRate.setValue(rate, status);
    }
};

// With the onboard timebase the rate decides the divisor; with an external one the divisor decides the rate.
struct tGavrikSampleRateSettingsBuilder final : tBuilder {
    using tAcqType = nZVHSDR4QLR100::tUserModeSettings::tAcqType;

    using tBuilder::tBuilder;
    tCoerces<double> rate = coerces(kSampleClockRate);
    tReads<double> onboardRate = reads(kOnboardTimebaseRate);
    tReads<tText> source = reads(kTimebaseSource);
    tReads<double> externalRate = reads(kTimebaseRate);
    tCoerces<u32> divisor = coerces(kSampleClockDivisor);
    tReads<u32> largestDivisor = reads(kMaximumTimebaseDivisor);
    tReads<double> lowestExternalRate = reads(kMinimumTimebaseRate);
    tWrites<u32> clockDivisor = writes(attributes.sampleClockDivisor);
    tWrites<double> actualRate = writes(attributes.actualSampleRate);
    tWrites<tAcqType> acquisitionType = writes(attributes.userModeAcquisitionType);
    tWrites<double> rateTimebase = writes(attributes.sampleRateTimebase);
    tWrites<u32> rateDivisor = writes(attributes.sampleRateDivisor), rateFactor = writes(attributes.sampleRateFactor);
    tReads<tHsdAcquisitionType> requestedType = reads(kDigitizerAcquisitionType);

    void checkAcquisitionType(tStatus2& status) {
        constexpr tCodeRow<tHsdAcquisitionType> kTypes[]{{tHsdAcquisitionType::normal, 0}};
        if (requestedType.getDesiredValue(status) == tHsdAcquisitionType{1003})
            raise(status, kAcquisitionKindNotSupported);
        u.timing.acquisitionType = tAcqType{lookUp(requestedType, kTypes, status).value_or(0)};
        acquisitionType.setValue(u.timing.acquisitionType, status);
    }

    void divideOnboardTimebase(tStatus2& status) {
        const double requested = rate.getDesiredValue(status), timebase = onboardRate.getValue(status);
        const u32 largest = largestDivisor.getValue(status);
        const auto chosen = chooseTimebaseDivisor(requested, timebase, largest);
        if (chosen) k.acquisition.timebaseDivisor = *chosen;
        if (chosen && *chosen <= std::max(largest, 1u)) return publish(timebase, status);

        tBuilderReport refused = report().naming(kSampleClockRate);
        if (chosen || readCapability(capabilities.reportRequestedSampleRate, status))
            refused.item(tReportKey::offendingValue, requested);
        raise(status, kValueNotAllowed,
              refused.atMost(saturateToU32(timebase)).atLeast(saturateToU32(timebase / largest)));
    }

    void divideExternalTimebase(tStatus2& status) {
        const u32 requested = divisor.getDesiredValue(status), largest = largestDivisor.getValue(status);
        if (requested == 0 || requested > largest)
            return raise(status, kValueNotAllowed, refusal(divisor, requested).atMost(largest).atLeast(1u));
        k.acquisition.timebaseDivisor = requested;

        const double timebase = externalRate.getValue(status), lowest = lowestExternalRate.getValue(status);
        const double highest = readCapability(capabilities.maxTimebaseRate, status);
        if (!(timebase >= lowest && timebase <= highest))
            return raise(status, kValueNotAllowed,
                         refusal(externalRate, timebase).atMost(saturateToU32(highest)).atLeast(saturateToU32(lowest)));
        k.clocking.externalTimebaseRateMicrohertz = nearestUnsigned64(timebase * 1e6, status);
        publish(timebase, status);
    }

    void publish(double timebase, tStatus2& status) {
        if (status.isFatal()) return;
        const u32 chosen = k.acquisition.timebaseDivisor;
        u.timing.sampleRate = timebase / chosen;
        rate.setValue(u.timing.sampleRate, status);
        divisor.setValue(chosen, status);
        actualRate.setValue(u.timing.sampleRate, status);
        clockDivisor.setValue(chosen, status);
        rateTimebase.setValue(timebase, status);
        rateDivisor.setValue(chosen, status);
        rateFactor.setValue(1, status);
    }

    void compute(tStatus2& status) override {
        checkAcquisitionType(status);
        if (status.isFatal()) return;
        if (isOnboardClock(source.getDesiredValue(status), deviceGuid, terminalUtilities, status))
            divideOnboardTimebase(status);
        else
            divideExternalTimebase(status);
    }
};

struct tGavrikPreAndPostCountsSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<u32> pretrigger = reads(kPretriggerSamples);
    tReads<u64> length = reads(kSamplesPerChannel);
    tWrites<u32> preCount = writes(attributes.preTriggerCount), postCount = writes(attributes.postTriggerCount);
    tWrites<u32> userPreCount = writes(attributes.userPreTriggerCount);

    void compute(tStatus2& status) override {
        constexpr u64 kLongest = std::numeric_limits<u32>::max();
        const u32 before = pretrigger.getDesiredValue(status);
        const u64 total = length.getDesiredValue(status);
        if (total > kLongest) return raise(status, kValueNotAllowed, refusal(length, total).atMost(kLongest));
        if (before > total)
            raise(status, kValueNotAllowed,
                  report()
                      .conflicting(kPretriggerSamples, before)
                      .atMost(total)
                      .atLeast(u64{0})
                      .conflicting(kSamplesPerChannel, total));
        k.acquisition.preTriggerSamples = u.timing.preTriggerSamples = before;
        k.acquisition.postTriggerSamples = static_cast<u32>(total) - before;
        preCount.setValue(before, status);
        postCount.setValue(k.acquisition.postTriggerSamples, status);
        userPreCount.setValue(before, status);
    }
};

// The trigger comes by itself a little after the record could have been complete.
struct tGavrikAutoTriggerBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<tModifier> modifier = reads(kTriggerModifier);
    tReads<u32> pretrigger = reads(attributes.preTriggerCount), posttrigger = reads(attributes.postTriggerCount);
    tReads<double> extraTime = reads(kAutoTriggerExtraTime), sampleRate = reads(attributes.actualSampleRate);
    tReads<u32> records = reads(kRecordCount);

    void compute(tStatus2& status) override {
        constexpr tCodeRow<tModifier> kModes[]{{tModifier::none, 1}, {tModifier::autoTrigger, 2}};
        if (const auto mode = lookUp(modifier, kModes, status)) u.timing.autoTriggerMode = *mode;
        if (modifier.getValue(status) == tModifier::none) return;
        if (records.getValue(status) != 1)
            raise(status, kValueNotAllowed,
                  refusal(modifier, modifier.getDesiredValue(status))
                      .offending(kRecordCount, records.getDesiredValue(status))
                      .choices()
                      .choice(1u));
        const u32 samples = readCapability(capabilities.autoTriggerExtraSamples, status) +
                            posttrigger.getValue(status) + pretrigger.getValue(status);
        const double seconds = samples / sampleRate.getValue(status) + extraTime.getValue(status) + 0.16;
        u.timing.autoTriggerTimeoutMicroseconds = nearestUnsigned64(seconds * 1e6 * 1.2, status);
    }
};

// The digitizers that are served take records of any length.
struct tGavrikRecordCoercionSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    void compute(tStatus2&) override {}
};

// A device without hardware either triggers at once, or looks for an edge in the samples that it generates.
u32 toSimulatedTriggerType(tTriggerType type) {
    return type == tTriggerType::none || type == tTriggerType::immediate ? 5 : 2;
}

}

void wireTiming(tWiring& wiring) {
    addCopy(wiring, kReferenceTriggerType, wiring.u.timing.simulatedTriggerType, toSimulatedTriggerType);
    addUserTriggerDelayBuilder(wiring);
    wiring.add<tGavrikSampleClockTimebaseBuilder>();
    addEepromRevisionBuilder(wiring);
    addPipelineTriggerDelayBuilder(wiring);
    addCalibratedTriggerDelayBuilder(wiring);
    wiring.add<tUSB4471BoardRateSettingsBuilder>();
    wiring.add<tGavrikPreAndPostCountsSettingsBuilder>();
    wiring.add<tGavrikSampleRateSettingsBuilder>();
    wiring.add<tGavrikAutoTriggerBuilder>();
}

void addRecordCoercionBuilder(tWiring& wiring) { wiring.add<tGavrikRecordCoercionSettingsBuilder>(); }

}
