// The options of every verb that makes a task, by which a user reaches all its attributes:
//
//   --set [CHANNEL:]ATTRIBUTE=VALUE    --show [CHANNEL:]ATTRIBUTE
#pragma once

#include "framework/attributes/attribute_info.h"
#include "framework/tasks/measurement_task.h"
#include "host/words.h"

#include <ostream>

class tTaskOptions {
  public:
    static constexpr const char* kUsage = "[--set [CHANNEL:]ATTRIBUTE=VALUE]... [--show [CHANNEL:]ATTRIBUTE]...";

    explicit tTaskOptions(tWords& words);

    // Removes and returns the options that name the channel, because it is in another task.
    tTaskOptions takeChannel(std::u16string_view channel);

    // Sets the values in their order, verifies the task, and prints a line for each attribute that is to be shown.
    void apply(tMeasurementTask& task, std::ostream& shown, tStatus2& status) const;

  private:
    tTaskOptions() = default;

    struct tTarget {
        explicit tTarget(std::string word);
        // Raises kNotAnswered when the task does not have it.
        nZVMEL200::iAttribute* find(tMeasurementTask& task, tStatus2& status) const;

        std::string spelling;
        std::u16string channel; // empty for an attribute of the task
        const tAttributeInfo* info;
    };

    std::vector<std::pair<tTarget, std::string>> settings;
    std::vector<tTarget> queries;
};

// The rate in force; none for a task without a sample clock.
std::optional<double> findClockRate(tMeasurementTask& task, tStatus2& status);
