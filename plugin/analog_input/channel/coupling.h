#pragma once
// How a signal is coupled to the converter.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "plugin/analog_input/input_device.h"
#include "plugin/experts/attribute_map.h"

namespace nZVQLX100 {

class tAICouplingSubExpert {
  public:
    void initialize(const tInputDevice& device, tQIOAttributeMap& attributes, tStatus2& status);
    // Returns the coupling as the scan list encodes it. Raises kUndefined for a coupling that the converter does not
    // have. Some front ends refuse DC while a current excites the sensor: kACCouplingNeeded.
    i32 compile(const tSIValueOfKind& excitation, tStatus2& status);

    tAttributeEnum<tCoupling> coupling{kCoupling};

  private:
    const nBoards::tConditioning* conditioning = nullptr;
};

}
