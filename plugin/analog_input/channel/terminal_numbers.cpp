#include "plugin/analog_input/channel/terminal_numbers.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/status/report.h"
#include "framework/values/case_folding.h"

#include <algorithm>

namespace nZVQLX100 {
namespace {

namespace nTerminal = nBoards::nTerminal;

u32 getSecondTerminal(const nBoards::tAnalogInput& input, const nBoards::tInputChannel& channel,
                      tTerminalConfiguration configuration) {
    if (channel.secondTerminal != nTerminal::byWiring) return channel.secondTerminal;
    switch (configuration) {
    case tTerminalConfiguration::senseReferenced: return channel.senseTerminal;
    case tTerminalConfiguration::groundReferenced: return nTerminal::ground;
    default: return channel.getFirstTerminal() + input.pairDistance;
    }
}

}

tTerminalNumbers computeTerminalNumbers(const nBoards::tAnalogInput& input, const nBoards::tInputChannel& channel,
                                        tTerminalConfiguration configuration, std::u16string_view inputSource,
                                        tStatus2& status) {
    if (status.isFatal()) return {};
    const tTerminalNumbers outside{channel.getFirstTerminal(), getSecondTerminal(input, channel, configuration)};
    const auto sources = input.conditioning.sources;
    if (sources.empty()) return outside;
    const auto source = std::ranges::find_if(
        sources, [&](const auto& known) { return compareCaseInsensitive(known.name, inputSource) == 0; });
    if (source == sources.end()) {
        raise(status, kUndefined, about(kInputSource).refused(std::u16string(inputSource)));
        return {};
    }
    const bool takesPlace = source->firstTerminal != nTerminal::none || source->secondTerminal != nTerminal::none;
    return takesPlace ? tTerminalNumbers{source->firstTerminal, source->secondTerminal} : outside;
}

}
