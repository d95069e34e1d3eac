#pragma once
// Trace lines of the plug-in: the prefix that says where one comes from, and the way to the debugger's output.

#include "framework/types.h"

#include <source_location>
#include <span>
#include <string>
#include <string_view>

namespace nZVQLR100::nZVAVPL000 {

// "[    zvqlru|               module/entry.cpp|0042] ". A long path or line number is shortened to its end.
std::string tracePrefix(const std::source_location& where = std::source_location::current());

class iTraceDestination {
  public:
    virtual ~iTraceDestination() = default;
    virtual void write(std::string_view text) = 0;
    virtual bool isAvailable() const = 0;
    virtual std::string_view getName() const = 0;
    // The words that choose this destination, as a text that ends with a zero and is cut where the buffer ends. The
    // result is the size that a buffer needs for all of it.
    virtual u32 getConfiguration(std::span<char> buffer) const = 0;
};

class tConsoleTraceDestination final : public iTraceDestination {
  public:
    // The debugger takes 511 characters at a time; what is longer is cut.
    void write(std::string_view text) override;
    bool isAvailable() const override { return true; }
    std::string_view getName() const override { return "zvsdbg_printf"; }
    u32 getConfiguration(std::span<char> buffer) const override;
};

// The module's own trace, for debugging the plug-in.
class tTrace {
  public:
    static tTrace& getInstance();
    void writeLine(std::string_view text, const std::source_location& where = std::source_location::current()) {
        destination.write(tracePrefix(where).append(text));
    }

  private:
    tConsoleTraceDestination destination;
};

}
