#pragma once
// The signal that the comparator behind analog triggers watches: a channel of the task, or a terminal.

#include "framework/attributes/catalogue/common_values.h"
#include "framework/experts/channel_expert.h"
#include "plugin/support/f64k.h"

namespace nZVQLX100 {

struct tTriggerSource {
    f64kRange range; // volts
    // These fields are for a channel only. Without a scaler the user's unit is volts, too.
    nZVMEL200::iChannelExpertScaler* scaler = nullptr;
    std::u16string channelName = {};
    u32 channelIndex = 0; // in the scan
    tCoupling coupling = tCoupling::dc;

    // A value that the scale cannot convert becomes NaN, and so is in no range.
    struct tVolts {
        double value;
        bool isReversed = false; // a higher value in the user's unit is a lower one in volts
    };
    tVolts toVolts(double value) const;
    double toUser(double volts, tStatus2& status) const;
};

}
