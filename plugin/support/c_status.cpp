#include "plugin/support/c_status.h"

#include <algorithm>
#include <string>

namespace {

template <std::size_t size> void copyText(std::string_view text, char (&field)[size]) {
    std::ranges::fill(field, '\0');
    std::ranges::copy(text.substr(0, size - 1), field);
}

bool hasOrigin(const tCStatusBlock& block) { return block.size >= sizeof(tCStatusBlock); }

}

bool setCStatus(tCStatusBlock& block, i32 code, std::string_view component, std::string_view sourceFile, u32 line) {
    const i32 before = block.code;
    mergeCode(block.code, code);
    if (block.code == before) return false;
    if (!hasOrigin(block)) return true;
    copyText(component, block.component);
    if (sourceFile.size() < sizeof block.sourceFile) {
        copyText(sourceFile, block.sourceFile);
    } else {
        constexpr std::size_t end = 49;
        std::string shortened(sourceFile.substr(0, end));
        ((shortened += "..") += sourceFile.substr(sourceFile.size() - end));
        copyText(shortened, block.sourceFile);
    }
    block.line = line;
    block.extension = 0;
    return true;
}

tCStatusBlock toCStatus(const tStatus2& status) {
    tCStatusBlock block;
    setCStatus(block, status.getCode(), status.getComponent(), status.getSourceFile(), status.getLine());
    return block;
}

void mergeCStatus(tStatus2& status, const tCStatusBlock& block) {
    if (hasOrigin(block))
        status.store(block.code, block.component, block.sourceFile, block.line, nullptr);
    else
        status.store(block.code, {}, {}, 0, nullptr);
}
