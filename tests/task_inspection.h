#pragma once
// What a task has reported, and what it hands to the runtime.

#include "framework/runtime/task.h"
#include "framework/status/describe.h"
#include "framework/values/utf.h"
#include "simulation/supervisors/sent_settings.h"
#include "tests/plugin/experts/user_settings.h"

#include <gtest/gtest.h>

inline std::string textOf(const tStatus2& status) { return status.getCode() == 0 ? "" : toUtf8(describe(status)); }

// The last primitive of a task whose settings are of that class; null when it has none.
inline const tTask::tPrimitive* findSettings(const tTask& task, std::string_view className) {
    const tTask::tPrimitive* found = nullptr;
    for (const auto& primitive : task.getPrimitives())
        if (primitive.settings && primitive.settings->className.ends_with(className)) found = &primitive;
    return found;
}

template <class Fields> Fields getSettings(const tTask& task, std::string_view className) {
    const auto* primitive = findSettings(task, className);
    EXPECT_TRUE(primitive) << className;
    tStatus2 status;
    return primitive ? nSimulation::readSettings<Fields>(primitive->settings->bytes, status) : Fields();
}
