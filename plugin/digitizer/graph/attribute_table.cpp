// Every attribute of a digitizer, with its support group, its default and its strategies. Defaults that depend on the
// device are set by tAttributes::initialize.

#include "plugin/digitizer/graph/attribute_table.h"

#include "plugin/digitizer/graph/attribute_ids.h"
#include "plugin/digitizer/graph/dep_attribute.h"

namespace nZVHSDE4QLR100 {
namespace {

using enum tSupportGroup;
using enum tAttributeRow::tStrategy;

template <class T> constexpr bool kIsList = std::is_same_v<T, tTexts> || std::is_same_v<T, tNumbers>;

// As what a default is written: every list starts empty.
template <class T> using tDefault = std::conditional_t<kIsList<T>, std::monostate, tConstant<T>>;

template <class T, class Attribute>
std::unique_ptr<tDepAttributeBase> create(const tAttributeRow& row, tStatus2& status) {
    T value{};
    if constexpr (std::is_same_v<T, tText>)
        value = row.text;
    else if constexpr (!kIsList<T>)
        value = T(static_cast<tStored<T>>(row.number));
    return std::make_unique<tDepAttribute<T, Attribute>>(tAttributeID<T>{row.id}, std::move(value), status);
}

template <class T, class Attribute = tPlainAttribute<T>>
constexpr tAttributeRow row(tAttributeID<T> id, tSupportGroup group, tDefault<T> value, u32 strategies = 0) {
    tAttributeRow made{.id = id, .group = group, .strategies = strategies, .create = create<T, Attribute>};
    if constexpr (std::is_same_v<T, tText>)
        made.text = value;
    else if constexpr (!kIsList<T>)
        made.number = static_cast<double>(static_cast<tStored<T>>(value));
    return made;
}

template <class T> constexpr tAttributeRow observable(tAttributeID<T> id, tSupportGroup group, tDefault<T> value) {
    return row<T, tAttributeObservable<tStored<T>>>(id, group, value);
}

constexpr tAttributeRow channelName(tAttributeID<tText> id, tSupportGroup group, std::u16string_view value) {
    using tStrategy = nZVMEL200::tChannelNameAttributeSerializationStrategy;
    return row<tText, tAttributeObservable<tText, tStrategy>>(id, group, value);
}

template <std::size_t N> constexpr std::array<tAttributeRow, N> sortedByID(const tAttributeRow (&rows)[N]) {
    auto sorted = std::to_array(rows);
    std::ranges::sort(sorted, {}, &tAttributeRow::id);
    return sorted;
}

// clang-format off
constexpr auto kDeviceRows = sortedByID({
    row(kChannelCount,                                general,          0),
    row(kDigitizerAcquisitionType,                    general,          tHsdAcquisitionType::normal),
    row(kSampleSize,                                  general,          8),
    row(kDigitizerResolution,                         general,          8),
    row(kOption6539,                                  general,          1),
    row(kBusCode,                                     general,          0),
    row(kDeviceVariant,                               general,          0),
    row(kSimulatedNoise,                              general,          0.0),
    row(kVerifyFetchOnCompile,                        general,          1),
    row(kDeviceDescription,                           general,          u""),
    row(kOption6646,                                  general,          1),
    row(kIsSimulated,                                 general,          0),
    row(kOption6660,                                  general,          8e8),
    row(kOption6661,                                  general,          512),
    row(kOption4903,                                  general,          0),

    row(kOption6590,                                  records,          100000),
    row(kSamplesPerChannel,                           records,          1024),
    row(kAcquisitionType,                             records,          tAcquisitionType::finite),
    row(kOnboardTimebaseRate,                         records,          1e8),
    row(kActualRecordCount,                           records,          1),
    row(kActualRecordLength,                          records,          128),
    row(kOnboardMemorySamples,                        records,          0),
    row(kAutoTriggerExtraTime,                        records,          0.0),
    row(kOption8638,                                  records,          0.0),
    row(kSyncEdgeA,                                   records,          0),
    row(kDoneEventDestinations,                       records,          {}),
    row(kFrequencyOutDestinations,                    records,          {}),

    row(kOption6207,                                  multipleRecords,  tAcquisitionType::finite),
    row(kRecordCount,                                 multipleRecords,  1),
    row(kOption6578,                                  multipleRecords,  2e-6),
    row(kRecordBoundSwitch,                           multipleRecords,  0),
    row(kOption6498,                                  multipleRecords,  1e-5),
    row(kOption6541,                                  multipleRecords,  171.79),
    row(kOption5252,                                  multipleRecords,  0.0),
    row(kOption8639,                                  multipleRecords,  0.0),
    row(kEndOfRecordDestinations,                     multipleRecords,  {}),
    row(kReadyForStartOrAdvanceDestinations,          multipleRecords,  {}),

    row(kUseTdc,                                      tdc,              1),
    row(kRisMethod,                                   tdc,              tHsdRISMethod{10057}),
    row(kOption4905,                                  tdc,              4),
    row(kOption5224,                                  tdc,              0.0),
    row(kOption6495,                                  tdc,              10467),

    observable(kReferenceTriggerType,                 referenceTrigger, tTriggerType::none),
    row(kPretriggerSamples,                           referenceTrigger, 1),
    row(kReferenceTriggerDelay,                       referenceTrigger, 0.0),
    row(kExternalTriggerImpedance,                    referenceTrigger, 1e6),
    row(kReferenceTriggerWindowCoupling,              referenceTrigger, tCoupling::dc),
    row(kReferenceTriggerDigitalSource,               referenceTrigger, u"TXF1"),
    row(kReferenceTriggerDigitalEdge,                 referenceTrigger, tEdge::rising),
    channelName(kReferenceTriggerAnalogSource,        referenceTrigger, u"0"),
    row(kReferenceTriggerAnalogSlope,                 referenceTrigger, tSlope::rising),
    observable(kReferenceTriggerAnalogLevel,          referenceTrigger, 0.0),
    observable(kReferenceTriggerAnalogHysteresis,     referenceTrigger, 0.0),
    channelName(kReferenceTriggerWindowSource,        referenceTrigger, u"0"),
    observable(kReferenceTriggerWindowBottom,         referenceTrigger, -0.01),
    observable(kReferenceTriggerWindowTop,            referenceTrigger, 0.01),
    row(kReferenceTriggerWindowCondition,             referenceTrigger, tWindowTriggerCondition1::entering),
    row(kEdgeTriggerCondition,                        referenceTrigger, tEdgeTriggerCondition::highThreshold),
    row(kLowThresholdDacCode,                         referenceTrigger, 0, kTriggerDac),
    row(kHighThresholdDacCode,                        referenceTrigger, 0, kTriggerDac),
    row(kTriggerModifier,                             referenceTrigger, tModifier::none),
    row(kOption6654,                                  referenceTrigger, u"TDCOutputDisabled"),
    row(kReferenceSoftwareTrigger,                    referenceTrigger, 0),
    row(kReferenceTriggerDestinations,                referenceTrigger, {}),
    row(kOption6394,                                  referenceTrigger, {}),
    row(kReadyForReferenceDestinations,               referenceTrigger, {}),

    row(kOption6520,                                  videoTrigger,     0),
    row(kVideoFormat,                                 videoTrigger,     tVideoFormat{10483}),
    row(kVideoTriggerCondition,                       videoTrigger,     tVideoTriggerCondition{10489}),
    row(kVideoTriggerSign,                            videoTrigger,     tSign{10226}),
    row(kOption6531,                                  videoTrigger,     0),

    row(kArmTriggerType,                              armTrigger,       tTriggerType::none),
    row(kArmTriggerDigitalSource,                     armTrigger,       u""),
    row(kArmTriggerLevelSource,                       armTrigger,       u""),
    row(kArmTriggerDigitalEdge,                       armTrigger,       tEdge::rising),
    row(kArmTriggerDigitalLevel,                      armTrigger,       tLevel::high),
    row(kArmSoftwareTrigger,                          armTrigger,       0),
    row(kOption6396,                                  armTrigger,       {}),
    row(kReadyForReferenceArmDestinations,            armTrigger,       {}),

    row(kStartTriggerType,                            startTrigger,     tTriggerType::none),
    row(kStartTriggerDigitalSource,                   startTrigger,     u""),
    row(kStartTriggerLevelSource,                     startTrigger,     u""),
    row(kStartTriggerDigitalEdge,                     startTrigger,     tEdge::rising),
    row(kStartTriggerDigitalLevel,                    startTrigger,     tLevel::high),
    row(kStartSoftwareTrigger,                        startTrigger,     0),
    row(kStartTriggerDestinations,                    startTrigger,     {}),
    row(kStartedEventDestinations,                    startTrigger,     {}),
    row(kReadyForStartDestinations,                   startTrigger,     {}),

    row(kAdvanceTriggerType,                          advanceTrigger,   tTriggerType::none),
    row(kAdvanceTriggerDigitalSource,                 advanceTrigger,   u""),
    row(kAdvanceTriggerLevelSource,                   advanceTrigger,   u""),
    row(kAdvanceTriggerDigitalEdge,                   advanceTrigger,   tEdge::rising),
    row(kAdvanceTriggerDigitalLevel,                  advanceTrigger,   tLevel::high),
    row(kAdvanceSoftwareTrigger,                      advanceTrigger,   0),
    row(kOption5701,                                  advanceTrigger,   {}),
    row(kReadyForAdvanceDestinations,                 advanceTrigger,   {}),

    row(kTimingType,                                  sampleClock,      tSampleTimingType::sampleClock),
    row(kSampleClockEdge,                             sampleClock,      tEdge::rising),
    row(kSampleClockSource,                           sampleClock,      u"OnboardClock"),
    row(kSampleClockRate,                             sampleClock,      1e8),
    row(kOption6468,                                  sampleClock,      1),
    row(kPhaseDelay,                                  sampleClock,      0.0),
    row(kTimebaseSource,                              sampleClock,      u"OnboardClock"),
    row(kTimebaseRate,                                sampleClock,      1e8),
    row(kSampleClockDivisor,                          sampleClock,      1),
    row(kMaximumTimebaseDivisor,                      sampleClock,      65536),
    row(kMinimumTimebaseRate,                         sampleClock,      1e8),
    row(kSampleClockDestinations,                     sampleClock,      {}),

    row(kVcxoDacCode,                                 referenceClock,   1350),
    row(kVcxoPhaseDacCode,                            referenceClock,   2048, kPhaseDac),
    row(kPhaseDacFollowsDelay,                        referenceClock,   1),
    row(kSampleToReferenceNumerator,                  referenceClock,   0),
    row(kSampleToReferenceDenominator,                referenceClock,   0),
    row(kReferenceClockSource,                        referenceClock,   u"none"),
    row(kReferenceClockRate,                          referenceClock,   1e7),
    row(kActualReferenceClockRate,                    referenceClock,   1e7),
    row(kReferenceTableValue,                         referenceClock,   200000.0),
    row(kReferenceAuxValue,                           referenceClock,   9.9e7),
    row(kExportedReferenceClockDestinations,          referenceClock,   {}),
    row(kOscillatorDestinations,                      referenceClock,   {}),

    row(kTriggerDelayGranule,                         synchronization,  4),
    row(kTriggerDelayDepth,                           synchronization,  4),
    row(kMaximumTriggerDelayDepth,                    synchronization,  4194304),
    row(kTriggerToJClkWord,                           synchronization,  0, kCommitsJClk),
    row(kTriggerToJClkTimeA,                          synchronization,  0, kCommitsJClk | kRetrievesJClk),
    row(kTriggerToJClkTimeB,                          synchronization,  0, kCommitsJClk),
    row(kOption8545,                                  synchronization,  u""),
    row(kOption8581,                                  synchronization,  1),
    row(kOption8551,                                  synchronization,  0.0),
    row(kOption8792,                                  synchronization,  0),
    row(kOption8796,                                  synchronization,  0.0, kFetch),
    row(kTriggerToJClkReply,                          synchronization,  1, kRetrievesJClk),
    row(kConnectorDelay,                              synchronization,  0.0),
    row(kVcxoPhaseStep,                               synchronization,  0.0, kFetch),
    row(kClockMultiplier,                             synchronization,  1),
    row(kActualSampleRate,                            synchronization,  1e8),
    row(kBoardClockRate,                              synchronization,  1e8),
    row(kSampleToBoardClockDenominator,               synchronization,  1),
    row(kSampleToBoardClockNumerator,                 synchronization,  1),
    row(kOption10768,                                 synchronization,  0),
    row(kOption10767,                                 synchronization,  1e6),
    row(kOption10883,                                 synchronization,  0),
    row(kOption6583,                                  synchronization,  u""),
    row(kOption8793,                                  synchronization,  u""),
    row(kClk10Source,                                 synchronization,  u""),
    row(kSyncEdgeB,                                   synchronization,  0),
    row(kOption8637,                                  synchronization,  1),
    row(kOption8628,                                  synchronization,  {}),
    row(kOption8549,                                  synchronization,  {}),
    row(kSyncEdgeReference,                           synchronization,  0),
    row(kOption8546,                                  synchronization,  1),
    row(kOption8848,                                  synchronization,  0x01700000),
    row(kOption8849,                                  synchronization,  0x01100000),

    row(kCalSignalWaveform,                           calibration,      tHsdCalSignalWaveform::none),
    row(kCalSignalGain,                               calibration,      0.0),
    row(kTestToneFrequency,                           calibration,      10000.0),
    row(kTestToneDutyCycle,                           calibration,      50.0),
    row(kDividerBaseFrequency,                        calibration,      1e7),
    row(kOption6529,                                  calibration,      u""),
    row(kOption6527,                                  calibration,      1),
    row(kOption6528,                                  calibration,      0),
    row(kOption6587,                                  calibration,      0),
    row(kOption6596,                                  calibration,      0),
    row(kOption6630,                                  calibration,      u""),
    row(kOption6631,                                  calibration,      u""),
    row(kOption6634,                                  calibration,      0),
    row(kOption6638,                                  calibration,      0),
    row(kExternalCalibrationRuns,                     calibration,      0),
    row(kSelfCalibrationRuns,                         calibration,      0),

    row(kOption6597,                                  group14,          0),
    row(kOption6598,                                  group14,          1),
    row(kOption6599,                                  group14,          1),
    row(kOption6600,                                  group14,          0),

    row(kOption6649,                                  group15,          {}),

    row(kOption6668,                                  none,             {}),
    row(kOption6669,                                  none,             {}),
    observable(kAlternateTriggerSource,               none,             u"0"),
    row(kPowerClockFrequency,                         none,             1000.0),
    row(kPowerClockDutyCycle,                         none,             50.0),
    row(kOption6635,                                  none,             0),
    row(kOption6636,                                  none,             0),
    row(kClock10PulseTerminal,                        none,             u""),
    row(kDigitizerStartTriggerTerminal,               none,             u""),
    row(kDigitizerReferenceTriggerTerminal,           none,             u""),
    row(kFetchRelativeTo,                             none,             tReadRelativeTo::currentReadPosition, kFetch),
    row(kFetchOffset,                                 none,             0, kFetch),
    row(kFetchFirstRecord,                            none,             0, kFetch),
    row(kFetchRecordCount,                            none,             1, kFetch),
    row(kMaximumSamplesPerFetch,                      none,             0, kFetch),
    row(kFetchSampleCount,                            none,             512, kFetch),
    row(kFetchDataType,                               none,             tHsdReadDataType::twoBytes, kFetch),
    row(kFetchTransferValue,                          none,             5000, kFetch),
    row(kFetchTransferMechanism,                      none,             tDataTransferActiveTransferMode::dma, kFetch),
    row(kSampleJustification,                         none,             tDataJustification::left, kFetch),
    row(kFetchRecordMode,                             none,             tFetchRecordMode{0}, kFetch),
    row(kFetchInterleavedIQ,                          none,             1, kFetch),
    row(kFetchComponentCount,                         none,             1, kFetch),
    row(kReadWaitMode,                                none,             tWaitMode::poll, kFetch),
    row(kReadSleepTime,                               none,             0.0, kFetch),
    row(kFetchDirectTransfer,                         none,             0, kFetch),
    row(kFetchBufferAlignment,                        none,             0, kFetch),
    row(kInterleaveChannels,                          none,             0),
    row(kFetchStrategySwitch,                         none,             0),
    row(kOption6624,                                  none,             0x01100000),
    row(kOption6625,                                  none,             0x01000000),
    row(kTriggerDetectorLocation,                     none,             tTrigDectorLocation::analogCircuit),
    row(kHasOnboardProcessing,                        none,             0),
    row(kAlignmentConstants,                          none,             u""),
    row(kMiscInternalFeatures,                        none,             1),
    row(kOption6533,                                  none,             1),
    row(kVerifyChecksums,                             none,             1),
    row(kGraphText,                                   none,             u""),
    row(kAdditionalPhaseDelay,                        none,             0.0),

    row(kOspErrorReporting,                           processing,       tErrorFlowErrorReporting{1}),
    row(kDdcCount,                                    processing,       1),
    row(kIQRate,                                      processing,       1e6),
    row(kDataProcessingMode,                          processing,       tDataProcessingMode::complex),
    row(kOspFeatureFlags,                             processing,       0),
    row(kOspDataDelay,                                processing,       0.0),
    row(kBurstTriggerTime,                            processing,       0.0),
    row(kResamplingEnable,                            processing,       0),
    row(kResamplingPermitted,                         processing,       0),
});

constexpr auto kChannelRows = sortedByID({
    row(kMaximum,                                     none,             5.0),
    row(kMinimum,                                     none,             -5.0),
    row(kRangeHigh,                                   none,             5.0),
    row(kRangeLow,                                    none,             -5.0),
    row(kAttenuation,                                 none,             1.0),
    row(kCoupling,                                    none,             tCoupling::dc),
    row(kInputImpedance,                              none,             1e6),
    row(kFilterCutoff,                                none,             3.5e7),
    row(kChannelType,                                 none,             tChannelType::analogInput),
    row(kPhysicalChannel,                             none,             u""),
    row(kMeasurementType,                             none,             tUsageTypeAI::voltage),
    row(kOffsetDacCode,                               none,             0),
    row(kTrimCap1Code,                                none,             2048),
    row(kTrimCap2Code,                                none,             2048),
    row(kOption6584,                                  none,             2048),
    row(kChannelEnabled,                              none,             1),
    row(kChannelName,                                 none,             u""),
    row(kMaximumInputLevel,                           none,             0.0),
    row(kMaximumInputLevel50Ohm,                      none,             0.0),
    row(kTerminalConfiguration,                       none,             tTerminalConfiguration::groundReferenced),
    row(kTisEnable,                                   none,             0),
    row(kChannelFetchRequest,                         none,             0, kFetch),
    row(kOption6632,                                  none,             0),
    row(kDdcEnable,                                   none,             0),
    row(kResolution,                                  none,             12.0),
    row(kRawSampleSize,                               none,             16),
    row(kScalingDivisor,                              none,             1.0),
    row(kScalingOffset,                               none,             0.0),

    row(kBandwidthSwitch,                             channelOptions,   0),
    row(kScanWord,                                    channelOptions,   0),
    row(kOption6663,                                  channelOptions,   {}),
    row(kOption6664,                                  channelOptions,   {}),
    row(kOption6665,                                  channelOptions,   {}),
    row(kOption6666,                                  channelOptions,   0),
    row(kOption6667,                                  channelOptions,   0),
    row(kOption6671,                                  channelOptions,   1.0),

    row(kEqualizationCoefficients,                    processing,       {}),
    row(kEqualizationLength,                          processing,       35),
    row(kEqualizationSelection,                       processing,       0),
    row(kChannelProcessingEnable,                     processing,       0),
    row(kOnboardGain,                                 processing,       1.0),
    row(kOnboardOffset,                               processing,       0.0),
    row(kNcoFrequency,                                processing,       1e7),
    row(kFrequencyTranslation,                        processing,       1),
    row(kDdcProcessingMode,                           processing,       tDataProcessingMode::complex),
    row(kNcoPhaseI,                                   processing,       0.0),
    row(kNcoPhaseQ,                                   processing,       90.0),
    row(kDdcQSource,                                  processing,       u""),
});
// clang-format on

}

std::span<const tAttributeRow> getDeviceAttributeRows() { return kDeviceRows; }
std::span<const tAttributeRow> getChannelAttributeRows() { return kChannelRows; }

}
