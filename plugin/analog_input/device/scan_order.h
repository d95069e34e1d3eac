#pragma once
// In which order channels are scanned, and how many of them share an entry of the board's scan list.

#include "framework/types.h"

#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace nZVQLX100 {

// Accessories that are connected to each other are scanned one after the other.
struct tScanLink {
    std::u16string_view key, predecessor; // an empty predecessor: the first one, or one that stands alone
};

// Returns the channels' present indices in their new order. A channel without an accessory has no link and keeps its
// place. A channel that does not follow its predecessor is moved behind it, or to the end when there is none.
std::vector<std::size_t> chainByAccessories(std::span<const std::optional<tScanLink>> channels);

// Neighbours that are set alike can share an entry, if all entries stand for the same number of channels. Gives that
// number. The function tells whether the channel at a place is like the next one.
u32 findGroupingPeriod(u32 channels, const std::function<bool(u32)>& isLikeNext);

}
