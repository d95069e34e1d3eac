#pragma once
// What all channels of a task have in common, since the board has it once. The first channel that takes part in the
// scan sets it, and the others have to agree.

#include "framework/status/catalogue/channels.h"
#include "framework/values/si_value.h"
#include "plugin/experts/agreement.h"

namespace nZVQLX100 {

struct tInputTaskSettings {
    bool isFirst = true; // no channel has been compiled so far

    tUserChoice<i32> transferMechanism, requestCondition; // of the data transfer
    tUserChoice<u32> isMemoryMapped;
    tUserChoice<u32> usbRequestBytes, usbRequests;
    tUserChoice<u32> samplesInFIFO; // this many start a transfer
    tUserChoice<u32> filter;        // whether it is on
    tUserChoice<i32> timingMode;    // of the converter
    i32 autoZeroMode = 0;
    tSIValueOfKind excitation;
    tCaseInsensitiveBasicString inputSource;
};

// Compares actual values. Raises kChannelsDiffer when the channel's differs from that of the channels before it.
template <class Attribute, class T>
void requireAgreement(Attribute& attribute, tUserChoice<T>& common, bool isFirst, tSetBy setBy, tStatus2& status,
                      std::source_location where = std::source_location::current()) {
    if (status.isFatal()) return;
    const T value = static_cast<T>(attribute.getActualValue(status));
    if (!agree(attribute, value, common, isFirst, setBy))
        raise(status, kChannelsDiffer, about(attribute.getID()).value(tEnumValue(value)), where);
}

}
