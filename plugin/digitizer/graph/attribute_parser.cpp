#include "plugin/digitizer/graph/attribute_parser.h"

#include "framework/values/case_folding.h"
#include "plugin/support/text_conversion.h"

#include <algorithm>

namespace nZVHSDE4QLR100 {
namespace {

using tParser = tAutomagicAttributeParser;

auto findName(std::span<const tParser::tEntry> entries, std::string_view name) {
    return std::ranges::find_if(entries, [&](const auto& entry) { return tParser::namesMatch(name, entry.name); });
}

}

std::vector<tParser::tEntry> tParser::parse(std::u16string_view text) {
    const std::string narrow(text.begin(), text.end());
    std::vector<tEntry> entries;
    for (std::size_t start = 0, end = narrow.find(';', 1); end != narrow.npos; end = narrow.find(';', start)) {
        const std::string pair = narrow.substr(start, end - start);
        const std::size_t equals = pair.find('=');
        entries.push_back({pair.substr(0, equals), equals == pair.npos ? "" : pair.substr(equals + 1)});
        start = end + 1;
    }
    return entries;
}

bool tParser::namesMatch(std::string_view first, std::string_view second) {
    return compareCaseInsensitive(widenBytes(first), widenBytes(second)) == 0;
}

bool tParser::hasName(std::span<const tEntry> entries, std::string_view name) {
    return findName(entries, name) != entries.end();
}

u32 tParser::findPair(std::span<const tEntry> entries, std::string_view name, tStatus2& status) {
    const auto found = findName(entries, name);
    if (found == entries.end()) raise(status, kUndefined);
    return status.isFatal() ? 0 : static_cast<u32>(found - entries.begin());
}

}
