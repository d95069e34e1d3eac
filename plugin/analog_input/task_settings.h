#pragma once
// What all channels of a task have in common, since the board has it once. The first channel that takes part in the
// scan sets it, and the others have to agree.

#include "framework/attributes/attribute.h"
#include "framework/status/catalogue/channels.h"
#include "framework/values/si_value.h"

namespace nZVQLX100 {

template <class T> struct tAgreed {
    T value{};
    bool isExplicit = false; // user-set
};

struct tInputTaskSettings {
    bool isFirst = true; // no channel has been compiled so far

    tAgreed<i32> transferMechanism, requestCondition; // of the data transfer
    tAgreed<u32> isMemoryMapped;
    tAgreed<u32> usbRequestBytes, usbRequests;
    tAgreed<u32> samplesInFIFO; // this many start a transfer
    tAgreed<u32> filter;        // whether it is on
    tAgreed<i32> timingMode;    // of the converter
    i32 autoZeroMode = 0;
    tSIValueOfKind excitation;
    tCaseInsensitiveBasicString inputSource;
};

// Raises kChannelsDiffer when the channel's value differs from that of the channels before it.
template <class Attribute, class T> void agree(Attribute& attribute, tAgreed<T>& agreed, bool isFirst, bool isExplicit,
                                               tStatus2& status,
                                               std::source_location where = std::source_location::current()) {
    if (status.isFatal()) return;
    agreed.isExplicit |= isExplicit;
    const T value = static_cast<T>(attribute.getActualValue(status));
    if (isFirst)
        agreed.value = value;
    else if (agreed.value != value)
        raise(status, kChannelsDiffer, about(attribute.getID()).value(tEnumValue(value)), where);
}

}
