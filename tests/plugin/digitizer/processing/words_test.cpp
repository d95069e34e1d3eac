// From the attributes of a task to the words that the board gets.

#include "tests/plugin/digitizer/processing/osp_fixture.h"

namespace {

using Words = OspFixture;
using tTextList = std::vector<std::string>;

// Sets attributes on a measurement task, commits it and compares the words that reach the
// simulated digitizer with numbers worked out by hand. commit() returns the processing words,
// getSettings() on the board's digitizer gives the other settings, and reading an attribute back
// shows the value it was coerced to. folder.accesses lists the reads of the coefficient file, so
// that a repeated read shows up. Within a test the attributes stay set, so later expectations rest
// on earlier steps. wordsOf lets coefficients be written with their sign and stores them modulo
// 2^32.
std::vector<u32> wordsOf(std::initializer_list<i32> numbers) { return {numbers.begin(), numbers.end()}; }

TEST_F(Words, TheIQRateChoosesFiltersAndResampler) {
    task.set(kDdcEnable, u"0", 1u, status);
    task.set(kIQRate, 7e6, status);
    tOspKFields words = commit();
    // A reference into words: later assignments to words fill the same object, so chain shows the
    // latest commit.
    const tOspFilterChainSettings& chain = words.filterChain;
    // Without the resampler the rate is a whole division of the 100 MHz clock. The two FIR stages
    // halve it twice and the CIC stage divides by 3, which gives 100 / 12 = 8.33 MS/s. A CIC
    // decimation of 4 would give 6.25 MS/s, less than the 7 MS/s asked for.
    EXPECT_EQ(task.get(kIQRate, status), 1e8 / 12);
    EXPECT_EQ(chain.cicDecimation, 3u);
    EXPECT_EQ(chain.cicGainShift, 42u);
    EXPECT_TRUE(chain.cicEnabled && chain.firstFirEnabled && chain.finalFirEnabled && !chain.resamplerEnabled);
    EXPECT_EQ(chain.firstFirInfo, (tFilterCoefficientInfo{2, 12, 0, 24, 5, 3}));
    EXPECT_EQ(chain.finalFirInfo, (tFilterCoefficientInfo{2, 12, 1, 24, 11, 4}));
    EXPECT_EQ(words.firstStageCoefficients, wordsOf({-32768, 65536, 131071}));
    EXPECT_EQ(words.finalStageCoefficients, wordsOf({16384, -32768, 98303, 65536}));
    EXPECT_EQ(folder.accesses, (tTextList{"open", "2;0;0;0;", "2;0;0;0;", "0;2;3;0;", "1;2;3;0;"}));

    folder.accesses.clear();
    enableDownConversion(task, status);
    words = commit();
    EXPECT_DOUBLE_EQ(task.get(kIQRate, status), 7e6);
    EXPECT_TRUE(chain.resamplerEnabled);
    // Taken together, the two words are one number with 32 fractional bits: 2^20 / 84 = 12483 +
    // 1/21, and 2^32 / 21 is 204522252. The 84 is 7 MS/s times the decimation of 12.
    EXPECT_EQ(chain.resamplingRatioHigh, 12483u);
    EXPECT_EQ(chain.resamplingRatioLow, 204522252u);
    EXPECT_EQ(chain.resamplerInfo, (tResamplerCoefficientInfo{2000, 2}));
    EXPECT_EQ(words.resamplerCoefficients, wordsOf({65536, -131071}));
    // The order of the reads does not matter here, only that the filter records are read again and
    // the table "2;0;0;0;" is not.
    std::ranges::sort(folder.accesses);
    EXPECT_EQ(folder.accesses, (tTextList{"0;118;100;0;", "0;2;3;0;", "1;2;3;0;", "open"}));

    task.set(kIQRate, 1e7, status); // needs neither the CIC stage nor the resampler
    words = commit();
    EXPECT_TRUE(!chain.cicEnabled && chain.firstFirEnabled && !chain.resamplerEnabled);
    // The attribute reads back as whether the resampler is in use, so it follows the rate: 0 at 10
    // MS/s and 1 again at 7 MS/s.
    EXPECT_EQ(task.get(kResamplingEnable, status), 0u);
    task.set(kIQRate, 7e6, status);
    EXPECT_TRUE(commit().filterChain.resamplerEnabled);
    EXPECT_EQ(task.get(kResamplingEnable, status), 1u);
}

TEST_F(Words, DownConvertersGetTheirInputsAndOscillators) {
    using tEntry = std::array<u32, 8>;
    task.set(kDdcEnable, u"0", 1u, status);
    task.set(kNcoFrequency, u"0", 75e6, status);
    task.set(kNcoPhaseI, u"0", -90.0, status);
    // The phases count 65536 to a turn: -90 degrees is -16384, and 360 degrees stays 65536 instead
    // of wrapping to 0.
    task.set(kNcoPhaseQ, u"0", 360.0, status);
    tOspKFields words = commit();
    // The cast compares all eight words at once, and it compiles only while the settings of a
    // down-converter are exactly that large.
    EXPECT_EQ(std::bit_cast<tEntry>(words.ddcs[0]), (tEntry{1, 0, 0, -16384u, 65536, 16384, 0, 2}));
    EXPECT_EQ(std::bit_cast<tEntry>(words.ddcs[1]), (tEntry{0, 0, 0, 0, 0, 0, 1, 2}));
    // Gains have 16 fractional bits: 1.1 * 65536 = 72089.6 is rounded to 72090, and 65536 is a
    // gain of one.
    EXPECT_EQ(words.channels[0].entry.gain, 72090) << "the board corrects the range of an input";
    EXPECT_EQ(words.channels[1].entry.gain, 65536);

    task.removeChannel(u"1", status);
    task.addChannel(u"Dev1/scopeCh1", u"Quadrature", status);
    task.set(kMinimum, u"Quadrature", -1.0, status);
    task.set(kMaximum, u"Quadrature", 1.0, status);
    // The channel is found although the case of its name differs. It is the second input, so the
    // third word below becomes 1.
    task.set(kDdcQSource, u"0", u"qUADRATURE", status);
    // With the translation off, the oscillator words are zero, although frequency and phases are
    // still set on the task.
    task.set(kFrequencyTranslation, u"0", 0u, status);
    EXPECT_EQ(std::bit_cast<tEntry>(commit().ddcs[0]), (tEntry{1, 0, 1, 0, 0, 0, 1, 0}));
    EXPECT_EQ(task.get(kChannelProcessingEnable, u"Quadrature", status), 1u);

    task.set(kDdcQSource, u"0", u"0", status);
    task.set(kFrequencyTranslation, u"0", 1u, status);
    task.set(kDdcProcessingMode, u"0", tDataProcessingMode{1000}, status);
    EXPECT_EQ(commit().ddcs[0].mixerMode, tDdcSettings::tMixerMode::mode1);
    EXPECT_EQ(task.get(kChannelProcessingEnable, u"Quadrature", status), 0u) << "it feeds no down-converter any more";
}

TEST_F(Words, EqualizationIsPaddedToItsLength) {
    EXPECT_FALSE(commit().channels[0].entry.pathEnabled);
    task.set(kChannelEnabled, u"1", 0u, status);
    task.set(kEqualizationSelection, u"0", 1u, status);
    // Three coefficients for a length of five: the last two words must be zeros. A coefficient has
    // 17 fractional bits, so 0.5 is 65536, while 1.0 would be 131072 and is limited to 131071.
    task.set(kEqualizationLength, u"0", 5u, status);
    task.set(kEqualizationCoefficients, u"0", tNumbers{0.5, -0.25, 1.0}, status);
    const tOspKFields words = commit();
    EXPECT_TRUE(words.channels[0].entry.pathEnabled && words.channels[0].entry.equalizationEnabled);
    EXPECT_EQ(words.channels[0].coefficients, wordsOf({65536, -32768, 131071, 0, 0}));
    EXPECT_FALSE(words.channels[1].entry.equalizationEnabled);
}

TEST_F(Words, AnExternalTimebaseIsAMultipleOfTheIQRate) {
    task.set(kDdcEnable, u"0", 1u, status);
    task.set(kIQRate, 7e6, status);
    task.set(kTimebaseSource, u"TXF2", status);
    EXPECT_EQ(commit().filterChain.cicDecimation, 3u);
    // 84 MHz is 12 times 7 MS/s, with the same decimation of 3 * 2 * 2 as before. The rate is
    // therefore met exactly and needs no resampler. For 25 MS/s below, the timebase becomes 4 * 25
    // = 100 MHz.
    EXPECT_EQ(board->digitizer->getSettings()->clocking.boardClockKilohertz, 84'000u);
    EXPECT_EQ(task.get(kIQRate, status), 7e6);

    task.set(kIQRate, 2.5e7, status);
    task.verify(status);
    EXPECT_EQ(task.get(kTimebaseRate, status), 1e8);
    EXPECT_EQ(std::ranges::count(folder.accesses, "2;0;0;0;"), 2) << "its size and its contents, once";
}

TEST_F(Words, DelaysAndErrorReportingFollowTheDecimation) {
    EXPECT_EQ(commit().general.errorReportingInterval, 0u);
    task.set(kDdcEnable, u"0", 1u, status);
    // At 1 MS/s the delay is 2.5 samples. It is coerced to 2 whole samples, which read back as 2
    // us and are the "+ 2" in the total delay.
    task.set(kOspDataDelay, 2.5e-6, status);
    task.set(kOspErrorReporting, tErrorFlowErrorReporting{2}, status);
    const tOspKFields words = commit();
    // At 1 MS/s: 2 samples at 4 MS/s, 5 at 2 MS/s, and 60 periods of the clock.
    EXPECT_EQ(board->digitizer->getSettings()->acquisition.pipelineReferenceDelay.get(), 360);
    EXPECT_EQ(words.filterChain.totalDelay, 3u + 2);
    EXPECT_EQ(task.get(kOspDataDelay, status), 2e-6);
    EXPECT_EQ(static_cast<u32>(words.general.errorReporting), 2u);
    EXPECT_EQ(words.general.errorReportingInterval, 5000u);
}

TEST_F(Words, TheTriggerMovesToTheProcessedData) {
    using tBlock = std::array<u32, 13>;
    task.set(kDdcEnable, u"0", 1u, status);
    task.set(kReferenceTriggerType, tTriggerType::analogEdge, status);
    task.set(kReferenceTriggerAnalogLevel, 0.8, status);
    // The hysteresis lies below the level, at 0.8 - 0.3 = 0.5 V. Halved by the mixer, 0.4 V and
    // 0.25 V give 255 * 0.16 = 40.8 and 255 * 0.0625 = 15.9, hence the codes 41 and 16.
    task.set(kReferenceTriggerAnalogHysteresis, 0.3, status);
    EXPECT_EQ(commit().trigger.source, tTriggerSettings::tTrigSource::none);
    EXPECT_EQ(board->digitizer->getSettings()->trigger.triggerTypeCode, 2u);

    task.set(kTriggerDetectorLocation, tTrigDectorLocation::processedData, status);
    // At 1 MS/s this is 1000.5 samples, which the block holds as 1001.
    task.set(kBurstTriggerTime, 1.0005e-3, status);
    // The codes are 255 times the squares of 0.8 V and 0.5 V over that of the range, and the mixer halves them.
    EXPECT_EQ(std::bit_cast<tBlock>(commit().trigger),
              (tBlock{2, 2, 9, 1, 41 << 14, 16 << 14, 1, 1, 1001, 1, 1, 0, 1}));
    const tGroupedKFields k = board->digitizer->getSettings().value();
    EXPECT_EQ(k.trigger.triggerTypeCode, 5u);
    EXPECT_EQ(k.acquisition.pipelineReferenceDelay.get(), 0);
    EXPECT_EQ(k.acquisition.calibratedTriggerDelay.get(), 40 - 14) << "from the EEPROM";

    task.set(kOspFeatureFlags, 2u, status);
    EXPECT_EQ(commit().trigger.magnitudes, (std::array{1u, 1u, 1u}));
    task.set(kDataProcessingMode, tDataProcessingMode::real, status);
    // Real data is compared with its sign and not by its square: -0.2 V and -0.2 - 0.3 = -0.5 V
    // become -26 and -64, at about 128 codes per volt.
    task.set(kReferenceTriggerAnalogLevel, -0.2, status);
    task.set(kBurstTriggerTime, 0.0, status);
    EXPECT_EQ(std::bit_cast<tBlock>(commit().trigger),
              (tBlock{2, 2, 9, 1, -26u << 14, -64u << 14, 0, 1, 0, 0, 0, 0, 1}));
}

TEST_F(Words, EachDeviceHasTheCoefficientsOfItsOwnFile) {
    folder.files["other.ind"] = folder.files[folder.kDdcFile];
    // The record for the first filter at a CIC decimation of 25, which belongs to the 1 MS/s that
    // the task has without a set rate. Its single coefficient tells the two files apart.
    folder.files["other.ind"]["0;2;25;0;"] = makeFilterRecord(2, false, 1, {1.0});
    folder.write();
    auto& second = plugOspDevice(computer, status, u"other.ind");
    tMeasurementTask other, again;
    addOspChannels(other, status, u"Dev2");
    addOspChannels(again, status, u"Dev2");
    other.set(kDdcEnable, u"0", 1u, status);
    other.commit(status);
    EXPECT_EQ(second.digitizer->getProcessingSettings().value().firstStageCoefficients, wordsOf({131071}));
    EXPECT_EQ(std::ranges::count(folder.accesses, "open"), 2);
}

TEST_F(Words, TheGraphHasNoCycleAndRunsOnlyWhatHasChanged) {
    tDigitizerConfiguration& configuration = tOspTestExpert::of(task).getConfiguration();
    const auto countDirty = [&] {
        // Changed attributes must first mark what depends on them, otherwise the count would miss
        // the latest set(). Counting runs nothing, so a second count would find the same.
        configuration.attributes.invalidateChangedAttributes(status);
        return std::ranges::count_if(configuration.configurationRoot.getPrerequisites(), &tDependency::isDirty) +
               std::ranges::count_if(configuration.fetchRoot.getPrerequisites(), &tDependency::isDirty);
    };
    configuration.configurationRoot.checkCycles(status);
    configuration.fetchRoot.checkCycles(status);
    EXPECT_EQ(countDirty(), std::ssize(configuration.configurationRoot.getPrerequisites()) +
                                std::ssize(configuration.fetchRoot.getPrerequisites()));
    enableDownConversion(task, status);
    task.verify(status);
    EXPECT_EQ(countDirty(), 0);
    task.set(kNcoFrequency, u"0", 13e6, status);
    EXPECT_EQ(countDirty(), 8) << "oscillator, offset, scaling, and the trigger levels";
}

TEST_F(Words, TheScopeHasNoneOfIt) {
    plugTestDevice(computer, {}, status);
    tMeasurementTask scope;
    addOspChannels(scope, status, u"Dev2");
    scope.set(kIQRate, 1e6, status);
    // takeCode() also clears the status, so that the next expectation sees an error of its own and
    // not this one.
    EXPECT_EQ(takeCode(), -200197);
    scope.set(kNcoFrequency, u"0", 1e6, status);
    EXPECT_EQ(takeCode(), -200197);
    scope.set(kDdcEnable, u"0", 1u, status);
    scope.verify(status);
    EXPECT_EQ(takeCode(), -214232);
}

}
