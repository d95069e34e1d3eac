#include "host/name_lists.h"

#include <algorithm>

namespace {

std::string kindOf(const std::string& name) { return name.substr(0, name.find_last_not_of("0123456789") + 1); }

}

std::string join(const std::vector<std::string>& names) {
    std::string text;
    for (const std::string& name : names) text += (text.empty() ? "" : ", ") + name;
    return names.empty() ? "none" : text;
}

std::string joinRanges(const std::vector<std::string>& channels) {
    std::vector<std::string> ranges;
    for (auto first = channels.begin(); first != channels.end();) {
        const auto end = std::find_if(first, channels.end(),
                                      [&](const std::string& name) { return kindOf(name) != kindOf(*first); });
        ranges.push_back(end - first == 1 ? *first : *first + " to " + end[-1]);
        first = end;
    }
    return join(ranges);
}
