#pragma once
// The lowpass filter of a channel.

#include "framework/attributes/attribute.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "plugin/analog_input/input_device.h"
#include "plugin/analog_input/task_settings.h"
#include "plugin/experts/attribute_map.h"

namespace nZVQLX100 {

// Chooses the filter with the lowest cutoff that passes the wanted frequencies, and returns its number in the scan
// list: from 1, and 0 for no filter. The cutoffs are in ascending order.
u32 chooseFilter(std::span<const double> cutoffs, bool isOn, double wantedCutoff);

class tAIFilterSubExpert {
  public:
    void initialize(const tInputDevice& device, tQIOAttributeMap& attributes, tStatus2& status);

    bool hasChanged() const { return enable.hasChanged() || cutoff.hasChanged(); }
    bool isOn(tStatus2& status) { return enable.getActualValue(status) != 0; }
    u32 compileFilter(tStatus2& status);
    // On boards where one filter serves all channels, raises kChannelsDiffer when they disagree on whether it is on.
    void compileSharedFilter(tInputTaskSettings& shared, tStatus2& status);

  private:
    const nBoards::tAnalogInput* input = nullptr;
    tAttribute<u32> enable{kFilterEnable};
    tAttribute<double> cutoff{kFilterCutoff};
};

}
