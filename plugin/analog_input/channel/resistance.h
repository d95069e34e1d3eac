#pragma once
// The configuration in which a resistance is measured.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"
#include "plugin/analog_input/input_device.h"
#include "plugin/experts/attribute_map.h"

namespace nZVQLX100 {

class tAIResistanceSubExpert {
  public:
    void initialize(const tInputDevice& device, tQIOAttributeMap& attributes, tStatus2& status);
    // This is for boards that can measure resistances. Raises kValueNotAllowed when the measurement can't be made in
    // this configuration.
    i32 compileResistance(tUsageTypeAI usage, tStatus2& status) const;

  private:
    const nBoards::tConditioning* conditioning = nullptr;
    tAttributeEnum<tResistanceConfiguration> configuration{kResistanceConfiguration};
};

}
