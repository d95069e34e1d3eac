#pragma once
// The settings of a primitive that is no more than the resource which it reserves.

#include "framework/runtime/resource_identifier.h"
#include "framework/runtime/settings.h"

namespace nZVGPL4QLR100 {

struct tGeneralPrimitiveFields {
    static constexpr tFormRules kFormRules{.baseFirst = true};

    tOwnedCopy<iResourceIdentifier> identifier;

    template <class List> void external(List& list) { list(asOptional(identifier)); }
};

}
