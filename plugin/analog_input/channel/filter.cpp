/*
 * Gives a channel's filter as its number in the scan list and notes the filter's state in the
 * settings that the task's channels share.
 */
#include "plugin/analog_input/channel/filter.h"

namespace nZVQLX100 {

u32 chooseFilter(std::span<const double> cutoffs, bool isOn, double wantedCutoff) {
    if (!isOn) return 0;
    // With cutoffs of 10 kHz and 40 kHz, 20 kHz gives 2. 50 kHz gives 0, the same as a filter that
    // is off.
    const auto found = std::ranges::find_if(cutoffs, [&](double cutoff) { return cutoff >= wantedCutoff; });
    return found == cutoffs.end() ? 0 : static_cast<u32>(found - cutoffs.begin()) + 1;
}

void tAIFilterSubExpert::initialize(const tInputDevice& device, tQIOAttributeMap& attributes, tStatus2& status) {
    input = device.board.analogInput;
    attributes.addAttributes({&enable, &cutoff}, status);
}

u32 tAIFilterSubExpert::compileFilter(tStatus2& status) {
    return chooseFilter(input->filterCutoffs, isOn(status), cutoff.getActualValue(status));
}

void tAIFilterSubExpert::compileSharedFilter(tInputTaskSettings& shared, tStatus2& status) {
    if (input->conditioning.isMultiplexed)
        requireAgreement(enable, shared.filter, shared.isFirst, tSetBy::userOrExpert, status);
    else
        shared.filter.isSet |= !enable.isDefault();
}

}
