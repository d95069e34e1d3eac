#include "framework/platform/code_pages.h"

#include <algorithm>
#include <bit>
#include <cerrno>
#include <iconv.h>

namespace {

constexpr const char* kUtf16 = std::endian::native == std::endian::little ? "UTF-16LE" : "UTF-16BE";

const char* nameOf(u32 codePage) {
    switch (codePage) {
    case kSystemCodePage: return "UTF-8";
    case 1252: return "CP1252";
    case 932: return "CP932";
    case 949: return "CP949";
    case 936: return "CP936";
    default: return nullptr;
    }
}

bool startsWithPair(std::string_view) { return false; }
bool startsWithPair(std::u16string_view text) {
    return text.size() > 1 && text[0] >> 10 == 0x36 && text[1] >> 10 == 0x37;
}

class tConverter {
  public:
    tConverter(const char* to, const char* from) : handle(iconv_open(to, from)) {}
    ~tConverter() {
        if (isOpen()) iconv_close(handle);
    }
    tConverter(const tConverter&) = delete;
    tConverter& operator=(const tConverter&) = delete;

    template <class To, class From> std::optional<To> convert(From text) {
        constexpr auto substitute =
            static_cast<typename To::value_type>(std::is_same_v<To, std::string> ? '?' : 0xFFFD);
        if (!isOpen()) return {};
        To result;
        auto* in = const_cast<char*>(reinterpret_cast<const char*>(text.data()));
        std::size_t inLeft = text.size() * sizeof text[0];
        std::size_t done = 0; // bytes of the result
        do {
            result.resize(result.size() + inLeft + 4); // one more round is rare, and each has space for a character
            char* const start = reinterpret_cast<char*>(result.data());
            char* out = start + done;
            std::size_t outLeft = result.size() * sizeof result[0] - done;
            const std::size_t outcome = iconv(handle, &in, &inLeft, &out, &outLeft);
            done = static_cast<std::size_t>(out - start);
            if (outcome != static_cast<std::size_t>(-1) || errno == E2BIG) continue;
            // A character that one side lacks is substituted; both halves of a surrogate pair are one character.
            const From rest = text.substr(text.size() - inLeft / sizeof text[0]);
            const std::size_t skipped = (startsWithPair(rest) ? 2 : 1) * sizeof text[0];
            in += skipped, inLeft -= skipped;
            result.resize(done / sizeof result[0]);
            result.push_back(substitute);
            done += sizeof result[0];
        } while (inLeft > 0);
        result.resize(done / sizeof result[0]);
        return result;
    }

  private:
    bool isOpen() const { return handle != reinterpret_cast<iconv_t>(-1); }

    iconv_t handle;
};

// ASCII is the same in all of these code pages, and most names hold nothing else.
template <class To, class From> std::optional<To> convert(From text, const char* to, const char* from) {
    if (!to || !from) return {};
    if (std::all_of(text.begin(), text.end(), [](auto unit) { return unit >= 0 && unit < 0x80; }))
        return To(text.begin(), text.end());
    return tConverter(to, from).convert<To>(text);
}

}

std::optional<std::u16string> convertToUtf16(std::string_view text, u32 codePage) {
    return convert<std::u16string>(text, kUtf16, nameOf(codePage));
}

std::optional<std::string> convertFromUtf16(std::u16string_view text, u32 codePage) {
    return convert<std::string>(text, nameOf(codePage), kUtf16);
}
