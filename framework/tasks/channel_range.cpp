#include "framework/tasks/channel_range.h"

#include "framework/status/always.h"
#include "framework/tasks/measurement_task.h"

namespace nZVMEL200 {
namespace {

constexpr int kMostChannels = 1024;

std::optional<int> toNumber(std::u16string_view digits) {
    if (digits.empty() || digits.size() > 9 || digits.find_first_not_of(u"0123456789") != digits.npos) return {};
    return std::stoi(std::string(digits.begin(), digits.end()));
}

}

std::vector<std::u16string> expandChannelRange(std::u16string_view expression) {
    const std::size_t colon = std::min(expression.rfind(u':'), expression.size());
    const std::u16string_view head = expression.substr(0, colon);
    const std::u16string stem(head.substr(0, head.find_last_not_of(u"0123456789") + 1));
    const auto first = toNumber(head.substr(stem.size()));
    const auto last = toNumber(expression.substr(std::min(colon + 1, expression.size())));
    if (!first || !last || std::abs(*last - *first) >= kMostChannels) return {std::u16string(expression)};

    std::vector<std::u16string> names;
    for (int number = *first;; number += *first < *last ? 1 : -1) {
        names.push_back(stem + toUtf16(std::to_string(number)));
        if (number == *last) return names;
    }
}

std::vector<std::u16string> addChannels(tMeasurementTask& task, std::u16string_view physicalChannels,
                                        std::u16string_view names, tStatus2& status) {
    return guarded(status, [&] {
        const auto physical = expandChannelRange(physicalChannels);
        auto added = expandChannelRange(names.empty() ? physicalChannels : names);
        if (added.size() != physical.size()) raise(status, kOutOfRange, aboutName(names));
        std::size_t count = 0;
        while (count < added.size() && task.addChannel(physical[count], added[count], status)) ++count;
        if (status.isNotFatal()) return added;
        while (count > 0) always(status, [&](tStatus2& own) { task.removeChannel(added[--count], own); });
        added.clear();
        return added;
    });
}

}
