#pragma once
// What libraries say about themselves: package events around their loading, log lines, trace lines and debugger output.
// Everything goes into one sink that a host or a test can take over.

#include "framework/types.h"

#include <functional>
#include <string>
#include <string_view>

enum class tLogChannel { packageEvent, log, trace, debugger };

struct tLogLine {
    tLogChannel channel;
    std::string text;
};

using tLogSink = std::function<void(const tLogLine&)>;

// Hands every line to the sink for as long as this object lives. Of several, the newest gets them, and each may go at
// any time, but not from its own sink. Without a sink, log lines go to standard error and the others are dropped.
class tLogCapture {
  public:
    explicit tLogCapture(tLogSink sink);
    ~tLogCapture();
    tLogCapture(const tLogCapture&) = delete;
    tLogCapture& operator=(const tLogCapture&) = delete;
};

void writeLogLine(tLogChannel channel, std::string_view text);

// Logs that a module is being loaded (events 0 and 2) or unloaded (3 and 1); the hook is the function that its entry
// drives.
void pkgModulePackageEventLog(u32 event, std::string_view moduleFile, std::string_view buildText,
                              std::string_view hookName, const void* hook);

// A line of the platform's log: "[ssUser 10] source(84): text".
void _vplLogEvent(std::string_view category, u32 level, std::string_view sourceFile, u32 line, std::string_view text);
