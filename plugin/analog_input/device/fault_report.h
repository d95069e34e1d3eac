#pragma once
// Some front ends tell at which channels something is wrong: a number that is not 0 when there are any, and their
// names, which belong to the number that was read last.

#include "framework/attributes/attribute.h"

#include <optional>

namespace nZVQLX100 {

struct tFaultReport {
    tFaultReport(u32 namesID, u32 stateID, u32 requestOfFrontEnd)
        : names(namesID), state(stateID), request(requestOfFrontEnd) {}

    tAttribute<tTexts> names;
    tAttribute<u32> state;
    const u32 request;            // by which the front end is asked
    std::optional<tTexts> latest; // until they are read
};

}
