#pragma once
// How calibrations set the attributes of their tasks. A value that the user has set already is left alone, so that a
// task which is configured again and again stays committed.

#include "framework/status/catalogue/calibration_procedure.h"
#include "framework/status/catalogue/channels.h"
#include "framework/tasks/measurement_task.h"
#include "plugin/support/channel_name.h"

namespace nZVCALPR4QLR100 {

enum class tAttributeScope { channel, timing };

// An empty list of names stands for all channels of the task.
inline tTexts getChannelsOrAll(const tMeasurementTask& task, const tTexts& channels) {
    if (!channels.empty()) return channels;
    const std::vector<std::u16string> all = task.getChannelNames();
    return {all.begin(), all.end()};
}

// Raises kNotAnswered when the task does not have the attribute, kWrongInterface when it is of another type.
template <class T> void setUnlessSet(u32 id, nZVMEL200::iAttribute* found, const T& value, tStatus2& status) {
    if (!found) raise(status, kNotAnswered, about(id));
    auto* const attribute = castToAttribute<tAttribute<T>>(found, status);
    if (attribute && (attribute->getState() != tAttributeState::byUser || attribute->getRequestedValue() != value ||
                      attribute->hasCommittalStrategy()))
        attribute->setValue(tAttributeState::byUser, value, status);
}

// Stops at the first channel that fails, and names it.
template <tAttributeScope scope, class T>
void setAttribute(tMeasurementTask& task, const tTexts& channels, u32 id, const T& value, tStatus2& status) {
    guarded(status, [&] {
        if constexpr (scope == tAttributeScope::timing)
            setUnlessSet(id, task.getAttribute(id, status), value, status);
        else
            for (const tText& channel : getChannelsOrAll(task, channels)) {
                setUnlessSet(id, task.getAttribute(id, channel, status), value, status);
                if (status.isFatal()) return addChannelNameToStatus(channel, status);
            }
    });
}

// The cache holds what was set last. Raises kAttributeNotSupported when the container does not have the attribute.
template <class T> void setTaskAttribute(nZVMEL200::iAttributeProvider& container, tAttributeID<T> id, const T& value,
                                         std::optional<T>& cache, tStatus2& status) {
    if (cache == value) return;
    guarded(status, [&] {
        auto* const attribute = container.getAttribute(id, status);
        if (!attribute) raise(status, kAttributeNotSupported, about(id));
        setUnlessSet(id, attribute, value, status);
        if (status.isNotFatal()) cache = value;
    });
}

// The actual value, after a verify. Channels that disagree give kNamedChannelsDisagree, or kTaskChannelsDisagree when
// none was named.
template <class T>
T getChannelAttribute(tMeasurementTask& task, const tTexts& channels, tAttributeID<T> id, tStatus2& status) {
    task.verify(status);
    return guarded(status, [&] {
        std::optional<T> first;
        for (const tText& channel : getChannelsOrAll(task, channels)) {
            const T value = task.get(id, channel, status);
            if (!first) first = value;
            if (value != *first)
                raise(status, channels.empty() ? kTaskChannelsDisagree : kNamedChannelsDisagree, about(id));
        }
        if (!first) raise(status, kNotAnswered, about(id));
        return status.isFatal() ? T() : *first;
    });
}

}
