#include "plugin/digitizer/experts/scope_channels.h"

#include "framework/status/catalogue/digitizer_experts.h"
#include "framework/status/report.h"
#include "framework/values/case_folding.h"

namespace nZVQLX100 {

u32 getScopeChannelIndex(std::u16string_view channelName, tStatus2& status) {
    constexpr std::u16string_view kNames[]{u"scopeCh0", u"scopeCh1"};
    if (status.isFatal()) return 0;
    for (u32 index = 0; index < std::size(kNames); ++index)
        if (compareCaseInsensitive(channelName, kNames[index]) == 0) return index;
    raise(status, kUnknownDigitizerChannel, tReport().add(tReportKey::physicalChannel, channelName));
    return 0;
}

}
