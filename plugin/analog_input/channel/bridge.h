#pragma once
// The bridge in which the sensor of a channel is connected.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/enumerations.h"
#include "plugin/experts/attribute_map.h"
#include "plugin/settings/fields/ai_scan.h"

namespace nZVQLX100 {

using nZVTLXA100::tBridgeConfiguration;
using nZVTLXA100::tCoupling;
using nZVTLXA100::tShuntCalSelect;
using nZVTLXA100::tStrainGageBridgeType;

class tAIBridgeSubExpert {
  public:
    void initialize(tQIOAttributeMap& attributes, tStatus2& status);

    // For front ends with bridges. Says the same by coupling and by input source, whichever of the two the user has
    // set; -201125 when both are set and contradict each other.
    void compile(tAttribute<tCaseInsensitiveBasicString>& inputSource, tAttributeEnum<tCoupling>& coupling,
                 nZVQLR100::tAIScanListEntry& entry, tStatus2& status);

    tBridgeConfiguration getConfiguration() const { return configuration.getRequestedValue(); }
    // As scan lists have it; 4 is no bridge at all.
    static i32 codeOf(tBridgeConfiguration configuration);

  private:
    tAttributeEnum<tStrainGageBridgeType> strainGage{2434};
    tAttributeEnum<tBridgeConfiguration> configuration{135};
    tAttribute<u32> shuntCalibration{148};
    tAttributeEnum<tShuntCalSelect> shunt{8661};
    tAttribute<double> nominalResistance{6124};
};

}
