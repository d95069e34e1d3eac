#include "framework/devices/counter_attributes.h"

#include "framework/attributes/catalogue/device.h"
#include "framework/status/guard.h"

REGISTER_CLASS(nZVQTCR100, tAttributeReflector);

namespace nZVQTCR100 {
namespace {

// All boards have the same two counters, of 32 bits, on a timebase of 20 MHz.
std::unique_ptr<iValue> answer(u32 attributeID) {
    const auto of = [](auto value) { return std::make_unique<tValue<decltype(value)>>(std::move(value)); };
    const tIntegers acquisitionTypes{i32(tAcquisitionType::finite), i32(tAcquisitionType::continuous)};
    switch (attributeID) {
    case kCounterInputBits: return of(u32{32});
    case kCounterMaximumTimebase: return of(2e7);
    case kCounterOutputBits: return of(u32{32});
    case kCounterInputTriggerUsages: return of(tIntegers{12489, 12490});
    case kCounterOutputTriggerUsages: return of(tIntegers{12489, 12490});
    case kCounterInputAcquisitionTypes: return of(acquisitionTypes);
    case kCounterOutputAcquisitionTypes: return of(acquisitionTypes);
    case kOption10654:
    case kOption10655:
    case kOption10656:
    case kOption10657:
    case kOption10658:
    case kOption12123:
    case kOption12138: return of(u32{0});
    default: return {};
    }
}

}

void tAttributeReflector::initialize(u32 productID, tStatus2& status) {
    if (status.isNotFatal()) product = productID;
}

void tAttributeReflector::getAttribute(u32 attributeID, const tCaseInsensitiveBasicString&, iValue& value,
                                       tStatus2& status) {
    guarded(status, [&] {
        const auto known = product != 0 ? answer(attributeID) : nullptr;
        if (!known) return raise(status, kNotAnswered);
        value.assign(*known, status);
    });
}

}
