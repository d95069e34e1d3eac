#pragma once
// All attributes of a frequency-output task, and the routes that they drive. Its three experts share them.

#include "framework/attributes/catalogue/channel.h"
#include "plugin/digital/frequency_output/output_route_expert.h"
#include "plugin/experts/routes/output_route_expert.h"
#include "plugin/experts/timing/reference_clock_sub_expert.h"

namespace nZVQLX100 {

class tTarskCtrAttributeManager {
  public:
    // Once, before anything else. The attributes get their defaults from the experts.
    void initialize(iPrimitiveSettingsManager& task, const nZVORB100::tGUID& device, const nBoards::tTimebase& timebase,
                    tStatus2& status);

  private:
    std::unique_ptr<iTerminalUtilities> terminals; // outlives the routes

  public:
    tQIOAttributeMap timingAttributes;
    std::optional<tRefClkSubExpert> referenceClock; // both only on a board that has one
    std::optional<tOutputRouteExpert> referenceClockExport;

    tQIOAttributeMap channelAttributes;
    tAttribute<double> frequency{kPulseFrequency};
    std::optional<tTarskCtrOutputRouteExpert> outputRoute;

  private:
    tAttributeEnum<tSampleTimingType> timingType{kTimingType};
    tAttributeEnum<tAcquisitionType> acquisitionType{kAcquisitionType};
    tAttribute<u64> samples{kSamplesPerChannel};

    tAttributeEnum<tChannelType> channelType{kChannelType};
    tAttribute<i32> outputType{kCounterOutputType};
    tAttribute<tText> text6438{kOption6438};
    tAttributeEnum<tLevel> level4464{kOption4464};
    tAttributeEnum<tFrequencyUnits> units{kPulseFrequencyUnits};
    tAttribute<double> number4470{kOption4470}, number665{kOption665};
};

}
