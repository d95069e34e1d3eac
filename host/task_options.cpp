#include "host/task_options.h"

#include "framework/attributes/catalogue/reading.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/values/utf.h"
#include "host/name_lists.h"
#include "host/numbers.h"

#include <sstream>
#include <utility>

namespace {

using tKind = tAttributeInfo::tKind;

// Calls the function with a default value of the attribute's type.
template <class Function> void withTypeOf(const tAttributeInfo& info, Function function) {
    switch (info.kind) {
    case tKind::enumerated:
    case tKind::signed32: return info.isList ? function(tIntegers()) : function(i32());
    case tKind::unsigned32: return function(u32());
    case tKind::unsigned64: return function(u64());
    case tKind::real: return info.isList ? function(tNumbers()) : function(double());
    case tKind::text: return info.isList ? function(tTexts()) : function(tText());
    case tKind::none: throw tUsageError("The attribute " + info.name + " is reserved, and has no value");
    }
}

std::string listChannels(tMeasurementTask& task) {
    std::vector<std::string> names;
    for (const std::u16string& name : task.getChannelNames()) names.push_back(toUtf8(name));
    return join(names);
}

std::string describeValues(const tAttributeInfo& info) {
    if (info.kind == tKind::real) return "a number";
    if (info.kind == tKind::unsigned32) return "a whole number from 0 to 4294967295";
    if (info.kind == tKind::unsigned64) return "a whole number, 0 or more";
    std::string names;
    for (const auto& value : info.values) (names += value.name) += ", ";
    return names.empty() ? "a whole number" : names + "or the number of a value";
}

template <class T> void parse(const tAttributeInfo& info, const std::string& word, T& value) {
    std::optional<T> parsed;
    if constexpr (std::is_integral_v<T>)
        parsed = findInteger<T>(word);
    else
        parsed = findNumber(word);
    if constexpr (std::is_same_v<T, i32>)
        if (!parsed) parsed = info.findValue(word);
    if (!parsed)
        throw tUsageError("'" + word + "' is no value of " + info.name + "; expected: " + describeValues(info));
    value = *parsed;
}
void parse(const tAttributeInfo&, const std::string& word, tText& text) { text = toUtf16(word); }
template <class T> void parse(const tAttributeInfo& info, const std::string& word, std::vector<T>& list) {
    if (word.empty()) return;
    std::istringstream entries(word + ',');
    for (std::string entry; std::getline(entries, entry, ',');) parse(info, entry, list.emplace_back());
}

template <class T> void print(const tAttributeInfo&, const T& value, std::ostream& out) { out << value; }
void print(const tAttributeInfo&, const tText& text, std::ostream& out) { out << toUtf8(text); }
void print(const tAttributeInfo& info, i32 value, std::ostream& out) {
    const std::string name = info.nameOf(value);
    out << name;
    if (name != std::to_string(value)) out << " (" << value << ')';
}
template <class T> void print(const tAttributeInfo& info, const std::vector<T>& list, std::ostream& out) {
    const char* separator = "";
    for (const T& entry : list) print(info, entry, out << std::exchange(separator, ","));
}

}

tTaskOptions::tTarget::tTarget(std::string word) : spelling(std::move(word)) {
    const std::size_t colon = spelling.rfind(':');
    if (colon != std::string::npos) channel = toUtf16(spelling.substr(0, colon));
    const std::string attribute = spelling.substr(colon + 1);
    const auto number = findInteger<u32>(attribute);
    info = number ? findAttribute(*number) : findAttribute(attribute);
    if (!info)
        throw tUsageError("'" + attribute +
                          "' is no attribute; expected: a name or a number from framework/attributes/catalogue, such "
                          "as sampleClockRate or 4932");
}

nZVMEL200::iAttribute* tTaskOptions::tTarget::find(tMeasurementTask& task, tStatus2& status) const {
    if (status.isFatal()) return nullptr;
    // A line of a digital channel has attributes under its own name.
    if (!channel.empty() && !task.getChannelExpert(channel, status) &&
        !task.getAttribute(info->number, channel, status))
        throw tUsageError("'" + toUtf8(channel) + "' is no channel of the task; expected: " + listChannels(task));
    auto* const ofTask = task.getAttribute(info->number, status);
    if (auto* found = channel.empty() ? ofTask : task.getAttribute(info->number, channel, status)) return found;
    if (ofTask)
        throw tUsageError(info->name + " is an attribute of the task; expected: " + info->name + " without a channel");
    if (channel.empty())
        for (const std::u16string& name : task.getChannelNames())
            if (task.getAttribute(info->number, name, status))
                throw tUsageError(info->name + " is an attribute of a channel; expected: " + toUtf8(name) + ':' +
                                  spelling);
    raise(status, kNotAnswered, about(info->number));
    return nullptr;
}

std::optional<double> findClockRate(tMeasurementTask& task, tStatus2& status) {
    if (!task.getAttribute(kTimingType, status) || task.get(kTimingType, status) != tSampleTimingType::sampleClock)
        return {};
    return task.get(kSampleClockRate, status);
}

tTaskOptions::tTaskOptions(tWords& words) {
    while (const auto setting = words.takeOption("--set")) {
        const auto& target = settings.emplace_back(split(*setting, '=', "[CHANNEL:]ATTRIBUTE=VALUE")).first;
        if (target.info->number == kChannelsToRead.number || target.info->number == kReadTimeout.number)
            throw tUsageError(target.info->name +
                              " has no effect here: ./run reads every channel, and has a timeout of its own");
    }
    while (const auto query = words.takeOption("--show")) queries.emplace_back(*query);
}

tTaskOptions tTaskOptions::takeChannel(std::u16string_view channel) {
    const auto isMeant = [&](const tTarget& target) { return compareCaseInsensitive(target.channel, channel) == 0; };
    const auto isSet = [&](const auto& setting) { return isMeant(setting.first); };
    tTaskOptions taken;
    std::ranges::copy_if(settings, std::back_inserter(taken.settings), isSet);
    std::ranges::copy_if(queries, std::back_inserter(taken.queries), isMeant);
    std::erase_if(settings, isSet);
    std::erase_if(queries, isMeant);
    return taken;
}

void tTaskOptions::apply(tMeasurementTask& task, std::ostream& shown, tStatus2& status) const {
    for (const auto& [target, word] : settings)
        withTypeOf(*target.info, [&](auto value) {
            parse(*target.info, word, value);
            if (!target.find(task, status)) return;
            if (target.channel.empty())
                task.set(target.info->number, value, status);
            else
                task.set(target.info->number, target.channel, value, status);
        });
    task.verify(status);

    std::ostringstream lines;
    lines.precision(9);
    for (const tTarget& target : queries)
        withTypeOf(*target.info, [&]<class T>(const T&) {
            const T value = getActualValue(tAttributeID<T>{target.info->number}, target.find(task, status), status);
            print(*target.info, value, lines << target.spelling << " = ");
            lines << '\n';
        });
    if (status.isNotFatal()) shown << lines.str();
}
