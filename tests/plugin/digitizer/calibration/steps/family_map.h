#pragma once
// The EEPROM map of the simulated digitizer: the three areas of the family, and the entries of all steps.

#include "plugin/digitizer/eeprom/gavrik_map.h"
#include "tests/plugin/digitizer/calibration/steps/family_digitizer.h"

constexpr std::string_view kVaricapEntries[]{"Varicap;Channel=0;", "Varicap;Channel=1;"};
constexpr std::string_view kMatchingEntries[]{"Matching;Channel=0;", "Matching;Channel=1;"};
constexpr tSlope kSlopes[]{tSlope::rising, tSlope::falling};
constexpr tEdgeTriggerCondition kThresholds[]{tEdgeTriggerCondition::highThreshold,
                                              tEdgeTriggerCondition::lowThreshold};

std::vector<tInputPath> listFamilyPaths();

// The names of entries and their parts.
std::string ofSource(u32 source);
std::string ofEdge(tSlope slope);
std::string ofPath(std::string_view name, const tInputPath& path);
std::string getRangeScaleEntry(u32 channel);
std::string getTriggerEntry(u32 source, std::string_view dac, tSlope slope, tEdgeTriggerCondition threshold);

class tFamilyMap final : public tGavrikEepromMap {
  public:
    // The new map is already defined and read.
    tFamilyMap(nZVGPL4QLR100::iEEPROM& eeprom, tStatus2& status);

    void finishDefinition(tStatus2& status) override;

  private:
    void declareSelfCalEntries(u32& cursor, tStatus2& status);
};
