/*
 * Three parts make up the device: a description that widens the one of the USB carrier, an EEPROM
 * map that adds calibration fields to the base map, and a registered topography that lists the
 * terminals. The builders read capabilities from the first, constants from the second and resolve
 * routes against the third. Numbers in the tests, such as trigger delays and threshold codes,
 * follow from the constants declared here, so both have to change together.
 */
#pragma once
// A digitizer for tests, on which the builders run that the scope does not have: the USB carrier with every capability
// and every group of attributes, an external trigger input, trigger comparators, and the terminals of a backplane.

#include "plugin/digitizer/eeprom/lanvex_map.h"
#include "plugin/digitizer/graph/digitizer_description.h"
#include "plugin/hardware/topographies/topography.h"

inline nZVHSDE4QLR100::tDigitizerDescription describeSynchronizedDigitizer() {
    using namespace nZVHSDE4QLR100;
    tDigitizerDescription description = describeUSB4471();
    description.supportedGroups.clear();
    // Relies on the groups being numbered from 0 without gaps.
    for (std::size_t group = 0; group < kOptionalGroupCount; ++group)
        description.supportedGroups.push_back(static_cast<tSupportGroup>(group));
    description.unsupportedAttributes.clear();
    // The capture takes the carrier's function before the assignment replaces it. It runs first,
    // so the preset made here comes on top.
    description.presetInternalNodes = [carrier = description.presetInternalNodes](tDeviceNodes& nodes) {
        carrier(nodes);
        nodes.ospTriggerEnable.preset(0);
    };

    tDigitizerCapabilities& c = description.capabilities;
    // Values that are pushed extend the carrier's list, while the assigned vectors below replace
    // it.
    c.supportedTerminalConfigurations->push_back(tTerminalConfiguration::differential);
    c.supportedTerminalConfigurations->push_back(tTerminalConfiguration{10314});
    // Values and codes belong together by position, so both lists must grow in step.
    c.impedanceValues->push_back(50.0);
    c.impedanceCodes->push_back(50);
    c.maxInputLevel50Ohm = 5.0;
    c.alternateBandwidths = std::vector{5e7};
    c.realSampleSizes = std::vector{8u, 16u};
    c.complexSampleSizes = std::vector{16u, 32u};
    c.ospCapabilityWord = 0;
    c.deviceReferenceFrequency = 10'000'000;
    c.referenceRangeMinimum = 1'000'000;
    c.referenceRangeMaximum = 20'000'000;
    c.referenceRangeStep = 1'000'000;
    // 100 MHz lies outside the stepped range of 1 to 20 MHz and is therefore listed by itself,
    // with its table value at the same index.
    c.referenceFrequencies = std::vector{100'000'000u};
    c.referenceTableValues = std::vector{250'000u};
    c.vcxoPhaseStep = 1e-9;
    c.hasExternalTriggerInput = true;
    c.externalTriggerImpedances->push_back({50.0});
    return description;
}

// The image has 35 bytes left, so most entries share a field. The constants of 50 ohms
// are those of the high impedance.
class tSynchronizedEepromMap : public nZVHSDR4QLR100::tLanvexEepromMap {
  public:
    using tLanvexEepromMap::tLanvexEepromMap;

  protected:
    void defineSelfCalCoefficients(u32& cursor, std::string_view group, tStatus2& status) override {
        using namespace nZVHSDR4QLR100;
        // The base goes first, so its fields keep their places and the aliases at the end have
        // something to refer to.
        tLanvexEepromMap::defineSelfCalCoefficients(cursor, group, status);
        using tNames = std::vector<std::string>;
        // Only the first name takes space, as much as the type of the value needs; the others
        // refer to it. The eight floats and three bytes below use 8 * 4 + 3 = 35 bytes, all that
        // is left, so a further constant has to be an alias. The list of names must not be empty.
        const auto declare = [&](auto value, const tNames& names) {
            declareRows(cursor, {nLayout::field(names.front(), value, group, "kSelfCal;")}, status);
            for (const std::string& alias : std::span(names).subspan(1)) declareAlias(alias, names.front(), status);
        };
        const auto edges = [](const std::string& stem) {
            return tNames{stem + "Edge=Rising;", stem + "Edge=Falling;"};
        };
        // Gives four names for each input, two edges times two thresholds.
        const auto thresholds = [&](std::initializer_list<std::string> inputs, const char* dac) {
            tNames names;
            for (const std::string& input : inputs)
                for (const std::string& stem : edges("Trig;Channel=" + input + dac))
                    names.insert(names.end(), {stem + "Threshold=High;", stem + "Threshold=Low;"});
            return names;
        };
        declare(u8{20}, {"VCXOPhaseDacZero;"});
        declare(1e11f, {"VCXOPhaseDacSlope;"});
        declare(4e-7f, {"OspAnalogTrigTime;"});
        // At a timebase of 1e8 these times are whole periods: 20 for channel 0, 30 for channel 1,
        // 40 for the trigger input, and 2 and 4 for the two corrections.
        declare(2e-7f, edges("AnalogTrigTime;Channel=0;"));
        declare(3e-7f, edges("AnalogTrigTime;Channel=1;"));
        declare(4e-7f, edges("AnalogTrigTime;Channel=Trig;"));
        declare(2e-8f, edges("AnalogTrigTimeNoTDCCorrection;"));
        declare(4e-8f, edges("AnalogTrigTimeHystCorrection;"));
        declare(u8{128}, thresholds({"0;", "1;"}, "Dac=Mid;"));
        declare(u8{124}, thresholds({"Trig;"}, "Dac=Mid;"));
        declare(256.0f, thresholds({"0;", "1;", "Trig;"}, "Dac=Range;"));
        for (const char* name : {"ActualRange;", "ActualOffset;", "OffsetDacRange;", "OffsetDac;"})
            for (const double bandwidth : {2e7, 5e7})
                for (const u32 channel : {0, 1})
                    for (const double range : {0.04, 0.1, 0.2, 0.4, 1.0, 2.0, 4.0, 10.0}) {
                        // The parts must follow the order of the base map's keys, or the alias
                        // points to a key that does not exist.
                        const auto keyOf = [&](double ohms) {
                            return name + bandwidthKeyPart(bandwidth, status) + channelKeyPart(channel, status) +
                                   impedanceKeyPart(ohms, status) + rangeKeyPart(range, status);
                        };
                        declareAlias(keyOf(50.0), keyOf(1e6), status);
                    }
    }
};

class tSynchronizedTopography final
    : public nZVORB100::tRegistered<tSynchronizedTopography, nZVMRU230::iReferenceCountingTopography> {
  public:
    static constexpr const char* kClassName = "nTests::tSynchronizedTopography";

    const nZVMRU210::tTopographyInformation* getTopographyInformation() const override {
        return shared.getInformation();
    }
    void acquire(tStatus2& status) override { shared.acquire(status); }
    void release(tStatus2& status) override { shared.release(status); }

    nZVORB100::iCloneable* clone(i32& status) const override { return cloneOf(*this, status); }
    // There is no state of its own to write or read.
    void writeExternal(nZVORB100::iObjectWriter&, i32&) const override {}
    void readExternal(nZVORB100::iObjectReader&, i32&) override {}

  private:
    static constexpr std::string_view kTerminals[]{nTopographies::kScope, nTopographies::kPXI,
                                                   "TXF0..7 PLL ClkIn PXI_Clk{,100} RawReadyForStartEvent{,NoBypass}"};
    // One object serves all clones, so acquire and release on different instances act on the same
    // count.
    inline static nTopographies::tSharedTopography shared{kTerminals};
};

// Being inline, the registration happens once, however many sources include this header.
inline const nZVORB100::tRegistration<tSynchronizedTopography>
    synchronizedTopography(tSynchronizedTopography::kClassName);
