#pragma once
// Lists of names as people read them.

#include <string>
#include <vector>

// Gives "ai0, ai5", or "none" for an empty list.
std::string join(const std::vector<std::string>& names);

// Channels of one kind differ in the number behind their name, and are told as a range: "ai0 to ai15, freqout".
std::string joinRanges(const std::vector<std::string>& channels);
