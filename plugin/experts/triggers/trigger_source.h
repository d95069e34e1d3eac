#pragma once
// The signal that the comparator behind analog triggers watches: a channel of the task, or a terminal.

#include "framework/attributes/catalogue/common_values.h"
#include "framework/experts/channel_expert.h"
#include "plugin/support/f64k.h"

namespace nZVQLX100 {

struct tTriggerSource {
    f64kRange range; // volts
    // For a channel alone; without a scaler its user thinks in volts, too.
    nZVMEL200::iChannelExpertScaler* scaler = nullptr;
    std::u16string channelName = {};
    u32 channelIndex = 0; // in the scan
    tCoupling coupling = tCoupling::dc;

    // What the scale cannot convert is not a number, and so in no range.
    struct tVolts {
        double value;
        bool isReversed = false; // more for the user is less in volts
    };
    tVolts toVolts(double value) const;
    double toUser(double volts, tStatus2& status) const;
};

}
