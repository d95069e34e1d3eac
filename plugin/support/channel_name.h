#pragma once
// Adds the channel to the description of an error.

#include "framework/status/report.h"

// Does nothing without an error, or when its description names a channel or a device already.
inline void addChannelNameToStatus(const std::u16string& channelName, tStatus2& status) {
    if (!status.isFatal()) return;
    tReport report;
    if (const auto* description = status.getDescription()) {
        if (description->find(tReportKey::channelName) || description->find(tReportKey::device)) return;
        for (const auto& item : description->getItems()) report.addReportItem(item.key, item.value);
    }
    status.setDescription(report.onChannel(channelName));
}
