#include "plugin/analog_input/device/scan_order.h"

#include <deque>
#include <numeric>
#include <unordered_map>

namespace nZVQLX100 {

std::vector<std::size_t> chainByAccessories(std::span<const std::optional<tScanLink>> channels) {
    std::vector<std::size_t> staying, moving;
    std::unordered_map<std::u16string_view, std::deque<std::size_t>> followers; // of a key, out of those that move
    std::u16string_view last;
    for (std::size_t i = 0; i < channels.size(); ++i) {
        const auto& link = channels[i];
        if (link && !link->predecessor.empty() && link->predecessor != last) {
            moving.push_back(i);
            followers[link->predecessor].push_back(i);
            continue;
        }
        staying.push_back(i);
        if (link) last = link->key;
    }

    std::vector<std::size_t> order;
    std::vector<bool> isPlaced(channels.size());
    const auto place = [&](std::size_t channel) {
        order.push_back(channel);
        isPlaced[channel] = true;
    };
    for (std::size_t channel : staying) {
        place(channel);
        while (channels[channel]) {
            const auto next = followers.find(channels[channel]->key);
            if (next == followers.end() || next->second.empty()) break;
            channel = next->second.front();
            next->second.pop_front();
            place(channel);
        }
    }
    for (const std::size_t channel : moving)
        if (!isPlaced[channel]) place(channel);
    return order;
}

u32 findGroupingPeriod(u32 channels, const std::function<bool(u32)>& isLikeNext) {
    u32 period = 0, run = 0;
    for (u32 i = 0; i < channels && period != 1; ++i) {
        ++run;
        if (i + 1 < channels && isLikeNext(i)) continue;
        period = std::gcd(period, run);
        run = 0;
    }
    return period;
}

}
