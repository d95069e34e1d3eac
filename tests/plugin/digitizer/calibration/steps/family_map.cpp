/*
 * Lays out the simulated EEPROM and builds the names of its entries. The constructor attaches the
 * EEPROM, finishes the definition and reads the content. The definition puts the three areas of
 * the base first and the family's own rows behind them. One cursor passes through all of these
 * declarations, so their order fixes where each entry lies. The expert and the tests look values
 * up through the same name functions, which keeps both sides in step.
 */
#include "tests/plugin/digitizer/calibration/steps/family_map.h"

using namespace nChecksum;
using namespace nLayout;

// Gives 12 paths: for each of 2 channels and 2 bandwidths, two ranges at high impedance and one at
// 50 ohms. Their order also decides the place of the entries.
std::vector<tInputPath> listFamilyPaths() {
    std::vector<tInputPath> paths;
    for (const u32 channel : {0, 1})
        for (const double bandwidth : kFamilyBandwidths) {
            for (const double range : kFamilyRanges) paths.push_back({bandwidth, channel, 1e6, range});
            paths.push_back({bandwidth, channel, 50, kFamilyRanges[0]});
        }
    return paths;
}

std::string ofSource(u32 source) {
    return source == kTrigSource ? "Channel=Trig;" : "Channel=" + std::to_string(source) + ';';
}

std::string ofEdge(tSlope slope) { return slope == tSlope::rising ? "Edge=Rising;" : "Edge=Falling;"; }

// Picks fixed texts, because the names need exponents of three digits. Channel 1 at 2e7 Hz, 50
// ohms and range 1 ends in
// "Bandwidth=2.000000e+007;Channel=1;Impedance=5.000000e+001;Range=1.000000e+000;".
std::string ofPath(std::string_view name, const tInputPath& path) {
    return std::string(name) + (path.bandwidth > 2e7 ? "Bandwidth=5.000000e+007;" : "Bandwidth=2.000000e+007;") +
           ofSource(path.channel) + (path.impedance < 1e6 ? "Impedance=5.000000e+001;" : "Impedance=1.000000e+006;") +
           (path.range > 1 ? "Range=1.000000e+001;" : "Range=1.000000e+000;");
}

std::string getRangeScaleEntry(u32 channel) { return "RangeScale;" + ofSource(channel) + "Impedance=5.000000e+001;"; }

std::string getTriggerEntry(u32 source, std::string_view dac, tSlope slope, tEdgeTriggerCondition threshold) {
    return "Trig;" + ofSource(source) + "Dac=" + std::string(dac) + ';' + ofEdge(slope) +
           (threshold == tEdgeTriggerCondition::highThreshold ? "Threshold=High;" : "Threshold=Low;");
}

tFamilyMap::tFamilyMap(nZVGPL4QLR100::iEEPROM& eeprom, tStatus2& status) : tGavrikEepromMap({2e7, 5e7}, {}, status) {
    attachEeprom(&eeprom, status);
    finishDefinition(status);
    read(status);
}

void tFamilyMap::finishDefinition(tStatus2& status) {
    tGavrikEepromMap::finishDefinition(status);
    // The calls run from the inside out: factory at 0, then external, then self-calibration.
    u32 cursor = defineSelfCalArea(defineExtCalArea(defineFactoryArea(0, status), status), status);
    declareRows(cursor,
                {checksum(kFactory2, tChecksumKind::sum), checksum(kExtCal2, tChecksumKind::sum),
                 checksum(kSelfCal2, tChecksumKind::sum), field(getRangeScaleEntry(0), 1.0f, kFactory2),
                 field(getRangeScaleEntry(1), 1.0f, kFactory2),
                 field("10MhzVCXODac;", u32{128}, kExtCal2, "kExtCal;kExtCal1;"),
                 field("CalSourceCorrection;", 1.0f, kExtCal2, "kExtCal;kExtCal2;"),
                 field("ExtMeasuredRefVoltage;", 0.0f, kExtCal2, "kExtCal;kExtCal2;")},
                status);
    declareSelfCalEntries(cursor, status);
}

void tFamilyMap::declareSelfCalEntries(u32& cursor, tStatus2& status) {
    // The type of the value goes on to the field, hence u32 for codes and float for measured
    // quantities.
    const auto declare = [&](std::string_view name, auto value) {
        declareRows(cursor, {field(name, value, kSelfCal2, "kSelfCal;")}, status);
    };
    for (const tInputPath& path : listFamilyPaths()) {
        declare(ofPath("OffsetDac;", path), u32{2048});
        declare(ofPath("ActualRange;", path), static_cast<float>(1.1 * path.range));
        declare(ofPath("ActualOffset;", path), 0.0f);
    }
    for (const u32 channel : {0, 1}) {
        declare("OffsetDacRange;" + ofSource(channel), 800.0f);
        declare(kVaricapEntries[channel], u32{0});
        declare(kMatchingEntries[channel], u32{0});
    }
    // Declares 34 entries: per slope, 3 sources with one time and 4 DAC constants each, and 2
    // corrections.
    for (const tSlope slope : kSlopes) {
        for (u32 source = 0; source <= kTrigSource; ++source) {
            declare("AnalogTrigTime;" + ofSource(source) + ofEdge(slope), 0.0f);
            for (const auto threshold : kThresholds) {
                declare(getTriggerEntry(source, "Mid", slope, threshold), u32{0});
                declare(getTriggerEntry(source, "Range", slope, threshold), 0.0f);
            }
        }
        declare("AnalogTrigTimeHystCorrection;" + ofEdge(slope), 0.0f);
        declare("AnalogTrigTimeNoTDCCorrection;" + ofEdge(slope), 0.0f);
    }
    declare("OspAnalogTrigTime;", 0.0f);
    for (const char* name : {"TDCMin;", "TDCMax;", "ImmediateTrigTimeInSamples;", "ImmediateJClkTrigTimeInSamples;"})
        declare(name, u32{0});
}
