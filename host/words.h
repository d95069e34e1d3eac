#pragma once
// The words that follow a verb. Each is taken once, in any order of options and others; code that finds something wrong
// with them throws a tUsageError.

#include <algorithm>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

class tUsageError : public std::runtime_error {
  public:
    using runtime_error::runtime_error;
};

// Splits "ai0=2.5" at the '='. The form tells the user what is expected: "INPUT=VOLTS".
inline std::pair<std::string, std::string> split(const std::string& word, char mark, const std::string& form) {
    const std::size_t place = word.find(mark);
    if (place == std::string::npos)
        throw tUsageError(std::string("'") + mark + "' is missing in '" + word + "'; expected: " + form);
    return {word.substr(0, place), word.substr(place + 1)};
}

class tWords {
  public:
    tWords(std::vector<std::string> list) : words(std::move(list)) {}

    // Options must be taken first, since their values look like other words.
    bool takeFlag(const std::string& name) {
        options.push_back(name);
        return takeAt(find(name)).has_value();
    }
    std::optional<std::string> takeOption(const std::string& name) {
        const std::size_t place = find(name);
        if (!takeFlag(name)) return {};
        if (auto value = takeAt(place)) return value;
        throw tUsageError(name + " needs a value");
    }

    // An option that is still there is unknown, so it never passes for a name.
    std::optional<std::string> takeNext() {
        if (!words.empty() && words.front().starts_with("--")) end();
        return takeAt(0);
    }
    std::string take(const std::string& what) {
        if (auto word = takeNext()) return *word;
        throw tUsageError(what + " is missing");
    }

    // Refuses words that are left over, so that a request that was understood only in part does nothing.
    void end() const {
        if (words.empty()) return;
        const bool isKnown = std::ranges::count(options, words.front()) != 0;
        throw tUsageError("'" + words.front() + (isKnown ? "' may be given only once" : "' means nothing here"));
    }

  private:
    std::size_t find(const std::string& word) const {
        std::size_t place = 0;
        while (place < words.size() && words[place] != word) ++place;
        return place;
    }
    std::optional<std::string> takeAt(std::size_t place) {
        if (place >= words.size()) return {};
        std::string word = std::move(words[place]);
        words.erase(words.begin() + static_cast<std::ptrdiff_t>(place));
        return word;
    }

    std::vector<std::string> words;
    std::vector<std::string> options; // that the verb has asked for
};
