#pragma once
// All attributes of a frequency-output task, and the routes that they drive. Its three experts share them.

#include "framework/attributes/catalogue/channel.h"
#include "plugin/digital/frequency_output/output_route_expert.h"
#include "plugin/experts/routes/output_route_expert.h"
#include "plugin/experts/timing/reference_clock_sub_expert.h"

namespace nZVQLX100 {

// The range of the frequency begins at 0, but the generator cannot go that low. Refusals give the generator's limits.
class tFrequencyAttribute final : public tAttribute<double> {
  public:
    tFrequencyAttribute() : tAttribute(kPulseFrequency) {}

    u32 setValue(tAttributeState newState, const double& hertz, tStatus2& status) override;
    tReport describeRefusal(double hertz) const;

    double timebase = 0.0; // in hertz
};

class tTarskCtrAttributeManager {
  public:
    // This is called once, before anything else. The attributes get their defaults from the experts.
    void initialize(iPrimitiveSettingsManager& task, const nZVORB100::tGUID& device, const nBoards::tTimebase& timebase,
                    tStatus2& status);

  private:
    std::unique_ptr<iTerminalUtilities> terminals; // outlives the routes

  public:
    tQIOAttributeMap timingAttributes;
    std::optional<tRefClkSubExpert> referenceClock; // both only on a board that has one
    std::optional<tOutputRouteExpert> referenceClockExport;

    tQIOAttributeMap channelAttributes;
    tFrequencyAttribute frequency;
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
