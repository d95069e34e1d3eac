#pragma once
// The bridge in which the sensor of a channel is connected.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/sensors.h"
#include "plugin/experts/attribute_map.h"
#include "plugin/settings/fields/ai_scan.h"

namespace nZVQLX100 {

class tAIBridgeSubExpert {
  public:
    void initialize(tQIOAttributeMap& attributes, tStatus2& status);

    // On front ends with bridges, coupling and input source express the same thing, so the one that the user has not
    // set follows the other. Raises kCouplingConflictsWithSource when both are set and contradict each other.
    void compile(tAttribute<tCaseInsensitiveBasicString>& inputSource, tAttributeEnum<tCoupling>& coupling,
                 nZVQLR100::tAIScanListEntry& entry, tStatus2& status);

    tBridgeConfiguration getConfiguration() const { return configuration.getRequestedValue(); }
    // The code of a configuration in scan lists; an unknown one gives 4.
    static i32 codeOf(tBridgeConfiguration configuration);

  private:
    tAttributeEnum<tStrainGageBridgeType> strainGage{kStrainGageType};
    tAttributeEnum<tBridgeConfiguration> configuration{kBridgeConfiguration};
    tAttribute<u32> shuntCalibration{kShuntCalibration};
    tAttributeEnum<tShuntCalSelect> shunt{kShuntCalibrationSelect};
    tAttribute<double> nominalResistance{kBridgeResistance};
};

}
