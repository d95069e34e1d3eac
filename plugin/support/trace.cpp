#include "plugin/support/trace.h"

#include "framework/platform/log.h"

namespace nZVQLR100::nZVAVPL000 {
namespace {

// The last characters of a text, after as much padding as it takes.
std::string fit(std::string_view text, std::size_t width, char padding) {
    if (text.size() > width) text.remove_prefix(text.size() - width);
    return std::string(width - text.size(), padding).append(text);
}

}

std::string tracePrefix(const std::source_location& where) {
    return '[' + fit("zvqlru", 10, ' ') + '|' + fit(where.file_name(), 32, ' ') + '|' +
           fit(std::to_string(where.line()), 4, '0') + "] ";
}

void tConsoleTraceDestination::write(std::string_view text) {
    writeLogLine(tLogChannel::debugger, text.substr(0, 511));
}

u32 tConsoleTraceDestination::getConfiguration(std::span<char> buffer) const {
    constexpr std::string_view words = " --destination avpl";
    if (!buffer.empty()) buffer[words.copy(buffer.data(), buffer.size() - 1)] = '\0';
    return words.size() + 1;
}

tTrace& tTrace::getInstance() {
    static tTrace trace;
    return trace;
}

}
