#pragma once
// Runs a list of attributes: gives the attributes of an expert the defaults and ranges that stand in it.

#include "framework/attributes/provider.h"
#include "plugin/boards/attributes/step.h"

namespace nZVQLX100 {

// Attributes that the provider does not have are skipped. One of another type than its default (kWrongInterface) ends
// the run, as does an observer that refuses the default; what was set before stays.
void setDefaults(std::span<const tStep> steps, nZVMEL200::iAttributeProvider& attributes, tStatus2& status);

// This overload runs a list that is put together from the steps of other lists.
void setDefaults(std::span<const tStep* const> steps, nZVMEL200::iAttributeProvider& attributes, tStatus2& status);

// A list that is run by calling it.
template <class Step> struct tInitializer {
    std::span<const Step> steps;

    void operator()(nZVMEL200::iAttributeProvider& attributes, tStatus2& status) const {
        setDefaults(steps, attributes, status);
    }
};

}
