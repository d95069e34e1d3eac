#pragma once
// Some front ends report faults by channel, in two attributes: a number that is not 0 when any channel has a fault, and
// the names of those channels as of the last read of the number.

#include "framework/attributes/attribute.h"

#include <optional>

namespace nZVQLX100 {

struct tFaultReport {
    tFaultReport(u32 namesID, u32 stateID, u32 requestOfFrontEnd)
        : names(namesID), state(stateID), request(requestOfFrontEnd) {}

    tAttribute<tTexts> names;
    tAttribute<u32> state;
    const u32 request;            // the request that asks the front end
    std::optional<tTexts> latest; // the names, kept until they are read
};

}
