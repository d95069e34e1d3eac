/*
 * Builds a table of cases for settings classes. A case holds the class name, the text of the
 * external form once the fields are set, the text of the default form, and a function that sets
 * the fields. That function takes a plain object, so classes with quite different fields fit into
 * one table. Both texts follow the order of the form, which need not be that of the fields. In
 * them `n2` opens a list of two entries, `@20` stands for the identifier made by id(20), and a
 * bare `@` stands where none is set.
 */
#include "tests/plugin/settings/settings_cases.h"

#include "plugin/settings/ai_scan.h"
#include "plugin/settings/ai_timing.h"
#include "plugin/settings/ai_transfer.h"
#include "plugin/settings/analog_trigger.h"
#include "plugin/settings/ao_first_generation.h"
#include "plugin/settings/ao_second_generation.h"
#include "plugin/settings/cartridge.h"
#include "plugin/settings/clocked_digital.h"
#include "plugin/settings/digital_lines.h"
#include "plugin/settings/lab_board.h"
#include "plugin/settings/service.h"

using namespace nZVQLR100;

namespace {

// Turns a set of field values into a function that can be applied later to an object known only by
// its base class. The caller names Settings, while Fields is deduced from the argument. Settings
// must derive from Fields, or the static_cast does not compile. The two are separate parameters
// because one field struct can serve several classes: tCDIO_FIFOFields is used for both
// tCDI_FIFOSettings and tCDO_FIFOSettings, and only the named class tells them apart.
template <class Settings, class Fields> std::function<void(nZVORB100::tObject&)> with(Fields fields) {
    // The fields are captured by value because the ones in the table are temporaries, gone before
    // the function is called. The cast to Fields& limits the assignment to that part of the
    // object: every field in it is replaced, also those that the initializer leaves out, while
    // members that Settings has outside Fields keep their values. The result of castTo is
    // dereferenced at once, so the object passed in must really be a Settings. Applying the
    // function again sets the same values, as the captured copy does not change.
    return [fields](nZVORB100::tObject& object) { static_cast<Fields&>(*castTo<Settings>(&object)) = fields; };
}

// Uses one number for all three parts of the identifier, so id(20) has 20 as the first byte of its
// GUID, "20" as its text and 20 as its number, and a mix-up of two identifiers shows in each part.
// to_string sees the u8 promoted to an integer and so gives its decimal digits, not a character.
// The number has to fit into 8 bits; braces around a larger constant in a call would not help,
// since the parameter itself is a u8.
tGeneralIdentifier id(u8 number) { return {{{number}}, std::to_string(number), number}; }

// goes out as the words 101 to 104
constexpr tFixedTime kInterval{101ll << 32 | 102, 103ull << 32 | 104};

// Gives `count` consecutive words, so that each place in a block of words has a value of its own
// and a shifted or swapped word shows in the text. The count cannot be deduced and has to be
// named, and it must match the size of the array that is initialized: from<24>(40) fills wordBlock
// with 40 to 63, which the text lists as `i40` to `i63`, and from<16>(101) gives 101 to 116.
template <std::size_t count> std::array<u32, count> from(u32 first) {
    // Has no values yet at this point; the loop below sets every element before the array is
    // returned.
    std::array<u32, count> words;
    // Counts up the function's own copy of `first`. The value is used before it is raised, so the
    // first word is `first` itself and the last is first + count - 1: for 201 and a count of 8
    // that is 208.
    for (u32& word : words) word = first++;
    return words;
}

}

// clang-format off
std::vector<tSettingsCase> getSettingsCases() {
    // Some values are chosen to show more than their place. lineNumber 11, filterCode 12 and
    // lineKind 13 read `13 11 12`, as the kind is written first. functionType 0x105 reads `b5`,
    // since only its low 8 bits go out, and a sampleCount of -5 cast to u32 reads `i-5`, since it
    // goes out as signed. Default lists are empty (`n0`), so the defaults of an entry appear only
    // through a `{}` entry in the filled list: in tAIScanningFrontEndSettings they begin with `0 0
    // 0 i-10` after 202.
    return {
{"tAIImmediateTransferSettings",
 "L1 2 3 4 5 6 7 8 9 13 14 15 16 17 18 19 101 102 103 104 11 12 21 22 @20 #",
 "L0 1 0 100 0 0 1 x 4 0 0 0 0 0 x 0 0 0 0 0 1 0 0 0 @ #",
 with<tAIImmediateTransferSettings>(tAIImmediateTransferFields{
     .processID = 1, .softwareTimed = 2, .wfnscFlag = 3, .wfnscCount = 4, .wfnscOption = 5, .waitForNextSampleClock = 6,
     .readWaitMode = 7, .fixed8 = 8, .fixed9 = 9, .sampleInterval = kInterval, .fixed11 = 11, .bytesPerScan = 12,
     .fifoWord0 = 13, .fifoWord1 = 14, .fifoWord2 = 15, .fifoWord3 = 16, .fifoWordsValid = 17, .linkedResource = 18,
     .linkedResourceKind = 19, .identifier = id(20), .fixed21 = 21, .devicePropertyFlag = 22})},
{"tAIInterruptTransferSettings", "2 3 @1 #", "x x @ #",
 with<tAIInterruptTransferSettings>(tAIInterruptTransferFields{
     .identifier = id(1), .bufferPrimitiveID = 2, .fifoPrimitiveID = 3})},
{"tAIDeviceFIFOSettings", "i1 i2 3 4 5 6 @7 #", "i0 i0 1 0 0 x @ #",
 with<tAIDeviceFIFOSettings>(tAIDeviceFIFOFields{
     .requestCondition = 1, .secondaryCondition = 2, .transferThreshold = 3, .dmaWordCount = 4, .dmaOption = 5,
     .fixed6 = 6, .identifier = id(7)})},
{"tAI_WFNSCSettings", "i2 i3 4 5 6 @1 #", "i0 i1 100 1 0 @ #",
 with<tAI_WFNSCSettings>(tAI_WFNSCFields{
     .identifier = id(1), .wfnscOption = 2, .wfnscWaitMode = 3, .wfnscCount = 4, .fixed5 = 5,
     .devicePropertyFlag = 6})},
{"tAI_DMATransferSettings", "1 @11 @12 13 14 15 16 17 18 19 #", "0 @ @ x x x 0 0 0 0 #",
 with<tAI_DMATransferSettings>(tAI_DMATransferFields{
     .endpointValue = 1, .identifier = id(11), .endpointIdentifier = id(12), .fifoPrimitiveID = 13, .dmaValue1 = 14,
     .dmaValue2 = 15, .dmaFlag = 16, .dmaMode = 17, .devicePropertyFlag = 18, .sampleWidth = 19})},

{"tAISubsystemSettings", "i1 @2 3 #", "i-1 @ 1 #",
 with<tAISubsystemSettings>(tAISubsystemFields{.transferMechanism = 1, .identifier = id(2), .sampleClockStart = 3})},
{"tAIScanningFrontEndSettings",
 "n2 1 2 3 i41 s42 s43 i44 s45 s46 i5 i6 i7 8 9 10 11 i12 13 14 15 i161 i162 s171 s172 i18 i19 n2 201 202 "
    "0 0 0 i-10 s0 s1 i10 s0 s1 i0 i257 i0 0 0 0 0 i4 0 0 0 i0 i0 s0 s1 i42 i0 n0 "
    "i21 22 23 24 @31 32 33 34 35 36 #",
 "n0 i0 0 0 0 @ 0 1 x x x #",
 with<tAIScanningFrontEndSettings>(tAIScanningFrontEndFields{
     .scanList = {
         .entries = {
             {.lastEntry = 1, .reserved2 = 2, .scanWord = 3, .range = {{41, 42, 43}, {44, 45, 46}}, .secondTerminal = 5,
              .firstTerminal = 6, .couplingCode = 7, .terminalOption = 8, .filterIndex = 9, .autoZeroCode = 10,
              .reserved11 = 11, .firstBridgeWord = 12, .secondBridgeWord = 13, .thirdBridgeWord = 14, .reserved15 = 15,
              .excitation = {161, {162, 171, 172}}, .terminalCode = 18, .resistanceCode = 19, .words = {201, 202}},
             {}},
         .adcTimingMode = 21, .minimumConversionPeriod = 22, .word3 = 23, .word4 = 24},
     .identifier = id(31), .blockWords = {32, 33, 34, 35, 36}})},
{"tAI_ADCSettings", "@1 2 #", "@ x #", with<tAI_ADCSettings>(tAI_ADCFields{.identifier = id(1), .adcWord = 2})},
{"tAITimingControllerSettings",
 "L100 i1 2 3 i4 i5 6 7 8 9 10 11 12 i13 14 15 16 i17 18 19 20 21 22 h23 30 i40 i41 i42 i43 i44 i45 i46 i47 i48 i49 "
    "i50 i51 i52 i53 i54 i55 i56 i57 i58 i59 i60 i61 i62 i63 @70 71 72 73 74 75 #",
 "L0 i0 0 0 i0 i0 0 0 0 1 0 0 0 i0 1 0 0 i1 0 0 0 0 0 h0 0 i0 i-1 i0 i0 i-1 i-1 i-1 i0 i-1 i-1 i-1 i0 i-1 i0 i-1 i1 "
    "i0 i-1 i-1 i-1 i0 i-1 i-1 i-1 @ x x x x 1 #",
 with<tAITimingControllerSettings>(tAITimingControllerFields{
     {.configuration = {
          .processID = 100, .timingMode = 1, .softwareTimed = 2, .field3 = 3, .field4 = 4, .pulseCode = 5,
          .convertDelay = 6, .convertDivisor = 7, .pulseWidth = 8, .field9 = 9, .startDelay = 10, .sampleDivisor = 11,
          .field12 = 12, .isGrouped = 13, .groupingPeriod = 14, .field15 = 15, .encodedTime = 16,
          .acquisitionSize = 17, .pretriggerSamples = 18, .posttriggerSamples = 19, .field20 = 20, .field21 = 21,
          .field22 = 22, .field23 = 23},
      .wordBlockFlag = 30, .wordBlock = {from<24>(40)}},
     id(70), 71, {72, 73, 74, 75}})},

{"tCDI_FIFOSettings", "i1 2 @3 #", "i0 1 @ #",
 with<tCDI_FIFOSettings>(tCDIO_FIFOFields{.requestCondition = 1, .fifoOption = 2, .identifier = id(3)})},
{"tCDO_FIFOSettings", "i1 2 @3 #", "i0 1 @ #",
 with<tCDO_FIFOSettings>(tCDIO_FIFOFields{.requestCondition = 1, .fifoOption = 2, .identifier = id(3)})},
{"tCDIImmediateTransferSettings", "2 3 i4 5 6 7 101 102 103 104 @1 #", "x 0 i3 0 0 0 0 0 0 0 @ #",
 with<tCDIImmediateTransferSettings>(tCDIImmediateTransferFields{
     .identifier = id(1), .fifoPrimitiveID = 2, .fifoSize = 3, .finiteAcquisition = 4, .sampleCount = 5,
     .singlePoint = 6, .singlePointCopy = 7, .sampleInterval = kInterval})},
{"tCDOImmediateTransferSettings", "2 3 i4 5 6 7 @1 #", "x 0 i3 0 0 0 @ #",
 with<tCDOImmediateTransferSettings>(tCDOImmediateTransferFields{
     .identifier = id(1), .fifoPrimitiveID = 2, .fifoSize = 3, .finiteAcquisition = 4, .sampleCount = 5,
     .singlePoint = 6, .singlePointCopy = 7})},
{"tCDIInterruptTransferSettings", "2 3 4 i5 6 7 @1 #", "x x 0 i3 0 0 @ #",
 with<tCDIInterruptTransferSettings>(tCDIInterruptTransferFields{
     .identifier = id(1), .bufferPrimitiveID = 2, .fifoPrimitiveID = 3, .bufferSize = 4, .transferMode = 5,
     .transferSize = 6, .sampleCount = 7})},
{"tCDOInterruptTransferSettings", "2 3 4 i5 6 7 8 @1 #", "x x 0 i3 0 0 0 @ #",
 with<tCDOInterruptTransferSettings>(tCDOInterruptTransferFields{
     .identifier = id(1), .bufferPrimitiveID = 2, .fifoPrimitiveID = 3, .bufferSize = 4, .transferMode = 5,
     .transferSize = 6, .sampleCount = 7, .fifoFill = 8})},
{"tCDI_DMATransferSettings", "@1 2 3 i4 @7 #", "@ x x i0 @ #",
 with<tCDI_DMATransferSettings>(tCDI_DMATransferFields{
     .identifier = id(1), .endpointIdentifier = id(7), .dmaValue1 = 2, .dmaValue2 = 3, .transferMode = 4})},
{"tCDO_DMATransferSettings", "@1 2 3 i4 i-5 i6 @7 #", "@ x x i0 i0 i0 @ #",
 with<tCDO_DMATransferSettings>(tCDO_DMATransferFields{
     .identifier = id(1), .endpointIdentifier = id(7), .dmaValue1 = 2, .dmaValue2 = 3, .transferMode = 4,
     .sampleCount = static_cast<u32>(-5), .fifoFill = 6})},

{"tTarskFREQOUTPrimitiveSettings", "# @3 1 h2", "# @ 0 h1",
 with<tTarskFREQOUTPrimitiveSettings>(tTarskFREQOUTPrimitiveFields{
     .identifier = id(3), .timebaseSelect = 1, .divisor = 2})},
{"tChangeDetectionSettings", "1 2 4 @3 5 6 7 8 9 L10 #", "x x x @ 0 0 0 0 0 L0 #",
 with<tChangeDetectionSettings>(tChangeDetectionFields{
     .sourcePrimitiveID = 1, .dmaPrimitiveID = 2, .identifier = id(3), .streamWord = 4, .risingMask = 5,
     .fallingMask = 6, .withTransfer = 7, .sampleByteCount = 8, .finiteAcquisition = 9, .sampleCount = 10})},
{"tTarskLineFilterSettings", "# @1 n2 13 11 12 23 21 22", "# @ n0",
 with<tTarskLineFilterSettings>(tTarskLineFilterFields{
     .identifier = id(1),
     .filterEntries = {{.lineNumber = 11, .filterCode = 12, .lineKind = 13},
                       {.lineNumber = 21, .filterCode = 22, .lineKind = 23}}})},
{"tTarskLineFilterIdentifier",
 "g1 101 102 103 104 105 106 107 108 109 110 111 112 113 114 115 116 201 202 203 204 205 206 207 208",
 "g0 4 4 4 4 4 4 4 4 4 4 4 4 4 4 4 4 4 4 4 4 4 4 4 4",
 with<tTarskLineFilterIdentifier>(tTarskLineFilterKey{
     .deviceGUID = {{1}}, .lineFilterCodesA = from<16>(101), .lineFilterCodesB = from<8>(201)})},

{"tAOMemoryMappedSettings", "1 2 3 @4 #", "0 0 0 @ #",
 with<tAOMemoryMappedSettings>(tAOMemoryMappedFields{
     .identifier = id(4), .channel = 1, .softwareAction = 2, .isWithoutHardware = 3})},
{"tAO_DACSettings", "1 i2 i3 i4 i5 i6 7 @8 #", "0 i0 i1 i0 i0 i7 0 @ #",
 with<tAO_DACSettings>(tAO_DACFields{
     {.channel = 1, .updateMode = 2, .polarity = 3, .reglitch = 4, .referenceCode = 5, .offsetCode = 6}, id(8), 7})},
{"tAO_DACTransferSettings", "1 2 3 4 n2 51 52 #", "0 0 0 x n0 #",
 with<tAO_DACTransferSettings>(tAO_DACTransferFields{
     .dacPrimitives = {51, 52}, .immediateMode = 1, .isSimultaneous = 2, .waitForSampleClock = 3, .timingPrimitive = 4})},
{"tAO_FIFOSettings", "1 i2 i3 5 4 11 9 L10 7 8 6 n2 121 122 @13 #", "0 i0 i0 1 0 0 1 L0 0 0 0 n0 @ #",
 with<tAO_FIFOSettings>(tAO_FIFOFields{
     .identifier = id(13), .channels = {121, 122}, .depth = 1, .requestCondition = 2, .interruptTransfer = 3,
     .onboardMemoryOnly = 4, .regenerationAllowed = 5, .reservedSource = 6, .sourcePrimitive = 7,
     .streamPrimitive = 8, .interruptTransferSize = 9, .totalSamples = 10, .reserved = 11})},
{"tAOGroundRefSettings", "@1 i2 #", "@ i0 #",
 with<tAOGroundRefSettings>(tAOGroundRefFields{.identifier = id(1), .isWithoutHardware = 2})},
{"tAOTimingControllerSettings",
 "1 i2 i3 i4 i5 6 i7 8 9 10 i11 i12 i13 i14 i15 i16 17 i18 i19 i20 i21 i22 23 24 25 26 27 28 @29 #",
 "1 i0 i0 i0 i0 50000 i0 400 400 5 i0 i0 i0 i1 i1 i0 2 i1 i0 i0 i0 i0 0 100 0 1 0 0 @ #",
 with<tAOTimingControllerSettings>(tAOTimingControllerFields{
     .identifier = id(29), .reserved1 = 1, .reserved2 = 2, .reserved3 = 3, .reserved4 = 4, .reserved5 = 5, .divisor = 6, .hasExternalClock = 7, .updatesInLastBlock = 8, .updatesPerBlock = 9, .blocks = 10,
     .outputMode = 11, .reserved12 = 12, .reserved13 = 13, .reserved14 = 14, .reserved15 = 15, .reserved16 = 16, .startDelay = 17, .reserved18 = 18, .reserved19 = 19, .reserved20 = 20,
     .reserved21 = 21, .hasBuffer = 22, .bypassesFIFO = 23, .waitCount = 24, .lateIsWarning = 25, .waitMode = 26, .reserved27 = 27, .isWithoutHardware = 28})},

{"tAORefactorDACSettings", "n2 11 i12 i13 i14 i15 i16 @17 0 i0 i1 i0 i0 i7 @ 1 2 3 #", "n0 x x x #",
 with<tAORefactorDACSettings>(tAORefactorDACFields{
     .channels = {{{.channel = 11, .updateMode = 12, .polarity = 13, .reglitch = 14, .referenceCode = 15,
                    .offsetCode = 16}, id(17)},
                  {}},
     .reserved1 = 1, .reserved2 = 2, .reserved3 = 3})},
{"tAOImmedTransferSettings", "1 2 3 4 5 '6' 7 #", "0 0 0 x x '' 0 #",
 with<tAOImmedTransferSettings>(tAOImmedTransferFields{
     .mode = 1, .isSimultaneous = 2, .reserved = 3, .dacPrimitive = 4, .timingPrimitive = 5, .factoryClassName = "6",
     .isWithoutHardware = 7})},
{"tAOInterruptTransferSettings", "L1 2 3 4 i5 6 7 8 9 10 '11' #", "L0 0 0 0 i0 0 0 0 x x '' #",
 with<tAOInterruptTransferSettings>(tAOInterruptTransferFields{
     .totalBytes = 1, .transferSize = 2, .granularity = 3, .constantWord = 4, .continuous = 5, .onboardOnly = 6,
     .fifoFill = 7, .fillUntilNotFull = 8, .timingPrimitive = 9, .streamPrimitive = 10, .name = "11"})},
{"tAOWaitForNextSampleClockSettings", "1 2 i3 4 5 #", "100 0 i1 x 0 #",
 with<tAOWaitForNextSampleClockSettings>(tAOWaitForNextSampleClockFields{
     .waitCount = 1, .lateIsWarning = 2, .waitMode = 3, .timingPrimitive = 4, .isWithoutHardware = 5})},
{"tOutputDMATransferSettings", "i1 2 i3 4 5 6 7 @8 9 #", "i0 0 i1 0 x x x @ x #",
 with<tOutputDMATransferSettings>(tOutputDMATransferFields{
     .continuous = 1, .onboardOnly = 2, .reserved3 = 3, .reserved4 = 4, .sourcePrimitive = 5, .streamPrimitive = 6, .timingPrimitive = 7,
     .identifier = id(8), .bytesPerSample = 9})},
{"tOutputTimingControllerSettings",
 "1 2 3 4 i5 i6 i7 i8 i9 i10 11 i12 i13 i14 15 i16 17 n2 181 182 18 19 20 21 L22 23 i24 25 26 @30 31 32 33 34 #",
 "0 0 0 0 i0 i1 i1 i0 i1 i0 2 i0 i0 i0 1 i0 0 n0 1 0 0 0 L0 0 i0 0 0 @ x 0 0 0 #",
 with<tOutputTimingControllerSettings>(tOutputTimingControllerFields{
     .record = {.divisor = 1, .updatesInLastBlock = 2, .updatesPerBlock = 3, .blocks = 4, .isContinuous = 5, .reserved6 = 6, .reserved7 = 7, .reserved8 = 8, .reserved9 = 9, .reserved10 = 10, .startDelay = 11,
                .reserved12 = 12, .reserved13 = 13, .hasBuffer = 14, .usesFIFO = 15, .requestCondition = 16, .onboardMemoryOnly = 17, .channels = {181, 182}, .reserved19 = 18,
                .reserved20 = 19, .reserved21 = 20, .reserved22 = 21, .reserved23 = 22, .reserved24 = 23, .reserved25 = 24, .reserved26 = 25, .reserved27 = 26},
     .identifier = id(30), .reservedA = 31, .reservedB = 32, .isWithoutHardware = 33, .isClockedWithoutBuffer = 34})},

{"tCalPWMSettings", "@1 #", "@ #", with<tCalPWMSettings>(tCalPWMFields{.identifier = id(1)})},
{"tAnalogTriggerSettings", "i1 i2 3 4 i6 5 7 8 9 @10 #", "i0 i0 0 0 i0 0 x x x @ #",
 with<tAnalogTriggerSettings>(tAnalogTriggerFields{
     .sourceSelector = 1, .comparatorMode = 2, .firstLevel = 3, .secondLevel = 4, .channelIndex = 5, .acCoupling = 6,
     .identifier = id(10), .b1 = 7, .b2 = 8, .b3 = 9})},
{"tEmptySettings", "#", "#", [](nZVORB100::tObject&) {}},

{"tVPSTransferSettings", "n2 11 12 b3 2 #", "n0 b0 0 #",
 with<tVPSTransferSettings>(tVPSTransferFields{.channels = {11, 12}, .multiChannel = 2, .rawDataWidth = 3})},
{"tVPSSettings", "b1 2 3 h4 5 b6 h7 8 @9 10 #", "b0 1 0 h0 0 b0 h0 0 @ 1 #",
 with<tVPSSettings>(tVPSFields{
     .p1 = 1, .p2 = 2, .multiChannel = 3, .p4 = 4, .p5 = 5, .p6 = 6, .p7 = 7, .p8 = 8, .identifier = id(9), .settingsWord = 10})},
{"tDMMSettings", "1 @2 3 4 5 6 #", "0 @ x x x x #",
 with<tDMMSettings>(tDMMFields{
     .rangeCode = 1, .identifier = id(2), .miscPrimitive = 3, .processorPrimitive = 4, .spiPrimitive = 5, .m5 = 6})},
{"tFGenSettings", "h1 2 h3 h4 b5 b6 h7 @8 9 #", "h0 0 h0 h0 b0 b0 h0 @ 1 #",
 with<tFGenSettings>(tFGenFields{
     .amplitude = 1, .frequency = 2, .dutyCycle = 3, .offset = 4, .functionType = 0x105, .modulationType = 6, .g7 = 7,
     .identifier = id(8), .settingsWord = 9})},

{"tBROVOCartridgeMiscSettings", "1 i2 i3 i4 5 i6 @7 8 #", "0 i0 i0 i0 10 i0 @ x #",
 with<tBROVOCartridgeMiscSettings>(tBROVOCartridgeMiscFields{
     .c1 = 1, .c2 = 2, .c3 = 3, .c4 = 4, .resolution = 5, .c6 = 6, .identifier = id(7), .c7 = 8})},
{"tBROVOCartridgeProcessorSettings", "n2 11 12 2 3 4 @5 6 #", "n0 262143 0 0 @ x #",
 with<tBROVOCartridgeProcessorSettings>(tBROVOCartridgeProcessorFields{
     .programWords = {11, 12}, .r1 = 2, .r2 = 3, .r3 = 4, .identifier = id(5), .r4 = 6})},
{"tBROVOCartridgeSPISettings", "i1 2 i3 4 i5 @6 i7 w'8' 9 10 #", "i-1 0 i-1 0 i0 @ i0 w'' 1 x #",
 with<tBROVOCartridgeSPISettings>(tBROVOCartridgeSPIFields{
     .s1 = 1, .s2 = 2, .s3 = 3, .s4 = 4, .s5 = 5, .identifier = id(6), .s6 = 7, .name = u"8", .s7 = 9, .s8 = 10})},
{"tNessardBatchSettings", "1 #", "0 #", with<tNessardBatchSettings>(tNessardBatchFields{.word = 1})},
{"tRemoteChildDeviceDisablerSettings", "g1 #", "g0 #",
 with<tRemoteChildDeviceDisablerSettings>(tRemoteChildDeviceDisablerFields{.device = {{1}}})},
{"tRemotingCalibrationManagerSettings", "1 g2 '3' #", "0 g0 '' #",
 with<tRemotingCalibrationManagerSettings>(tRemotingCalibrationManagerFields{
     .productID = 1, .device = {{2}}, .managerClass = "3"})},
{"tTEDSSettings", "1 2 3 4 @5 #", "x x x x @ #",
 with<tTEDSSettings>(tTEDSFields{.e1 = 1, .e2 = 2, .e3 = 3, .e4 = 4, .identifier = id(5)})},
    };
}
