// The experts of the simulated digitizer. They have a digitizer's attribute set, and in place of its builders one
// function that makes the setup.

#include "framework/experts/settings_manager.h"
#include "framework/routing/primitive_settings_manager.h"
#include "framework/routing/terminal_utilities.h"
#include "plugin/digitizer/eeprom/driver_eeprom_proxy.h"
#include "plugin/digitizer/experts/expert_interface.h"
#include "plugin/digitizer/experts/scope_channels.h"
#include "plugin/digitizer/experts/yurn_channel_expert.h"
#include "plugin/digitizer/graph/attributes.h"
#include "plugin/digitizer/graph/digitizer_description.h"
#include "tests/plugin/digitizer/calibration/steps/family_map.h"

#include <cmath>

namespace {

using namespace nZVHSDE4QLR100;

// Starts from the capabilities of describeUSB4471 and takes resolution, sample format, rates and
// processing from the model, so a test shapes the attributes by changing the model. The maximum
// rate serves both as the rate of the onboard timebase and as that of the sample clock.
tDigitizerDescription describe(const tFamilyModel& model) {
    tDigitizerCapabilities capabilities = describeUSB4471().capabilities;
    capabilities.maxInputLevel50Ohm = 5.0;
    return {capabilities,
            {},
            {},
            {{kDigitizerResolution, model.resolution},
             {kSampleSize, model.sampleBits},
             {kSampleJustification, model.isLeftJustified ? tDataJustification::left : tDataJustification{}},
             {kOnboardTimebaseRate, model.maximumRate},
             {kSampleClockRate, model.maximumRate},
             {kHasOnboardProcessing, model.hasProcessing}},
            {},
            {}};
}

// Adds the filter attribute to the plain channel expert. Other ids go on to the device expert.
struct tFamilyChannelExpert final : tYurnChannelExpert {
    using tYurnChannelExpert::queryChannelAttributePtr;
    // The using-declaration above keeps further overloads of the base visible, which this override
    // would otherwise hide.
    iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override {
        return id == kFilterEnable ? &filterEnable : _callDeviceExpert(id, status);
    }

    tAttribute<u32> filterEnable{kFilterEnable};
};

// Turns the requested attributes and the stored constants into a tFamilySetup. compile leaves that
// setup in tFamilyDigitizer::current, and the commit operation later makes the digitizer take it.
// A digitizer therefore has to exist before this expert is constructed, and as long as it
// compiles.
class tFamilyDeviceExpert final : public tRegisteredDerived<tFamilyDeviceExpert, tPlainDeviceExpert, iHSDDeviceExpert> {
  public:
    // Builds the parts in the order of their needs: the map reads the EEPROM first, then the
    // attributes get their description, then u gets its primitive. A fatal status ends the method
    // before the bindings, because they use the id of that primitive.
    void initialize(nZVMEL200::iTaskFacade& task, IwqsObjectEZPtr device, tStatus2& status) override {
        const tDriverProxy driver(device.getDeviceGUID(status));
        map.emplace(eeprom.emplace(&driver), status);
        const auto terminals = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities("");
        attributes.initialize(describe(model), task, driver.getDeviceGUID(), model.channelCount, *terminals, 0, status);
        // The name has to be the one under which family_supervisor.cpp registers its supervisor.
        u.initialize(task, {tEnvironmentID::kProcess}, "tFamilySupervisor", status);
        if (status.isFatal()) return;
        attributes.triggerDacCommit.bind({u.getPrimitiveID(), &task});
        attributes.phaseDacRetrieval.bind({.task = &task, .disabled = true});
        // These attributes are registered one by one after the initialization. makeSetup reads
        // kOspFeatureFlags, so at least that one cannot be left out.
        for (const u32 id : {kIQRate.number, kDataProcessingMode.number, kOspFeatureFlags.number})
            attributes.registerAttribute(id);
        for (u32 index = 0; index < model.channelCount; ++index) {
            for (const u32 id : {kNcoFrequency.number, kFrequencyTranslation.number, kDdcProcessingMode.number})
                attributes.channel(index).registerAttribute(id);
            // Zero means no filter, and makeChannel then picks the path of 5e7 Hz.
            channels[index].filterEnable.setDefaultValue(0, status);
            channels[index].filterEnable.setOwner(&task);
        }
    }
    // Hands out a member of this object, so the pointer lives as long as the device expert and
    // must not be deleted. The index comes from the physical channel and not from the order of the
    // calls.
    iChannelExpert* createChannel(std::u16string_view name, const tPhysicalChannelConfigurationItr& connectedTo,
                                  tStatus2& status) override {
        const auto& physical = connectedTo.getPhysicalChannelConfigurationRef();
        const u32 index = nZVQLX100::getScopeChannelIndex(getPhysicalChannel(physical, status), status);
        channels[index].initialize(name, physical, index, attributes, status);
        return &channels[index];
    }
    void disableChannel(std::u16string_view, tStatus2&) override {}
    iAttribute* getAttribute(u32 id, tStatus2& status) override {
        return attributes.getAttribute(tAttributeScope::timing, 0, id, status);
    }
    iAttribute* queryDeviceAttributePtr(u32 id, tStatus2& status) override { return getAttribute(id, status); }

    // The checksums are compared before makeSetup reads a stored value, and only when the
    // attribute asks for it. The setup of the running digitizer does not change here, but with the
    // kCommit operation.
    void compile(tStatus2& status) override {
        if (get(kVerifyChecksums)) map->verifyChecksums(status);
        tFamilyDigitizer::current->compiled = makeSetup(status);
        u.commit(status);
    }
    // The operations for commit, start and stop all go to the primitive of u, whose supervisor
    // turns them into calls of the digitizer.
    void addCommitControlOperations(tOperations& list, tStatus2& status) override {
        list.add({u.getPrimitiveID(), tControlOperation::kCommit}, status);
    }
    void addStartControlOperations(tOperations& list, tStatus2& status) override {
        list.add({u.getPrimitiveID(), tControlOperation::kStart}, status);
    }
    void addStopControlOperations(tOperations& list, tStatus2& status) override {
        list.add({u.getPrimitiveID(), tControlOperation::kStop}, status);
    }
    void addUncommitControlOperations(tOperations&, tStatus2&) override {}
    bool addTerminals(iItemAdder<nZVMSEL200::tTerminal>&, tStatus2&) override { return false; }

    iEepromMap* getEepromMap() override { return &*map; }
    // The primitive keeps a copy of the fetch part and applies it to its fetches and to its record
    // info.
    void buildFetchSettings(tGroupedUSettings& settings, tStatus2&) override {
        settings.fetch.firstRecord = get(kFetchFirstRecord);
        settings.fetch.fetchSampleCountA = get(kFetchSampleCount);
        settings.fetch.readDataType = tDataType(static_cast<u32>(get(kFetchDataType)));
        // Every reference other than the first sample sets the flag alike.
        settings.fetch.relativeToCode = get(kFetchRelativeTo) != tReadRelativeTo::firstSample;
    }
    void invalidateChannelAttribute(u32, std::span<const std::u16string>, tStatus2&) override {}
    void invalidateDeviceAttribute(u32, tStatus2&) override {}
    u32 getAcquisitionPrimitiveId(tStatus2&) const override { return u.getPrimitiveID(); }
    u32 getConfigurationPrimitiveId(tStatus2&) const override { return kNoPrimitive; }

  private:
    // Reads what was requested, not the actual value. A coerced value such as the level of the
    // source has to be passed on by hand.
    template <class T> static T get(const tAttributeBlock& block, tAttributeID<T> id) {
        return T(block.get(id).getRequestedValue());
    }
    template <class T> T get(tAttributeID<T> id) const { return get(attributes, id); }

    // An error does not end this method early: the setup is filled to its end, and the caller
    // learns of the failure from the status alone.
    tFamilySetup makeSetup(tStatus2& status) {
        const auto threshold = get(kEdgeTriggerCondition);
        // A threshold other than the high one takes the low DAC code.
        const auto& dac = attributes.get(threshold == tEdgeTriggerCondition::highThreshold ? kHighThresholdDacCode
                                                                                           : kLowThresholdDacCode);
        const std::u16string source(get(kReferenceTriggerAnalogSource));
        // A request of 2.444 V becomes 244.4, then 244, then 2.44 V. A request below 5 mV becomes
        // 0, for which the digitizer uses its hidden square height.
        const double level = std::round(100 * get(kCalSignalGain)) / 100; // the source has steps of 10 mV
        attributes.get(kCalSignalGain).setActualValue(level);
        // Rates above the maximum need kOption4903.
        if (get(kSampleClockRate) > model.maximumRate && !get(kOption4903)) raise(status, kValueNotAllowed);

        // A source other than TRIG is told by its last character: scopeCh1 gives 1, and a name
        // with another ending gives 0. A trigger DAC code left at its default stays empty, so that
        // a code the user has set can be told from it.
        tFamilySetup setup{.channels = {},
                           .rate = get(kSampleClockRate),
                           .recordLength = static_cast<u32>(get(kSamplesPerChannel)),
                           .recordCount = get(kRecordCount),
                           .pretriggerSamples = get(kPretriggerSamples),
                           .vcxoCode = get(kVcxoDacCode),
                           .waveform = get(kCalSignalWaveform),
                           .sourceLevel = level,
                           .sourceFrequency = get(kTestToneFrequency),
                           .triggerType = get(kReferenceTriggerType),
                           .triggerSource = source == u"TRIG" ? kTrigSource : source.back() == u'1',
                           .slope = get(kReferenceTriggerAnalogSlope),
                           .threshold = threshold,
                           .triggerLevel = get(kReferenceTriggerAnalogLevel),
                           .triggerDelay = get(kReferenceTriggerDelay),
                           .triggerDacCode = dac.isDefault() ? std::nullopt : std::optional(dac.getRequestedValue()),
                           .hasHysteresis = get(kReferenceTriggerAnalogHysteresis) > 0,
                           .usesTdc = get(kUseTdc) != 0,
                           .isProcessed = get(attributes.channel(0), kDdcEnable) && get(kOspFeatureFlags) &&
                                          get(kTriggerDetectorLocation) == tTrigDectorLocation::processedData,
                           .isLockedToTone = std::u16string(get(kReferenceTriggerDigitalSource)) == u"TestTone",
                           .storedDelay = 0};
        const auto stored = [&](const std::string& name) { return map->getDoubleValue(name, status); };
        const std::string edge = ofEdge(setup.slope);
        // Adds up the corrections for this slope. A rising edge on source 0 with hysteresis and
        // TDC takes two entries, the time of the source and the hysteresis correction; without the
        // TDC a third one is added. The names have to match those that tFamilyMap declares, letter
        // for letter.
        setup.storedDelay = stored("AnalogTrigTime;" + ofSource(setup.triggerSource) + edge) +
                            (setup.hasHysteresis ? stored("AnalogTrigTimeHystCorrection;" + edge) : 0) +
                            (setup.usesTdc ? 0 : stored("AnalogTrigTimeNoTDCCorrection;" + edge)) +
                            (setup.isProcessed ? stored("OspAnalogTrigTime;") : 0);
        for (u32 index = 0; index < model.channelCount; ++index) setup.channels.push_back(makeChannel(index, status));
        return setup;
    }

    tFamilySetup::tChannel makeChannel(u32 index, tStatus2& status) {
        const tAttributeBlock& block = attributes.channel(index);
        // Limits of 0 and 1 V give a width of 1 and a centre of 0.5.
        const double width = get(block, kMaximum) - get(block, kMinimum), centre = get(block, kMinimum) + width / 2;
        // The negation maps a set filter to index 0, 2e7 Hz, and a cleared one to index 1, 5e7 Hz.
        // A width of exactly 1.0 still takes the small range, and anything wider takes the range
        // of 10.
        const tInputPath path{kFamilyBandwidths[!channels[index].filterEnable.getRequestedValue()], index,
                              get(block, kInputImpedance), kFamilyRanges[width > kFamilyRanges[0]]};
        // The limit is 10 V at high impedance and 1 V at 50 ohms. The check precedes the lookups
        // because the map has no entry for 50 ohms with the wide range.
        if (width > kFamilyRanges[path.impedance == 1e6]) raise(status, kValueNotAllowed);
        const auto stored = [&](const std::string& name) { return map->getDoubleValue(name, status); };
        const double range = stored(ofPath("ActualRange;", path));

        auto& dac = block.get(kOffsetDacCode);
        double code = dac.getRequestedValue();
        // A code set by the user wins over the stored constants. Otherwise the code for zero is
        // shifted by the centre: with the nominal entries 2048, 1.1 and 800, a centre of 0.5 V and
        // a polarity of 1, it is 2048 + 0.5 / 1.1 * 800 = 2411.6. The division is skipped after a
        // fatal status, when the range may not have been read.
        if (dac.isDefault() && status.isNotFatal())
            code = stored(ofPath("OffsetDac;", path)) + tFamilyDigitizer::current->hidden.channels[index].dacPolarity *
                                                            centre / range *
                                                            stored("OffsetDacRange;" + ofSource(index));
        // Rounds first and then limits to the 12 bits of the DAC: 2411.6 gives 2412, and 4200.4
        // gives 4095. The setup takes this actual value.
        dac.setActualValue(static_cast<u32>(std::clamp(std::round(code), 0.0, 4095.0)));
        return {.isEnabled = get(block, kChannelEnabled) != 0,
                .isDcCoupled = get(block, kCoupling) == tCoupling::dc,
                .path = path,
                .offsetDacCode = dac.getActualValue(),
                .varicapCode = get(block, kTrimCap1Code),
                .storedRange = range,
                .storedOffset = centre + stored(ofPath("ActualOffset;", path))};
    }

    // A copy from the time of construction: a later change of the digitizer's model does not reach
    // the attributes. The proxy is declared before the map, which refers to it, so the map is
    // destroyed first.
    const tFamilyModel model = tFamilyDigitizer::current->model;
    std::optional<tDriverEepromProxy> eeprom;
    std::optional<tFamilyMap> map;
    tSettingsManager<tGroupedUSettings> u;
    tAttributes attributes;
    tFamilyChannelExpert channels[2];
};

REGISTER_CLASS_AS("tFamilyDeviceExpert", tFamilyDeviceExpert);

}
