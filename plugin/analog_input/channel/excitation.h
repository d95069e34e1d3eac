#pragma once
// What drives the sensor of a channel.

#include "framework/attributes/attribute_enum.h"
#include "plugin/analog_input/channel/excitation_choice.h"
#include "plugin/analog_input/channel/interval.h"

namespace nZVQLX100 {

class tAIExcitationSubExpert {
  public:
    void initialize(const tInputDevice& device, tQIOAttributeMap& attributes, tStatus2& status);

    // Whether something was stored since the last compile.
    bool hasChanged() const;
    // Does nothing when that is not so.
    void compile(tSignalKind kind, const nBoards::tInputChannel& channel, u32 measurement, tStatus2& status);

    const tExcitationFactors& getFactors() const { return factors; }
    const tSIValueOfKind& getExcitation() const { return excitation; }

    // Front ends with one excitation for all channels refuse channels that differ: -200257.
    void compileShared(bool isFirst, tSIValueOfKind& shared, tStatus2& status) const;

  private:
    void _choose(tSignalKind kind, const nBoards::tInputChannel& channel, u32 measurement, tStatus2& status);

    const nBoards::tAnalogInput* input = nullptr;
    tAttributeEnum<tExcitationSource> source{6132};
    tAttribute<double> value{6133};
    tAttribute<double> valueToScaleWith{6275};
    tAttributeEnum<tExcitationVoltageOrCurrent> quantity{6134};
    tAttributeEnum<tExcitationDCorAC> dcOrAC{6139};
    tAttribute<u32> isUsedInScaling{6140};

    tExcitationFactors factors;
    tSIValueOfKind excitation;
};

}
