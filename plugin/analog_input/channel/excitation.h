#pragma once
// What drives the sensor of a channel.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/sensors.h"
#include "plugin/analog_input/channel/excitation_choice.h"
#include "plugin/analog_input/channel/interval.h"

#include <array>
#include <tuple>

namespace nZVQLX100 {

class tAIExcitationSubExpert {
  public:
    void initialize(const tInputDevice& device, tQIOAttributeMap& attributes, tStatus2& status);

    // Does nothing when it was compiled for the same signal before and nothing was stored since.
    void compile(tSignalKind kind, const nBoards::tInputChannel& channel, u32 measurement, tStatus2& status);

    const tExcitationFactors& getFactors() const { return factors; }

    // Front ends with one excitation for all channels refuse channels that differ: kExcitationsDiffer.
    void compileShared(bool isFirst, tSIValueOfKind& shared, tStatus2& status) const;

  private:
    std::array<nZVMEL200::tAttributeBase*, 6> _getAttributes();
    bool _hasChanged();
    void _choose(tSignalKind kind, const nBoards::tInputChannel& channel, u32 measurement, tStatus2& status);

    const nBoards::tAnalogInput* input = nullptr;
    tAttributeEnum<tExcitationSource> source{kExcitationSource};
    tAttribute<double> value{kExcitationValue};
    tAttribute<double> valueToScaleWith{kExcitationScalingValue};
    tAttributeEnum<tExcitationVoltageOrCurrent> quantity{kExcitationQuantity};
    tAttributeEnum<tExcitationDCorAC> dcOrAC{kExcitationDCorAC};
    tAttribute<u32> isUsedInScaling{kExcitationUsedInScaling};

    std::optional<std::tuple<tSignalKind, const nBoards::tInputChannel*, u32>> compiledFor;
    tExcitationFactors factors;
    tSIValueOfKind excitation;
};

}
