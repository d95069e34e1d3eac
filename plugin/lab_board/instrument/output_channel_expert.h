#pragma once
// The attributes that the channels of generator and supply share with any analog output.

#include "framework/attributes/catalogue/analog_output.h"
#include "plugin/lab_board/instrument/channel_expert.h"

namespace nZVQLX100 {

class tInstrumentOutputChannelExpert : public tInstrumentChannelExpert {
  protected:
    // The list must name these attributes and those of the derived class.
    void _addOutputAttributes(const tAttributeHash& list, tStatus2& status) {
        attributes.initialize(task, list);
        attributes.addAttributes({&terminalConfiguration, &channelType, &outputType, &units, &text6438,
                                  &resolutionUnits, &resolution, &maximum, &minimum},
                                 status);
    }

    tAttributeEnum<tTerminalConfiguration> terminalConfiguration{kOutputTerminalConfiguration};
    tAttributeEnum<tUsageTypeAO> outputType{kOutputType};
    tAttributeEnum<tVoltageUnits> units{kOutputVoltageUnits};
    tAttributeEnum<tResolutionType> resolutionUnits{kOutputResolutionUnits};
    tAttribute<double> resolution{kOutputResolution}, maximum{kOutputMaximum}, minimum{kOutputMinimum};
};

}
