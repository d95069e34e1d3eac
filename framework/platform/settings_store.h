#pragma once
// The settings of the machine: numbers and texts, each under the path of a key and a name, both without regard to case.
// They come from a file that the host names:
//
//   # where the driver is installed
//   [SOFTWARE\Vantrell\CurrentVersion]
//   Path = "/opt/zvqlru/"
//   Retries = 0x10

#include "framework/status/status.h"
#include "framework/values/case_insensitive_string.h"

#include <istream>
#include <map>
#include <optional>
#include <variant>

// While a store lives, its settings are those of the process. Of several, the newest holds, and each may go at any
// time.
class tSettingsStore {
  public:
    // A file that could not be opened gives kCannotOpen; one that cannot be read, or has a line that makes no sense,
    // kSettingsUnreadable. The log names the line.
    tSettingsStore(std::istream& file, tStatus2& status);
    ~tSettingsStore();
    tSettingsStore(const tSettingsStore&) = delete;
    tSettingsStore& operator=(const tSettingsStore&) = delete;

    using tValue = std::variant<u32, std::u16string>;
    const tValue* find(std::u16string_view key, std::u16string_view name) const;

  private:
    bool readLine(std::string_view line);

    using tKey = std::map<tCaseInsensitiveBasicString, tValue, std::less<>>;
    std::map<tCaseInsensitiveBasicString, tKey, std::less<>> keys;
    tKey* current = nullptr; // the key to which the next lines belong
};

// A missing setting is no error and returns nothing; a setting of the other type raises kUndefined.
std::optional<u32> findNumberSetting(std::u16string_view key, std::u16string_view name, tStatus2& status);
std::optional<std::u16string> findTextSetting(std::u16string_view key, std::u16string_view name, tStatus2& status);
