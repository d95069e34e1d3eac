#pragma once
// What drives the sensor of a channel.

#include "framework/attributes/attribute_enum.h"
#include "plugin/analog_input/channel/excitation_choice.h"
#include "plugin/analog_input/channel/interval.h"

#include <array>
#include <tuple>

namespace nZVQLX100 {

using nZVTLXA100::tExcitationDCorAC;

class tAIExcitationSubExpert {
  public:
    void initialize(const tInputDevice& device, tQIOAttributeMap& attributes, tStatus2& status);

    // Does nothing when it was compiled for the same signal before and nothing was stored since.
    void compile(tSignalKind kind, const nBoards::tInputChannel& channel, u32 measurement, tStatus2& status);

    const tExcitationFactors& getFactors() const { return factors; }

    // Front ends with one excitation for all channels refuse channels that differ: -200257.
    void compileShared(bool isFirst, tSIValueOfKind& shared, tStatus2& status) const;

  private:
    std::array<nZVMEL200::tAttributeBase*, 6> _getAttributes();
    bool _hasChanged();
    void _choose(tSignalKind kind, const nBoards::tInputChannel& channel, u32 measurement, tStatus2& status);

    const nBoards::tAnalogInput* input = nullptr;
    tAttributeEnum<tExcitationSource> source{6132};
    tAttribute<double> value{6133};
    tAttribute<double> valueToScaleWith{6275};
    tAttributeEnum<tExcitationVoltageOrCurrent> quantity{6134};
    tAttributeEnum<tExcitationDCorAC> dcOrAC{6139};
    tAttribute<u32> isUsedInScaling{6140};

    std::optional<std::tuple<tSignalKind, const nBoards::tInputChannel*, u32>> compiledFor;
    tExcitationFactors factors;
    tSIValueOfKind excitation;
};

}
