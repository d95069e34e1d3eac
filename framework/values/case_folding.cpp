#include "framework/values/case_folding.h"

#include "framework/values/case_folding_table.h"

#include <algorithm>

namespace {

using namespace nCaseFolding;

// The one unit that this one folds to; 0 when there are several.
char16_t foldToOne(char16_t unit) {
    for (const tRange& range : kRanges) {
        if (unit < range.first) break;
        if (const std::size_t index = unit - range.first; index < range.foldings.size()) return range.foldings[index];
    }
    return unit;
}

// Gives the folding of a text unit by unit.
class tFoldedText {
  public:
    explicit tFoldedText(std::u16string_view text) : rest(text) {}

    bool isInsideUnit() const { return !folded.empty(); }
    bool isDone() const { return folded.empty() && rest.empty(); }
    std::size_t getRestSize() const { return rest.size(); }

    char16_t next() {
        if (folded.empty()) {
            const char16_t unit = rest.front();
            rest.remove_prefix(1);
            const char16_t one = foldToOne(unit);
            if (one != 0 || unit == 0) return one;
            folded = std::ranges::find(kExpansions, unit, &tExpansion::unit)->folding;
        }
        const char16_t unit = folded.front();
        folded.remove_prefix(1);
        return unit;
    }

    // Units that are equal, or become so one by one, need no more than this. Most names have no others.
    friend void skipAlike(tFoldedText& first, tFoldedText& second) {
        const std::size_t length = std::min(first.rest.size(), second.rest.size());
        std::size_t alike = 0;
        for (; alike < length; ++alike) {
            const char16_t a = first.rest[alike], b = second.rest[alike];
            if (a == b) continue;
            const char16_t one = foldToOne(a);
            if (one == 0 || one != foldToOne(b)) break;
        }
        first.rest.remove_prefix(alike);
        second.rest.remove_prefix(alike);
    }

  private:
    std::u16string_view rest;   // not folded yet
    std::u16string_view folded; // what is left of the last unit's folding
};

// Walks both texts up to the first difference of their foldings, which it gives as -1 or 1, or up to the end of one;
// then the result is 0.
i32 walk(tFoldedText& first, tFoldedText& second) {
    for (;;) {
        if (!first.isInsideUnit() && !second.isInsideUnit()) skipAlike(first, second);
        if (first.isDone() || second.isDone()) return 0;
        const char16_t a = first.next(), b = second.next();
        if (a != b) return a < b ? -1 : 1;
    }
}

}

i32 compareCaseInsensitive(std::u16string_view first, std::u16string_view second) {
    if (std::ranges::equal(first, second)) return 0;
    tFoldedText a(first), b(second);
    if (const i32 order = walk(a, b)) return order;
    return i32(b.isDone()) - i32(a.isDone());
}

i64 findCaseInsensitive(std::u16string_view text, std::u16string_view pattern, std::size_t start) {
    if (pattern.empty()) return -1;
    const char16_t head = tFoldedText(pattern).next();
    for (std::size_t at = start; at < text.size(); ++at) {
        if (text[at] != head && tFoldedText(text.substr(at)).next() != head) continue;
        tFoldedText here(text.substr(at)), wanted(pattern);
        if (walk(here, wanted) != 0 || !wanted.isDone()) continue;
        const bool endsInsideFirstUnit = here.isInsideUnit() && here.getRestSize() + 1 == text.size() - at;
        if (!endsInsideFirstUnit) return static_cast<i64>(at);
    }
    return -1;
}
