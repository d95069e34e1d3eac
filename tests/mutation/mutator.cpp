#include "tests/mutation/mutator.h"

#include <algorithm>
#include <array>
#include <bit>
#include <limits>

namespace {

template <class T> tMutator::tBytes bytesOf(T number) {
    const auto bytes = std::bit_cast<std::array<u8, sizeof(T)>>(number);
    return {bytes.begin(), bytes.end()};
}

template <class T, class Limits = std::numeric_limits<T>> constexpr T kExtremeReals[]{0,
                                                                                      1,
                                                                                      T(1e-9),
                                                                                      T(1e-30),
                                                                                      32768,
                                                                                      T(1e10),
                                                                                      T(1e19),
                                                                                      Limits::denorm_min(),
                                                                                      Limits::min(),
                                                                                      Limits::max(),
                                                                                      Limits::infinity(),
                                                                                      Limits::quiet_NaN()};

// clang-format off
constexpr std::u16string_view kTokens[]{
    u";", u"=", u"/", u"//", u",", u":", u"-", u"+", u".", u" ", u"\\", u"%s%n", {u"\0", 1}, u"\xD800", u"\xDC00",
    u"\xFFFF", u"\x013B", u"\x00DF", u"nan", u"inf", u"-inf", u"1e308", u"1e999", u"1e-320", u"0x", u"0", u"-1", u"255",
    u"65536", u"2147483648", u"4294967295", u"99999999999999999999"};
// clang-format on

}

// A real number, or a whole one next to a power of two.
tMutator::tBytes tMutator::makeNumber() {
    const int sign = oneIn(3) ? -1 : 1;
    if (oneIn(4)) return bytesOf(sign * pick(kExtremeReals<float>));
    if (oneIn(4)) return bytesOf(sign * pick(kExtremeReals<double>));
    const std::size_t size = std::size_t{1} << below(4);
    const u64 power = u64{1} << (oneIn(3) ? 8 * size - 1 : below(oneIn(2) ? 4 : 8 * size));
    tBytes bytes = bytesOf(static_cast<u64>(sign) * (power + below(3) - 1));
    bytes.resize(size);
    return bytes;
}

void tMutator::overwriteOnce(std::span<u8> bytes, std::size_t alignment) {
    if (bytes.empty()) return;
    const std::size_t at = below(bytes.size());
    const std::span<u8> field = bytes.subspan(at - at % alignment);
    tBytes content;
    switch (below(8)) {
    case 0:
    case 1: bytes[at] ^= static_cast<u8>(1 << below(8)); return;
    case 2: bytes[at] = static_cast<u8>(random()); return;
    case 3: // erased, or taken from another place
        content.assign(bytes.begin() + below(bytes.size()), bytes.end());
        content.resize(1 + below(32));
        if (oneIn(2)) std::ranges::fill(content, oneIn(2) ? 0 : 0xFF);
        break;
    default:
        content = makeNumber();
        if (oneIn(4)) std::ranges::reverse(content);
    }
    std::copy_n(content.begin(), std::min(content.size(), field.size()), field.begin());
}

void tMutator::overwrite(std::span<u8> bytes, std::size_t alignment) {
    for (std::size_t left = chooseCount(); left > 0; --left) overwriteOnce(bytes, alignment);
}

template <class List> void tMutator::resize(List& list, const List& donor) {
    const std::size_t at = below(list.size() + 1);
    if (oneIn(4)) return list.resize(at);
    if (oneIn(3)) return void(list.erase(list.begin() + at, list.begin() + at + below(list.size() - at + 1)));
    const List source = oneIn(2) ? list : donor;
    const std::size_t first = below(source.size() + 1), count = below(source.size() - first + 1);
    if (oneIn(3)) list.resize(at);
    for (std::size_t copies = oneIn(8) ? 40 : 1; copies > 0 && list.size() < 20'000; --copies)
        list.insert(list.begin() + at, source.begin() + first, source.begin() + first + count);
}

tMutator::tBytes tMutator::mutate(tBytes bytes, const tBytes& donor, std::size_t alignment) {
    for (std::size_t left = chooseCount(); left > 0; --left)
        oneIn(5) ? resize(bytes, donor) : overwriteOnce(bytes, alignment);
    return bytes;
}

std::u16string tMutator::mutate(std::u16string text, const std::u16string& donor) {
    for (std::size_t left = chooseCount(); left > 0; --left) {
        const std::size_t at = below(text.size() + 1);
        const std::size_t number = std::min(text.find_first_of(u"0123456789", at), text.size());
        const std::u16string_view token = pick(kTokens);
        switch (below(5)) {
        case 0: resize(text, donor); break;
        case 1: text.insert(at, token); break;
        case 2:
            if (at < text.size()) text[at] ^= static_cast<char16_t>(1 << below(16));
            break;
        default: text.replace(number, text.find_first_not_of(u"0123456789.e-", number) - number, token);
        }
    }
    return text;
}
