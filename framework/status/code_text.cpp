#include "framework/status/code_text.h"

#include <algorithm>
#include <vector>

namespace {

constinit std::vector<tCodeInfo> codes;

bool add(i32 code, std::u16string_view sentence) {
    codes.push_back({code, sentence});
    return true;
}

// Each line of the catalogue adds itself when the library is loaded. A name that stands twice does not compile.
#define STATUS_CODE(name, number, sentence) const bool name = add(number, u"" sentence)
#include "framework_status_catalogue.h"

}

std::span<const tCodeInfo> getAllCodes() { return codes; }

std::u16string_view textOfCode(i32 code) {
    if (code == 0) return u"No error";
    const auto found = std::ranges::find(codes, code, &tCodeInfo::code);
    if (found != codes.end()) return found->sentence;
    return code < 0 ? u"The operation failed" : u"The operation ended with a warning";
}
