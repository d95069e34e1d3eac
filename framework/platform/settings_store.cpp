#include "framework/platform/settings_store.h"

#include "framework/platform/code_pages.h"
#include "framework/platform/log.h"
#include "framework/status/catalogue/platform.h"
#include "framework/status/report.h"

#include <charconv>
#include <mutex>
#include <vector>

namespace {

std::mutex lock;
std::vector<const tSettingsStore*> stores; // the newest is the last one

std::string_view trim(std::string_view text) {
    constexpr const char* blanks = " \t\r";
    const std::size_t first = text.find_first_not_of(blanks);
    return first == text.npos ? "" : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

std::optional<u32> parseNumber(std::string_view digits) {
    const bool isHexadecimal = digits.starts_with("0x");
    if (isHexadecimal) digits.remove_prefix(2);
    u32 number = 0;
    const char* const end = digits.data() + digits.size();
    const auto [stop, error] = std::from_chars(digits.data(), end, number, isHexadecimal ? 16 : 10);
    if (error != std::errc() || stop != end) return {};
    return number;
}

// Malformed text is refused: a path or a password must not come out changed.
std::optional<std::u16string> parseText(std::string_view text) {
    auto converted = convertToUtf16(text, kSystemCodePage);
    return converted && convertFromUtf16(*converted, kSystemCodePage) == text ? converted : std::nullopt;
}

std::optional<tSettingsStore::tValue> parseValue(std::string_view text) {
    if (text.size() >= 2 && text.front() == '"' && text.back() == '"')
        return parseText(text.substr(1, text.size() - 2));
    return parseNumber(text);
}

template <class T> std::optional<T> findSetting(std::u16string_view key, std::u16string_view name, tStatus2& status) {
    if (status.isFatal()) return {};
    {
        const std::lock_guard guard(lock); // another thread may destroy the store
        const tSettingsStore::tValue* const value = stores.empty() ? nullptr : stores.back()->find(key, name);
        if (!value) return {};
        if (const T* const wanted = std::get_if<T>(value)) return *wanted;
    }
    raise(status, kUndefined, aboutName(name));
    return {};
}

}

tSettingsStore::tSettingsStore(std::istream& file, tStatus2& status) {
    if (!file) raise(status, kCannotOpen);
    std::string line;
    for (u32 number = 1; status.isNotFatal() && std::getline(file, line); ++number) {
        if (readLine(trim(line))) continue;
        // without the line itself, which may hold a password
        _vplLogEvent("ssSettings", 10, __FILE__, __LINE__, "line " + std::to_string(number) + " is no setting");
        raise(status, kSettingsUnreadable);
    }
    if (file.bad()) raise(status, kSettingsUnreadable);
    const std::lock_guard guard(lock);
    stores.push_back(this); // only now: whatever is above may throw
}

tSettingsStore::~tSettingsStore() {
    const std::lock_guard guard(lock);
    std::erase(stores, this);
}

bool tSettingsStore::readLine(std::string_view line) {
    if (line.empty() || line.front() == '#') return true;
    if (line.front() == '[' && line.back() == ']') {
        const auto key = parseText(line.substr(1, line.size() - 2));
        if (key) current = &keys[*key];
        return key.has_value();
    }
    const std::size_t sign = line.find('=');
    if (sign == line.npos || !current) return false;
    const auto name = parseText(trim(line.substr(0, sign)));
    const auto value = parseValue(trim(line.substr(sign + 1)));
    if (name && value) (*current)[*name] = *value;
    return name && value;
}

const tSettingsStore::tValue* tSettingsStore::find(std::u16string_view key, std::u16string_view name) const {
    const auto foundKey = keys.find(key);
    if (foundKey == keys.end()) return nullptr;
    const auto found = foundKey->second.find(name);
    return found == foundKey->second.end() ? nullptr : &found->second;
}

std::optional<u32> findNumberSetting(std::u16string_view key, std::u16string_view name, tStatus2& status) {
    return findSetting<u32>(key, name, status);
}

std::optional<std::u16string> findTextSetting(std::u16string_view key, std::u16string_view name, tStatus2& status) {
    return findSetting<std::u16string>(key, name, status);
}
