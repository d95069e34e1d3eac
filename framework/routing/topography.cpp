#include "framework/routing/topography.h"

#include "framework/values/utf.h"

#include <algorithm>
#include <charconv>

DEFINE_IDENTITY(nZVMRU210::iTopography);
DEFINE_IDENTITY(nZVMRU230::iReferenceCountingTopography);

namespace nZVMRU210 {

tTopographyInformation::tTopographyInformation(tNames drivenFromOutside, const tNames& drivenByBoard)
    : destinations(std::move(drivenFromOutside)), all(destinations) {
    all.insert(all.end(), drivenByBoard.begin(), drivenByBoard.end());
    for (tNames* names : {&destinations, &all}) std::sort(names->begin(), names->end());
}

bool tTopographyInformation::hasTerminal(std::u16string_view name, tRouteEnd end) const {
    const tNames& terminals = getTerminals(end);
    return std::binary_search(terminals.begin(), terminals.end(), name, std::less<>());
}

}

namespace nZVMRU230 {
namespace {

using tNames = std::vector<tCaseInsensitiveBasicString>;
constexpr std::string_view kDigits = "0123456789";

// Takes the first group of the word apart and goes on with what each of its choices gives.
bool expand(const std::string& word, tNames& names) {
    if (const auto open = word.find('{'); open != std::string::npos) {
        const auto close = word.find('}', open);
        if (close == std::string::npos) return false;
        for (auto begin = open + 1; begin <= close;) {
            const auto end = std::min(word.find(',', begin), close);
            if (!expand(word.substr(0, open) + word.substr(begin, end - begin) + word.substr(close + 1), names))
                return false;
            begin = end + 1;
        }
        return true;
    }
    if (const auto dots = word.find(".."); dots != std::string::npos) {
        const auto begin = std::string_view(word).substr(0, dots).find_last_not_of(kDigits) + 1;
        const auto end = std::min(word.find_first_not_of(kDigits, dots + 2), word.size());
        u32 first = 0, last = 0;
        if (std::from_chars(&word[begin], &word[dots], first).ec != std::errc() ||
            std::from_chars(&word[dots + 2], word.data() + end, last).ec != std::errc() || last < first)
            return false;
        for (u32 number = first; number <= last; ++number)
            if (!expand(word.substr(0, begin) + std::to_string(number) + word.substr(end), names)) return false;
        return true;
    }
    const std::u16string name = toUtf16(word);
    names.emplace_back(name);
    return word.find('}') == std::string::npos;
}

}

std::unique_ptr<const tTopographyInformation>
tDecompressor::decompressTopography(std::span<const std::string_view> texts, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    tNames drivenFromOutside, drivenByBoard;
    for (const std::string_view text : texts)
        for (std::size_t begin = 0, end = 0; (begin = text.find_first_not_of(' ', end)) != std::string::npos;) {
            end = std::min(text.find(' ', begin), text.size());
            const bool isDriven = text[end - 1] == '>';
            const std::string word(text.substr(begin, end - begin - isDriven));
            if (!expand(word, isDriven ? drivenByBoard : drivenFromOutside)) {
                raise(status, kUndefined);
                return nullptr;
            }
        }
    return std::make_unique<tTopographyInformation>(std::move(drivenFromOutside), drivenByBoard);
}

}
