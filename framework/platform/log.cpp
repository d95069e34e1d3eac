#include "framework/platform/log.h"

#include <cstdio>
#include <mutex>
#include <utility>
#include <vector>

namespace {

struct tSinks {
    std::recursive_mutex lock;                                     // a sink may log itself
    std::vector<std::pair<const tLogCapture*, tLogSink>> captures; // the newest is the last one
};

tSinks& getSinks() {
    static tSinks& sinks = *new tSinks; // never destroyed: a task may be a global object
    return sinks;
}

}

tLogCapture::tLogCapture(tLogSink sink) {
    tSinks& sinks = getSinks();
    const std::lock_guard guard(sinks.lock);
    sinks.captures.emplace_back(this, std::move(sink));
}

tLogCapture::~tLogCapture() {
    tSinks& sinks = getSinks();
    const std::lock_guard guard(sinks.lock);
    std::erase_if(sinks.captures, [this](const auto& known) { return known.first == this; });
}

void writeLogLine(tLogChannel channel, std::string_view text) {
    tSinks& sinks = getSinks();
    const std::lock_guard guard(sinks.lock);
    if (!sinks.captures.empty())
        sinks.captures.back().second({channel, std::string(text)});
    else if (channel == tLogChannel::log)
        std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
}

void pkgModulePackageEventLog(u32 event, std::string_view moduleFile, std::string_view buildText,
                              std::string_view hookName, const void* hook) {
    char address[32];
    std::snprintf(address, sizeof address, "%p", hook);
    std::string text = std::to_string(event);
    for (const std::string_view part : {moduleFile, buildText, hookName, std::string_view(address)})
        (text += ' ') += part;
    writeLogLine(tLogChannel::packageEvent, text);
}

void _vplLogEvent(std::string_view category, u32 level, std::string_view sourceFile, u32 line, std::string_view text) {
    std::string shown = "[";
    ((shown += category) += ' ') += std::to_string(level);
    ((((shown += "] ") += sourceFile) += '(') += std::to_string(line)) += "): ";
    writeLogLine(tLogChannel::log, shown += text);
}
