// Measures the delay between the signal path and the analog trigger. The runtime applies the stored corrections while
// it is measured, so what remains is added to them.

#include "framework/status/always.h"
#include "framework/status/catalogue/digitizer_steps.h"
#include "plugin/digitizer/calibration/signal_analysis.h"
#include "plugin/digitizer/calibration/yurn_manager.h"
#include "plugin/support/format_text.h"
#include "plugin/support/rounding.h"

namespace nZVHSDC4QLR100 {
namespace {

// Triggers on the edges of a square wave, finds where the recorded signal crosses the trigger
// level, and stores the remaining time offset for each edge. calibrateTriggerTimes runs three
// kinds of measurement, whose differences are kept in the kKinds table. For each slope
// configureEdge sets up clock, trigger and inputs and returns a tEdgeMeasurement, which
// measureEdgeDelay uses to read the records and storeEdgeDelay to name the entry. Channel 1 is not
// measured as a trigger source but receives the result of channel 0.
constexpr double kRecordTime = 2e-6, kSettlingTime = 0.005; // s

// What distinguishes one kind from another: its log text and entry name, whether the TDC is used,
// how many records are read for a delay, and the trigger hysteresis. Rows are found by the numeric
// value of tTriggerTimeKind, so the enum and the table must change together.
struct tKindRow {
    const char *subject, *entry;
    bool usesTdc;
    u32 recordCount;
    double hysteresis; // V
};

// clang-format off
constexpr tKindRow kKinds[]{ // in the order of tTriggerTimeKind
    {"data vs. trigger delay for",       "AnalogTrigTime;",                true,  1,  0.0},
    {"hysteresis-mode correction using", "AnalogTrigTimeHystCorrection;",  true,  1,  0.25},
    {"no-TDC correction using",          "AnalogTrigTimeNoTDCCorrection;", false, 20, 0.0},
};

// Settings common to all kinds and slopes. Whatever depends on either is applied after them in
// configureEdge.
constexpr tAttributeSetting kOnSquareWave[]{
    {tScope::timing, kReferenceTriggerType,           tTriggerType::analogEdge},
    {tScope::timing, kReferenceTriggerWindowCoupling, tCoupling::dc},
    {tScope::device, kCalSignalWaveform,              tHsdCalSignalWaveform::squareWave},
    {tScope::device, kTestToneFrequency,              10000.0},
    {tScope::device, kTestToneDutyCycle,              50.0},
};
constexpr tAttributeSetting kResets[]{
    {tScope::timing, kRisMethod,            kToDefault},
    {tScope::timing, kOption4903,           kToDefault},
    {tScope::timing, kOption4905,           kToDefault},
    {tScope::timing, kPretriggerSamples,    kToDefault},
    {tScope::timing, kUseTdc,               kToDefault},
    {tScope::timing, kReferenceTableValue,  kToDefault},
    {tScope::timing, kReferenceAuxValue,    kToDefault},
    {tScope::timing, kReferenceClockSource, kToDefault},
    {tScope::timing, kReferenceClockRate,   kToDefault},
    {tScope::timing, kRecordCount,          kToDefault},
    {tScope::device, kFetchFirstRecord,     kToDefault},
    {tScope::device, kCalSignalGain,        kToDefault},
};
// clang-format on

}

// One slope of one kind, as configured. It carries the level and sample count from configureEdge
// to the reading and storing methods, so that they work with the same values as the hardware
// settings.
struct tYurnCalibrationManager::tEdgeMeasurement {
    const tKindRow& getRow() const { return kKinds[static_cast<u32>(kind)]; }
    bool isRising() const { return slope == tSlope::rising; }
    const char* getName() const { return isRising() ? "Rising-edge" : "Falling-edge"; }

    tTriggerTimeKind kind;
    tSlope slope;
    double level; // V
    u32 sampleCount;
};

void tYurnCalibrationManager::calibrateTriggerTimes(double amplitude, tStatuses sourceStatuses, tStatus2& status) {
    // Sources are numbered as channels, with the external trigger after the last one. The literal
    // 2 therefore means the external trigger only on a device with two channels, which is why
    // other counts are refused.
    constexpr u32 kFirstChannel[]{0}, kFirstChannelAndTrig[]{0, 2};
    if (channelCount != 2) raise(status, kNeedsTwoChannels);
    _calibrateTriggerTime(tTriggerTimeKind::analog, kFirstChannelAndTrig, amplitude, sourceStatuses, status);
    _calibrateTriggerTime(tTriggerTimeKind::hysteresis, kFirstChannel, amplitude, sourceStatuses, status);
    _calibrateTriggerTime(tTriggerTimeKind::noTdc, kFirstChannel, amplitude, sourceStatuses, status);
}

void tYurnCalibrationManager::_calibrateTriggerTime(tTriggerTimeKind kind, std::span<const u32> sources,
                                                    double amplitude, tStatuses sourceStatuses, tStatus2& status) {
    requireEntries(sourceStatuses.size(), channelCount + 1, status);
    // The kind is used as an index into kKinds, so a value beyond the last row must be refused
    // before the step body runs.
    if (kind > tTriggerTimeKind::noTdc) raise(status, kOutOfRange);
    for (const u32 source : sources)
        if (source > channelCount) raise(status, kNoSuchCalibrationChannel);
    runStep(kResets, status, [&] {
        hwsLogger.setStepName("_calibrateTriggerTimeBad");
        // Ends the logger's step on every way out of the body, including the early return after a
        // failed fetch.
        const tFinally endOfStep(status, [&](tStatus2&) { hwsLogger.endStep(); });
        logHeading("Trigger Time", status);
        beforeRuntimeReacquired(status);
        const double maximumRate = channelAttrs.get(kOfTiming, kOnboardTimebaseRate, status);
        for (const tSlope slope : {tSlope::rising, tSlope::falling}) {
            const tEdgeMeasurement edge = configureEdge(kind, slope, amplitude, maximumRate, status);
            for (u32 position = 0; position < sources.size() && status.isNotFatal(); ++position) {
                const u32 source = sources[position];
                tStatus2& own = sourceStatuses[source];
                // A source that has already failed is skipped, and the remaining sources are still
                // measured.
                if (own.isFatal()) continue;
                // The line is left open on purpose: storeEdgeDelay appends the time and the line
                // break.
                logText(own, "%s %s source %d-> (lev=%.2fV)", edge.getName(), edge.getRow().subject, source,
                        edge.level);
                channelAttrs.set(kOfTiming, kReferenceTriggerAnalogSource, channelNames[source], own);
                std::optional<double> delay;
                // Passes the position in the list, not the source number, because the position
                // decides which channel is read.
                runAcquisition(kSettlingTime, status, [&] { delay = measureEdgeDelay(edge, position, own); });
                // A missing delay ends the whole step, including the other slope, whereas a source
                // that had failed earlier is only passed over.
                if (!delay || status.isFatal()) return;
                storeEdgeDelay(edge, source, *delay, own);
            }
        }
    });
}

tYurnCalibrationManager::tEdgeMeasurement tYurnCalibrationManager::configureEdge(tTriggerTimeKind kind, tSlope slope,
                                                                                 double amplitude, double maximumRate,
                                                                                 tStatus2& status) {
    const tCalConstants& constants = *calConstants;
    const tKindRow& row = kKinds[static_cast<u32>(kind)];
    // Kinds with the TDC sample at tdcClock, the one without it at the onboard timebase rate.
    const double rate = row.usesTdc ? constants.tdcClock : maximumRate;
    // An amplitude of 1 V gives 0.35 V for the rising and 0.65 V for the falling edge, so on a
    // wave from 0 to the amplitude both trigger after 35 % of the swing. The record lasts 2 µs: at
    // 1 GHz that is 2000 samples, and half of them, 1000, are taken before the trigger.
    const tEdgeMeasurement edge{kind, slope, (slope == tSlope::rising ? 0.35 : 0.65) * amplitude,
                                roundToU32(rate * kRecordTime)};
    channelAttrs.apply(kOnSquareWave, status);
    channelAttrs.apply({{tScope::timing, kSampleClockRate, rate},
                        {tScope::timing, kSamplesPerChannel, edge.sampleCount},
                        {tScope::timing, kPretriggerSamples, edge.sampleCount / 2},
                        {tScope::timing, kRecordCount, row.recordCount},
                        {tScope::timing, kUseTdc, row.usesTdc},
                        {tScope::timing, kReferenceTriggerAnalogSlope, slope},
                        {tScope::timing, kReferenceTriggerAnalogLevel, edge.level},
                        {tScope::timing, kReferenceTriggerAnalogHysteresis, row.hysteresis},
                        {tScope::timing, kReferenceClockSource, kInternalOscillator},
                        {tScope::timing, kReferenceClockRate, kInternalOscillatorRate},
                        {tScope::device, kCalSignalGain, amplitude}},
                       status);
    if (row.usesTdc) // the rate is above the converter's, so the record is interleaved from many triggers
        channelAttrs.apply({{tScope::timing, kRisMethod, tHsdRISMethod{10057}},
                            {tScope::timing, kOption4903, 1},
                            {tScope::timing, kOption4905, 20},
                            {tScope::timing, kReferenceTableValue, constants.tdcScale},
                            {tScope::timing, kReferenceAuxValue, maximumRate + constants.tdcScale}},
                           status);
    // The two limits become a span and a centre: -0.5 V and 1.5 V give a range of 2 V around 0.5
    // V.
    const double range = constants.trigTimeHigh - constants.trigTimeLow;
    for (u32 channel = 0; channel < channelCount; ++channel)
        configureChannel({constants.timingB, channel, highImpedance, range}, constants.trigTimeLow + range / 2,
                         tCoupling::dc, status);
    return edge;
}

// The position of the source in its list chooses the channel that is read. Nothing when a record cannot be fetched.
std::optional<double> tYurnCalibrationManager::measureEdgeDelay(const tEdgeMeasurement& edge, u32 position,
                                                                tStatus2& status) {
    // For the list {0, 2}, source 0 is read on channel 0 and the external trigger, at position 1,
    // on channel 1. Positions past the last channel fall back to channel 0.
    const u32 channel = position < channelCount ? position : 0;
    tWaveformInfo record;
    tTriggerCrossing crossing;
    std::vector<double> armTimes;
    // Kinds with the TDC read one record, the one without it reads 20. After the loop, record and
    // crossing hold the values of the last one.
    for (u32 index = 0; index < edge.getRow().recordCount && status.isNotFatal(); ++index) {
        channelAttrs.setForFetch(kFetchFirstRecord, index, status);
        // The sample size must match getVolts, which reads the buffer as double.
        record = acquireRecord(channel, kLongRecordTimeout, edge.sampleCount, sizeof(double), sampleBuffer, status);
        if (status.isFatal()) return {};
        crossing = findTriggerCrossing(record.relativeInitialX, record.xIncrement, getVolts(record), edge.level, 0.0,
                                       edge.isRising(), static_cast<i32>(index), status);
        // Used only without the TDC, where the result is the mean less half a sample interval: a
        // mean of 12 ns at 10 ns per sample gives 7 ns. The interval of the last record serves for
        // all, as the settings stay the same between them.
        armTimes.push_back(crossing.armTime);

        hwsLogger.setSubStepName(
            format("Source %d, Edge %d, Type %d", position, edge.isRising() ? 0 : 1, static_cast<u32>(edge.kind)));
        hwsLogger.captureSettings(channelAttrs, channelNames[channel], tCalLogger::kAllGroups, status);
        hwsLogger.logValue(tCalLogger::tKind::eightBytes,
                           {sampleBuffer.data(), record.actualSamples, record.xIncrement}, status);
        hwsLogger.endSubStep();
    }
    // Without the TDC a record resolves the time only to a sample. On average that sample comes half an interval late.
    return edge.getRow().usesTdc ? crossing.crossingTime : meanOfValues(armTimes) - record.xIncrement / 2;
}

void tYurnCalibrationManager::storeEdgeDelay(const tEdgeMeasurement& edge, u32 source, double delay, tStatus2& status) {
    using namespace nZVHSDR4QLR100;
    // Only the analog kind keeps an entry for each source. The other two have one for each edge,
    // so their names leave out the channel part.
    const bool isOfSource = edge.kind == tTriggerTimeKind::analog;
    const auto getEntryName = [&](u32 owner) {
        return edge.getRow().entry + (isOfSource ? channelKeyPart(owner, status, owner == channelCount) : "") +
               edgeKeyPart(static_cast<i32>(edge.slope), status);
    };
    // The measured delay is what the stored correction left over, so the two are added: 3 ns
    // stored and 0.5 ns measured give 3.5 ns. Writing the delay alone would lose the earlier
    // correction.
    const double time = delay + eepromMap->getF32Value(getEntryName(source), status);
    logText(status, "%1.5e\n", time);
    eepromMap->setFloatValue(getEntryName(source), time, status);
    // Only the analog result of channel 0 is copied to channel 1. The external trigger has its own
    // entry, and the other kinds have no entry for a channel.
    if (!isOfSource || source != 0) return;
    logText(status, "%s data vs. trigger delay for source 1-> same as ch0\n", edge.getName());
    eepromMap->setFloatValue(getEntryName(1), time, status);
}

}
